import { html, type Markup } from '../markup.ts'

/** A setting in a card: its name, what it does, and its control. */
export function settingRow(title: string, control: Markup, line?: string) {
  return html`<div class="cu-set"><span class="cu-label">${title}${line && html`<small>${line}</small>`}</span>${control}</div>`
}
