import { html } from './markup.ts'
import type {} from './toolkit/toolkit.ts'
import type { Pair } from './wording/pair.rules.ts'

/** A text that the page's language switch turns. */
export function worded([ar, en]: Pair) {
  return html`<span data-ar="${ar}" data-en="${en}">${TAV.t(ar, en)}</span>`
}

/** What the page's language switch turns in the same way: the tooltip and the name of an icon button. */
export function named([ar, en]: Pair) {
  const name = TAV.t(ar, en)
  return html`data-ar-name="${ar}" data-en-name="${en}" title="${name}" aria-label="${name}"`
}
