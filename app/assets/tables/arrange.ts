// Hides and moves the columns of a table as they are set, without its screen knowing.
import { isClosed } from '../shell/capability.ts'
import { changesOf } from './changes.ts'
import { headOf, isRecord, labelOf, rearranged, tableKey } from './read.ts'

export interface TableInfo {
  key: string
  /** Named by their first places: "0" for the first. */
  columns: { id: string; label: string; isFixed: boolean; isClosed: boolean }[]
  /** The page's own style hides a column: the order is then left alone. */
  isStyled: boolean
}

/** Rises with every change of what is set, so that every row is arranged again. */
let version = 0

export function settingsChanged() {
  version = rearranged()
}

const arranged = new WeakMap<HTMLTableRowElement, string>()
const firstPlaces = new WeakMap<HTMLTableRowElement, HTMLTableCellElement[]>()

export function tableInfo(table: HTMLTableElement): TableInfo {
  const row = table.tHead?.rows[0]
  const cells = (row && firstPlaces.get(row)) ?? headOf(table)
  return {
    key: tableKey(table),
    columns: cells.map((cell, at) => ({
      id: String(at),
      label: labelOf(cell) || (at === cells.length - 1 ? TAV.t('الإجراءات', 'Actions') : '—'),
      isFixed: at === 0,
      isClosed: isClosed(cell),
    })),
    isStyled: cells.some((cell) => !cell.hidden && !isClosed(cell) && getComputedStyle(cell).display === 'none'),
  }
}

/** The columns as set. What is set for another number of columns doesn't count. */
export function setColumns(key: string, count: number) {
  const ids = Array.from({ length: count }, (_, at) => String(at))
  if (PH.ui.get(`t:${key}.n`) !== count) return { order: ids, off: new Set<string>() }
  const { o: order, off } = PH.ui.list(`t:${key}`, 'cols', ids)
  return { order, off: new Set(ids.filter((id) => off[id] && id !== '0')) }
}

export function arrangeColumns(table: HTMLTableElement) {
  const head = headOf(table)
  const { order, off } = setColumns(tableKey(table), head.length)
  const isPlain = off.size === 0 && order.every((id, at) => id === String(at))
  let keepsOrder: boolean | undefined
  for (const row of table.rows) {
    const state = `${version} ${changesOf(row)}`
    if (arranged.get(row) === state || (isPlain && !firstPlaces.has(row)) || !isRecord(row, head.length)) continue
    const cells = cellsInFirstOrder(row)
    keepsOrder ??= tableInfo(table).isStyled
    for (const [at, cell] of cells.entries()) {
      const isOff = off.has(String(at))
      if (cell.hidden !== isOff) cell.hidden = isOff
    }
    if (!keepsOrder) moveCells(row, order, cells)
    arranged.set(row, state)
  }
}

function cellsInFirstOrder(row: HTMLTableRowElement) {
  const known = firstPlaces.get(row)
  if (known?.length === row.cells.length && known.every((cell) => cell.parentNode === row)) return known
  const cells = [...row.cells]
  firstPlaces.set(row, cells)
  return cells
}

/** Moved like this, a cell keeps the focus that is in it. */
function moveCells(row: HTMLTableRowElement, order: string[], cells: HTMLTableCellElement[]) {
  let next = row.firstElementChild
  for (const id of order) {
    const cell = cells[Number(id)] as HTMLTableCellElement
    if (cell === next) next = next.nextElementSibling
    else row.moveBefore(cell, next)
  }
}
