// What the pharmacy knows of one item, beside the list of items.
import { draw } from '../../draw.ts'
import { html, ico, ltr, type Markup } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { num, num2 } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { CATS, MINM, up250 } from '../core/constants.rules.ts'
import type {} from '../core/ph.ts'
import type { Batch, DrugRow, StockRecord } from './items.rules.ts'
import { percent } from './sale-prices.rules.ts'
import { isDeleted } from './stock-record.rules.ts'

/** In days. */
const SOON = 90

/**
 * The id of the item in the pane, empty for none. rowMarks reads it too, so the rows have to be
 * drawn again whenever it changes.
 */
let open = ''
/**
 * The list's own drawRows, handed over by addItemPane.
 */
let redrawRows: () => void

export const besideItems = (list: Markup) =>
  html`<div class="fill beside">${list}<aside class="card" id="invPane" data-tabonly="inv:items"></aside></div>`

/** Of its row: the arrow keys go from one to the next, Tab past all of them. */
export const rowMarks = (id: string, place: number) =>
  html`tabindex="${place === 0 || id === open ? 0 : -1}" ${id === open && html`aria-selected="true"`}`

/**
 * The listeners sit on the search field, the table body and the pane, not on single rows, so they
 * outlast every redraw of the rows.
 */
export function addItemPane(drawRows: () => void) {
  redrawRows = drawRows
  on({
    actions: [
      [
        '#invRows > tr[tabindex]',
        (row, { target }) => {
          // A click on the tick selects the row and doesn't open it. Nor does a click that ends in
          // marked text, so that a name can be copied from a row.
          if (!(target as Element).closest('.tick') && getSelection()?.isCollapsed !== false) show(row.dataset.key)
        },
      ],
      ['#invClose', close],
    ],
  })
  PH.$('#invQ')?.addEventListener('keydown', (event) => event.key === 'ArrowDown' && goTo(firstRow(), event))
  PH.$('#invRows')?.addEventListener('keydown', followKeys)
  PH.$('#invPane')?.addEventListener('keydown', ({ key }) => key === 'Escape' && close())
}

const firstRow = () => PH.$('#invRows > tr[tabindex]')
/**
 * Escaped, so that no character of an id can break the selector.
 */
const rowOf = (id: string) => PH.$(`#invRows > tr[data-key="${CSS.escape(id)}"]`)

function followKeys(event: KeyboardEvent) {
  const row = event.target as HTMLElement
  // Keys pressed on something inside a row, such as its tick, are left to that element.
  if (!row.matches('tr')) return
  if (event.key === 'Enter') show(row.dataset.key)
  else if (event.key === 'Escape' && open) close()
  else if (event.key === 'ArrowDown') goTo(row.nextElementSibling, event)
  else if (event.key === 'ArrowUp') goTo(row.previousElementSibling ?? PH.$('#invQ'), event)
}

/**
 * The closing row and the "no matching" row have no tabindex, so the focus stops at the last item.
 * The event is held back only when there is somewhere to go; otherwise the key does what it does
 * in the browser.
 */
function goTo(next: Element | null | undefined, event: Event) {
  if (!(next instanceof HTMLElement) || !next.matches('[tabindex], input')) return
  event.preventDefault()
  next.focus()
  // While the pane is open it follows the focus from row to row. The search field has no key, so
  // going up to it leaves the pane as it is.
  if (open && next.dataset.key) show(next.dataset.key)
}

/**
 * Called without an id, it closes. `open` has to be set first, since both draws read it.
 */
function show(id = '') {
  open = id
  redrawRows()
  renderItemPane()
}

function close() {
  // Kept before show() empties it, to give the focus back to the row the pane belonged to. That
  // row may be gone if the filters have changed.
  const id = open
  show()
  rowOf(id)?.focus()
}

export function renderItemPane() {
  const pane = PH.$('#invPane')
  const row = PH.DB.drug(open)
  const item = PH.P[open]
  // An item deleted while it is open closes the pane as well. The old content isn't wiped, the
  // pane only loses its class.
  const isOpen = !!row && !!item && !isDeleted(item)
  pane?.parentElement?.classList.toggle('open', isOpen)
  if (pane && isOpen) draw(pane, paneOf(row, item))
}

function paneOf(row: DrugRow, item: StockRecord) {
  const { id } = row
  const t = TAV.t
  const kind = [row[TAV.lang], row.form[TAV.lang], PH.T((CATS as Partial<Record<string, Pair>>)[item.cat])]
  const packs = PH.qtyOf(id)
  // How long the stock lasts at `rate`: 30 packs at 4 a day give 7 days. A stock below zero counts
  // as 0 days. Without a rate it is false and the line is left out, hence the test against false,
  // which lets 0 days show.
  const days = item.rate > 0 && Math.floor(Math.max(0, packs) / item.rate)
  const supplier = PH.SUP[item.sup]
  return html`<header><div><h2>${PH.title(row)}</h2><small>${kind.filter(Boolean).join(' · ')}</small></div>
      <button class="btn q i" type="button" id="invClose" aria-label="${t('إغلاق', 'Close')}">${ico('x')}</button></header>
    <dl class="sums">${fact(t('المخزون', 'Stock'), PH.count(packs, 'pack'))}
      ${days !== false && fact(t('يكفي', 'Lasts'), PH.count(days, 'day'))}${fact(t('الأدنى', 'Min.'), num(item.min))}</dl>
    ${PH.scope === PH.HERE ? batches(item) : branches(id)}
    ${prices(item)}
    <dl>${fact(t('الرف', 'Shelf'), PH.locTxt(item))}${supplier && fact(t('المورّد', 'Supplier'), PH.T(supplier))}
      ${fact(t('الباركود', 'Barcode'), ltr(item.bc || '—'))}</dl>`
}

const fact = (label: string, value: unknown) => html`<div><dt>${label}</dt><dd>${value}</dd></div>`

const table = (head: unknown[], rows: Markup[]) =>
  html`<table><thead><tr>${head.map((label, place) => html`<th class="${place > 0 && 'num'}">${label}</th>`)}</tr></thead><tbody>${rows}</tbody></table>`

function batches({ b, strips }: StockRecord) {
  // filter makes a new array, so the sort doesn't reorder the record's own batches. Dates written
  // year first sort rightly as text.
  const held = b.filter(({ q }) => q > 0).sort((one, other) => (one.exp < other.exp ? -1 : 1))
  if (!held.length) return
  const t = TAV.t
  // `q` is in strips: 25 at 10 to a pack show as 2.5 packs. Where `strips` is 0, `q` is shown
  // undivided.
  return table(
    [t('التشغيلات', 'Batches'), t('الصلاحية', 'Expiry'), t('العلب', 'Packs')],
    held.map(
      (batch) =>
        html`<tr><td>${ltr(batch.no)}</td><td class="num">${state(batch)} ${ltr(batch.exp.split('-').reverse().join('/'))}</td><td class="num"><b>${num2(batch.q / (strips || 1))}</b></td></tr>`,
    ),
  )
}

function state({ exp, hold }: Batch) {
  const days = PH.daysLeft(exp)
  // A hold comes before the date, so a batch on hold that has also expired reads as on hold.
  if (hold) return html`<span class="badge danger">${TAV.t('موقوفة عن البيع', 'On hold')}</span>`
  if (days < 0) return html`<span class="badge danger">${TAV.t('منتهية', 'Expired')}</span>`
  return days < SOON && html`<span class="badge warn">${PH.count(days, 'day')}</span>`
}

const branches = (id: string) =>
  table(
    [TAV.t('الفرع', 'Branch'), TAV.t('العلب', 'Packs')],
    PH.scIds().map(
      (branch) => html`<tr><td>${PH.brShort(branch)}</td><td class="num"><b>${num(PH.qtyIn(branch, id))}</b></td></tr>`,
    ),
  )

function prices({ price, priceS, price2, cost, strips }: StockRecord) {
  const t = TAV.t
  const rows: [label: string, price: number, cost: number][] = [[t('العلبة', 'Pack'), price, cost]]
  // A strip without a price of its own takes its share of the pack price, put through up250. Its
  // margin is reckoned on the same share of the cost: 5500 for 4 strips is 1375 each.
  if (strips > 1) rows.push([t('الشريط', 'Strip'), priceS || up250(price / strips), cost / strips])
  // Wholesale is priced by the pack, so it is set against the full cost.
  if (price2) rows.push([t('الجملة', 'Wholesale'), price2, cost])
  return table(
    [t('الأسعار', 'Prices'), t('د.ع', 'IQD'), html`<span data-cap="cost">${t('الهامش', 'Margin')}</span>`],
    [
      ...rows.map(
        ([label, price, cost]) =>
          html`<tr><td>${label}</td><td class="num"><b>${num(price)}</b></td><td class="num">${margin(price, cost)}</td></tr>`,
      ),
      html`<tr data-cap="cost"><td>${t('الكلفة', 'Cost')}</td><td class="num">${num(cost)}</td><td></td></tr>`,
    ],
  )
}

function margin(price: number, cost: number) {
  // Without a cost there is nothing to reckon a margin on, and the cell stays empty.
  if (cost <= 0) return
  // To one decimal, as in the list, and rounded before it is compared with MINM: 8.57 becomes 8.6.
  const own = Math.round(PH.margin({ price, cost }) * 10) / 10
  return html`<span class="${own < MINM && 'low'}" data-cap="cost">${ltr(percent(own))}</span>`
}
