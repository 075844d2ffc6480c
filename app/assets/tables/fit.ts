// Gives the columns of a table their widths.
import { changesOf, remembered } from './changes.ts'
import { fitColumns } from './fit.rules.ts'
import { lookOf, measure } from './measure.ts'
import { columnsOf, headOf } from './read.ts'

/** From this many rows on each row lays out by itself, and only where it shows. */
const LONG = 80

/** Before anything asks for a width, which would lay out every row. */
export function markLong(table: HTMLTableElement) {
  const isLong = isLongTable(table)
  if (table.classList.contains('cd-long') !== isLong) table.classList.toggle('cd-long', isLong)
}

const isLongTable = remembered((table: HTMLTableElement) => {
  let rows = 0
  for (const body of table.tBodies) rows += body.rows.length
  return rows >= LONG && !table.querySelector('[rowspan]')
})

const fitted = new WeakMap<HTMLTableElement, string>()

export function fit(table: HTMLTableElement, width: number, isCards: boolean) {
  const state = [
    isCards,
    width,
    changesOf(table),
    lookOf(table),
    table.matches('.cd-long'),
    arrangementOf(table),
  ].join()
  if (fitted.get(table) === state) return
  fitted.set(table, state)
  if (isCards) return

  const isLong = table.matches('.cd-long')
  const columns = columnsOf(table)
  const { natural, laidOut } = measure(table, width)
  const fit = fitColumns(columns, natural, width, document.body.dataset.app === 'pharmacy')
  const shown = columns.filter((column) => column.isShown)
  table.classList.toggle('cd-fit', Boolean(fit))
  table.classList.toggle('cd-endact', shown.at(-1)?.isAction ?? false)
  for (const [at, cell] of headOf(table).entries()) {
    const column = columns[at]
    cell.classList.toggle('cd-main', Boolean(fit) && column === fit?.main)
    cell.classList.toggle('cd-n', Boolean(column?.isNumeric) && !cell.matches('.num'))
    cell.style.inlineSize = fit && column?.isShown && !isLong ? `${fit.widths[at]}px` : ''
  }
  const widths = shown.map(({ at }) => (fit?.widths ?? laidOut)[at])
  // The width is named, since the table would ask every row for it.
  const sum = widths.reduce((all = 0, each = 0) => all + each, 0)
  setStyle(table, 'min-inline-size', isLong ? `${sum}px` : '')
  const tracks = widths.map((each) => `minmax(${each}px, ${each}fr)`)
  setStyle(table, 'grid-template-columns', isLong ? tracks.join(' ') : '')
}

function setStyle(element: HTMLElement, name: string, value: string) {
  if (element.style.getPropertyValue(name) !== value) element.style.setProperty(name, value)
}

const arrangementOf = (table: HTMLTableElement) =>
  columnsOf(table)
    .map(({ isShown, label }) => `${isShown} ${label}`)
    .join()
