// A new item of the pharmacy, whichever screen asks for it: checked and planned first, then written all at once.
import { num } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import { CATS } from '../core/constants.rules.ts'
import type { Journal } from '../counter/journal.rules.ts'
import { type DosageForm, plainText, setFlag, setForm, unitOf } from './dosage-forms.rules.ts'
import { mk } from './drug-rows.rules.ts'
import type { DrugRow, Items } from './items.rules.ts'
import { expOk } from './receiving.rules.ts'
import { PRICES, type PriceKind, type SalePrices } from './sale-prices.rules.ts'
import { isDeleted, type StockRecord } from './stock-record.rules.ts'

export interface NewItem {
  /** The trade name. */
  brand: string
  /** The generic name; the trade name without one. */
  generic?: Pair
  strength?: string
  category: string
  /** One is made when it is missing. */
  barcode?: string
  /** The number of the pack unit. */
  unit?: number
  form?: DosageForm
  /** In a pack. */
  strips?: number
  /** In packs. */
  min?: number
  rx?: boolean
  controlled?: boolean
  cold?: boolean
  shelf?: string
  /** The maker's id. */
  company?: string
  /** The supplier's place in the supplier list. */
  supplier?: number
  /** Of one pack. */
  cost: number
  /** What the last invoice said of a pack, where bonus packs make it cost less. */
  buy?: number
  /** It came as a bonus: it has no cost, but a typed sale price. */
  isFree?: boolean
  /** The lowest price of a pack that a discount may reach. */
  floor?: number
  /** Sale prices that a person typed; the others follow from the margins. */
  typed?: Partial<Record<PriceKind, number>>
  /** The wholesale price, where it neither follows from the margins nor was typed. */
  whole?: number
  /** Stock that is on the shelf already. */
  opening?: { no?: string; exp: string; packs: number }
  /** The row of the page's drug list that it was filled from. */
  drug?: string
  catalogPackageId?: string
}

export type NewItemField = 'brand' | 'category' | 'barcode' | 'strips' | 'min' | 'cost' | PriceKind | 'exp' | 'packs'

/** Beyond these another PC, and this one on the next morning, would refuse the record. */
export const MOST = { strips: 1000, amount: 1_000_000_000, units: 1_000_000 }

/** Stock of an item that the pharmacy has. */
export interface MoreStock {
  id: string
  no?: string
  exp: string
  packs: number
  /** Of one pack, bonus packs included. */
  cost: number
  /** What changes of the item with it. */
  change?: Partial<Omit<StockRecord, 'b'>>
}

export interface Refusal {
  refusal: Pair
  field: NewItemField
}

/** For an item without a supplier: 0 is the first of the list. */
export const NO_SUPPLIER = -1

interface Plan {
  id: string
  /** New in the page's drug list. */
  row?: DrugRow
  record: StockRecord
  opening?: { no: string; exp: string; packs: number }
}

export interface NewItemOptions {
  items: Pick<Items, 'P' | 'DB' | 'ARN' | 'addBatch'>
  prices: Pick<SalePrices, 'priceFor'>
  clock: Pick<PharmacyClock, 'ms'>
  log: Journal['log']
  random?: () => number
}

export type NewItems = ReturnType<typeof createNewItems>

export function createNewItems({ items, prices, clock, log, random = Math.random }: NewItemOptions) {
  const { P, DB } = items
  let made = 0

  /** The item that has the barcode. */
  const takenBy = (barcode: string) =>
    Object.keys(P).find((id) => {
      const item = P[id]
      return item?.bc === barcode && !isDeleted(item)
    })

  const allBarcodes = () => new Set(Object.values(P).map((item) => item?.bc))

  /** An in-house barcode that no item has, nor the set. */
  function madeBarcode(others?: ReadonlySet<string>, taken = allBarcodes()) {
    const five = () => String(Math.floor(random() * 100_000)).padStart(5, '0')
    for (;;) {
      const code = `629${five()}${five()}`
      if (!taken.has(code) && !others?.has(code)) return code
    }
  }

  function madeId() {
    const drawn = Math.floor(random() * 36 ** 4)
    return `n${clock.ms().toString(36)}${drawn.toString(36).padStart(4, '0')}${made++}`
  }

  /** A row of the list means this medicine in this strength alone. */
  function drugRow({ drug = '', strength = '' }: NewItem) {
    const row = DB.drug(drug)
    return row && !P[drug] && [row.str.ar, row.str.en].includes(strength) ? row : undefined
  }

  function plan(
    wish: NewItem,
    barcodes = { isTaken: (code: string) => !!takenBy(code), make: () => madeBarcode() },
  ): Plan | Refusal {
    const brand = plainText(wish.brand)
    const { category, cost, min = 1, strips = 1, typed = {}, opening } = wish
    const barcode = plainText(wish.barcode, 40)
    const packs = opening?.packs || 0
    const checks: [field: NewItemField, isWrong: boolean, refusal: Pair][] = [
      ['brand', !brand, ['اكتب الاسم التجاري', 'Enter the trade name']],
      ['category', !category, ['اختر الفئة', 'Choose the category']],
      ['strips', !isWhole(strips, 1, MOST.strips), atMost('الأشرطة في العلبة', 'Strips per pack', MOST.strips)],
      ['min', !isWhole(min, 0, MOST.amount), atMost('الحد الأدنى', 'Minimum stock', MOST.amount)],
      ['cost', !cost && !wish.isFree, ['أدخل سعر شراء العلبة', 'Enter the purchase price']],
      ...(['cost', ...PRICES] as const).map((kind): [NewItemField, boolean, Pair] => [
        kind,
        !isWhole(kind === 'cost' ? cost : (typed[kind] ?? 0), 0, MOST.amount),
        atMost('السعر', 'Price', MOST.amount),
      ]),
      [
        'barcode',
        !!barcode && barcodes.isTaken(barcode),
        ['هذا الباركود لصنف آخر', 'This barcode already belongs to another item'],
      ],
      ['packs', !isWhole(packs * strips, 0, MOST.units), atMost('الكمية', 'Quantity', Math.floor(MOST.units / strips))],
      ['exp', packs > 0 && !expOk(opening?.exp), NO_EXPIRY],
    ]
    const wrong = checks.find(([, isWrong]) => isWrong)
    if (wrong) return { refusal: wrong[2], field: wrong[0] }

    const known = drugRow(wish)
    const id = known?.id ?? madeId()
    return {
      id,
      row: known ? undefined : newRow(id, brand, wish),
      record: recordOf({ ...wish, brand, barcode: barcode || barcodes.make() }, known),
      opening: opening && packs ? { no: '', ...opening, packs } : undefined,
    }
  }

  function recordOf(wish: NewItem & { barcode: string }, known: DrugRow | undefined): StockRecord {
    const { brand, category, cost, strips = 1, min, shelf, typed = {}, unit = 0, catalogPackageId } = wish
    const prices = pricesOf(wish)
    const record: StockRecord = {
      bar: brand,
      price: prices.pack,
      priceS: strips > 1 ? prices.strip : 0,
      price2: prices.whole,
      cost,
      strips,
      min: Math.max(1, min ?? 1),
      loc: plainText(shelf, 40) || '—',
      cat: category as StockRecord['cat'],
      quick: 0,
      rate: 0,
      sup: wish.supplier ?? NO_SUPPLIER,
      onOrder: 0,
      bc: wish.barcode,
      co: wish.company ?? '',
      man: Object.fromEntries(PRICES.filter((kind) => typed[kind]).map((kind) => [kind, true])),
      unit: unitOf(unit)[1],
      b: [],
    }
    if (wish.buy) record.buy = wish.buy
    if (wish.floor) record.discountFloor = wish.floor
    if (catalogPackageId) record.catalogPackageId = catalogPackageId
    // The drug list's own name would show on English pages.
    if (known && ![known.brand, items.ARN[known.id]].includes(brand)) record.nameOverride = brand
    setForm(record, wish.form)
    setFlag(record, 'ctl', !!wish.controlled, known?.controlled)
    setFlag(record, 'cold', !!wish.cold, known?.fridge)
    return record
  }

  function pricesOf({ cost, strips = 1, category, typed = {}, ...wish }: NewItem) {
    if (!cost) return { pack: typed.pack || 0, strip: typed.strip || 0, whole: typed.whole || typed.pack || 0 }
    const { pack, strip, whole } = prices.priceFor(cost, strips, category)
    return { pack: typed.pack || pack, strip: typed.strip || strip, whole: typed.whole || wish.whole || whole }
  }

  function apply({ id, row, record, opening }: Plan) {
    if (row) DB.drugs.unshift(row)
    P[id] = record
    if (!opening) return
    const { no, exp, packs } = opening
    const batch = items.addBatch(id, { no, exp, q: packs * record.strips, cost: record.cost })
    log('receive', id, packs, batch?.no)
  }

  /** Checks stock for an item that is there; its change is applied with it. */
  function planMore(more: MoreStock): MoreStock | Refusal {
    const { id, packs, exp, cost, change = {} } = more
    const item = P[id]
    if (!item || isDeleted(item)) return { refusal: DELETED, field: 'packs' }
    const most = Math.floor(MOST.units / item.strips)
    if (!isWhole(packs, 1, most)) return { refusal: atMost('الكمية', 'Quantity', most), field: 'packs' }
    if (!expOk(exp)) return { refusal: NO_EXPIRY, field: 'exp' }
    const { price = 0, price2 = 0, discountFloor = 0, buy = 0, min = 0 } = change
    const amounts = { cost: Math.max(cost, buy), pack: Math.max(price, discountFloor), whole: price2, min }
    for (const [field, amount] of Object.entries(amounts) as [keyof typeof amounts, number][]) {
      if (!isWhole(amount, 0, MOST.amount)) return { refusal: atMost('الرقم', 'Number', MOST.amount), field }
    }
    return more
  }

  function applyMore({ id, no, exp, packs, cost, change = {} }: MoreStock) {
    const item = P[id]
    if (!item) return
    Object.assign(item, change, change.man && { man: { ...item.man, ...change.man } })
    const batch = items.addBatch(id, { no, exp, q: packs * item.strips, cost })
    log('receive', id, packs, batch?.no)
  }

  /**
   * Plans a whole delivery: new items, with stock or without, and more stock of others. `refusals` has a place for each
   * row, empty where nothing is wrong. `apply` takes all others in at once and answers the ids of their items; whoever
   * calls it publishes after it, once.
   */
  function takeIn(rows: readonly (NewItem | MoreStock)[]) {
    const taken = new Set(Object.values(P).flatMap((item) => (item && !isDeleted(item) ? item.bc : [])))
    const all = allBarcodes()
    const drugs = new Set<string>()
    const barcodes = {
      isTaken: (code: string) => taken.has(code),
      make: () => madeBarcode(taken, all),
    }
    const plans = rows.map((row) => {
      if ('id' in row) return planMore(row)
      // A row of the drug list becomes one item.
      const planned = plan(row.drug && drugs.has(row.drug) ? { ...row, drug: undefined } : row, barcodes)
      if ('record' in planned) {
        taken.add(planned.record.bc)
        drugs.add(planned.id)
      }
      return planned
    })
    return {
      refusals: plans.map((planned) => ('refusal' in planned ? planned : undefined)),
      apply() {
        return plans.flatMap((planned) => {
          if ('refusal' in planned) return []
          if ('record' in planned) apply(planned)
          else applyMore(planned)
          return planned.id
        })
      },
    }
  }

  return { takenBy, madeBarcode, pricesOf, plan, apply, takeIn }
}

const DELETED: Pair = [
  'حُذف هذا الصنف. احذف السطر واختره من جديد',
  'This item was deleted. Remove the entry and select it again',
]

export const NO_EXPIRY: Pair = [
  'أدخل الصلاحية بصيغة شهر/سنة، مثل 05/27',
  'Enter the expiry as MM/YY, for example 05/27',
]

const isWhole = (number: number, least: number, most: number) =>
  Number.isInteger(number) && number >= least && number <= most

const atMost = (ar: string, en: string, most: number): Pair => [
  `${ar}: لا أكثر من ${num(most)}`,
  `${en}: at most ${num(most)}`,
]

function newRow(id: string, brand: string, { generic, strength, unit = 0, category, rx = false }: NewItem) {
  const [ar, en] = generic?.map((name) => plainText(name)) ?? []
  const str = plainText(strength)
  const [formAr, formEn] = unitOf(unit)
  const [classAr, classEn] = CATS[category as keyof typeof CATS] ?? ['', '']
  return mk(id, ar || brand, en || brand, str, str, formAr, formEn, brand, classAr, classEn, rx, '', '')
}
