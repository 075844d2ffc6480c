// The two buttons at the end of a table's head: its columns, and cards in place of the table.
import { elements } from '../draw.ts'
import { html, ico } from '../markup.ts'

const gears = new WeakMap<HTMLTableElement, HTMLElement>()
const toggles = new WeakMap<HTMLTableElement, HTMLElement>()

export const columnsName = () => TAV.t('الأعمدة', 'Columns')

/** Made once for each table. */
export function gearOf(table: HTMLTableElement) {
  const gear =
    gears.get(table) ?? make(html`<button class="cu-tgear" type="button" data-cu-tbl>${ico('columns-3')}</button>`)
  gears.set(table, gear)
  name(gear, columnsName())
  return gear
}

export function toggleOf(table: HTMLTableElement) {
  const toggle =
    toggles.get(table) ??
    make(html`<button class="cd-tg" type="button" data-cd-to="cards">${ico('layout-grid')}</button>`)
  toggles.set(table, toggle)
  name(toggle, TAV.t('عرض كبطاقات', 'Show as cards'))
  return toggle
}

function make(button: ReturnType<typeof html>) {
  return elements(button).firstElementChild as HTMLElement
}

function name(button: HTMLElement, text: string) {
  if (button.title === text) return
  button.title = text
  button.ariaLabel = text
}
