// How the rows of a delivery look. The columns up to the total follow the supplier's paper.
import { html, ico, type Markup } from '../../../markup.ts'
import { named, worded } from '../../../shell/screens.ts'
import { num } from '../../../wording/numbers.rules.ts'
import type { Pair } from '../../../wording/pair.rules.ts'
import { CATS } from '../../core/constants.rules.ts'
import type { Model } from '../../core/model.ts'
import { categories } from '../item-form.ts'
import { marginOf, percent } from '../sale-prices.rules.ts'
import {
  type createEntry,
  type EntryField,
  type EntryRow,
  type Fault,
  OPTIONAL,
  type OptionalField,
  packsOf,
  realCost,
} from './entry.rules.ts'
import { isWrongExpiry } from './expiry.rules.ts'

/**
 * All that drawing needs is passed in here, so the functions below keep no state of their own
 * between two drawings.
 */
export interface EntryView {
  model: Model
  entry: ReturnType<typeof createEntry>
  rows: readonly EntryRow[]
  /** Found when saving was tried, by row. */
  faults: ReadonlyMap<string, Fault>
  /** Saved one by one. */
  single: { items: number; packs: number; total: number }
  /**
   * One switch for the whole table: the second line opens under all rows together.
   */
  hasMore: boolean
  /**
   * With no optional field on, neither the button for more fields nor the second line of a row is
   * drawn.
   */
  isOn(field: OptionalField): boolean
}

const SEARCH: Pair = ['ابحث باسم الصنف أو الباركود…', 'Search by item name or barcode…']

export const NAMES: Record<EntryField, Pair> = {
  name: ['الصنف', 'Item'],
  bc: ['الباركود', 'Barcode'],
  cat: ['التصنيف', 'Category'],
  q: ['الكمية (علب)', 'Qty (packs)'],
  bonus: ['البونص', 'Bonus'],
  cost: ['سعر الشراء', 'Purchase price'],
  price: ['سعر بيع العلبة', 'Pack sale price'],
  exp: ['الصلاحية', 'Expiry'],
  strips: ['المفرد (شريط/علبة)', 'Retail (strips/pack)'],
  loc: ['الرف', 'Shelf'],
  whole: ['سعر الجملة', 'Wholesale price'],
  floor: ['الأدنى بعد الخصم اليدوي', 'Min. after manual discount'],
  min: ['الحد الأدنى للمخزون', 'Minimum stock'],
}

/**
 * The order drives the col elements and the heads alone. The cells in drawRow, the spans in
 * entryFoot and each colspan of 9 are written by hand and have to change along with it.
 */
const COLUMNS = ['name', 'cat', 'q', 'bonus', 'cost', 'total', 'price', 'exp', 'actions'] as const
/**
 * Typed as plain strings so that includes accepts a column such as "name", which isn't in the
 * list.
 */
const FIGURES: readonly string[] = ['q', 'bonus', 'cost', 'total', 'price', 'exp']

/**
 * The total is worked out and not entered, so it has no name in NAMES and gets its words here.
 */
const headOf = (column: (typeof COLUMNS)[number]) =>
  column === 'actions'
    ? html`<th><span class="sr">${worded(['إجراءات', 'Actions'])}</span></th>`
    : html`<th class="${FIGURES.includes(column) && 'num'}">${worded(column === 'total' ? ['الإجمالي', 'Total'] : NAMES[column])}</th>`

/**
 * The frame carries both languages at once, while rows and foot are drawn in the current one.
 * entRows and entFoot start out empty; entryRows and entryFoot make what belongs in them.
 */
export const entryPanel = () => html`
  <div class="inv-q"><div class="in l">${ico('scan-barcode')}<input id="entQ" type="search" autocomplete="off" dir="auto"
    data-ar-ph="${SEARCH[0]}" data-en-ph="${SEARCH[1]}"><kbd>F2</kbd></div></div>
  <div class="tbl-wrap cu-skip" data-cd="off"><table class="tbl none" id="entTable">
    <colgroup>${COLUMNS.map((column) => html`<col class="${column}">`)}</colgroup>
    <thead><tr>${COLUMNS.map(headOf)}</tr></thead><tbody id="entRows"></tbody>
    <tbody class="rest"><tr><td colspan="9"><div class="empty"><b>${worded(['امسح أول علبة من الوجبة، أو اكتب اسمها', 'Scan the first pack of the delivery, or type its name'])}</b></div></td></tr></tbody>
    <tfoot id="entFoot"></tfoot></table></div>`

/** Beside the tabs. */
export const entryActions = () => html`
  <button class="btn q" type="button" id="entClear" data-tabonly="inv:entry">${ico('trash-2')}${worded(['إفراغ', 'Clear'])}</button>
  <button class="btn" type="button" id="entManual" data-cap="catalog" data-tabonly="inv:entry" data-here>${ico('plus')}${worded(['إدخال يدوي', 'Add manually'])}</button>`

/** What is wrong with a row now. An expired month is told at once, the rest when saving was tried. */
export function faultShown({ entry, faults }: EntryView, row: EntryRow): Fault | undefined {
  // A fault from saving goes before the checks below, for as long as the map holds one for this
  // row number.
  const tried = faults.get(row.no)
  if (tried) return tried
  // "13" is wrong at once, as no month starts so. "05/2" may still become a date and is told only
  // after the field was left.
  if (isWrongExpiry(row.exp, !!row.isLeft)) return { field: 'exp', refusal: ['تاريخ غير صحيح', 'Invalid date'] }
  // 05/2027 is 05/20 while it is typed.
  if (!entry.isExpired(row) || row.confirmed || (row.exp.endsWith('/20') && !row.isLeft)) return
  // The mark isExpired makes outputs offer the manager's button and lets entryFoot count the row
  // as expired. Once the row is confirmed, this point isn't reached.
  return { field: 'exp', refusal: ['منتهية', 'Expired'], isExpired: true }
}

/** What follows from the entries, by its place in the row. */
export function outputs(view: EntryView, row: EntryRow): Record<'total' | 'cost' | 'price' | 'exp' | 'cat', Markup> {
  const { q = 0, bonus = 0, cost = 0 } = row
  const t = TAV.t
  // Without a typed price, the margin is shown for the suggested one; with neither it is 0 and the
  // hint stays away.
  const price = row.price || view.entry.suggested(row) || 0
  const fault = faultShown(view, row)
  // Until there is a quantity, the purchase price itself stands in as the cost. With a cost of
  // 1,000 and no quantity, a price of 900 is already told to be below cost, and 1,500 shows a
  // margin.
  const real = q ? realCost(row) : cost
  // The keys are the data-out places that drawRow sets up. For an expired row the place under the
  // category holds the button for taking it in, instead of the one for more fields.
  return {
    total: html`${q * cost > 0 && num(q * cost)}`,
    cost: html`${bonus > 0 && (!q || cost > 0) && html`${t('الكلفة الفعلية', 'Real cost')} ${num(realCost(row))}`}`,
    price: html`${
      price > 0 &&
      real > 0 &&
      html`<span data-cap="cost" class="${price < real && 'fault'}">${
        price < real
          ? t('أقل من الكلفة', 'Below cost')
          : html`${t('الهامش', 'Margin')} ${percent(marginOf(price, real))}`
      }</span>`
    }`,
    exp: fault
      ? html`<span class="fault">${ico('circle-alert')}${PH.T(fault.refusal)}</span>`
      : html`<span class="hint"><kbd>Enter</kbd> ${t('الحقل التالي', 'Next field')}</span>`,
    cat: fault?.isExpired
      ? html`<button class="btn t danger" type="button" data-ent-save>${ico('lock')}${t('إدخال — رمز المدير', 'Take in — manager PIN')}</button>`
      : html`${
          OPTIONAL.some(view.isOn) &&
          html`<button class="btn t more" type="button" data-ent-more aria-expanded="${view.hasMore}">${ico(view.hasMore ? 'minus' : 'plus')}${t('حقول أخرى', 'More fields')}</button>`
        }`,
  }
}

interface Look {
  value?: unknown
  placeholder?: unknown
  look?: string
  /**
   * Text may run to 120 characters in either direction of writing, and length is then ignored.
   */
  isText?: boolean
  /**
   * Without a length of its own, a money field takes 11 characters and another number field 9.
   */
  isMoney?: boolean
  /** In characters. */
  length?: number
}

export function entryRows(view: EntryView) {
  return html`${view.rows.map((row) => drawRow(view, row))}`
}

/**
 * Two things decide the look of a row. With an id it is an item in stock, whose category and
 * strips are shown but not entered; without one it is new and gets a badge and a choice of
 * category. If isTyped is set, name and barcode are fields as well.
 */
function drawRow(view: EntryView, row: EntryRow) {
  const { entry, model } = view
  const { no, id, isTyped, name, bc, cat, q, bonus, cost, exp } = row
  const t = TAV.t
  const item = entry.itemOf(row)
  const drug = id && model.items.DB.drug(id)
  const out = outputs(view, row)
  const fault = faultShown(view, row)
  // Undefined leaves the field empty so that its placeholder shows, while a typed 0 stays visible
  // as 0.
  const amount = (value: number | undefined) => (value === undefined ? '' : num(value))
  // The fields of a row are built here, apart from the category's select. data-ent names the
  // field, and the one that the row's fault points to is marked invalid, so a fault marks at most
  // one field.
  const input = (
    field: EntryField,
    { value, placeholder, look = '', isText, isMoney, length = isMoney ? 11 : 9 }: Look = {},
  ) =>
    html`<input class="in s ${look}" data-ent="${field}" value="${value}" placeholder="${placeholder}" autocomplete="off"
      aria-label="${PH.T(NAMES[field])}" ${isText ? html`dir="auto" maxlength="120"` : html`dir="ltr" inputmode="numeric" maxlength="${length}"`}
      ${isMoney && 'data-money'} ${fault?.field === field && html`aria-invalid="true"`}>`
  const output = (place: keyof typeof out) => html`<small data-out="${place}">${out[place]}</small>`

  // A row that was typed by hand may have neither a drug nor a generic name; then nothing is
  // shown.
  const known = drug ? drug[TAV.lang] : row.from?.generic && PH.T(row.from.generic)
  const badge = !id && html`<span class="badge info">${t('جديد', 'New')}</span>`
  const about = html`<small>${known}${id && html`<span class="held"> · ${t('المخزون', 'stock')} ${num(PH.packs(id))}</span>`}</small>`
  const unknown = t('الباركود غير موجود في كتالوج الأدوية', 'Barcode not found in the medicine catalog')
  const title = isTyped
    ? html`<div class="typed">${input('name', { value: name, isText: true, placeholder: t('اسم الصنف', 'Item name') })}${badge}</div>
      <small class="code">${input('bc', { value: bc, length: 40, placeholder: t('الباركود', 'Barcode') })}${
        row.isUnknown && html`<span title="${unknown}">${unknown}</span>`
      }</small>`
    : html`<b>${drug ? PH.title(drug) : html`<bdi>${name} ${row.from?.strength}</bdi>`}</b> ${badge}${about}`
  // The cast admits that an item's category may be missing from CATS; such an item shows a dash.
  const category = id
    ? html`<span class="cat">${item && PH.T((CATS as Partial<Record<string, Pair>>)[item.cat] ?? ['—', '—'])}</span>`
    : html`<select class="in s" data-ent="cat" aria-label="${PH.T(NAMES.cat)}" ${fault?.field === 'cat' && html`aria-invalid="true"`}>${categories().map(
        ([key, label]) => html`<option value="${key}" ${key === cat && 'selected'}>${PH.T(label)}</option>`,
      )}</select>`
  // The suggestion stands in the field as a value and not as a placeholder. Just the class
  // "typed", set further down from row.price, tells the two apart.
  const price = row.price ?? entry.suggested(row)
  // Functions, so that a field is built only if it is shown. The Record type demands an entry here
  // for every new OptionalField.
  const extras: Record<OptionalField, () => Markup> = {
    // The strips of an item in stock are fixed, so a delivery shows them without a field.
    strips: () =>
      item ? html`<b>${num(item.strips)}</b>` : input('strips', { value: amount(row.strips), placeholder: 1 }),
    loc: () => input('loc', { value: row.loc, isText: true }),
    // The placeholder is the item's present wholesale price, 0 if it has none; a new item has no
    // placeholder here.
    whole: () =>
      input('whole', { value: amount(row.whole), isMoney: true, placeholder: item && num(item.price2 ?? 0) }),
    floor: () =>
      input('floor', { value: amount(row.floor), isMoney: true, placeholder: num(item?.discountFloor ?? 0) }),
    // A new item shows 1 as its minimum, an item in stock its own.
    min: () => input('min', { value: amount(row.min), placeholder: num(item?.min ?? 1) }),
  }
  const shown = OPTIONAL.filter(view.isOn)
  // The second line has the key of the first with a "+", so that the two stay distinct, but the
  // same data-row, as both belong to one entry.
  return html`<tr data-key="${no}" data-row="${no}" class="${fault && 'bad'}">
    <td class="name">${title}</td><td class="cat">${category}${output('cat')}</td>
    <td class="num">${input('q', { value: amount(q), placeholder: 0 })}</td>
    <td class="num">${input('bonus', { value: amount(bonus), placeholder: 0 })}</td>
    <td class="num">${input('cost', { value: amount(cost), isMoney: true })}${output('cost')}</td>
    <td class="num"><b data-out="total">${out.total}</b></td>
    <td class="num">${input('price', { value: amount(price), isMoney: true, look: row.price ? 'typed' : '' })}${output('price')}</td>
    <td class="num">${input('exp', { value: exp, placeholder: 'MM/YY' })}${output('exp')}</td>
    <td class="acts"><button class="btn q i s save" type="button" data-ent-save ${named(['حفظ هذا السطر', 'Save this row'])}>${ico('check')}</button><button
      class="btn q i s" type="button" data-ent-x ${named(['إزالة', 'Remove'])}>${ico('x')}</button></td></tr>${
        view.hasMore &&
        shown.length > 0 &&
        html`<tr data-key="${no}+" data-row="${no}" class="extra ${fault && 'bad'}"><td colspan="9"><div>${shown.map(
          (field) =>
            html`<label class="field"><span class="lab">${PH.T(NAMES[field])}</span>${extras[field]()}</label>`,
        )}</div></td></tr>`
      }`
}

const sumOf = (total: number) =>
  TAV.lang === 'ar' ? html`<b>${num(total)}</b> <small>د.ع</small>` : html`<small>IQD</small> <b>${num(total)}</b>`

/** The sums stand under their columns, to be compared with the paper. */
export function entryFoot(view: EntryView) {
  const { rows, single } = view
  // After the last row was saved singly the foot stays, to tell what was saved; "Save all" is then
  // disabled.
  if (!rows.length && !single.items) return html``
  const t = TAV.t
  // The unit stands to the left of the sum in both languages: there the next column lies, or the one before.
  const isArabic = TAV.lang === 'ar'
  const sum = (of: (row: EntryRow) => number) => rows.reduce((all, row) => all + of(row), 0)
  // faultShown gives at most one fault for a row, so the length of this list is the number of rows
  // with a fault.
  const wrong = rows.flatMap((row) => faultShown(view, row) ?? [])
  const gone = wrong.filter(({ isExpired }) => isExpired).length
  // Expired rows are told first and alone: with one expired and two incomplete rows the button
  // says one item expired. The incomplete ones are counted once no expired row is left.
  const told = gone
    ? `${PH.count(gone, 'item')} ${t('منتهي الصلاحية', 'expired')}`
    : `${PH.count(wrong.length, 'item')} ${t('ينقصه شيء', 'still missing something')}`
  // The unit is written twice, each time empty in one language, so it comes before the sum in
  // English and after it in Arabic.
  const saved = `${t('حُفظ منفرداً:', 'Saved singly:')} ${PH.count(single.items, 'item')} · ${TAV.t('', 'IQD ')}${num(single.total)}${t(' د.ع', '')}`
  // The spans add up to the nine columns: 2, 1, 1, then 2 for cost and total, then 3. In Arabic an
  // empty cell takes the cost column and the sum has the total column to itself; in English the
  // sum spans both. Figures not yet entered count as 0.
  return html`<tr><td colspan="2"><b>${PH.count(rows.length, 'item')} · ${PH.count(sum(packsOf), 'pack')}</b>${
    wrong.length > 0 &&
    html`<button class="btn t danger" type="button" id="entWrong">${ico('circle-alert')}${told}</button>`
  }${single.items > 0 && html`<small>${saved}</small>`}</td>
    <td class="num"><b>${num(sum(({ q = 0 }) => q))}</b></td><td class="num"><b>${num(sum(({ bonus = 0 }) => bonus))}</b></td>
    ${isArabic && html`<td></td>`}<td class="num total" colspan="${isArabic ? 1 : 2}">${sumOf(sum(({ q = 0, cost = 0 }) => q * cost))}</td>
    <td class="go" colspan="3"><button class="btn p l" type="button" id="entAll" ${!rows.length && 'disabled'}>${t('حفظ الكل', 'Save all')} <kbd>Ctrl Enter</kbd></button></td></tr>`
}
