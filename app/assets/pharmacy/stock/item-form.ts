// The form for a new item. A scan or a name fills it in, saving clears it for the next: so a shelf is registered pack by
// pack. Items that the pharmacy has already are only told.

import { draw } from '../../draw.ts'
import type { Answer } from '../../forms/answer.rules.ts'
import type { Fields, Values } from '../../forms/entries.rules.ts'
import { addForm } from '../../forms/form.ts'
import { addProposals } from '../../forms/proposals.ts'
import { html, ico, ltr, type Markup } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { offer } from '../../shell/offer.ts'
import { named, worded } from '../../shell/screens.ts'
import { latinDigits, num } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { CATS } from '../core/constants.rules.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { dialogsByAddress } from '../core/start.ts'
import { chosenForm, type DosageForm, formChoices, formVal, plainText, UNITS, unitFor } from './dosage-forms.rules.ts'
import { addExpiredStock } from './expired-stock.ts'
import { findKnown, proposeCompanies, proposeItems } from './item-proposals.ts'
import type { NewItem } from './new-item.rules.ts'
import { marginOf, type PriceKind, percent } from './sale-prices.rules.ts'
import type { MasterRecord } from './sample-master.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** Opens the form for a new item. */
    openItem(asked?: ItemAsked): void
  }
}

/**
 * When several are given, `pkg` goes first, then `fill`, then `bc` alone; `openItem` decides this.
 */
export interface ItemAsked {
  /** Gets the new item's id. The form then closes instead of asking for the next. */
  done?(id: string): void
  /** A package of the drug library that fills it in. */
  pkg?: LibraryPackage
  /**
   * Gives way to `bc` when that barcode is already known.
   */
  fill?: { brand: string; gen: Pair; str?: string; coName?: string }
  bc?: string
}

/**
 * A package in the library's own field names. `fillFromPackage` turns them into those of a
 * `Filling`.
 */
interface LibraryPackage {
  id: string
  trade: string
  generic?: string
  strength?: string
  form?: string
  route?: string
  company?: string
  barcode?: string
}

/** What fills the form in. Without `strips` the person must say how many are in a pack. */
interface Filling extends Partial<Omit<MasterRecord, 'strips'>> {
  strips?: number
  drug?: string
  packageId?: string
  form?: DosageForm
  coName?: string
}

/**
 * What one opening of the form begins with. `message` gets the text about fields still missing and
 * decides whether to show it.
 */
interface Start {
  from?: Filling
  /** What was found, or not. */
  message?: (missing: string) => Markup
}

const STRIPS: Pair = ['عدد الأشرطة في العلبة', 'strips per pack']
/** The required fields as messages name them. */
const NAMES: Partial<Record<string, Pair>> = {
  brand: ['الاسم التجاري', 'trade name'],
  category: ['الفئة', 'category'],
  strips: STRIPS,
  cost: ['سعر الشراء', 'purchase price'],
}

let model: Model
/**
 * Set by `addItemForm`. Each call describes the form anew from its `Start`, which is how a lookup
 * replaces what the form held.
 */
let openForm: (start?: Start) => void
/** Since the form was opened. */
const session: { added: number; done?: ItemAsked['done'] } = { added: 0 }
/** The chosen company: a name that was only typed isn't kept. */
let company = ''
/** What was saved last, for whoever asked for it. */
let saved = ''

/**
 * The form is added first, because the listeners and proposals below need its dialog to exist.
 */
export function addItemForm(theModel: Model) {
  model = theModel
  addExpiredStock()
  openForm = addForm('item', describe)
  const dialog = PH.dlg('item') as HTMLDialogElement
  dialog.addEventListener('close', () => Object.assign(session, { added: 0, done: undefined }))
  // The event is heard on the whole dialog, but only a scan into the search field looks an item
  // up. One into the item's own barcode field mustn't refill the form.
  dialog.addEventListener('scan', ({ target }) => target === search() && lookUp(search().value))
  addProposals(dialog, {
    field: 'aiSearch',
    find: (typed) => proposeItems(model, typed),
    choose: lookUp,
    enter: lookUp,
  })
  addProposals(dialog, {
    field: 'aiCompany',
    find: (typed) => proposeCompanies(model, typed, company),
    choose: chooseCompany,
    atFocus: true,
  })
  // Typing in the company field drops the chosen id, or an item could be saved with a company
  // other than the one shown. `chooseCompany` sets the field by script, which fires no input
  // event, so its id stays.
  dialog.addEventListener('input', ({ target }) => {
    if (target === companyField()) company = ''
  })
  on({
    actions: [
      ['[data-ai-try]', ({ dataset }) => lookUp(dataset.aiTry ?? '')],
      ['#aiMake', makeBarcode],
    ],
  })
  offer({ openItem })
  // A missing parameter comes as null and is turned into undefined, which is what `bc` allows.
  dialogsByAddress.item = () => openItem({ bc: new URLSearchParams(location.search).get('bc') ?? undefined })
}

const search = () => PH.$('#aiSearch') as HTMLInputElement
const companyField = () => PH.$('#aiCompany') as HTMLInputElement

/**
 * Picks one of the ways to fill the form. Each of them ends in `openForm`, except a package whose
 * barcode is stocked, which goes on to `lookUp`.
 */
function openItem({ done, pkg, fill, bc }: ItemAsked = {}) {
  PH.dlg('item')?.close()
  session.done = done
  if (pkg) return fillFromPackage(pkg)
  // A barcode that is known already is left to `lookUp`, which tells that the item is stocked or
  // uses the stored record instead of the given details.
  if (fill && !(bc && findKnown(model, bc))) {
    const { brand, gen, str = '', coName } = fill
    return fillFrom({ brand, gen, str, coName, bc })
  }
  // Opened empty first, since `lookUp` returns without opening anything when the barcode is only
  // spaces.
  openForm()
  if (bc) lookUp(bc)
}

/** A barcode, a name that is typed in, or a proposal: "drug:" and the id of a row of the page's drug list. */
function lookUp(typed: string) {
  const text = typed.trim()
  if (!text) return
  // The pattern for barcodes below matches only the digits 0 to 9, so the digits are made Latin
  // first. `text` stays as typed, to serve as the name.
  const code = latinDigits(text)
  const known = findKnown(model, code)
  // Cuts off the five characters of "drug:", so "drug:abc" looks up the row "abc".
  if (text.startsWith('drug:')) return fillFromDrug(text.slice(5))
  // The form opens empty with just the message, so that an item already stocked isn't filled in
  // for saving again.
  if (known && 'item' in known) return openForm({ message: () => tellStocked(known.item) })
  if (known) return fillFrom(known.record)
  // Six digits or more and nothing else make a barcode: "123456" goes into the barcode field,
  // while "12345" or "abc 500" becomes the trade name. Either way strips is 1, so the number of
  // strips isn't asked for.
  const isBarcode = /^\d{6,}$/.test(code)
  openForm({
    from: isBarcode ? { bc: code, strips: 1 } : { brand: text, strips: 1 },
    message: isBarcode ? () => unknown(code) : undefined,
  })
}

/**
 * Runs each time the message is drawn, so the stock shown is that of the moment.
 */
function tellStocked(id: string) {
  const row = TAVDB.drug(id)
  return line(
    'warn',
    html`${TAV.t('موجود في أصنافك:', 'Already in your items:')} <b>${row && PH.title(row)}</b> ·
    ${TAV.t('المخزون', 'stock')} <b>${num(PH.packs(id))}</b>`,
  )
}

const unknown = (code: string) =>
  line(
    'warn',
    html`${TAV.t('الباركود', 'Barcode')} ${ltr(code)} ${TAV.t(
      'غير موجود في قاعدة الأدوية — أدخل تفاصيل الصنف، ويُحفظ الباركود معه',
      'is not in the medicine database — enter the item’s details; the barcode is kept with it',
    )}`,
  )

/**
 * The maker's name comes from the filling itself or else from the company's id. The message is a
 * function because `tell` calls it again after changes, with a shorter list of missing fields each
 * time one is filled.
 */
function fillFrom(from: Filling) {
  const maker = from.coName ?? model.companies.coName(from.co)
  const found = html`<b><bdi>${from.brand} ${from.str}</bdi></b>${maker && ` — ${maker}`}`
  openForm({
    from,
    message: (missing) =>
      line('ok', html`${TAV.t('وُجد في قاعدة الأدوية:', 'Found in the medicine database:')} ${found}${missing}`),
  })
}

/**
 * Only a barcode that belongs to a stocked item turns the package away. If the barcode merely has
 * a record in the medicine database, the package's own details are still used.
 */
function fillFromPackage({ id, trade, generic = '', strength, form = '', route, company, barcode }: LibraryPackage) {
  const known = barcode && findKnown(model, barcode)
  if (known && 'item' in known) {
    openForm()
    return lookUp(barcode)
  }
  // No strips are given, so `describe` makes the person enter them. The one generic name stands
  // for both languages, and an empty form becomes undefined so that no choice is made from it.
  fillFrom({
    ...{ brand: trade, gen: [generic, generic], str: strength, bc: barcode, unit: unitFor(form) },
    ...{ coName: company, packageId: id, form: form ? { form, route } : undefined },
  })
}

/**
 * An id without a row changes nothing, and the form stays as it was.
 */
function fillFromDrug(id: string) {
  const row = TAVDB.drug(id)
  if (!row) return
  // On an Arabic page the Arabic name is tried first, then the brand, then the English name.
  const brand = (TAV.lang === 'ar' && PH.ARN[id]) || row.brand || row.en
  openForm({
    from: { brand, gen: [row.ar, row.en], str: row.str.en, rx: row.rx, drug: id, strips: 1 },
    message: (missing) =>
      line('ok', html`${TAV.t('من دليل الأدوية:', 'From the drug guide:')} <b>${brand}</b>${missing}`),
  })
}

/**
 * Builds the form for one start. `from` and `confirmed` belong to this description alone, while
 * `company`, `session` and `saved` are shared with the functions outside.
 */
function describe({ from, message = welcome }: Start = {}) {
  // Replaces the company chosen for the item before, which would otherwise be saved with this one.
  company = from?.co ?? ''
  /** Confirmed as expired by a manager. */
  let confirmed = ''
  // True only for a form that was filled in without a number of strips, as from a package. An
  // empty form isn't asked and starts with 1.
  const asksStrips = !!from && !from.strips
  const fields = fieldsFor(from, asksStrips)
  type Entries = Values<typeof fields>
  return {
    title: ['إضافة صنف', 'Add item'] satisfies Pair,
    size: 'w' as const,
    fields,
    body: layOut,
    isFilled: !!from,
    // The three batch fields are left out while the stock tick is off. `slice` makes an ordinary
    // array of the readonly one.
    without: ({ hasStock }: Entries) => (hasStock ? [] : (['no', 'exp', 'packs'] as const).slice()),
    // `NAMES` has an entry for each field that can be required. One without an entry would leave a
    // gap between the commas, so a new required field needs its name there.
    missing: (names: (keyof Entries)[]): Pair => [
      `ما زال ناقصاً: ${names.map((name) => NAMES[name]?.[0]).join('، ')}`,
      `Still needed: ${names.map((name) => NAMES[name]?.[1]).join(', ')}`,
    ],
    // Besides giving the prices that follow, this redraws the message, so that its list of missing
    // fields keeps up with the entries.
    follows(values: Entries) {
      tell(message, values, asksStrips)
      return { ...(asksStrips && { strips: { value: 1 } }), ...priceFollowers(values) }
    },
    sum: () => html`${TAV.t('أُضيف في هذه الجلسة:', 'Added this session:')} <b>${PH.count(session.added, 'item')}</b>`,
    cancel: ['إغلاق', 'Close'] satisfies Pair,
    submit: (session.done
      ? ['حفظ وإضافة إلى الطلب', 'Save and add to the order']
      : ['حفظ ومسح التالي', 'Save and scan next']) as Pair,
    submitId: 'aiOk',
    cap: 'catalog',
    again: !session.done,
    // Plans the item, asks about an expired date if needed, plans again and only then applies.
    // Nothing is stored before `apply`, so a refusal on the way leaves the items as they were.
    async act(values: Entries): Promise<Answer<keyof Entries>> {
      const wish = wishOf(values, from)
      // This first plan spares the manager a question about entries that would be refused anyway.
      const first = model.newItems.plan(wish)
      if ('refusal' in first) return first
      const exp = first.opening?.exp ?? ''
      // Asks only for a date that has passed; 0 days left isn't expired yet. A date already
      // confirmed isn't asked about again if the second plan refuses and the person submits once
      // more, but a changed date is.
      if (exp && exp !== confirmed && PH.daysLeft(exp) < 0) {
        // "told" because the person has just answered the dialog themselves; the refusal points to
        // the expiry field for correcting.
        if (!(await PH.confirmExpired([[wish.brand, exp]]))) return { refusal: 'told', field: 'exp' }
        confirmed = exp
      }
      // Another PC may have taken the barcode meanwhile.
      const plan = model.newItems.plan(wish)
      if ('refusal' in plan) return plan
      // Follows the plan with no waiting in between, so nothing else on this page can change the
      // items after they were checked.
      model.newItems.apply(plan)
      PH.live?.fast?.()
      session.added++
      // Kept outside the description for `redraw`, which hands it to `done`.
      saved = plan.id
      const { bar, price } = plan.record
      return { told: [`أُضيف ${bar} — سعر العلبة ${num(price)} د.ع`, `${bar} added — pack price IQD ${num(price)}`] }
    },
    redraw() {
      const { done } = session
      PH.renderAll()
      // When the form stays open for the next item there is nobody to tell. Otherwise `done` gets
      // the id after the page was drawn with the new item.
      if (PH.dlg('item')?.open) return
      done?.(saved)
    },
  }
}

/**
 * The keys returned here are also the source of `Entries` and `Drawn`. A new field is shown only
 * once `layOut` places it, and saved only once `wishOf` passes it on.
 */
function fieldsFor(from: Filling = {}, asksStrips = false) {
  // Without a filling, the unit is the first of `UNITS` and strips is 1. When strips are asked
  // for, the field starts blank instead, so that the 1 isn't taken for an answer.
  const { brand, str, gen, cat, bc, unit = 0, strips = 1, rx, form } = from
  const auto: Pair = ['تلقائي', 'Automatic']
  return {
    brand: {
      kind: 'text',
      label: ['الاسم التجاري', 'Trade name'],
      value: brand,
      required: ['اكتب الاسم التجاري', 'Enter the trade name'],
      length: 120,
      wide: true,
    },
    strength: {
      kind: 'text',
      label: ['التركيز', 'Strength'],
      value: str,
      placeholder: ['500 mg', '500 mg'],
      length: 120,
    },
    generic: { kind: 'text', label: ['الاسم العلمي', 'Generic name'], value: gen && PH.T(gen), length: 120 },
    company: {
      ...{ kind: 'text', id: 'aiCompany', label: ['الشركة', 'Company'], length: 80 },
      value: from.coName ?? model.companies.coName(from.co),
      placeholder: ['اختر من قائمة الشركات…', 'Pick from the companies list…'],
    },
    category: {
      kind: 'select',
      label: ['الفئة', 'Category'],
      value: cat,
      required: ['اختر الفئة', 'Choose the category'],
      options: categories(),
    },
    barcode: {
      kind: 'barcode',
      id: 'aiBarcode',
      label: ['الباركود', 'Barcode'],
      value: bc,
      length: 40,
      button: GENERATE(),
    },
    shelf: { kind: 'text', label: ['الرف', 'Shelf'], placeholder: ['A-01', 'A-01'], length: 40 },
    form: {
      kind: 'select',
      label: ['الشكل الدوائي', 'Dosage form'],
      value: chosenForm(form),
      options: formChoices(form),
    },
    unit: {
      kind: 'select',
      label: ['وحدة العلبة', 'Pack unit'],
      value: String(unit),
      options: UNITS.map((name, number) => [String(number), name]),
    },
    strips: {
      kind: 'whole',
      label: ['الأشرطة في العلبة', 'Strips per pack'],
      value: asksStrips ? '' : strips,
      required: (asksStrips && ['اكتب عدد الأشرطة في العلبة', 'Enter the strips per pack']) || undefined,
      length: 6,
    },
    min: { kind: 'whole', label: ['الحد الأدنى (علب)', 'Minimum stock (packs)'], value: 1, length: 9 },
    rx: { kind: 'tick', label: ['يحتاج وصفة', 'Requires a prescription'], value: rx },
    controlled: { kind: 'tick', label: ['دواء مراقَب', 'Controlled medicine'] },
    cold: { kind: 'tick', label: ['يُحفظ مبرّداً', 'Kept cold'] },
    cost: {
      kind: 'money',
      id: 'iCost',
      label: ['سعر شراء العلبة', 'Purchase price per pack'],
      required: ['أدخل سعر شراء العلبة', 'Enter the purchase price'],
      length: 11,
    },
    pack: { kind: 'money', id: 'iPrice', label: ['سعر بيع العلبة', 'Pack sale price'], hint: auto, length: 11 },
    strip: { kind: 'money', label: ['سعر بيع المفرد (الشريط)', 'Single (strip) sale price'], hint: auto, length: 11 },
    whole: { kind: 'money', label: ['سعر الجملة', 'Wholesale price'], hint: auto, length: 11 },
    hasStock: {
      kind: 'tick',
      label: [
        'لديّ مخزون من هذا الدواء — سجّله بلا فاتورة شراء',
        'I already have stock of this medicine — record it without a purchase invoice',
      ],
    },
    no: { kind: 'text', label: ['رقم التشغيلة', 'Batch number'], length: 40 },
    exp: { kind: 'month', label: ['الصلاحية (شهر/سنة)', 'Expiry (MM/YYYY)'], length: 9 },
    packs: { kind: 'whole', label: ['الكمية (علب)', 'Quantity (packs)'], length: 7 },
  } satisfies Fields
}

const GENERATE = () =>
  html`<button class="btn q i s" type="button" id="aiMake" data-cap="catalog" ${named(['توليد', 'Generate'])}>${ico('wand-sparkles')}</button>`

/**
 * The empty choice stands first, so that no category is picked until the person does so.
 */
export function categories(): [string, Pair][] {
  const known = Object.entries(CATS as Record<string, Pair>)
  // Keys that begin with "g:" go behind the others, and the names decide within each group. For
  // "g:a" and "b" the difference is 1 - 0, so "b" comes first whatever the two are called.
  const order = (key: string) => (key.startsWith('g:') ? 1 : 0)
  known.sort(([a, nameA], [b, nameB]) => order(a) - order(b) || PH.T(nameA).localeCompare(PH.T(nameB), TAV.lang))
  return [['', ['— اختر —', '— choose —']], ...known]
}

type Drawn = Record<keyof ReturnType<typeof fieldsFor>, Markup>

/**
 * The ids here are used elsewhere: `tell` draws into `aiMsg`, and the proposals and scans go by
 * `aiSearch`.
 */
const layOut = (field: Drawn) => html`
  <div><div class="in l">${ico('scan-barcode')}<input id="aiSearch" data-barcode autocomplete="off" dir="auto"
    data-ar-ph="${SEARCH[0]}" data-en-ph="${SEARCH[1]}" placeholder="${TAV.t(...SEARCH)}"></div></div>
  <div id="aiMsg" role="status"></div>
  <div class="form">${field.brand}${field.strength}${field.generic}
    ${field.company}${field.category}${field.barcode}${field.shelf}
    ${field.form}${field.unit}${field.strips}${field.min}</div>
  <div class="row ticks">${field.rx}${field.controlled}${field.cold}</div>
  <section class="sec"><h3>${worded(['الأسعار', 'Prices'])}</h3>
    <div class="form">${field.cost}${field.pack}${field.strip}${field.whole}</div></section>
  <section class="sec">${field.hasStock}<div class="form">${field.no}${field.exp}${field.packs}</div></section>`

const SEARCH = [
  'امسح الباركود أو اكتب اسم الدواء — تُملأ تفاصيله تلقائياً',
  'Scan the barcode or type the medicine name — its details fill in automatically',
] as const

type Entries = Values<ReturnType<typeof fieldsFor>>

/**
 * An empty text and a 0 both count as missing, so a purchase price of 0 is still asked for. Strips
 * are listed only if the form asks for them, and the names follow the order of `needed`.
 */
function tell(message: NonNullable<Start['message']>, { brand, category, strips, cost }: Entries, asksStrips: boolean) {
  const needed = { brand, category, ...(asksStrips && { strips }), cost }
  const missing = Object.entries(needed).flatMap(([name, value]) => (value ? [] : [PH.T(NAMES[name])]))
  const said = missing.length ? ` · ${TAV.t('ما زال ناقصاً:', 'still needed:')} ${missing.join(TAV.t('، ', ', '))}` : ''
  draw(PH.$('#aiMsg') as Element, message(said))
}

const ICONS = { ok: 'circle-check', warn: 'triangle-alert', info: 'info' } as const

const line = (kind: keyof typeof ICONS, text: Markup) =>
  html`<div class="msg ${kind}">${ico(ICONS[kind])}<span>${text}</span></div>`

/**
 * The first three records of the master list become buttons to try, which the `data-ai-try` action
 * passes to `lookUp`. With fewer than three only the plain hint is shown.
 */
function welcome() {
  const [nexium, amlodipine, daflon] = model.master
  if (!nexium || !amlodipine || !daflon)
    return line('info', html`${TAV.t('امسح الباركود أو اكتب الاسم', 'Scan the barcode or type the name')}`)
  return line(
    'info',
    html`${TAV.t('قاعدة الأدوية:', 'Medicine database:')} ${num(12_480)}
    ${TAV.t('صنفاً · للتجربة امسح:', 'items · to try it, scan:')}
    ${[nexium, amlodipine, daflon].map(({ bc }) => html` <button type="button" data-ai-try="${bc}">${ltr(bc)}</button>`)}`,
  )
}

/** The sale prices that follow from the purchase price, until somebody types others. */
function priceFollowers({ cost, strips, category, pack, strip, whole }: Entries) {
  // An empty or zero number of strips counts as one, so the prices are always worked out for at
  // least one unit.
  const units = Math.max(1, strips)
  const auto = model.prices.priceFor(cost, units, category)
  // Works out one sale price and its hint. `typed` is 0 while nobody has entered a price, and the
  // automatic one is then used.
  const follower = (kind: PriceKind, typed: number, per = 1) => {
    // `per` brings a strip's price up to a whole pack before it is compared with the pack's cost:
    // at 10 strips of 500 each, 5,000 is set against the cost.
    const margin = marginOf((typed || auto[kind]) * per, cost)
    const said = typed ? TAV.t('مكتوب', 'Typed') : TAV.t('تلقائي', 'Automatic')
    const hint = cost
      ? html`${said}<span data-cap="cost"> · ${TAV.t('هامش', 'margin')} <span class="${margin < 10 && 'low'}">${ltr(percent(margin))}</span></span>`
      : html`${TAV.t('تلقائي من الهامش', 'Automatic from the margin')} <span data-cap="cost">${ltr(percent(auto.m[kind]))}</span>`
    // Without a purchase price the field stays blank, and the hint shows the margin that will be
    // applied.
    return { value: cost ? auto[kind] : '', hint }
  }
  // A pack of one unit has no single price, so the field is emptied and switched off. The other
  // case below sets `isOff` to false outright, or the field would stay off when strips go from 1
  // to 10.
  const single = units < 2 && {
    value: '',
    isOff: true,
    hint: html`${TAV.t('العلبة لا تُباع بالمفرد', 'The pack is not sold in singles')}`,
  }
  return {
    pack: follower('pack', pack),
    strip: single || { ...follower('strip', strip, units), isOff: false },
    whole: follower('whole', whole),
  }
}

/**
 * Turns the form's entries into the item to be planned, adding what has no field of its own: the
 * chosen company's id, the drug's id and the package's id.
 */
function wishOf(values: Entries, from: Filling = {}): NewItem {
  const { brand, strength, generic, category, barcode, form, unit, strips, min, shelf, cost } = values
  const { pack, strip, whole, rx, controlled, cold, hasStock, no, exp, packs } = values
  // The form shows the generic name in one language only. Left as filled in, the pair with both
  // languages is kept; once edited, the typed text is used for both.
  const isFilled = from.gen && PH.T(from.gen) === generic
  // Strips and minimum stock are raised to at least 1. Under `typed` go only the prices that
  // somebody entered, and the batch goes along only with the stock tick set, whatever its fields
  // hold.
  return {
    ...{ brand: plainText(brand), strength, category, barcode, shelf, cost, rx, controlled, cold, company },
    generic: isFilled ? from.gen : generic ? [generic, generic] : undefined,
    ...{ form: formVal(form), unit: Number(unit), strips: Math.max(1, strips), min: Math.max(1, min) },
    typed: { ...(pack && { pack }), ...(strip && { strip }), ...(whole && { whole }) },
    opening: hasStock ? { no, exp, packs } : undefined,
    ...{ drug: from.drug, catalogPackageId: from.packageId },
  }
}

/**
 * A pick is either a company's id or "new:" and a name, so "new:Abc" adds the company Abc. It is
 * added right away, before the item is saved.
 */
function chooseCompany(pick: string) {
  const { companies } = model
  const isNew = pick.startsWith('new:')
  const id = isNew ? companies.addCompany(plainText(pick.slice(4))).id : pick
  const field = companyField()
  field.value = companies.coName(id)
  // Only the id is saved with the item; the field just shows the name that belongs to it.
  company = id
  if (isNew) TAV.toast(TAV.t(`أُضيفت الشركة: ${field.value}`, `Company added: ${field.value}`))
}

function makeBarcode() {
  const field = PH.$('#aiBarcode') as HTMLInputElement
  field.value = model.newItems.madeBarcode()
  // Setting a value by script fires no event, so one is sent by hand for the listeners above the
  // field to take notice of the new barcode.
  field.dispatchEvent(new InputEvent('input', { bubbles: true }))
}
