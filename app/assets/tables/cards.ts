// A table as cards, one for each row. Only cards near the visible part are filled: a list of thousands costs what shows.
import { type CardModel, fillCard, fillTotal, fillWide, transferWords } from './card.ts'
import { barOf } from './card-bar.ts'
import { changesOf } from './changes.ts'
import { isTotal } from './columns.rules.ts'
import { remake, syncFields } from './copies.ts'
import { bodyRows, columnsOf, isRecord, type RowLook, recordOf, rolesIn, rowLooks, textOf } from './read.ts'

/**
 * What stands in the grid for one row. The element outlives redraws of the table: `row` is
 * exchanged when the same record comes back in a new row.
 */
interface Item {
  element: HTMLElement
  row: HTMLTableRowElement
  kind: 'card' | 'wide' | 'total'
  /** What it was marked and filled from; nothing when it must be filled again. */
  marked: string
  filled: string
  /**
   * Whether the content is worth filling now. It changes as the card's rendering is skipped or
   * resumed.
   */
  isNear: boolean
}

interface Grid {
  element: HTMLElement
  table: HTMLTableElement
  model: CardModel
  items: Map<string | HTMLTableRowElement, Item>
  /**
   * Keyed by record, so that a card stays open when its row is drawn anew.
   */
  expanded: Set<string | HTMLTableRowElement>
  /** Rises when every card must be filled again. */
  version: number
  state: string
}

/**
 * Three ways in: from the table to its grid, from the grid's element to the grid, and from a
 * card's element to its item. The last two serve events, which know only elements.
 */
const grids = new WeakMap<HTMLTableElement, Grid>()
const gridOf = new WeakMap<Element, Grid>()
const items = new WeakMap<Element, Item>()

/** Filled at once, before the page says which cards are near. */
const FIRST = 30

/**
 * May be called after any change: if neither the table, its columns nor the language differ from
 * last time, only the fields of the copies are brought up to date.
 */
export function layCards(table: HTMLTableElement) {
  const grid = grids.get(table) ?? newGrid(table)
  if (!grid.element.isConnected) table.parentElement?.append(grid.element)
  const columns = columnsOf(table)
  const look = `${TAV.lang} ${JSON.stringify(columns)}`
  // The look has to stand at the end, because `endsWith` below tells by it whether only rows have
  // changed. A different look raises the version, which makes the state of every card outdated.
  const state = `${changesOf(table)} ${look}`
  if (grid.state === state) {
    syncFields(grid.element)
    return
  }
  if (!grid.state.endsWith(look)) grid.version++
  grid.state = state
  // Set before `update`, since the bar and each filled card read the model from the grid.
  grid.model = { columns, roles: rolesIn(table), transfer: transferWords() }
  update(grid)
}

export function removeCards(table: HTMLTableElement) {
  grids.get(table)?.element.remove()
  const grid = grids.get(table)
  if (!grid) return
  // Which cards are open is kept for as long as the table lives.
  grid.items.clear()
  grid.element.replaceChildren()
  // An empty state equals none that `layCards` builds, so the next call lays everything out again.
  grid.state = ''
}

function newGrid(table: HTMLTableElement) {
  const element = document.createElement('div')
  element.className = 'cd-grid'
  const grid: Grid = {
    element,
    table,
    model: { columns: [], roles: { plain: [], figures: [], actions: [] }, transfer: transferWords() },
    items: new Map(),
    expanded: new Set(),
    version: 0,
    state: '',
  }
  // One listener in the capture phase serves all cards, including those added later. Targets that
  // are no item are ignored.
  element.addEventListener(
    'contentvisibilityautostatechange',
    (event) => {
      const item = items.get(event.target as Element)
      if (!item) return
      item.isNear = !(event as ContentVisibilityAutoStateChangeEvent).skipped
      if (item.isNear) fill(grid, item)
    },
    true,
  )
  grids.set(table, grid)
  gridOf.set(element, grid)
  return grid
}

/**
 * Brings the grid in line with the rows: reuses or makes an item for each shown row, refills what
 * changed and is near, then puts the elements in order. Rows that don't show get no item, so
 * `arrange` removes their cards.
 */
function update(grid: Grid) {
  const { table } = grid
  const lookOf = rowLooks()
  const rows = bodyRows(table)
  const feet = [...(table.tFoot?.rows ?? [])].filter(textOf)
  // All are asked before the first card changes, since each question afterwards would lay out the page again.
  const looks = new Map([...rows, ...feet].map((row) => [row, lookOf(row)]))
  const next: Grid['items'] = new Map()
  const totals: Item[] = []
  const order: Element[] = [barOf(table, grid.model)]

  for (const [row, look] of looks) {
    if (!look.isShown) continue
    const kind = feet.includes(row) ? 'total' : kindOf(row, row === rows.at(-1), grid.model.columns.length)
    let key = recordOf(row)
    // Two rows may name the same record. The second is then kept under its own row, or both would
    // share one element.
    if (next.has(key)) key = row
    const item = itemFor(grid, key, row, kind, next.size < FIRST)
    next.set(key, item)
    // Totals are collected apart and put behind all other elements, wherever their rows stand.
    if (kind === 'total') totals.push(item)
    else order.push(item.element)
    const state = `${grid.version} ${changesOf(row)}`
    // The row is compared as well as the text: an item reused for a new row must not go on showing
    // the old one.
    if (item.row === row && item.marked === state) continue
    Object.assign(item, { row, marked: state, filled: '' })
    if (kind === 'card') mark(item.element, row, look)
    // A card far away is emptied instead of filled. Its `filled` is '' by now, so it is filled as
    // soon as it comes near.
    if (item.isNear) fill(grid, item)
    else item.element.replaceChildren()
  }
  grid.items = next
  arrange(grid.element, [...order, ...totals.map((item) => item.element)])
  syncFields(grid.element)
}

function itemFor(
  grid: Grid,
  key: string | HTMLTableRowElement,
  row: HTMLTableRowElement,
  kind: Item['kind'],
  isFirst: boolean,
) {
  // An item is reused only if its kind is the same. A row that turns from a card into a wide line
  // gets a new element, free of the card's classes and role.
  const known = grid.items.get(key)
  if (known?.kind === kind) return known
  const element = document.createElement('div')
  const item: Item = { element, row, kind, marked: '', filled: '', isNear: isFirst || kind !== 'card' }
  items.set(element, item)
  return item
}

function kindOf(row: HTMLTableRowElement, isLast: boolean, columns: number): Item['kind'] {
  // The first cell's text is read and passed on only for the last row; for others `isTotal` gets
  // an empty string.
  if (isTotal(row.className, isLast, isLast ? textOf(row.cells[0]) : '')) return 'total'
  return isRecord(row, columns) && !row.matches('.rp-dr') ? 'card' : 'wide'
}

function fill(grid: Grid, item: Item) {
  const { row, element, kind } = item
  const state = `${grid.version} ${changesOf(row)}`
  if (item.filled === state) return
  item.filled = state
  remake(element, () => {
    if (kind === 'card') fillCard(element, row, grid.model, grid.expanded.has(recordOf(row)))
    else if (kind === 'wide') fillWide(element, row)
    else fillTotal(element, row, grid.model)
  })
}

/**
 * Matches whole class names only: "row sel" is chosen, "selfish" is not.
 */
const CHOSEN = /(^|\s)(hl|sel|selected|active|on|open|cur)(\s|$)/
const LOOKS = ['wrn', 'crit', 'dim']

function mark(card: HTMLElement, row: HTMLTableRowElement, { hasHand }: RowLook) {
  const isChosen = CHOSEN.test(row.className) || row.ariaSelected === 'true'
  card.className = ['cd-card', isChosen && 'sel', ...LOOKS.filter((look) => row.classList.contains(look))]
    .filter(Boolean)
    .join(' ')
  card.title = row.title
  if (!card.title) card.removeAttribute('title')
  if (hasHand || row.hasAttribute('tabindex') || row.hasAttribute('data-go')) {
    card.role = 'button'
    card.tabIndex = 0
  } else {
    // Elements are reused, so a row that can no longer be pressed must lose what an earlier pass
    // set. `pressCard` goes by this role.
    card.removeAttribute('role')
    card.removeAttribute('tabindex')
  }
}

function arrange(grid: HTMLElement, order: Element[]) {
  const staying = new Set(order)
  // What leaves goes first, so that `next` never points at an element about to be removed. From A
  // B C to A C B, A stays, C moves before B, and B is then already in place.
  for (const child of [...grid.children]) if (!staying.has(child)) child.remove()
  let next = grid.firstElementChild
  for (const element of order) {
    if (element === next) next = next.nextElementSibling
    else if (element.parentNode === grid)
      grid.moveBefore(element, next) // keeps the focus
    else grid.insertBefore(element, next)
  }
}

/** Opens a card, or the fields that it has no room for. Answers false for what is no press on a card. */
export function pressCard(target: Element) {
  const card = target.closest('.cd-card')
  const item = card && items.get(card)
  const grid = card?.parentElement && gridOf.get(card.parentElement)
  if (!item || !grid) return false
  if (target.closest('.cd-more')) {
    const key = recordOf(item.row)
    // `delete` answers false if the key wasn't there, so this one line toggles.
    if (!grid.expanded.delete(key)) grid.expanded.add(key)
    // Neither the version nor the row has changed, so without this `fill` would take the card for
    // up to date and return.
    item.filled = ''
    fill(grid, item)
    // Filling replaced the pressed button, and the focus would be lost with it.
    card.querySelector<HTMLElement>('.cd-more')?.focus()
  } else if (card.matches('[role="button"]')) item.row.click()
  return true
}
