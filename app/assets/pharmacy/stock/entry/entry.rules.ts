// A delivery that is typed in row by row: what a row costs and sells for, and what is still wrong with it.
import type { Pair } from '../../../wording/pair.rules.ts'
import { plainText } from '../dosage-forms.rules.ts'
import type { Items } from '../items.rules.ts'
import { type MoreStock, type NewItem, type NewItemField, type NewItems, NO_EXPIRY } from '../new-item.rules.ts'
import { pricesWith } from '../repricing.rules.ts'
import type { SalePrices } from '../sale-prices.rules.ts'
import { isDeleted } from '../stock-record.rules.ts'
import { readExpiry } from './expiry.rules.ts'

export interface EntryRow {
  /** The number of the batch that it becomes. A row whose number is in stock is never taken in again. */
  no: string
  /** Of the pharmacy's own item. */
  id?: string
  /** What is known of a new item. */
  from?: Pick<NewItem, 'generic' | 'strength' | 'unit' | 'form' | 'company' | 'drug' | 'rx' | 'catalogPackageId'>
  /** Name and barcode are typed into the row. */
  isTyped?: boolean
  name: string
  bc: string
  /** The barcode was looked up and found nowhere. */
  isUnknown?: boolean
  cat: string
  /** In packs. */
  q?: number
  bonus?: number
  /** Of one pack, as the invoice says. */
  cost?: number
  /** Of one pack, when a person typed it. */
  price?: number
  /** As it is typed. */
  exp: string
  /** The expiry was left, or a save tried. */
  isLeft?: boolean
  /** The expired month that a manager has taken in. */
  confirmed?: string
  strips?: number
  loc?: string
  whole?: number
  floor?: number
  min?: number
}

export const OPTIONAL = ['strips', 'loc', 'whole', 'floor', 'min'] as const
export type OptionalField = (typeof OPTIONAL)[number]

export type EntryField = 'name' | 'bc' | 'cat' | 'q' | 'bonus' | 'cost' | 'price' | 'exp' | OptionalField

export interface Fault {
  field: EntryField
  refusal: Pair
  /** Only a manager can take it in. */
  isExpired?: boolean
}

export interface EntryOptions {
  items: Pick<Items, 'P' | 'daysLeft'>
  prices: Pick<SalePrices, 'priceFor'>
  newItems: Pick<NewItems, 'takeIn'>
  isOn(field: OptionalField): boolean
}

const fault = (field: EntryField, ar: string, en: string): Fault => ({ field, refusal: [ar, en] })

const FIELDS: Record<NewItemField, EntryField> = {
  ...{ brand: 'name', category: 'cat', barcode: 'bc', strips: 'strips', min: 'min', cost: 'cost' },
  ...{ pack: 'price', strip: 'price', whole: 'whole', exp: 'exp', packs: 'q' },
}

export const packsOf = ({ q = 0, bonus = 0 }: EntryRow) => q + bonus

/** Of one pack, once the bonus packs have made all cheaper. */
export const realCost = ({ q = 0, bonus = 0, cost = 0 }: EntryRow) => (q ? Math.round((q * cost) / (q + bonus)) : 0)

export const isBarcode = (text: string) => /^\d{4,}$/.test(text)

export function createEntry({ items, prices, newItems, isOn }: EntryOptions) {
  const { P, daysLeft } = items
  const itemOf = ({ id }: EntryRow) => (id ? P[id] : undefined)
  const stripsOf = (row: EntryRow) => itemOf(row)?.strips ?? ((isOn('strips') && row.strips) || 1)

  /** What a pack sells for until somebody types another price. */
  function suggested(row: EntryRow) {
    const { q, bonus, cost } = row
    const item = itemOf(row)
    // Packs that cost nothing are no reason for another price.
    if (!cost || (bonus && (item ? !q : q === 0))) return item?.price
    if (item && (item.man?.pack || (!bonus && cost === (item.buy || item.cost)))) return item.price
    return prices.priceFor(q ? realCost(row) : cost, stripsOf(row), row.cat).pack
  }

  const isExpired = ({ exp }: EntryRow) => {
    const month = readExpiry(exp)
    return !!month && daysLeft(month) < 0
  }

  /** The first thing that keeps it from being taken in. */
  function faultOf(row: EntryRow): Fault | undefined {
    const { id, isTyped, name, bc, cat, q, cost, exp, confirmed, floor = 0 } = row
    const month = readExpiry(exp)
    const price = row.price || suggested(row)
    const item = itemOf(row)
    if (id && (!item || isDeleted(item))) {
      return fault(
        'q',
        'حُذف هذا الصنف. احذف السطر واختره من جديد',
        'This item was deleted. Remove the entry and select it again',
      )
    }
    if (!id && !name.trim()) return fault('name', 'اكتب اسم الصنف', 'Type the item’s name')
    if (isTyped && bc && !isBarcode(bc)) return WRONG_BARCODE
    if (!id && !cat) return fault('cat', 'اختر الفئة', 'Choose the category')
    if (!packsOf(row)) return fault('q', 'أدخل الكمية أو البونص', 'Enter a quantity or bonus')
    if (q && !cost) return fault('cost', 'أدخل سعر الشراء', 'Enter the purchase price')
    if (!month) return { field: 'exp', refusal: NO_EXPIRY }
    if (isExpired(row) && confirmed !== month) return { ...fault('exp', 'منتهية', 'Expired'), isExpired: true }
    if (!price) return fault('price', 'أدخل سعر بيع العلبة', 'Enter the pack sale price')
    if (isOn('floor') && floor > price) {
      return fault(
        'floor',
        'الحد الأدنى بعد الخصم لا يتجاوز سعر العلبة',
        'The minimum after discount cannot exceed the pack price',
      )
    }
  }

  /** As the one rule for all goods takes it. A column that is switched off is not read. */
  function goodsOf(row: EntryRow): NewItem | MoreStock {
    const { no, id, from, name, bc, cat, q, cost: buy = 0, price } = row
    const [whole, floor, min] = (['whole', 'floor', 'min'] as const).map((field) => (isOn(field) && row[field]) || 0)
    const loc = isOn('loc') ? plainText(row.loc, 40) : ''
    const [exp, packs, cost] = [readExpiry(row.exp) ?? '', packsOf(row), realCost(row)]
    const item = itemOf(row)
    if (id && item) {
      const pack = price || suggested(row) || 0
      const change = {
        ...(q && { buy, cost }),
        // Strips and wholesale would go on selling at what the last delivery cost.
        ...(pack === item.price && !(q && cost > item.cost)
          ? { price: pack }
          : pricesWith(q ? { ...item, cost } : item, pack)),
        ...(whole && { price2: whole }),
        ...(floor && { discountFloor: floor }),
        ...(min && { min }),
        ...(loc && { loc }),
        ...((price || whole) && { man: { ...(price && { pack: true }), ...(whole && { whole: true }) } }),
      }
      return { id, no, exp, packs, cost, change }
    }
    const strips = stripsOf(row)
    return {
      ...from,
      ...{ brand: name, category: cat, barcode: bc, strips, shelf: loc, min: min || 1, cost },
      // A shop wouldn't pay more than a patient.
      whole: price && Math.min(price, prices.priceFor(cost, strips, cat).whole),
      ...{ buy: q ? buy : 0, isFree: !q, floor },
      typed: { ...(price && { pack: price }), ...(whole && { whole }) },
      opening: { no, exp, packs },
    }
  }

  /** Plans all rows as one delivery. Those with a fault stay out; `apply` takes in the others, all at once. */
  function plan(rows: readonly EntryRow[]) {
    const faults = rows.map(faultOf)
    const ready = rows.filter((_row, place) => !faults[place])
    const { refusals, apply } = newItems.takeIn(ready.map(goodsOf))
    for (const [place, refused] of refusals.entries()) {
      const row = ready[place]
      if (!refused || !row) continue
      // Only a typed row has a field for its barcode.
      const field = refused.field === 'barcode' && !row.isTyped ? 'q' : FIELDS[refused.field]
      faults[rows.indexOf(row)] = { field, refusal: refused.refusal }
    }
    return { faults, taken: rows.filter((_row, place) => !faults[place]), apply }
  }

  /** Rows of an earlier run of the page that didn't come into stock in it. */
  function notInStock(rows: readonly EntryRow[]) {
    if (!rows.length) return []
    const numbers = new Set(Object.values(P).flatMap((item) => item?.b.map(({ no }) => no) ?? []))
    return rows.filter(({ no }) => !numbers.has(no))
  }

  return { itemOf, stripsOf, suggested, isExpired, faultOf, plan, notInStock }
}

export const WRONG_BARCODE = fault('bc', 'أدخل باركوداً صحيحاً أو اتركه فارغاً', 'Enter a valid barcode or leave it blank')

/** Where another row has the same medicine. */
export const sameRow = (rows: readonly EntryRow[], { no, id, bc, from }: Partial<EntryRow>) =>
  rows.find(
    (row) =>
      row.no !== no &&
      ((id && row.id === id) ||
        (bc && row.bc === bc) ||
        (from?.drug && row.from?.drug === from.drug) ||
        (from?.catalogPackageId && row.from?.catalogPackageId === from.catalogPackageId)),
  )
