import { html, type Markup } from '../../markup.ts'
import { worded } from '../../shell/screens.ts'
import type { Pair } from '../../wording/pair.rules.ts'

/** A screen's title, what to know about it, and its actions. */
export function pageHead(title: Pair, note?: Markup, actions?: Markup) {
  return html`<header class="ph">
    <h1>${worded(title)}${note && html` <small>${note}</small>`}</h1>
    ${actions && html`<div class="row">${actions}</div>`}
  </header>`
}
