// The basket of the current sale: one row for each item, then its sums and what one does with it.
import { draw } from '../../draw.ts'
import type { Severity } from '../../drugs/check.rules.ts'
import { html, ico, ltr, type Markup } from '../../markup.ts'
import type { DrugRow } from '../stock/items.rules.ts'
import { markOf } from './marks.ts'
import { counter } from './model.ts'
import { worstAlerts } from './safety.rules.ts'
import { renderSafety, safety } from './safety.ts'
import { type BasketLine, lineCount, type UnlistedItem } from './sale.rules.ts'

/** A batch that expires sooner is marked. */
const SOON_DAYS = 90

/** Cost and profit show only while somebody looks at them. */
let showsProfit = false

/** The worst safety alert of each item. */
let worst: ReturnType<typeof worstAlerts> = new Map()

/**
 * Flips a flag that `sums` reads while drawing, so the redraw is what makes the change visible.
 * Without the right to see costs the flag does not last: `sums` puts it back to false in the same
 * redraw.
 */
export function toggleProfit() {
  showsProfit = !showsProfit
  renderCart()
}

/**
 * Draws the whole cart from the current sale. The order matters: unsellable items are dropped
 * before the lines are read, the safety check runs on what remains, and the rows are built after
 * `worst` is filled. The buttons come last, judged by the sale as drawn.
 */
export function renderCart() {
  const removed = counter.dropUnsellable()
  if (removed) TAV.toast(PH.T(removed), 'info')
  const { lines, other } = PH.sale()
  const state = safety.check(PH.sale())
  // `lineHTML` reads this variable instead of taking an argument, so it must be set before the
  // rows are built; otherwise they would show the alerts of the previous drawing.
  worst = worstAlerts(state.alerts)
  safety.ackCheck(PH.sale(), state)
  renderSafety(state)
  // An unlisted item gets two numbers: its index in `other`, which its buttons carry, and the
  // number shown, which goes on after the listed lines. With 3 lines, the first unlisted item has
  // index 0 and shows 4.
  const rows = [...lines.map(lineHTML), ...other.map((item, i) => otherHTML(item, i, lines.length + i + 1))]
  draw(PH.$('#cartHead') as Element, head())
  draw(PH.$('#cartList') as Element, rows.length ? html`${rows}` : emptyBasket())
  draw(PH.$('#cartSums') as Element, sums())
  showWhatIsPossible()
}

/**
 * The first half of each pair becomes a `c-` class that the cells of `lineHTML` and `otherHTML`
 * also carry, so a column renamed here must be renamed there too.
 */
function head() {
  const columns: [cell: string, label: string][] = [
    ['n', '#'],
    ['item', TAV.t('الصنف', 'Item')],
    ['batch', TAV.t('التشغيلة · الصلاحية', 'Batch · expiry')],
    ['unit', TAV.t('الوحدة', 'Unit')],
    ['qty', TAV.t('الكمية', 'Qty')],
    ['price', TAV.t('السعر', 'Price')],
    ['total', TAV.t('الإجمالي', 'Total')],
    ['x', ''],
  ]
  return html`${columns.map(([cell, label]) => html`<span class="c-${cell}">${label}</span>`)}`
}

export function lineHTML(line: BasketLine, index: number) {
  const { id, q, u } = line
  // The cast takes for granted that the id is in the drug list: `row.form` below would throw on a
  // missing row.
  const row = PH.DB.drug(id) as DrugRow
  const price = counter.unitPrice(line)
  const severity = worst.get(id)
  return html`<li class="cline" data-key="${id}" data-line="${id}">
    <span class="c-n">${index + 1}</span>
    <span class="c-item">
      <b>${PH.title(row)}${severity && alertMark(severity)}</b>
      <small>${PH.pn(row)} · ${row.form[TAV.lang]}
        ${PH.isCtl(id) && html`<span class="badge high">${ico('lock')}${TAV.t('مراقَب', 'Controlled')}</span>`}
        ${PH.isCold(id) && html`<span class="badge info">${ico('snowflake')}${TAV.t('تبريد', 'Cold')}</span>`}</small>
    </span>
    <span class="c-batch">${batchCell(line)}</span>
    <span class="c-unit">${unitCell(id, u)}</span>
    ${quantity(q, html`data-qty="${id}"`)}
    ${amounts(price, q)}
    ${removeButton(html`data-rm="${id}"`)}
  </li>`
}

/**
 * The icon has no text of its own, so the severity is given in words twice: as the label for
 * screen readers and as the tooltip.
 */
function alertMark(severity: Severity) {
  const word = TAVDB.SEV[severity][TAV.lang]
  return html` <span class="found sev-${severity}" role="img" aria-label="${word}" title="${word}">${ico('triangle-alert')}</span>`
}

/**
 * Unlike a stock line, the item brings its own price and has no batch or choice of unit.
 * `data-key` is made from the item and not from its index, because indexes shift when an earlier
 * item is removed.
 */
export function otherHTML(item: UnlistedItem, index: number, number: number) {
  const { name, price, q } = item
  const outside = TAV.t('خارج المخزون', 'Not in the stock counts')
  return html`<li class="cline" data-key="other ${markOf(item)}" data-line="other ${index}">
    <span class="c-n">${number}</span>
    <span class="c-item">
      <b>${name}</b>
      <small>${outside} <span class="badge dash">${TAV.t('غير مدرج', 'Unlisted')}</span></small>
    </span>
    <span class="c-batch" title="${outside}">—</span>
    <span class="c-unit"><span>${TAV.t('قطعة', 'Piece')}</span></span>
    ${quantity(q, html`data-oqty="${index}"`)}
    ${amounts(price, q)}
    ${removeButton(html`data-orm="${index}"`)}
  </li>`
}

/**
 * Shows the batch that `batchOf` settles on, which may differ from the picked one once that is no
 * longer sellable. The cell stays empty when no batch can be sold.
 */
function batchCell(line: BasketLine) {
  const batches = PH.sellable(line.id)
  const chosen = counter.batchOf(line)
  if (!chosen) return
  const days = PH.daysLeft(chosen.exp)
  // Either false or a badge: 89 days left gives the badge, 90 does not. The exact expiry goes in
  // its tooltip, as the badge can take the place of the date.
  const soon =
    days < SOON_DAYS &&
    html`<span class="badge warn s" title="${chosen.exp.split('-').reverse().join('/')}">${TAV.t(`تنتهي بعد ${PH.count(days, 'day')}`, `${PH.count(days, 'day')} left`)}</span>`
  // With a single batch there is nothing to choose, so plain text is enough, and the badge
  // replaces the date instead of standing beside it.
  if (batches.length < 2) {
    return html`<span class="no">${ltr(chosen.no)}</span>${soon || html`<span class="exp">${expiry(chosen.exp)}</span>`}`
  }
  // The selected option is found by identity, so `sellable` and `batchOf` must hand out the same
  // batch objects; copies would leave no option marked.
  return html`<select class="batch ${soon && 'soon'}" data-batch="${line.id}" aria-label="${TAV.t('التشغيلة', 'Batch')}">
      <button><selectedcontent></selectedcontent></button>
      ${batches.map(
        (batch) =>
          html`<option value="${batch.no}" ${batch === chosen && html`selected`}><span><span class="no">${ltr(batch.no)}${ico('chevron-down')}</span><span class="exp">${expiry(batch.exp)}</span></span></option>`,
      )}
    </select>${soon}`
}

/** "04/2027" */
export function expiry(month: string) {
  return ltr(month.split('-').reverse().join('/'))
}

function unitCell(id: string, unit: BasketLine['u']) {
  const pack = TAV.t('علبة', 'Pack')
  // An item with one strip, or with no strip count, is sold by the pack alone and gets no switch.
  if ((PH.P[id]?.strips ?? 1) < 2) return html`<span>${pack}</span>`
  const button = (value: BasketLine['u'], label: string) =>
    html`<button type="button" class="${unit === value && 'active'}" aria-pressed="${unit === value}" data-unit="${value}" data-of="${id}">${label}</button>`
  return html`<span class="seg s">${button('pack', pack)}${button('strip', TAV.t('شريط', 'Strip'))}</span>`
}

/**
 * Serves both kinds of rows: `mark` is the attribute that says which row the buttons belong to,
 * and `data-by` is the step. Less stays enabled at 1, where the basket rules take the row out.
 */
function quantity(q: number, mark: Markup) {
  const [less, more] = [TAV.t('أقل', 'Less'), TAV.t('أكثر', 'More')]
  return html`<span class="c-qty step" role="group" aria-label="${TAV.t('الكمية', 'Qty')}">
    <button type="button" ${mark} data-by="-1" aria-label="${less}" title="${less}">${ico('minus')}</button><b>${PH.num(q)}</b>
    <button type="button" ${mark} data-by="1" aria-label="${more}" title="${more}">${ico('plus')}</button>
  </span>`
}

const amounts = (price: number, q: number) => html`<span class="c-price">${PH.num(price)}</span>
  <span class="c-total"><b>${PH.num(price * q)}</b><small>${ltr(`× ${PH.num(price)}`)}</small></span>`

function removeButton(mark: Markup) {
  const label = TAV.t('حذف', 'Remove')
  return html`<button class="c-x btn q i" type="button" ${mark} aria-label="${label}" title="${label}">${ico('x')}</button>`
}

function emptyBasket() {
  return html`<li class="empty" data-key="empty">${ico('shopping-basket')}
    <b>${TAV.t('السلة فارغة', 'The cart is empty')}</b>
    <span>${TAV.t('ابحث وأضف الأدوية للبدء', 'Search and add medicines to start')} <kbd>${PH.posKeys().search}</kbd></span>
  </li>`
}

function sums() {
  const { units, cost, profit } = PH.calc()
  const lines = lineCount(PH.sale())
  const isOffered = PH.ui.on('pos', 'bits', 'profit') && PH.can('cost')
  // Resets the flag as well as hiding the figures, so they do not reappear by themselves once the
  // button is offered again.
  if (!isOffered) showsProfit = false
  const label = TAV.t('الكلفة والربح', 'Cost and profit')
  // The percentage is profit over cost, not over the price: a cost of 8,000 and a profit of 2,000
  // give 25.0%. A cost of 0 gives 0.0% instead of a division by zero.
  return html`<span data-key="count"><b>${PH.num(lines)}</b> ${PH.count(lines, 'line', { bare: true })} · <b>${PH.num(units)}</b> ${PH.count(units, 'unit', { bare: true })}</span>
    ${isOffered && html`<button class="btn q i s" type="button" data-key="eye" data-cap="cost" data-act="profit" aria-pressed="${showsProfit}" aria-label="${label}" title="${label}">${ico(showsProfit ? 'eye-off' : 'eye')}</button>`}
    ${
      showsProfit &&
      html`<span data-key="profit" data-cap="cost">${TAV.t('الكلفة', 'Cost')} <b>${PH.num(cost)}</b> · ${TAV.t('الربح', 'Profit')} <b>${ltr(PH.num(profit))}</b> · ${TAV.t('فوق الكلفة', 'Over cost')} <b>${ltr(`${(cost ? (profit / cost) * 100 : 0).toFixed(1)}%`)}</b></span>`
    }`
}

function showWhatIsPossible() {
  const { hist } = PH.sale()
  const disable = (act: string, isOff: boolean) => {
    for (const button of PH.$$<HTMLButtonElement>(`.pos-foot [data-act="${act}"]`)) button.disabled = isOff
  }
  disable('clear', !lineCount(PH.sale()))
  disable('undo', !hist.length)
  // Looks at the listed lines alone, so a cart with nothing but unlisted items can be cleared but
  // offers no labels.
  disable('labels', !PH.sale().lines.length)
}
