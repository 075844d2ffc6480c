// Reads a table as the page shows it: its key, its columns and its rows.
import { remembered } from './changes.ts'
import {
  type CellFacts,
  type Column,
  columnsFrom,
  isLedger as isLedgerBy,
  type Roles,
  rolesOf,
} from './columns.rules.ts'

export const BADGE = '.badge, .tag, .st, .pill'
const CONTROL = 'button, a[href], [data-go], input:not([type="checkbox"]), select, textarea, [role="button"]'
/** What a header cell holds beside its label. */
const NO_LABEL = 'button, .ar, svg, i[data-icon], .cd-tg, .cu-tgear'
const SAMPLE = 12

/** The tables of the screens that are shown. */
export const shownTables = () =>
  document.querySelectorAll<HTMLTableElement>('main.content > .view.active .tbl-wrap > table.tbl')

export const headOf = (table: HTMLTableElement): HTMLTableCellElement[] => [...(table.tHead?.rows[0]?.cells ?? [])]

export const bodyRows = (table: HTMLTableElement) => [...table.tBodies].flatMap((body) => [...body.rows])

export const textOf = (element?: Element | null) => (element?.textContent ?? '').replace(/\s+/g, ' ').trim()

export function labelOf(cell: Element) {
  if (!cell.querySelector(NO_LABEL)) return textOf(cell)
  const copy = cell.cloneNode(true) as Element
  for (const each of copy.querySelectorAll(NO_LABEL)) each.remove()
  return textOf(copy)
}

/** What a table is called in the settings: its view, its panel, and its body's id or its place. */
export function tableKey(table: HTMLTableElement) {
  const view = table.closest('.view')
  const panelOf = (each: Element) => each.closest<HTMLElement>('[data-panel]')
  const panel = panelOf(table)
  const id = table.tBodies[0]?.id || table.id
  const place = () =>
    [...(panel ?? view ?? document).querySelectorAll('table.tbl')]
      .filter((each) => panelOf(each) === panel && !each.closest('.cd-grid, .cd-side'))
      .indexOf(table)
  return `${view?.id.replace(/^v-/, '') ?? ''}/${panel?.dataset.panel ?? ''}/${id ? `#${id}` : place()}`
}

const hasPlainHead = (table: HTMLTableElement) => {
  const cells = headOf(table)
  return table.tHead?.rows.length === 1 && cells.length >= 3 && cells.every((cell) => cell.colSpan === 1)
}

const NO_COLUMNS =
  'dialog, [role="dialog"], .rp-dr, #repTbl, table.matrix, .rx-detail, .cu-pop, [class*="pr-"], .cu-skip, .cd-grid'

/** Whether people may hide and move the table's columns. */
export const hasOwnColumns = (table: HTMLTableElement) => hasPlainHead(table) && !table.closest(NO_COLUMNS)

const NO_CARDS =
  'dialog, [role="dialog"], .rp-dr, .matrix, .rx-detail, .cu-pop, .og-mx, .og-pm, .og-sx, .og-lt, .mg-perm, .lv-cal, ' +
  '.f-recv, [class*="pr-"], [data-cd="off"], #cuPage'

/** Whether the table may become cards. */
export const isEligible = (table: HTMLTableElement) =>
  hasPlainHead(table) &&
  !headOf(table).some((cell) => cell.matches('.og-c, .mg-pc')) &&
  Boolean(table.closest('.view')) &&
  !table.closest(NO_CARDS)

export function isLedger(table: HTMLTableElement) {
  return (
    Boolean(table.closest('[data-cd="never"], [data-panel="pursu:stmt"]')) ||
    isLedgerBy([table.tBodies[0]?.id, table.id], headOf(table).map(labelOf))
  )
}

/** Whether the page's own style shows the element, which it may do by the width of the window. */
export const isDisplayed = (element: HTMLElement) => !element.hidden && getComputedStyle(element).display !== 'none'

/** Rises with all that changes which columns show: settings, and the widths that styles go by. */
let arrangement = 0
export const rearranged = () => ++arrangement

export const columnsOf = remembered(readColumns, () => arrangement)

export const rolesIn: (table: HTMLTableElement) => Roles = remembered(
  (table) => rolesOf(columnsOf(table)),
  () => arrangement,
)

function readColumns(table: HTMLTableElement): Column[] {
  const head = headOf(table)
  const rows: HTMLTableRowElement[] = []
  for (const row of bodyRows(table)) {
    if (rows.length === SAMPLE) break
    if (isRecord(row, head.length)) rows.push(row)
  }
  return columnsFrom(
    head.map((cell, at) => ({
      label: labelOf(cell),
      isShown: isDisplayed(cell),
      isNumeric: cell.matches('.num'),
      hasTick: Boolean(cell.querySelector('input[type="checkbox"]')),
      sample: rows.map((row) => factsOf(row.cells[at])),
    })),
  )
}

function factsOf(cell: Element | undefined): CellFacts {
  return {
    isNumeric: cell?.matches('.num') ?? false,
    hasText: textOf(cell) !== '',
    ticks: cell?.querySelectorAll('input[type="checkbox"]').length ?? 0,
    hasControl: Boolean(cell?.querySelector(CONTROL)),
    hasBadge: Boolean(cell?.querySelector(BADGE)),
  }
}

/** Whether a row has one cell for each column, unlike headings of groups and totals. */
export const isRecord = (row: HTMLTableRowElement, columns: number) => cellCount(row) === columns

/** 0 when a cell spans columns. */
const cellCount = remembered((row: HTMLTableRowElement) => {
  let count = 0
  for (let cell = row.firstElementChild; cell; cell = cell.nextElementSibling) {
    if (cell.hasAttribute('colspan') && (cell as HTMLTableCellElement).colSpan > 1) return 0
    count++
  }
  return count
})

/** The last cell of the head that shows. */
export function lastHead(table: HTMLTableElement) {
  const column = columnsOf(table).findLast(({ isShown }) => isShown)
  return column && headOf(table)[column.at]
}

/** A record is known by its id, so that it stays the same when its list is drawn again. */
export const recordOf = (row: HTMLTableRowElement): string | HTMLTableRowElement => row.dataset.key ?? row

export interface RowLook {
  isShown: boolean
  /** The page shows a hand over it. */
  hasHand: boolean
}

/** Rows of one class look alike, and to ask each of thousands for its style would cost more than all the rest. */
export function rowLooks() {
  const looks = new Map<string, RowLook>()
  return (row: HTMLTableRowElement): RowLook => {
    if (row.hidden || row.style.display === 'none') return { isShown: false, hasHand: false }
    const known = looks.get(row.className)
    if (known) return known
    const { display, cursor } = getComputedStyle(row)
    const look = { isShown: display !== 'none', hasHand: cursor === 'pointer' }
    looks.set(row.className, look)
    return look
  }
}
