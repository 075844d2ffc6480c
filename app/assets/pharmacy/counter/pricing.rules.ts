// What a basket costs, what may be taken off it, and what still stops its payment.
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import { r250, up250 } from '../core/constants.rules.ts'
import { type Customers, WALK_IN } from '../customers/customers.rules.ts'
import type { Items, StockRecord } from '../stock/items.rules.ts'
import type { Basket } from './basket.rules.ts'
import { changeOf, LARGEST_NOTE } from './payment.rules.ts'
import { type BasketLine, creditAccount, lineCount, type Sale } from './sale.rules.ts'

export interface PricingOptions {
  /** With an account. */
  real: boolean
  language: () => Language
  items: Pick<Items, 'P' | 'batCost'>
  customers: Pick<Customers, 'PATIENTS'>
  basket: Pick<Basket, 'batchOf' | 'lineStrips'>
  sale: () => Sale
  /** The most percent of discount that the person at the counter may give. */
  discountCap: () => number
  isShiftOpen: () => boolean
  neighbours?: PricingNeighbours
}

/** Parts of the page that may be absent. */
export interface PricingNeighbours {
  /** The best offer, given the subtotals of the basket and of its supplements. */
  offerFor?: (sale: Sale, sub: number, supplements: number) => { amt: number; label: Pair } | null | undefined
  /** An employee who may buy on account. */
  employee?: (id: string) => { name: Pair; lim: number; bal: number } | null | undefined
  /** A corporate account. */
  account?: (id: string) => { name: Pair; limit?: number; bal: number } | null | undefined
}

export interface SaleFigures {
  sub: number
  /** Packs, strips and pieces together. */
  units: number
  offer: number
  offerLabel?: Pair
  /** The discount asked for. */
  want: number
  /** The discount that the seller's role allows. */
  cap: number
  /** The discount that the items' lowest prices allow. */
  itemCap: number
  /** How far the discount asked for passes the role's. */
  overCap: number
  /** A manager approved that. */
  discOk: boolean
  disc: number
  /** Paid with loyalty points. */
  redeem: number
  total: number
  cost: number
  profit: number
}

export type Pricing = ReturnType<typeof createPricing>

export function createPricing(options: PricingOptions) {
  const { real, language, items, customers, basket, discountCap, isShiftOpen, neighbours = {} } = options

  function packPrice(id: string, sale = options.sale()) {
    const item = items.P[id]
    if (!item) return 0
    return sale.tier === 'w' ? price2(item) : item.price
  }

  /** Of one pack or strip, as the line is sold. */
  function unitPrice({ id, u }: Pick<BasketLine, 'id' | 'u'>, sale = options.sale()) {
    if (u === 'pack') return packPrice(id, sale)
    const item = items.P[id]
    return (sale.tier !== 'w' && item?.priceS) || up250(packPrice(id, sale) / (item?.strips || 1))
  }

  function lineCost(line: BasketLine) {
    const pack = items.batCost(line.id, basket.batchOf(line))
    return (pack / (items.P[line.id]?.strips || 1)) * basket.lineStrips(line)
  }

  function bestOffer(sale: Sale, sub: number, supplements: number) {
    if (neighbours.offerFor) return neighbours.offerFor(sale, sub, supplements)
    return real ? undefined : { amt: r250(supplements / 10), label: SUPPLEMENTS_OFFER }
  }

  function calc(sale = options.sale()): SaleFigures {
    let [sub, supplements, units, cost, allowedShare] = [0, 0, 0, 0, 1]
    for (const line of sale.lines) {
      const item = items.P[line.id]
      const price = unitPrice(line, sale)
      sub += price * line.q
      units += line.q
      cost += lineCost(line)
      if (item?.cat === 'supp') supplements += price * line.q
      if (item?.discountFloor) {
        const pack = line.u === 'strip' ? price * (item.strips || 1) : price
        allowedShare = Math.min(allowedShare, pack > item.discountFloor ? (pack - item.discountFloor) / pack : 0)
      }
    }
    for (const other of sale.other ?? []) {
      sub += other.price * other.q
      units += other.q
      cost += unlistedCost(other.price) * other.q
    }
    const best = bestOffer(sale, sub, supplements)
    const offer = best?.amt || 0
    const base = sub - offer
    const want = Math.min(base, discountAsked(sale, base))
    const cap = Math.floor((base * discountCap()) / 100 / 250) * 250
    const isApproved = !!sale.discOk && want <= sale.discOk.amt
    // A share of a third would otherwise end a fraction below the whole dinar.
    const itemCap = Math.max(0, Math.floor(sub * allowedShare - offer + 1e-7))
    const disc = Math.max(0, Math.min(want, itemCap, isApproved ? base : cap))
    const redeem = Math.min(sale.redeem || 0, base - disc)
    const total = base - disc - redeem
    return {
      sub,
      units,
      offer,
      offerLabel: offer ? best?.label : undefined,
      want,
      cap,
      itemCap,
      overCap: Math.max(0, want - cap),
      discOk: isApproved && want > cap,
      disc,
      redeem,
      total,
      cost: Math.round(cost),
      profit: Math.round(total - cost),
    }
  }

  /** What a credit sale may leave owed, and what is owed already; nothing without a limit. */
  function limitOf({ emp, org, pid } = options.sale()) {
    const employee = emp && neighbours.employee?.(emp)
    if (employee) return { lim: employee.lim, bal: employee.bal, name: half(employee.name, language()) }
    if (org) {
      const account = neighbours.account?.(org)
      return account?.limit ? { lim: account.limit, bal: account.bal, name: half(account.name, language()) } : undefined
    }
    const customer = pid === WALK_IN ? undefined : customers.PATIENTS[pid]
    if (!customer?.limit) return
    return { lim: customer.limit, bal: customer.debt || 0, name: customer[language()] }
  }

  /** By how much a credit sale passes its limit. */
  function overLimit(sale = options.sale(), total = calc(sale).total) {
    const limit = sale.pay.type === 'credit' && limitOf(sale)
    if (!limit) return 0
    return Math.max(0, limit.bal + total - Math.min(sale.pay.rec ?? 0, total) - limit.lim)
  }

  /** An approval is meant for one account and for the excess that the manager saw: above it another is needed. */
  function isLimitApproved(sale: Sale, total?: number) {
    const over = overLimit(sale, total)
    return over > 0 && !!sale.limOk && sale.limFor === creditAccount(sale) && over <= (sale.limAmt ?? 0)
  }

  /** The first reason that stops the payment. */
  function blockedBy(sale: Sale, figures: SaleFigures): Pair | undefined {
    const { pay, pid, org, emp, empOk } = sale
    const { total, want, itemCap, overCap, discOk } = figures
    const isCredit = pay.type === 'credit'
    if (!isShiftOpen()) return BLOCKS.shift
    if (!lineCount(sale)) return BLOCKS.empty
    if (total > MOST_TOTAL) return BLOCKS.amount
    if (pay.bad) return BLOCKS.fraction
    if (pay.type === 'cash' && (pay.rec ?? total) < total) return BLOCKS.cash
    if (changeOf(pay, total) >= LARGEST_NOTE) return BLOCKS.change
    if (isCredit && pid === WALK_IN && !org && !emp) return BLOCKS.nobody
    if (isCredit && emp && !empOk) return BLOCKS.employee
    if (overLimit(sale, total) && !isLimitApproved(sale, total)) return BLOCKS.limit
    if (isAboveSale(sale, figures)) return BLOCKS.gift
    if (want > itemCap) return BLOCKS.floor
    if (overCap && !discOk) return BLOCKS.cap
  }

  return {
    price2,
    packPrice,
    unitPrice,
    lineCost,
    calc,
    /** Cash without a typed amount was paid exactly; of the other types nothing was. */
    cashIn: (sale = options.sale()) => sale.pay.rec ?? (sale.pay.type === 'cash' ? calc(sale).total : 0),
    limitOf,
    overLimit,
    /** In the page's language; empty when nothing stops the payment. */
    block: (sale = options.sale(), figures = calc(sale)) => half(blockedBy(sale, figures), language()),
    isLimitApproved,
    approveLimit,

    /** What each line, then each unlisted item, brings in. The first takes what rounding leaves over. */
    shares(sale: Sale, { sub, total }: Pick<SaleFigures, 'sub' | 'total'>) {
      const amounts = [
        ...sale.lines.map((line) => unitPrice(line, sale) * line.q),
        ...(sale.other ?? []).map(({ price, q }) => price * q),
      ]
      const shares = amounts.map((amount) => (sub ? Math.round((total * amount) / sub) : 0))
      const left = total - shares.reduce((sum, share) => sum + share, 0)
      return shares.map((share, index) => (index ? share : share + left))
    },
  }
}

/** A slip of the keys. Above it the next start would refuse the debts of all customers together with this one's. */
const MOST_TOTAL = 999_999_999

const SUPPLEMENTS_OFFER: Pair = ['عرض المكمّلات 10%', 'Supplements offer 10%']

/** The wholesale price of a pack: the item's own, else 8 % below retail, but neither below cost nor above retail. */
export function price2({ price, price2, cost, man }: Pick<StockRecord, 'price' | 'price2' | 'cost' | 'man'>) {
  if (price2) return price2
  if (price2 === 0 && man?.whole) return 0
  const reduced = Math.floor((price * 92) / 100 / 250) * 250
  return Math.min(price, Math.max(reduced, up250(cost)))
}

/** Of one piece; nobody recorded what it cost. */
export const unlistedCost = (price: number) => Math.round((price * 80) / 100)

/** Nobody means to take off more than there is: the amount is a slip, or was meant for a basket that held more. */
export const isAboveSale = ({ disc: { type, v } }: Sale, { sub, offer }: Pick<SaleFigures, 'sub' | 'offer'>) =>
  type === 'amt' && v > sub - offer

function discountAsked({ disc: { type, v }, redeem }: Sale, base: number) {
  if (type === 'pct') return r250((base * v) / 100)
  if (type === 'amt') return v
  return Math.max(0, base - (redeem || 0)) % Math.max(1, v)
}

/** `account` and `over`: the credit account of the sale and its excess when the manager was asked. */
function approveLimit(sale: Sale, account: string, over: number, { by, any }: { by: string; any: boolean }) {
  Object.assign(sale, { limOk: true, limFor: account, limAmt: over, limBy: by, limAny: any })
}

const BLOCKS = {
  shift: ['جلسة بيع مطلوبة — افتح الوردية أولاً', 'A sale session is required — open the shift first'],
  empty: ['السلة فارغة', 'The cart is empty'],
  amount: [
    'الإجمالي أكبر مما يُسجَّل في بيع واحد — راجع الأسعار والكميات',
    'The total is more than one sale can record — check the prices and quantities',
  ],
  fraction: ['اكتب المبلغ بالدينار دون كسور', 'Type the amount in whole dinars'],
  cash: ['النقد المستلم أقل من الإجمالي', 'Cash received is less than the total'],
  change: [
    'الباقي 50,000 أو أكثر — راجع المبلغ المستلم',
    'The change would be 50,000 or more — check the amount received',
  ],
  nobody: [
    'البيع الآجل يحتاج زبوناً مسجّلاً أو جهة أو موظفاً',
    'A credit sale needs a registered customer, a corporate account or an employee',
  ],
  employee: [
    'على حساب موظف: يوافق الموظف على الخصم من راتبه (رمزه أو العلامة)',
    'On an employee’s account: the employee agrees to the deduction from pay (PIN or the tick)',
  ],
  limit: [
    'يتجاوز حد الآجل — ادفع الفرق الآن أو اطلب موافقة المدير',
    'Over the credit limit — take the difference now or ask for the manager’s approval',
  ],
  gift: [
    'الخصم أكثر من قيمة البيع — راجع مبلغ الخصم',
    'The discount is more than the sale comes to — check its amount',
  ],
  floor: [
    'الخصم المطلوب ينزل بأحد الأصناف عن أقل سعر بعد الخصم',
    'The requested discount drops an item below its minimum price',
  ],
  cap: [
    'الخصم فوق حد دورك — اطلب موافقة مدير أو طبّق الحد',
    'The discount is above your role’s limit — ask for a manager’s approval or apply the limit',
  ],
} satisfies Record<string, Pair>
