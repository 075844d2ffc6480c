// On very wide screens a few main lists show the details of one record beside them.
import { elements } from '../draw.ts'
import { html, ico } from '../markup.ts'
import { isFilled } from './card.rules.ts'
import { box, element, field } from './card.ts'
import { changesOf } from './changes.ts'
import { isTotal } from './columns.rules.ts'
import { copyCell, remake } from './copies.ts'
import { bodyRows, columnsOf, headOf, isDisplayed, isRecord, recordOf, rolesIn, rowLooks, textOf } from './read.ts'

const LISTS = ['salesBody', 'supBody', 'spiBody', 'ordersBody', 'hrEmpBody']
/** A view narrower than this has no room for both, in px. */
const WIDE = 1700

/**
 * Holds what was drawn last, so that the content is made again only when the row or its state
 * differs.
 */
interface Pane {
  element: HTMLElement
  row?: HTMLTableRowElement
  state: string
}

const panes = new WeakMap<HTMLTableElement, Pane>()
/**
 * Kept when the pane goes, so the choice is there again once the view is wide enough. A row
 * without a key stands for itself, and its choice is lost when the list is drawn anew.
 */
const chosen = new WeakMap<HTMLTableElement, string | HTMLTableRowElement>()

/** Answers whether the table has got another width. */
export function updateSidePane(table: HTMLTableElement, isCards: boolean) {
  const card = table.parentElement?.parentElement
  if (!LISTS.includes(table.tBodies[0]?.id ?? '') || !card?.matches('.card')) return false
  const isOn = !isCards && (table.closest<HTMLElement>('.view')?.offsetWidth ?? 0) >= WIDE
  // Read before the toggle below, since the class is the only record of whether the pane was on.
  const wasOn = card.matches('.cd-md')
  card.classList.toggle('cd-md', isOn)
  table.classList.toggle('cd-pick', isOn)
  if (isOn) showChosen(table, card)
  else if (wasOn) {
    // Undoes all that showChosen and standBeside set. Deleting the entry makes the next pane start
    // with an empty state, and markChosen without a row only clears.
    panes.get(table)?.element.remove()
    panes.delete(table)
    card.style.removeProperty('grid-template-rows')
    table.parentElement?.style.removeProperty('grid-row')
    markChosen(table)
  }
  return isOn !== wasOn
}

/**
 * The rows that can be chosen, in the order that the arrow keys follow. With false and no text,
 * only the class of a row can make it a total.
 */
function records(table: HTMLTableElement) {
  const columns = headOf(table).length
  const looks = rowLooks()
  return bodyRows(table).filter(
    (row) => isRecord(row, columns) && !isTotal(row.className, false, '') && looks(row).isShown,
  )
}

function showChosen(table: HTMLTableElement, card: HTMLElement) {
  const pane = panes.get(table) ?? { element: makePane(), state: '' }
  panes.set(table, pane)
  // Appending it again would move it and take the focus from a button inside.
  if (card.lastElementChild !== pane.element) card.append(pane.element)
  standBeside(table.parentElement as HTMLElement, pane.element, card)
  const rows = records(table)
  // The first row only stands in: chosen isn't changed, so a record that a filter hides is
  // selected again when it comes back.
  const row = rows.find((each) => recordOf(each) === chosen.get(table)) ?? rows[0]
  markChosen(table, row)
  const state = `${TAV.lang} ${row ? changesOf(row) : '-'} ${JSON.stringify(columnsOf(table))}`
  // The row is compared as well, because nothing in the state says which row it is.
  if (pane.state === state && pane.row === row) return
  Object.assign(pane, { state, row })
  pane.element.ariaLabel = TAV.t('تفاصيل السطر المحدد', 'Details of the selected row')
  remake(pane.element, () => pane.element.replaceChildren(...(row ? contentOf(table, row) : noRows())))
}

/** In the row of the table, which takes the height that is left below the filters. */
function standBeside(wrapper: HTMLElement, pane: HTMLElement, card: HTMLElement) {
  const children = [...card.children] as HTMLElement[]
  // Hidden elements take no grid row and must not be counted. With two shown above the wrapper,
  // the rows are "auto auto minmax(0, 1fr)", and both wrapper and pane stand in row 3.
  const above = children.slice(0, children.indexOf(wrapper)).filter(isDisplayed).length
  const rows = `${'auto '.repeat(above)}minmax(0, 1fr)`
  if (card.style.gridTemplateRows !== rows) card.style.gridTemplateRows = rows
  for (const element of [wrapper, pane]) element.style.gridRow = String(above + 1)
}

const makePane = () => element(html`<aside class="cd-side"></aside>`)

const noRows = () => [elements(html`<p class="empty">${TAV.t('لا توجد سطور', 'No rows')}</p>`)]

/** The chosen row can be reached with Tab, and the arrow keys choose another. */
function markChosen(table: HTMLTableElement, row?: HTMLTableRowElement) {
  for (const each of table.querySelectorAll<HTMLElement>('.cd-sel')) {
    if (each === row) continue
    each.classList.remove('cd-sel')
    // Only a tabindex given below is taken away; cdTab marks it, and one that the page set itself
    // stays.
    if (each.dataset.cdTab === undefined) continue
    delete each.dataset.cdTab
    each.removeAttribute('tabindex')
  }
  if (!row || row.matches('.cd-sel')) return
  row.classList.add('cd-sel')
  if (row.hasAttribute('tabindex')) return
  row.dataset.cdTab = ''
  row.tabIndex = 0
}

function contentOf(table: HTMLTableElement, row: HTMLTableRowElement): Node[] {
  const roles = rolesIn(table)
  const cellAt = (column?: { at: number }) => (column ? row.cells[column.at] : undefined)
  // A list, so that an empty or absent cell spreads into nothing.
  const copies = (column?: { at: number }) => {
    const cell = cellAt(column)
    return cell && textOf(cell) ? [copyCell(cell)] : []
  }
  // The first figure with a value leads, so a record whose first figure is empty shows the next
  // one.
  const key = roles.figures.find((column) => isFilled(textOf(cellAt(column))))
  const apart = [roles.title, roles.meta, key, roles.status]
  const fields = roles.plain.filter((column) => !apart.includes(column) && isFilled(textOf(cellAt(column))))
  // The filter also proves that the cell exists, which the cast further down relies on.
  const actions = roles.actions.filter((column) => cellAt(column)?.querySelector('button, a, input, select'))
  const open = opensRecord(table, row)
    ? [
        element(
          html`<button class="btn p cd-open" type="button">${ico('eye')}${TAV.t('فتح السجل', 'Open the record')}</button>`,
        ),
      ]
    : []
  const status = copies(roles.status)
  return [
    element(html`<small>${TAV.t('المحدد في القائمة', 'Selected in the list')}</small>`),
    box('cd-h', [box('cd-t', [...copies(roles.title), ...copies(roles.meta)])]),
    ...(key || status.length
      ? [box('cd-key', [...(key ? [field(key.label, copies(key), 'cd-k')] : []), ...status])]
      : []),
    box(
      'cd-list',
      fields.map((column) => field(column.label, copies(column))),
    ),
    ...(open.length || actions.length
      ? [box('cd-a', [...open, ...actions.flatMap((column) => copyCell(cellAt(column) as HTMLTableCellElement))])]
      : []),
  ]
}

/**
 * The button is offered only where a press on the row does something: the page made it reachable
 * or gave it a target, or its own style shows a hand.
 */
function opensRecord(table: HTMLTableElement, row: HTMLTableRowElement) {
  if ((row.hasAttribute('tabindex') && row.dataset.cdTab === undefined) || row.matches('[data-go], [data-dlg]'))
    return true
  table.classList.remove('cd-pick') // it shows the hand by itself
  const hasHand = getComputedStyle(row).cursor === 'pointer'
  // Must come back at once, since the listeners find rows by this class.
  table.classList.add('cd-pick')
  return hasHand
}

/**
 * True while openChosen presses the row, so that the listener below lets that click through to the
 * page instead of choosing the row again.
 */
let opens = false

export function listenToChoices() {
  // Caught on the way down, before the page's handlers on the row, which would otherwise open the
  // record when it is only being chosen.
  addEventListener(
    'click',
    (event) => {
      if (!(event.target instanceof Element) || opens) return
      const pane = event.target.closest('.cd-open')?.closest('.cd-side')
      if (pane) {
        event.stopPropagation()
        openChosen(pane)
        return
      }
      const row = event.target.closest<HTMLTableRowElement>('.cd-pick > tbody > tr')
      const control = event.target.closest('button, a, input, select, textarea, label')
      // Controls within the row keep their own action, and a row that is no record passes its
      // press on.
      if (!row || (control && row.contains(control))) return
      if (choose(row)) event.stopPropagation()
    },
    true,
  )
  addEventListener(
    'keydown',
    (event) => {
      const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
      const row = event.target
      // The row itself must have the focus, so arrow keys in a field inside it work as usual.
      if (!step || !(row instanceof HTMLTableRowElement) || !row.matches('.cd-pick > tbody > tr')) return
      const rows = records(row.closest('table') as HTMLTableElement)
      const next = rows[rows.indexOf(row) + step]
      // Also at either end of the list, where there is no next row, so that the page doesn't
      // scroll there.
      event.preventDefault()
      event.stopPropagation()
      if (!next) return
      // Before the focus, since choosing gives the row the tabindex without which it can't take
      // it.
      choose(next)
      next.focus()
    },
    true,
  )
}

function choose(row: HTMLTableRowElement) {
  const table = row.closest('table') as HTMLTableElement
  if (!isRecord(row, headOf(table).length)) return false
  chosen.set(table, recordOf(row))
  // Never cards here: both listeners ask for cd-pick, which is set only while the pane is on.
  updateSidePane(table, false)
  return true
}

/** As a press on the row does where it has no pane beside it. */
function openChosen(pane: Element) {
  const row = pane.parentElement?.querySelector<HTMLElement>('.cd-pick > tbody > .cd-sel')
  opens = true
  try {
    row?.click()
  } finally {
    opens = false
  }
}
