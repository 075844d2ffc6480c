// What the pharmacy earns on its items: those that earn too little, each with a better price, and new prices for a whole
// category at once.
import { draw } from '../../draw.ts'
import { html, ico, ltr, type Markup } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { num } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { CATS, MINM } from '../core/constants.rules.ts'
import type {} from '../core/ph.ts'
import {
  type Change,
  marginFigures,
  type NewPrices,
  planPrices,
  pricesWith,
  setPrices,
  suggestedPrice,
} from './repricing.rules.ts'

const MARGIN_PAGE_SIZE = 25
const CHANGES = [10, 5, -5]
const FLOOR = ltr(`${MINM}%`)

/**
 * Counts from 0 and outlives each redraw; renderMarginWarnings brings it back into range when the
 * list has become shorter.
 */
let marginPage = 0
/**
 * What the bulk card has chosen. The preview and the repricing both read it, so they work from the
 * same choice.
 */
const change: Change = { category: 'supp', by: 10, isUp: true }

/**
 * The boxes start empty. renderMargins fills them by their ids once the tab is in view.
 */
export const repricingPanel = () => html`<div class="cells" id="mgFigures"></div>
  <div class="row reprice" id="bpCard"></div>
  <div class="low-margins cu-skip" data-cd="off" id="mgLow"></div>`

/**
 * Each price button asks its press reader before it acts, and that call also notes the time of the
 * press, so it has to run on every click.
 */
export function addRepricing() {
  on({
    choices: [
      ['#bpScope', ({ value }) => choose({ category: value })],
      ['#bpPct', ({ value }) => choose({ by: Number(value) })],
      ['#bpRound', ({ checked }: HTMLInputElement) => choose({ isUp: checked })],
    ],
    actions: [
      ['#bpGo', (_button, click) => isSecondOfAll(click) || repriceAll()],
      ['[data-mg-apply]', ({ dataset }, click) => isSecondOfOne(click) || applyPrice(dataset.mgApply ?? '')],
      ['[data-mg-page]', ({ dataset }) => turnPage(Number(dataset.mgPage))],
    ],
  })
  // A held Enter key would click a focused button over and over; cancelling the repeated keydown
  // stops that, while the first press still counts.
  PH.$('.margins')?.addEventListener('keydown', (event) => {
    const { key, repeat, target } = event as KeyboardEvent
    if (repeat && key === 'Enter' && (target as Element).matches('button')) event.preventDefault()
  })
  // Either event may bring the panel into view or take it away. renderMargins looks for itself and
  // returns early when it isn't shown.
  document.addEventListener('tabchange', renderMargins)
  document.addEventListener('viewchange', renderMargins)
}

/** In milliseconds. Nobody has read the next item's price, or the new ones, any sooner. */
const SOONEST = 500

/** Tells the second press of a double click or of two quick keys: prices would rise twice, or those of the next item. */
function pressReader() {
  // Minus infinity lets the very first press through, whatever its time stamp.
  let last = Number.NEGATIVE_INFINITY
  return (click: Event) => {
    const { detail, timeStamp } = click as MouseEvent
    // A click from the keyboard has detail 0, so only time can tell it from a repeat; mouse clicks
    // carry their count in detail. Refused presses move the time on too: keys at 1000, 1300 and
    // 1700 ms let only the first through, as 1700 is measured from 1300.
    const isQuick = detail === 0 && timeStamp - last < SOONEST
    last = timeStamp
    return detail > 1 || isQuick
  }
}
/**
 * Two readers with a memory each, so a press on one kind of button doesn't hold up the other.
 */
const isSecondOfAll = pressReader()
const isSecondOfOne = pressReader()

/** Other branches have prices of their own. */
const isHere = () => PH.scope === PH.HERE

/** All items are gone through only for somebody who looks at them. */
export function renderMargins() {
  if (!PH.shown('inventory') || !PH.tabOn('inv:margins')) return
  // Worked out once for both the figures and the list, so that their numbers agree.
  const figures = marginFigures(PH)
  draw(PH.$('#mgFigures') as Element, figureCells(figures))
  renderMarginWarnings(figures.low)
  renderChange()
}

function figureCells({ low, below, mean }: ReturnType<typeof marginFigures>) {
  const t = TAV.t
  const cells: [label: unknown, value: unknown, note: string, isLow?: boolean][] = [
    [
      t('متوسط الهامش فوق الكلفة', 'Average margin over cost'),
      ltr(`${mean.toFixed(1)}%`),
      t('(السعر − الكلفة) ÷ الكلفة', '(price − cost) ÷ cost'),
    ],
    [
      html`${t('هامش أقل من', 'Margin under')} ${FLOOR}`,
      num(low.length),
      t('أصناف هامشها فوق الكلفة دون الحد', 'Items whose margin over cost is under the floor'),
      low.length > 0,
    ],
    [
      t('تُباع بأقل من الكلفة', 'Selling below cost'),
      num(below),
      t('خسارة في كل علبة', 'A loss on every pack'),
      below > 0,
    ],
    [
      t('هامش اليوم من المبيعات', 'Today’s margin of sales'),
      ltr(String(PH.B.margin?.() ?? '')),
      t('الربح ÷ المبيعات — كما في التقارير', 'Profit ÷ sales — as in the reports'),
    ],
    [
      t('الربح المتوقع عند البيع', 'Expected profit when sold'),
      PH.money(PH.stockProfit()),
      t('المخزون بدون المنتهي', 'The stock without the expired'),
    ],
  ]
  return html`${cells.map(
    ([label, value, note, isLow]) =>
      html`<div><span class="l">${label}</span><b class="v ${isLow && 'low'}">${value}</b><small>${note}</small></div>`,
  )}`
}

function renderMarginWarnings(low: ReturnType<typeof marginFigures>['low']) {
  const t = TAV.t
  // The last page, counted from 0: 26 items give 1, 25 give 0, and an empty list is held at 0
  // rather than −1.
  const last = Math.max(0, Math.ceil(low.length / MARGIN_PAGE_SIZE) - 1)
  // With 26 items and the second page open, repricing one leaves 25, and the page falls back from
  // 1 to 0 instead of showing an empty table.
  marginPage = Math.min(Math.max(0, marginPage), last)
  const from = marginPage * MARGIN_PAGE_SIZE
  const page = low.slice(from, from + MARGIN_PAGE_SIZE)
  const [a, b, n] = [from + 1, from + page.length, low.length].map(num)
  // The button carries a step of −1 or 1, not a page number; turnPage adds it to the current page.
  const turn = (by: number, label: string, isOff: boolean) =>
    html`<button class="btn s" type="button" data-mg-page="${by}" ${isOff && 'disabled'}>${label}</button>`
  draw(
    PH.$('#mgLow') as Element,
    !low.length
      ? html`<div class="empty">${ico('circle-check')}<b>${t('كل الأصناف تحقق الحد الأدنى للهامش', 'Every item meets the minimum margin')}</b></div>`
      : html`<table class="tbl"><thead><tr><th>${t('الصنف', 'Item')}</th><th class="num">${t('الكلفة (د.ع)', 'Cost (IQD)')}</th><th class="num">${t('السعر (د.ع)', 'Price (IQD)')}</th>
        <th class="num">${t('الهامش', 'Margin')}</th><th class="num">${t('السعر المقترح', 'Suggested price')}</th><th>${!isHere() && whose()}</th></tr></thead><tbody>${page.map(warning)}</tbody></table>
        ${
          last > 0 &&
          html`<div class="row"><span role="status">${t(`عرض ${a}–${b} من ${n}`, `Showing ${a}–${b} of ${n}`)}</span><span class="sp"></span>
          ${turn(-1, t('السابق', 'Previous'), marginPage === 0)}${turn(1, t('التالي', 'Next'), marginPage === last)}</div>`
        }`,
  )
}

/**
 * The suggested price is only shown here. applyPrice works it out again from the record, so a cost
 * that changed in between counts.
 */
function warning({ row, item, margin }: ReturnType<typeof marginFigures>['low'][number]) {
  const t = TAV.t
  return html`<tr data-key="${row.id}"><td class="two"><b>${PH.title(row)}</b><small>${
    margin < 0 ? t('يُباع بأقل من الكلفة', 'Selling below cost') : html`${t('هامش دون', 'Margin under')} ${FLOOR}`
  }</small></td>
    <td class="num">${num(item.cost)}</td><td class="num">${num(item.price)}</td><td class="num low">${ltr(`${margin.toFixed(1)}%`)}</td>
    <td class="num"><b>${num(suggestedPrice(item))}</b></td>
    <td>${isHere() && html`<button class="btn soft s" type="button" data-mg-apply="${row.id}">${t('تطبيق السعر', 'Apply price')}</button>`}</td></tr>`
}

/** Why there is nothing to press. */
const whose = () => TAV.t(`أسعار ${PH.brShort(PH.HERE)}، وتُغيَّر هناك`, `${PH.brShort(PH.HERE)}’s prices, changed there`)

function turnPage(by: number) {
  // May step outside the list for a moment; the render that follows clamps it.
  marginPage += by
  renderMarginWarnings(marginFigures(PH).low)
}

/** One publish takes all of them to the other PCs. */
function set(planned: Pick<NewPrices, 'item' | 'prices'>[]) {
  // Prices have to be in the records before the publish and the redraw, since both come after to
  // pass on and show the new ones.
  setPrices(planned)
  PH.live?.fast?.()
  PH.renderAll()
}

function applyPrice(id: string) {
  const item = PH.P[id]
  if (!item) return
  // A function, not a list, because the redraw in set can replace the buttons; it has to look them
  // up again afterwards.
  const buttons = () => PH.$$('[data-mg-apply]')
  // Noted before the redraw. Once the repriced item leaves the list, the next item's button stands
  // in its place, and focus goes there, or to the last button if it was at the end. Without this a
  // keyboard user would lose their place.
  const place = buttons().findIndex(({ dataset }) => dataset.mgApply === id)
  // No share is passed, so strip and wholesale follow the ratio of the new pack price to the old
  // one.
  const prices = pricesWith(item, suggestedPrice(item))
  set([{ item, prices }])
  ;(buttons()[place] ?? buttons().at(-1))?.focus()
  const price = num(prices.price)
  TAV.toast(TAV.t(`حُدّث السعر إلى ${price} د.ع`, `Price updated to IQD ${price}`))
}

function choose(some: Partial<Change>) {
  // Changes the choice only; no price moves until the apply button is pressed.
  Object.assign(change, some)
  renderChange()
}

function repriceAll() {
  // Planned afresh from the prices held now, not taken from the preview. Runs therefore build on
  // each other: at +10 % rounded up, 1000 becomes 1250, and a second run makes it 1500.
  const planned = planPrices(PH, change)
  if (!planned.length) return
  set(planned)
  const count = PH.count(planned.length, 'item')
  TAV.toast(TAV.t(`حُدّثت الأسعار: ${count}`, `Prices updated: ${count}`))
}

function renderChange() {
  const card = PH.$('#bpCard') as HTMLElement
  card.hidden = !isHere()
  // Leaves before the counting and planning, which nobody would see in another branch's view.
  if (card.hidden) return
  const t = TAV.t
  const counts = new Map<string | undefined, number>()
  const items = PH.items()
  // An item without a record is counted under undefined, so it shows up in the total for all items
  // but in no category.
  for (const { id } of items) counts.set(PH.P[id]?.cat, (counts.get(PH.P[id]?.cat) ?? 0) + 1)
  const scopes = [
    ['', t('كل الأصناف', 'All items'), items.length] as const,
    ...Object.entries(CATS).map(([key, name]) => [key, PH.T(name), counts.get(key) ?? 0] as const),
  ]
  // Planned for the preview alone; the records stay as they are.
  const planned = planPrices(PH, change)
  draw(
    card,
    html`<label class="field"><span class="lab">${t('تسعير جماعي', 'Bulk pricing')}</span><select class="in" id="bpScope">${scopes.map(
      ([key, name, count]) =>
        html`<option value="${key}" ${key === change.category && 'selected'}>${name} (${num(count)})</option>`,
    )}</select></label>
    <label class="field"><span class="lab">${t('التغيير', 'Change')}</span><select class="in" id="bpPct">${CHANGES.map(
      (by) =>
        html`<option value="${by}" ${by === change.by && 'selected'}>\u2066${by > 0 ? '+' : '−'}${Math.abs(by)}%\u2069</option>`,
    )}</select></label>
    <label class="check"><input class="ck" type="checkbox" id="bpRound" ${change.isUp && 'checked'}>${t('تقريب سعر العلبة إلى أعلى', 'Round pack prices up')}</label>
    <div class="sp" role="status">${preview(planned)}</div>
    <button class="btn" type="button" id="bpGo" ${!planned.length && 'disabled'}>${t('تطبيق الأسعار', 'Apply prices')}</button>`,
  )
}

const FURTHER = [
  ['priceS', ['الشريط', 'Strip']],
  ['price2', ['الجملة', 'Wholesale']],
] as const satisfies [string, Pair][]

function preview(planned: NewPrices[]): Markup {
  const t = TAV.t
  // The first item serves as the worked example, while the counts below cover the whole plan.
  const [first] = planned
  if (!first) return html`<small>${t('لا أصناف في هذا التصنيف', 'No items in this category')}</small>`
  const { row, item, prices } = first
  const fromTo = (old: number, price: number) =>
    html`${t('من', 'from')} ${num(old)} ${t('إلى', 'to')} <b>${num(price)}</b>`
  // The difference after rounding, so it can be 0: 1000 at +5 % to the nearest is 1050, which goes
  // back to 1000 and shows the equals sign.
  const by = prices.price - item.price
  const sign = by ? ico(by > 0 ? 'arrow-up' : 'arrow-down') : '='
  const further = FURTHER.flatMap(([kind, name]) => {
    const [old, price] = [item[kind], prices[kind]]
    // Prices set by hand are absent from the plan, and ones that round back to their old value are
    // equal; neither gets an entry.
    return old && price && old !== price ? [html`${PH.T(name)} ${fromTo(old, price)}`] : []
  })
  // Counts by the new pack price. An item with a cost of 0 can't be among them, as planned prices
  // are at least 250.
  const below = planned.filter(({ item, prices }) => prices.price < item.cost).length
  return html`<small>${t('معاينة', 'Preview')} · ${t('الأصناف', 'Items')}: <b>${num(planned.length)}</b>${
    below > 0 && html` · <span class="low">${t('بأقل من الكلفة', 'Below cost')}: ${num(below)}</span>`
  }</small>
    <div>${PH.title(row)}: ${fromTo(item.price, prices.price)} <span class="dl">${sign}${num(Math.abs(by))}</span></div>
    <small>${further.map((each, place) => html`${place > 0 && ' · '}${each}`)}</small>`
}
