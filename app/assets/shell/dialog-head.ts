import { html, ico } from '../markup.ts'
import type { Pair } from '../wording/pair.rules.ts'
import { named, worded } from './screens.ts'

/**
 * The head of a dialog: its title, by whose id `aria-labelledby` names the dialog, and the button that closes it. A title
 * that is drawn later is left out.
 */
export function dialogHead(titleId: string, title?: Pair, closes = html`data-close`) {
  return html`<div class="dlg-h"><span id="${titleId}">${title && worded(title)}</span>
    <button class="btn q i s" type="button" ${closes} ${named(['إغلاق', 'Close'])}>${ico('x')}</button></div>`
}
