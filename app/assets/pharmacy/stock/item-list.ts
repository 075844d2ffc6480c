// The stock screen's list of items.
import { timers } from '../../cloud/timers.ts'
import { draw } from '../../draw.ts'
import { html, ico, ltr, type Markup } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { worded } from '../../shell/screens.ts'
import { latin, num } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { CATS, MINM } from '../core/constants.rules.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { createSearchPace } from '../counter/search-pace.rules.ts'
import { createItemList, type ItemFilters, inForce, type ListedItem, noFilters, type Sort } from './item-list.rules.ts'
import { addItemPane, renderItemPane, rowMarks } from './item-pane.ts'
import type { Batch } from './items.rules.ts'
import { percent } from './sale-prices.rules.ts'
import { selectionBar, tickOf, tickOfAll } from './selection.ts'

/** The least height of a row, in px. */
const ROW = 40
/** More as somebody scrolls to them. */
const INV_PAGE = 100
/** In days. */
const SOON = 90

/**
 * Arabic first, then English.
 */
const SEARCH: Pair = ['ابحث باسم الصنف أو الباركود…', 'Search by item name or barcode…']

/**
 * Set by addItemList; nothing below can search or draw a row before that.
 */
let list: ReturnType<typeof createItemList>
/**
 * What was chosen, kept as it is even where it can't apply at the moment. Searches go through
 * possible(), which narrows a copy.
 */
let filters = noFilters()
/**
 * How many rows of `found` are drawn. A new question sets it back to what fits the screen,
 * showMore raises it.
 */
let shown = 30
/**
 * The outcome of the last findItems. Drawing more rows reads it again without a new search.
 */
let found: ListedItem[] = []
/** What was searched and filtered when the rows were counted. */
let signature = ''
/**
 * Kept by the scroll listener, so that findItems needn't ask the page for its scroll position.
 */
let isScrolled = false
/**
 * Made by renderInv, which therefore has to run before findItems or categories() needs it.
 */
let collator: Intl.Collator

const search = () => PH.$('#invQ') as HTMLInputElement
const panel = () => PH.$('#invFilters') as HTMLFormElement
/**
 * With several branches in view there is no single shelf, so the shelf column, its filter and its
 * input are out of use.
 */
const isSpread = () => PH.scIds().length > 1

/**
 * Has to be in the page before addItemList runs, which puts its listeners on the filter form
 * straight away. The heads, rows, category select and form start empty and are filled by the draw
 * functions.
 */
export const itemListPanel = () => html`
  <div class="inv-q"><label class="in l">${ico('scan-barcode')}<input id="invQ" type="search" autocomplete="off" dir="auto" data-barcode
    data-ar-ph="${SEARCH[0]}" data-en-ph="${SEARCH[1]}">
    <small id="invAll"><span data-b="stockCount"></span><span data-cap="cost"> · ${worded(['بالكلفة', 'at cost'])} <span data-b="stockVal"></span></span></small>
    <small id="invFound" role="status"></small></label></div>
  <div class="fbar"><div class="seg" id="invQuick">${quick('all', ['الكل', 'All'])}${quick('low', ['تحت الحد الأدنى', 'Below minimum'], 'lowN')}${quick('soon', ['تنتهي قريباً', 'Expiring soon'], 'soonN')}${quick('expired', ['منتهية', 'Expired'], 'expN')}</div><span id="invCat"></span><span class="sp"></span>
    <button class="btn q" type="button" id="invFilter" popovertarget="invFilters"></button></div>
  ${selectionBar()}
  <form class="pop inv-filters" id="invFilters" popover aria-labelledby="invFilter"></form>
  <div class="tbl-wrap"><table class="tbl"><thead id="invCols"></thead><tbody id="invRows"></tbody></table></div>`

/** The ids of all that the search and the filters leave. */
export const foundItems = () => found.map(({ row }) => row.id)

/**
 * Builds the list and ties the screen's events to it. Clicks and choices end in change() or
 * showMore(), typing in the search goes to findItems at the pace of createSearchPace.
 */
export function addItemList({ items, branches }: Model) {
  list = createItemList({ items, branches })
  // Typing runs findItems alone, not renderInv: a key in the search changes neither the branches
  // in view nor the categories nor the open item.
  const pace = createSearchPace(timers, findItems)
  on({
    typing: [['#invQ', pace.follow]],
    choices: [['#invCat select', ({ value }) => change({ cat: value })]],
    actions: [
      ['[data-inv-quick]', ({ dataset }) => choose(dataset.invQuick)],
      ['#invCols [data-sort]', ({ dataset }) => sortBy(dataset.sort as Sort)],
      ['#invMore', showMore],
      ['#invReset', reset],
      ['#invDone', () => panel().hidePopover()],
    ],
  })
  // The pane marks the open item's row, so it needs a way to have the rows drawn again.
  addItemPane(drawRows)
  // On the form itself, since its fields are replaced whenever the panel is drawn; input events
  // bubble up to it.
  panel().addEventListener('input', readPanel)
  // Enter in a field submits the form. Without preventDefault the browser would load the page
  // anew; here it just closes the panel, as the filters already took effect while typing.
  panel().addEventListener('submit', (event) => {
    event.preventDefault()
    panel().hidePopover()
  })
  // beforetoggle fires ahead of the opening, so the panel is filled with the current filters by
  // the time it shows.
  panel().addEventListener('beforetoggle', (event) => event.newState === 'open' && drawPanel())
  document.addEventListener('langchange', () => panel().matches(':popover-open') && drawPanel())
  PH.$('#v-inventory .tbl-wrap')?.addEventListener(
    'scroll',
    ({ target }) => {
      // More rows are drawn once less than one height of the box is left below what is seen. With
      // a box of 600 px and 4000 px of content, that is when scrollTop passes 2800. #invMore
      // exists only while rows are left, which ends the loading.
      const { scrollTop, clientHeight, scrollHeight } = target as HTMLElement
      isScrolled = scrollTop > 0
      if (PH.$('#invMore') && scrollTop + 2 * clientHeight > scrollHeight) showMore()
    },
    { passive: true },
  )
}

/**
 * The way in for changes made outside the panel. An open panel is drawn again so that its fields
 * agree with the new filters; readPanel takes another way, because it must not redraw the fields
 * somebody is typing in.
 */
function change(some: Partial<ItemFilters>) {
  filters = { ...filters, ...some }
  if (panel().matches(':popover-open')) drawPanel()
  renderInv()
}

/**
 * Each sets both stock and expiry, so that choosing one button clears what another had set.
 * Category, shelf, ranges and sort stay.
 */
const QUICK: Record<string, Pick<ItemFilters, 'stock' | 'expiry'>> = {
  all: { stock: '', expiry: '' },
  low: { stock: 'low', expiry: '' },
  soon: { stock: '', expiry: '90' },
  expired: { stock: '', expiry: 'expired' },
}

const quick = (name: string, label: Pair, figure?: string) =>
  html`<button type="button" data-inv-quick="${name}">${worded(label)}${figure && html` <span class="n" data-b="${figure}"></span>`}</button>`

/**
 * No name means "all"; an unknown one changes no filter.
 */
const choose = (quick = 'all') => change(QUICK[quick] ?? {})

/**
 * The first click on a column sorts upwards, the second downwards, the third upwards again. Going
 * to another column starts upwards.
 */
const sortBy = (sort: Sort) => change({ sort, isDown: filters.sort === sort && !filters.isDown })

/**
 * The search is emptied first, because change() leads to findItems, which reads the field. The
 * category and the sort go too.
 */
function reset() {
  search().value = ''
  change(noFilters())
}

function showMore() {
  shown += INV_PAGE
  drawRows()
}

/** What the viewer or the branches in view leave of the filters. */
function possible(): ItemFilters {
  // Without the right to see costs, a margin range or a sort by margin that is still set is left
  // out: the order alone would tell which items earn more. `filters` itself isn't touched, so a
  // shelf typed earlier applies again once a single branch is in view.
  const hasCosts = PH.can('cost')
  return {
    ...filters,
    shelf: isSpread() ? '' : filters.shelf,
    margin: hasCosts ? filters.margin : [],
    sort: hasCosts || filters.sort !== 'margin' ? filters.sort : '',
  }
}

/**
 * Draws the screen anew after a change of filters, language, branches or stock. The order matters:
 * the collator sorts the categories, look() takes up the batches in view, and only then can
 * findItems filter by them. The item pane comes last.
 */
export function renderInv() {
  const locale = TAV.lang
  // Kept while the language stays the same, as a collator is costly to build.
  if (collator?.resolvedOptions().locale !== locale) collator = new Intl.Collator(locale)
  draw(
    PH.$('#invCat') as Element,
    html`<select class="in" aria-label="${TAV.t('التصنيف', 'Category')}">${options(filters.cat, [['', TAV.t('كل التصنيفات', 'All categories')], ...categories()])}</select>`,
  )
  // Without this, expiry filters and sorts would go by the batches of the branches that were in
  // view before.
  list.look()
  findItems()
  renderItemPane()
}

/** What a key in the search asks for. */
function findItems() {
  // Spaces alone count as no search.
  const typed = search().value.trim()
  const used = possible()
  // Asked before anything is drawn, when it costs nothing. Each key in the search draws what can be seen, and a few more.
  const rowsInView = Math.ceil((PH.$('#v-inventory .tbl-wrap')?.clientHeight || 1000) / ROW) + 4
  // The order to start from. Without a sort, a search keeps the order of its matches and an empty
  // search keeps this one.
  const items = PH.items()
  found = list.find(typed ? PH.searchItems(typed).map(({ item }) => item) : items, used, collator)
  // The totals of the whole stock show only when nothing narrows the list; otherwise the number
  // found takes their place. A sort alone leaves the list whole.
  const isWhole = !typed && !inForce(used)
  ;(PH.$('#invAll') as HTMLElement).hidden = !isWhole
  const told = isWhole ? '' : `${TAV.t('وُجد:', 'Found:')} ${PH.count(found.length, 'item')}`
  ;(PH.$('#invFound') as HTMLElement).textContent = told
  drawFilters(used)
  draw(PH.$('#invCols') as Element, head(used))

  ;(PH.$('#v-inventory .tbl') as HTMLElement).dataset.steady = PH.scope
  // All that decides which rows come and in which order. If it is unchanged, as when only the
  // stock moved, the number of rows and the scroll position stay, so that the list doesn't jump
  // under the reader.
  const asked = JSON.stringify([typed, PH.scope, PH.scIds(), used])
  if (asked !== signature) {
    signature = asked
    // In a box 1000 px high, 1000 / 40 + 4 = 29 rows. The same height is assumed while the box has
    // none, as when it is hidden.
    shown = rowsInView
    if (isScrolled) PH.$('#v-inventory .tbl-wrap')?.scrollTo(0, 0)
  }
  drawRows()
  PH.renderInvSelection()
}

/**
 * Draws from `found` as it stands, so showing more or opening an item costs no search. The closing
 * row comes from end().
 */
const drawRows = () => draw(PH.$('#invRows') as Element, html`${found.slice(0, shown).map(itemRow)}${end()}`)

function drawFilters(used: ItemFilters) {
  const { stock, expiry } = used
  for (const button of PH.$$('#invQuick > button')) {
    const quick = QUICK[button.dataset.invQuick ?? '']
    // Both have to match: with "low" and "90" set together in the panel, no button is lit.
    const isOn = stock === quick?.stock && expiry === quick.expiry
    button.classList.toggle('active', isOn)
    button.ariaPressed = String(isOn)
  }
  // Counted after possible(), so a filter that doesn't apply now isn't in the number.
  const set = inForce(used)
  draw(
    PH.$('#invFilter') as Element,
    html`${ico('sliders-horizontal')}<span>${TAV.t('تصفية وفرز', 'Filters and sorting')}</span>${set > 0 && html` <span class="n">${num(set)}</span>`}`,
  )
}

/** Those that the pharmacy's items have. */
function categories(): [string, string][] {
  // A set, so that each category of CATS is looked up once however many items there are.
  const used = new Set(PH.items().map(({ id }) => PH.P[id]?.cat))
  const named = Object.entries(CATS).flatMap(([key, name]): [string, string][] =>
    used.has(key as keyof typeof CATS) ? [[key, PH.T(name)]] : [],
  )
  // By the name in the current language, hence after the collator has been renewed.
  return named.sort(([, a], [, b]) => collator.compare(a, b))
}

const options = (chosen: string, all: readonly (readonly [value: string, text: string])[]) =>
  html`${all.map(([value, text]) => html`<option value="${value}" ${value === chosen && 'selected'}>${text}</option>`)}`

function head({ sort, isDown }: ItemFilters) {
  const t = TAV.t
  // The sign and aria-sort appear only on the column sorted by. A sort by margin, which only the
  // panel offers, marks none.
  const column = (name: Sort, label: string, look?: string) => html`<th class="${look}" data-sort="${name}"
    ${sort === name && html`aria-sort="${isDown ? 'descending' : 'ascending'}"`}>${label} ${sort === name && ico(isDown ? 'arrow-down' : 'arrow-up')}</th>`
  return html`<tr>${tickOfAll()}${column('name', t('الصنف', 'Item'))}<th>${t('الرف', 'Shelf')}</th>${column('stock', t('المخزون', 'Stock'), 'num')}
    ${column('expiry', t('الصلاحية', 'Expiry'), 'num')}<th class="num spare" data-cap="cost">${t('الكلفة (د.ع)', 'Cost (IQD)')}</th>${column('price', t('السعر (د.ع)', 'Price (IQD)'), 'num')}</tr>`
}

/**
 * `place` is the position among the drawn rows; rowMarks uses it to let Tab reach the first one.
 */
function itemRow(listed: ListedItem, place: number) {
  const { row, item } = listed
  const { id } = row
  // An item may carry a category that CATS doesn't have, hence the cast to a partial record.
  const category = PH.T((CATS as Partial<Record<string, Pair>>)[item.cat])
  const more = [row.form[TAV.lang], PH.coName(item.co)].filter(Boolean).map((part) => ` · ${part}`)
  return html`<tr data-key="${id}" ${rowMarks(id, place)} class="${PH.invSel[id] && 'sel'}">${tickOf(id, PH.bname(row))}<td class="two"><b>${PH.title(row)}</b><small>${row[TAV.lang]}<span class="spare">${more}</span>${category && ` · ${category}`}
      ${PH.isCtl(id) && html`<span class="badge high">${TAV.t('مراقَب', 'Controlled')}</span>`}
      ${PH.isCold(id) && html`<span class="badge info">${ico('snowflake')}${ltr('2–8°C')}</span>`}</small></td>
    <td>${isSpread() ? '—' : PH.locTxt(item)}</td>
    <td class="num two">${stockOf(id, item)}</td>
    <td class="num two">${expiryOf(listed)}</td>
    <td class="num spare" data-cap="cost">${num(item.cost)}</td>
    <td class="num two"><b>${num(item.price)}</b>${margin(item)}</td></tr>`
}

/**
 * With several branches in view, the total stands above a figure for each, and those below the
 * minimum are marked. With one, the line below holds the minimum, as a warning if the stock is
 * under it.
 */
function stockOf(id: string, { strips, min }: ListedItem['item']): Markup {
  const low = PH.lowBrs(id)
  const least = html`${TAV.t('الأدنى', 'Min.')} ${num(min)}`
  if (isSpread()) {
    const branches = PH.scIds().map(
      (branch) =>
        html`<span class="${low.includes(branch) && 'low'}">${PH.brShort(branch)} ${num(PH.qtyIn(branch, id))}</span>`,
    )
    return html`<b>${num(PH.qtyOf(id))}</b><small class="brs">${branches}</small>`
  }
  // Strips beyond whole packs: with 10 strips to a pack and a stock of 34, 4 are loose. Counted
  // for this branch only. Should `strips` be 0, the remainder is NaN, which fails the test below,
  // and nothing shows.
  const loose = PH.scope === PH.HERE ? PH.stock(id) % strips : 0
  return html`<b>${num(PH.qtyOf(id))}</b>${loose > 0 && html` <small>+${num(loose)} ${TAV.t('شريط', 'strip')}</small>`}
    <small class="line">${low.length ? html`<span class="badge warn">${TAV.t('تحت الحد الأدنى', 'Below minimum')} ${num(min)}</span>` : least}</small>`
}

function expiryOf(listed: ListedItem): Markup {
  const gone = list.expired(listed)
  // The date shown is that of the next batch still good. An item with nothing but expired batches
  // shows an expired one instead of a dash.
  const batch = list.near(listed) ?? gone[0]
  if (!batch) return html`—`
  // Named only where several branches are in view; with one it is plain where the batch lies.
  const where = isSpread() ? list.expiredAt(listed.row.id).map(PH.brShort) : []
  return html`${month(batch)}${state(gone.length > 0, PH.daysLeft(batch.exp), where)}`
}

/**
 * "2026-10" becomes "10/2026".
 */
const month = ({ exp }: Batch) => ltr(exp.split('-').reverse().join('/'))

/**
 * An expired batch outranks a near date: if the next good batch has 25 days left but another has
 * expired, only the expired badge shows. Otherwise the days show below SOON, so at 89 but not at
 * 90.
 */
function state(hasExpired: boolean, days: number, where: string[]) {
  if (hasExpired)
    return html`<small class="line"><span class="badge danger">${[TAV.t('فيها منتهية', 'Expired batch'), ...where].join(' · ')}</span></small>`
  return days < SOON && html`<small class="line"><span class="badge warn">${PH.count(days, 'day')}</span></small>`
}

/**
 * Compared with undefined, because a margin of 0 is a value and has to show. Without a cost there
 * is no line at all.
 */
function margin(item: ListedItem['item']) {
  const own = list.marginOf(item)
  return (
    own !== undefined &&
    html`<small class="line ${own < MINM && 'low'}" data-cap="cost">${TAV.t('الهامش', 'Margin')} ${ltr(percent(own))}</small>`
  )
}

function end() {
  if (!found.length) {
    return html`<tr data-key="none"><td colspan="7"><div class="empty"><b>${TAV.t('لا توجد أصناف مطابقة', 'No matching items')}</b></div></td></tr>`
  }
  // `shown` may run past the end. With 130 found it goes from 29 to 129 to 229: the text then says
  // 130 of 130, and `left`, at -99, draws no button.
  const rows = num(Math.min(found.length, shown))
  const left = found.length - shown
  const all = PH.count(found.length, 'item', { gen: true })
  return html`<tr data-key="end" class="dim"><td colspan="7"><div class="row">${TAV.t(`عرض ${rows} من ${all}`, `Showing ${rows} of ${all}`)}
    ${left > 0 && html`<button class="btn s" type="button" id="invMore">${TAV.t('عرض المزيد', 'Show more')} <span class="n">${num(left)}</span></button>`}</div></td></tr>`
}

/** Drawn when it opens: what is typed into it changes the list alone. */
function drawPanel() {
  const t = TAV.t
  // From `filters`, not possible(), so a shelf that doesn't apply now still stands in its disabled
  // field.
  const { stock, expiry, type, shelf, packs, price, margin, sort, isDown } = filters
  // `name` has to be the one that readPanel asks for.
  const choice = (name: string, label: string, chosen: string, all: [string, string][]) =>
    html`<label class="field"><span class="lab">${label}</span><select class="in" name="${name}">${options(chosen, all)}</select></label>`
  // Both inputs share one name. readPanel gets them in the order of the page, so the least has to
  // stand before the most.
  const range = (
    name: string,
    label: string,
    [least, most]: ItemFilters['packs'],
    cap?: string,
  ) => html`<div class="field" ${cap && html`data-cap="${cap}"`}><span class="lab" id="inv-${name}">${label}</span>
    <div class="pair" role="group" aria-labelledby="inv-${name}">
      <input class="in" name="${name}" inputmode="decimal" dir="ltr" value="${least}" placeholder="${t('من', 'From')}" aria-label="${t('من', 'From')}">
      <input class="in" name="${name}" inputmode="decimal" dir="ltr" value="${most}" placeholder="${t('إلى', 'To')}" aria-label="${t('إلى', 'To')}"></div></div>`
  const sorts: [string, string][] = [
    ['', t('بلا فرز', 'Not sorted')],
    ['name', t('الاسم', 'Name')],
    ['expiry', t('الصلاحية', 'Expiry')],
    ['stock', t('المخزون', 'Stock')],
    ['price', t('السعر', 'Price')],
  ]
  if (PH.can('cost')) sorts.push(['margin', t('الهامش', 'Margin')])
  draw(
    panel(),
    html`<div class="form">
    ${choice('stock', t('المخزون', 'Stock'), stock, [
      ['', t('الكل', 'All')],
      ['low', t('تحت الحد الأدنى', 'Below minimum')],
      ['out', t('نفد', 'Out of stock')],
      ['in', t('متوفر', 'In stock')],
    ])}
    ${choice('expiry', t('الصلاحية', 'Expiry'), expiry, [
      ['', t('الكل', 'All')],
      ['expired', t('فيها منتهية', 'Expired batch')],
      ['30', t('خلال 30 يوماً', 'Within 30 days')],
      ['90', t('خلال 90 يوماً', 'Within 90 days')],
      ['none', t('بلا تشغيلات', 'No batches')],
    ])}
    ${choice('type', t('النوع', 'Type'), type, [
      ['', t('الكل', 'All')],
      ['controlled', t('مراقَب', 'Controlled')],
      ['fridge', t('يُحفظ مبرّداً', 'Kept cold')],
      ['rx', t('بوصفة فقط', 'Prescription only')],
    ])}
    <label class="field"><span class="lab">${t('الرف', 'Shelf')}</span><input class="in" name="shelf" dir="auto" value="${shelf}" ${isSpread() && 'disabled'}></label>
    ${range('packs', t('العلب', 'Packs'), packs)}${range('price', t('السعر', 'Price'), price)}${range('margin', t('الهامش %', 'Margin %'), margin, 'cost')}
    ${choice('sort', t('الفرز حسب', 'Sort by'), sort, sorts)}
    <label class="field"><span class="lab">${t('الاتجاه', 'Direction')}</span><select class="in" name="isDown" ${!sort && 'disabled'}>${options(
      isDown ? '1' : '',
      [
        ['', t('تصاعدي', 'Ascending')],
        ['1', t('تنازلي', 'Descending')],
      ],
    )}</select></label></div>
    <div class="row"><button class="btn" type="button" id="invReset">${t('مسح التصفية', 'Reset filters')}</button><span class="sp"></span>
      <button class="btn" type="button" id="invDone">${t('تم', 'Done')}</button></div>`,
  )
}

/**
 * Reads the whole form at every input. It ends in renderInv and not in change(), which would
 * redraw the open panel.
 */
function readPanel() {
  // FormData leaves out disabled fields. That is why the shelf below falls back to the one already
  // held when its field is missing.
  const entries = new FormData(panel())
  const text = (name: string) => String(entries.get(name) ?? '')
  // A blank bound becomes undefined, which is no limit, and text that gives no number becomes 0.
  // So "" and "5000" give [undefined, 5000]. Two blanks give two undefined bounds, which isSet
  // treats like an empty range.
  const range = (name: string) =>
    entries
      .getAll(name)
      .map((typed) => (String(typed).trim() ? Number(latin(String(typed))) || 0 : undefined)) as ItemFilters['packs']
  const sort = text('sort') as ItemFilters['sort']
  filters = {
    ...({ stock: text('stock'), expiry: text('expiry'), type: text('type') } as Pick<
      ItemFilters,
      'stock' | 'expiry' | 'type'
    >),
    ...{ cat: filters.cat, shelf: entries.has('shelf') ? text('shelf') : filters.shelf },
    ...{ packs: range('packs'), price: range('price'), margin: range('margin'), sort, isDown: text('isDown') === '1' },
  }
  // Set directly, as the panel isn't drawn again on this path.
  const direction = panel().elements.namedItem('isDown') as HTMLSelectElement
  direction.disabled = !sort
  renderInv()
}
