import { html } from '../markup.ts'
import type { Pair } from '../wording/pair.rules.ts'
import { worded } from './screens.ts'

/** The page's first view until its first screen stands. */
export function sayUnfinished(id: string, icon: string, text: Pair) {
  PH.addScreen({ id, html: html`<div class="empty fill">${PH.ico(icon)}<b>${worded(text)}</b></div>` })
}
