// What happened on one day, worked out from its invoices: sales and cost by category, item, seller, till and hour.
import type { Pair } from '../../wording/pair.rules.ts'
import type { CustomerReturn } from '../branches/branch-record.rules.ts'
import { minutes } from '../branches/sample-day.rules.ts'
import { CATS } from '../core/constants.rules.ts'
import type { Invoice, SoldRecord } from '../counter/invoice.rules.ts'
import type { TillDevice } from '../tills/till-devices.rules.ts'
import { type Seat, splitTills, type TillCell, type TillColumn } from './till-split.rules.ts'

export interface AccountDay {
  /** Branch. */
  id: string
  /** Days from today. */
  k: number
  /** Dinars sold, before returns, and number of invoices. */
  s: number
  n: number
  /** Of the goods sold. */
  cost: number
  /** By category; "~" for goods without one. */
  cat: Record<string, CategoryPart>
  it: Record<string, ItemPart>
  /** In the order of the staff list. */
  by: SellerRow[]
  /** Sales of each hour of the clock. */
  hrs: number[]
  /** How it was paid; together `s`. */
  pay: PaidParts
  dev: TillColumn[]
  /** By seller, then by till. */
  x: TillCell[][]
  seats: Seat[]
  /** Invoice number to the place of its till, and to that of its seller. */
  sellDev: Record<string, number>
  sell: Record<string, number>
  lineCost: boolean
  fx: InvoiceFact[]
}

interface CategoryPart {
  rev: number
  cost: number
  /** Revenue and cost of the items that the catalogue lists. */
  it: number
  itc: number
}

/** `u`: packs, a fraction when strips were sold. */
interface ItemPart {
  u: number
  rev: number
  cost: number
}

export interface SellerRow {
  name: Pair
  s: number
  n: number
  cost: number
  /** Discount given, and invoices with one. */
  disc: number
  discN: number
  /** Discounts beyond the seller's limit: how many, and by how much. */
  over: number
  overAmt: number
  voidN: number
  voidAmt: number
  ret: number
  retN: number
}

type PaidParts = Record<'cash' | 'card' | 'credit', number>

/** One invoice as filters count it. */
export interface InvoiceFact extends PaidParts {
  no: string
  v: Invoice
  /** Places of its seller and of its till. */
  by: number
  dev: number
  h: number
  s: number
  cost: number
  /** Cost of its unlisted goods. */
  unl: number
  cats: Record<string, { rev: number; cost: number }>
}

export interface DaySource {
  branch: string
  day: number
  invoices: readonly Invoice[]
  /** Brought back on that day. */
  returns: readonly CustomerReturn[]
  /** The last row takes whoever isn't on the staff list. */
  staff: readonly { name: Pair; pid?: string }[]
  tills: readonly TillDevice[]
  categoryOf: (item: string) => string | undefined
  /** The present minute of the day: when an invoice without a time counts as sold. */
  now: number
}

/** Goods without a category. */
export const NO_CATEGORY = '~'

export function dayRecord(source: DaySource): AccountDay {
  const { branch, day, invoices, returns, staff, tills } = source
  const sellerOf = (person: string | undefined) => {
    const place = staff.findIndex(({ pid }) => pid !== undefined && pid === person)
    return place < 0 ? staff.length - 1 : place
  }
  const record = { cat: emptyCategories(), it: {} as Record<string, ItemPart> }
  const by = staff.map(({ name }) => emptySeller(name))
  const facts = invoices.map((invoice) => factOf(invoice, source, sellerOf))
  for (const fact of facts) {
    const row = by[fact.by] as SellerRow
    row.s += fact.s
    row.n++
    if (fact.v.sold) addSold(fact.v.sold, record, row, source.categoryOf)
    else add(record.cat, NO_CATEGORY, fact.s, 0)
  }
  const returned = returns.map((one) => {
    const seller = sellerOfReturn(one, by, sellerOf)
    const row = by[seller] as SellerRow
    row.ret += one.amt
    row.retN++
    return { seller, amt: one.amt, till: indexOf(tills, one.dev) }
  })
  const sum = (figure: (fact: InvoiceFact) => number) => facts.reduce((total, fact) => total + figure(fact), 0)
  const hrs = Array<number>(24).fill(0)
  for (const { h, s } of facts) hrs[h] = (hrs[h] ?? 0) + s

  const { x, dev, seats, sellDev } = splitTills({
    ...{ sellers: by.length, tills, returns: returned, isToday: day === 0 },
    invoices: facts.map(({ no, s, cost, by: seller, dev: till, v }) => {
      return { no, s, cost, seller, till, minute: minuteOf(v, source.now) }
    }),
  })
  for (const [place, row] of by.entries()) row.cost = (x[place] ?? []).reduce((total, { cost }) => total + cost, 0)
  return {
    ...{ id: branch, k: day, s: sum(({ s }) => s), n: facts.length, cost: sum(({ cost }) => cost) },
    ...{ ...record, by, hrs, dev, x, seats, sellDev },
    pay: { cash: sum(({ cash }) => cash), card: sum(({ card }) => card), credit: sum(({ credit }) => credit) },
    sell: Object.fromEntries(facts.map(({ no, by: seller }) => [no, seller])),
    lineCost: facts.length > 0,
    fx: facts,
  }
}

const emptyCategories = (): Record<string, CategoryPart> =>
  Object.fromEntries([...Object.keys(CATS), NO_CATEGORY].map((key) => [key, { rev: 0, cost: 0, it: 0, itc: 0 }]))

const emptySeller = (name: Pair): SellerRow => ({
  ...{ name, s: 0, n: 0, cost: 0, disc: 0, discN: 0, over: 0, overAmt: 0 },
  ...{ voidN: 0, voidAmt: 0, ret: 0, retN: 0 },
})

const minuteOf = ({ time }: Invoice, now: number) => (time ? minutes(time) : now)

function addSold(
  sold: SoldRecord,
  { cat, it }: Pick<AccountDay, 'cat' | 'it'>,
  row: SellerRow,
  categoryOf: DaySource['categoryOf'],
) {
  let rest = sold.total
  for (const { id, u, rev, cost } of sold.lines) {
    const item = it[id] ?? { u: 0, rev: 0, cost: 0 }
    it[id] = { u: item.u + u, rev: item.rev + rev, cost: item.cost + cost }
    const part = add(cat, categoryOf(id), rev, cost)
    part.it += rev
    part.itc += cost
    rest -= rev
  }
  for (const { rev, cost } of sold.other ?? []) {
    add(cat, NO_CATEGORY, rev, cost)
    rest -= rev
  }
  // What another PC's rounding left over.
  add(cat, NO_CATEGORY, rest, 0)
  const { disc = 0, discOver = 0 } = sold
  row.disc += disc
  row.discN += disc ? 1 : 0
  row.over += discOver > 0 ? 1 : 0
  row.overAmt += Math.max(0, discOver)
}

const keyOf = (category: string | undefined) =>
  category !== undefined && Object.hasOwn(CATS, category) ? category : NO_CATEGORY

function add(cat: AccountDay['cat'], category: string | undefined, rev: number, cost: number) {
  const part = cat[keyOf(category)] as CategoryPart
  part.rev += rev
  part.cost += cost
  return part
}

function factOf(v: Invoice, source: DaySource, sellerOf: (person?: string) => number): InvoiceFact {
  const { sold, total: s } = v
  const { tills, now, categoryOf } = source
  const by = sellerOf(sold && (sold.op ?? sold.who))
  const lines = sold?.lines ?? []
  const other = sold?.other ?? []
  const unl = other.reduce((sum, { cost }) => sum + cost, 0)
  const cats: InvoiceFact['cats'] = {}
  const put = (category: string | undefined, rev: number, cost: number) => {
    const part = cats[keyOf(category)] ?? { rev: 0, cost: 0 }
    cats[keyOf(category)] = { rev: part.rev + rev, cost: part.cost + cost }
  }
  if (!sold) put(undefined, s, 0)
  for (const { id, rev, cost } of lines) put(categoryOf(id), rev, cost)
  for (const { rev, cost } of other) put(undefined, rev, cost)
  return {
    ...{ no: v.no, v, s, unl, by, cats, ...paidParts(v) },
    dev: sold ? Math.max(0, indexOf(tills, sold.dev)) : by % tills.length,
    h: Math.floor(minuteOf(v, now) / 60),
    cost: lines.reduce((sum, { cost }) => sum + cost, unl),
  }
}

const indexOf = (tills: readonly TillDevice[], till: string | undefined) => tills.findIndex(({ id }) => id === till)

function paidParts({ total, pay, sold }: Invoice): PaidParts {
  const cash = sold ? Math.min(total, Math.max(0, sold.cashIn ?? 0)) : pay === 'cash' ? total : 0
  const rest = total - cash
  return pay === 'credit' ? { cash, card: 0, credit: rest } : { cash, card: rest, credit: 0 }
}

function sellerOfReturn({ op, who, by: name }: CustomerReturn, rows: SellerRow[], sellerOf: (id?: string) => number) {
  if (op || who) return sellerOf(op || who)
  const place = rows.findIndex((row) => row.name[1] === name[1])
  return place < 0 ? rows.length - 1 : place
}
