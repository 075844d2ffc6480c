// Which items the stock screen lists, and in which order.
import type { BatchRow, Branches } from '../branches/branches.rules.ts'
import { HERE } from '../tills/tills.rules.ts'
import type { Batch, DrugRow, Items, StockRecord } from './items.rules.ts'

export type Sort = 'name' | 'expiry' | 'stock' | 'price' | 'margin'
type Range = [least?: number, most?: number]

/** An empty text filters nothing. */
export interface ItemFilters {
  stock: '' | 'low' | 'out' | 'in'
  /** "30" and "90": the next batch ends within so many days. */
  expiry: '' | 'expired' | 'none' | '30' | '90'
  cat: string
  type: '' | 'controlled' | 'fridge' | 'rx'
  shelf: string
  packs: Range
  price: Range
  margin: Range
  sort: '' | Sort
  isDown: boolean
}

export const noFilters = (): ItemFilters => ({
  ...{ stock: '', expiry: '', cat: '', type: '', shelf: '', packs: [], price: [], margin: [], sort: '', isDown: false },
})

/** How many filters and ranges are set. */
export const inForce = ({ sort: _sort, isDown: _isDown, ...filters }: ItemFilters) =>
  Object.values(filters).filter((filter) => (Array.isArray(filter) ? isSet(filter) : filter !== '')).length

const isSet = (range: Range) => range.some((bound) => bound !== undefined)

export interface ListedItem {
  row: DrugRow
  item: StockRecord
}

interface ItemListOptions {
  items: Pick<Items, 'P' | 'items' | 'bname' | 'daysLeft' | 'margin' | 'isCtl' | 'isCold'>
  branches: Pick<Branches, 'qtyOf' | 'lowBrs' | 'scIds' | 'scBatches'>
}

export function createItemList({ items, branches }: ItemListOptions) {
  const { P, daysLeft } = items
  /** By item, where other branches are in view. */
  let inView: Map<string, BatchRow[]> | undefined

  const batchesOf = ({ row, item }: ListedItem) => (inView ? (inView.get(row.id) ?? []).map(({ b }) => b) : item.b)
  const held = (listed: ListedItem) => batchesOf(listed).filter(({ q }) => q > 0)
  const isExpired = ({ exp }: Batch) => daysLeft(exp) < 0
  const soonest = (batches: Batch[]) =>
    batches.reduce<Batch | undefined>((first, batch) => (first && first.exp <= batch.exp ? first : batch), undefined)

  /** The first batch that hasn't expired. */
  const near = (listed: ListedItem) => soonest(held(listed).filter((batch) => !isExpired(batch)))
  const expired = (listed: ListedItem) => held(listed).filter(isExpired)

  /** To one decimal; nothing without a cost. */
  const marginOf = (item: StockRecord) => (item.cost > 0 ? Math.round(items.margin(item) * 10) / 10 : undefined)

  function passesExpiry(listed: ListedItem, expiry: ItemFilters['expiry']) {
    if (expiry === 'expired') return expired(listed).length > 0
    if (expiry === 'none') return !held(listed).length
    const next = near(listed)
    return next !== undefined && daysLeft(next.exp) <= Number(expiry)
  }

  const passesType = ({ id, rx }: DrugRow, type: ItemFilters['type']) =>
    type === 'controlled' ? items.isCtl(id) : type === 'fridge' ? items.isCold(id) : rx

  /** Only what is asked for is looked at: a pharmacy may have 15,000 items. */
  function testsOf({ stock, expiry, cat, type, shelf, packs, price, margin }: ItemFilters) {
    const tests: ((listed: ListedItem) => boolean)[] = []
    const place = shelf.trim().toLowerCase()
    if (cat) tests.push(({ item }) => item.cat === cat)
    if (type) tests.push(({ row }) => passesType(row, type))
    if (place) tests.push(({ item }) => item.loc.toLowerCase().includes(place))
    if (isSet(price)) tests.push(({ item }) => isWithin(item.price, price))
    if (isSet(margin)) tests.push(({ item }) => isWithin(marginOf(item), margin))
    if (expiry) tests.push((listed) => passesExpiry(listed, expiry))
    if (stock === 'low') tests.push(({ row }) => branches.lowBrs(row.id).length > 0)
    else if (stock) tests.push(({ row }) => branches.qtyOf(row.id) > 0 === (stock === 'in'))
    if (isSet(packs)) tests.push(({ row }) => isWithin(branches.qtyOf(row.id), packs))
    return tests
  }

  function sortValue(listed: ListedItem, sort: Exclude<Sort, 'name'>) {
    const { row, item } = listed
    if (sort === 'stock') return branches.qtyOf(row.id)
    if (sort === 'price') return item.price
    if (sort === 'margin') return marginOf(item)
    const batch = near(listed) ?? soonest(expired(listed))
    return batch && daysLeft(batch.exp)
  }

  return {
    near,
    expired,
    marginOf,

    /** Takes up which branches are in view and what they hold. */
    look() {
      const isHere = branches.scIds().every((branch) => branch === HERE)
      inView = isHere ? undefined : Map.groupBy(branches.scBatches(), ({ d }) => d.id)
    },
    /** The branches that hold an expired batch of the item; none while only this one is in view. */
    expiredAt: (id: string) => [...new Set(inView?.get(id)?.flatMap(({ dl, br }) => (dl < 0 ? br : [])))],

    /** `rows` in the order in which they show without a sort. */
    find(rows: readonly DrugRow[], filters: ItemFilters, collator: Intl.Collator): ListedItem[] {
      const tests = testsOf(filters)
      const found: ListedItem[] = []
      for (const row of rows) {
        const item = P[row.id]
        if (item && tests.every((test) => test({ row, item }))) found.push({ row, item })
      }
      const { sort, isDown } = filters
      if (!sort) return found
      const way = isDown ? -1 : 1
      if (sort === 'name') {
        const named = found.map((listed) => ({ listed, name: items.bname(listed.row) }))
        return named.sort((a, b) => way * collator.compare(a.name, b.name)).map(({ listed }) => listed)
      }
      // What has no value comes last, whichever way.
      const valued = found.map((listed) => ({ listed, value: sortValue(listed, sort) }))
      const last = way * Number.POSITIVE_INFINITY
      valued.sort((a, b) => compare(way, a.value ?? last, b.value ?? last))
      return valued.map(({ listed }) => listed)
    },
  }
}

const compare = (way: number, a: number, b: number) => (a === b ? 0 : way * (a < b ? -1 : 1))

const isWithin = (
  value: number | undefined,
  [least = Number.NEGATIVE_INFINITY, most = Number.POSITIVE_INFINITY]: Range,
) => value !== undefined && value >= least && value <= most
