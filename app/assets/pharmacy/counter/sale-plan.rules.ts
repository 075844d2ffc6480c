// Everything that a sale will change once it is completed, worked out before anything is touched.
import type { Pair } from '../../wording/pair.rules.ts'
import { type SaleRow, saleRows } from '../book/sale-rows.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import { MAXD } from '../core/constants.rules.ts'
import { type Customer, type Customers, WALK_IN } from '../customers/customers.rules.ts'
import type { Who } from '../signin/who.rules.ts'
import type { Batch, Items } from '../stock/items.rules.ts'
import type { SessionModel } from '../tills/session.rules.ts'
import type { Basket } from './basket.rules.ts'
import { type Dispensed, type DispenseOptions, planDispensing } from './dispense.rules.ts'
import type { Invoice, SoldLine, SoldOther, SoldRecord } from './invoice.rules.ts'
import { isAboveLimit } from './invoice-check.rules.ts'
import { changeOf } from './payment.rules.ts'
import { type Pricing, type SaleFigures, unlistedCost } from './pricing.rules.ts'
import { type BasketLine, lblKey, lineCount, type Sale } from './sale.rules.ts'

export interface PlanOptions extends DispenseOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso' | 'hm'>
  items: Pick<Items, 'P' | 'DB' | 'batCost'>
  customers: Pick<Customers, 'PATIENTS'>
  basket: Pick<Basket, 'batchOf' | 'lineStrips'>
  pricing: Pick<Pricing, 'calc' | 'shares' | 'unitPrice' | 'lineCost' | 'isLimitApproved'>
  session: Pick<SessionModel, 'ses'>
  who: Pick<Who, 'recWho' | 'opNow' | 'isManagerAccount'>
  /** The signed-in account's user id. */
  account?: string
  accounts?: CreditAccounts
  /** Whether sales earn loyalty points here. */
  hasLoyalty?: () => boolean
}

/** Who may owe a sale besides customers. Parts of the page that may be absent. */
export interface CreditAccounts {
  corporate?: (id: string) => CorporateAccount | null | undefined
  /** `mon`: the month from whose pay it is taken. */
  employee?: (id: string) => { name: Pair; mon: Pair } | null | undefined
  /** Writes the purchase to the employee's account. */
  buy?: (purchase: StaffPurchase) => { id: string } | null | undefined
}

export interface CorporateAccount {
  name: Pair
  /** Dinars owed. */
  bal: number
  /** The last credit sale: day, total and customer. */
  sale?: readonly [day: string, total: number, customer: Pair]
}

export interface StaffPurchase {
  emp: string
  amt: number
  /** Invoice number. */
  no: string
  by: Pair
  consent: Sale['empOk']
}

/** What the safety check leaves on the sold record. */
export type SafetyNotes = Pick<SoldRecord, 'unchk' | 'ackd'>

export interface SalePlan {
  sold: SoldRecord
  invoice: Invoice
  /** Entries for the cash book. */
  rows: (SaleRow & { note: Pair; dev: string })[]
  /** Units to take from each line's batch. */
  taken: { batch: Batch; units: number }[]
  /** What is not paid in cash. */
  rest: number
  /** Cash to hand back. */
  change: number
  profit: number
  /** Whose account the rest of a credit sale goes on. */
  debtor?: Debtor
  /** Loyalty points. */
  earned: number
  dispensed?: Dispensed
}

export type Debtor =
  | { kind: 'employee'; id: string; name: Pair; mon: Pair }
  | { kind: 'corporate'; name: Pair; account: CorporateAccount }
  | { kind: 'customer'; name: Pair }

/** Every line must still be on the shelf. */
export function planSale(sale: Sale, no: string, options: PlanOptions, notes: SafetyNotes = {}): SalePlan {
  const { clock, customers, pricing } = options
  const time = clock.hm()
  const { pid, pay, note, tier } = sale
  const figures = pricing.calc(sale)
  const { total, profit } = figures
  const customer = customers.PATIENTS[pid] as Customer
  const debtor = pay.type === 'credit' ? debtorOf(sale, customer, options.accounts) : undefined
  const cashIn = cashPart(sale, total)
  const change = changeOf(pay, total)
  // Of the other types it is told where change was handed back.
  const rec = pay.type === 'cash' ? (pay.rec ?? total) : change ? pay.rec : null
  const rest = total - cashIn
  const emp = debtor?.kind === 'employee' ? debtor.id : undefined
  const org = debtor?.kind === 'corporate' ? (sale.org ?? undefined) : undefined
  const dispensed = planDispensing(sale, no, time, options)

  const { dev, log } = options.session.ses()
  const op = options.who.opNow()
  const seller = { dev, who: options.who.recWho(), ...(op && { op }) }
  const sold: SoldRecord = {
    ...{ no, pid, pay: pay.type, total, tier, note, ...seller },
    si: Math.max(0, log.length - 1),
    ...soldItems(sale, figures, options),
    sub: figures.sub,
    ...notes,
    disc: figures.disc,
    ...approvals(sale, figures, options),
    ...(emp && { emp }),
    cashIn,
    ...(org && { org }),
    ...(clock.real && { d: clock.iso, t: time, au: options.account ?? '' }),
  }
  const invoice: Invoice = {
    ...{ no, time: clock.real ? time : null, pid, items: lineCount(sale), pay: pay.type, total },
    rx: dispensed ? 1 : 0,
    sold,
    owed: debtor?.kind === 'customer' ? rest : 0,
    ...{ note, tier, rec, ...seller, emp: emp ?? null },
    ...(clock.real && { d: clock.iso }),
  }
  const rows = saleRows({ no, pay: pay.type, total, cashIn, emp, org }, `drawer:${dev}`)
  const earns = options.hasLoyalty?.() && pid !== WALK_IN && pay.type !== 'credit'
  return {
    ...{ sold, invoice, rest, profit, debtor, dispensed },
    rows: rows.map((row) => ({ ...row, dev, note: noteOf(row.kind, no, debtor) })),
    taken: sale.lines.map((line) => ({ batch: batchFor(line, options), units: options.basket.lineStrips(line) })),
    change,
    earned: earns ? Math.floor(total / 1000) * 10 : 0,
  }
}

function cashPart({ pay: { type, rec } }: Sale, total: number) {
  if (type === 'cash') return total
  return type === 'card' ? 0 : Math.min(rec ?? 0, total)
}

function debtorOf({ emp, org }: Sale, { ar, en }: Customer, accounts: CreditAccounts = {}): Debtor {
  const employee = emp && accounts.employee?.(emp)
  if (employee) return { kind: 'employee', id: emp, name: employee.name, mon: employee.mon }
  const account = org && accounts.corporate?.(org)
  return account ? { kind: 'corporate', name: account.name, account } : { kind: 'customer', name: [ar, en] }
}

function batchFor(line: BasketLine, { basket }: PlanOptions) {
  const batch = basket.batchOf(line)
  if (!batch) throw new Error(`No batch to sell ${line.id} from`)
  return batch
}

/** The revenue of all adds up to the total, their cost to the total less the profit. */
function soldItems(sale: Sale, figures: SaleFigures, options: PlanOptions) {
  const { basket, items, pricing } = options
  const shares = pricing.shares(sale, figures)
  const lines = sale.lines.map((line, i): SoldLine => {
    const batch = batchFor(line, options)
    const sig = line.sigK === lblKey(sale) ? line.sig?.trim() : undefined
    return {
      id: line.id,
      u: basket.lineStrips(line) / (items.P[line.id]?.strips || 1),
      rev: shares[i] ?? 0,
      cost: pricing.lineCost(line),
      q: line.q,
      unit: line.u,
      g: pricing.unitPrice(line, sale) * line.q,
      bn: batch.no,
      bx: batch.exp,
      ...(sig && { sig }),
    }
  })
  const other = sale.other.map(({ name, price, q }, i): SoldOther => {
    return { name, q, rev: shares[lines.length + i] ?? 0, cost: unlistedCost(price) * q, g: price * q }
  })
  const all = [...lines, ...other]
  const [first] = all
  if (first) first.cost += figures.total - figures.profit - all.reduce((sum, { cost }) => sum + cost, 0)
  return { lines, other }
}

function approvals(sale: Sale, figures: SaleFigures, { clock, pricing, who }: PlanOptions) {
  const { discOk, overCap, sub, disc } = figures
  // A manager at the PC of another account needs no approval, but the record must name who had the right.
  const manager = clock.real && !who.isManagerAccount() && isAboveLimit(figures) ? who.opNow() : undefined
  const own = manager ? { by: manager, any: false, over: disc - Math.round((sub * MAXD) / 100) } : undefined
  const discount = discOk && sale.discOk ? { ...sale.discOk, over: overCap } : own
  const isOverLimit = pricing.isLimitApproved(sale)
  const isUnnamed = discount?.any || (isOverLimit && sale.limAny)
  return {
    ...(discount && { discBy: discount.by, discOver: discount.over }),
    ...(isOverLimit && { limBy: sale.limBy }),
    ...(isUnnamed && { apprAny: 1 as const }),
    // The approval was given on this PC, not by the account that signs the record.
    ...(clock.real && (discount || isOverLimit) && !who.isManagerAccount() && { apprV: 1 as const }),
  }
}

function noteOf(kind: SaleRow['kind'], no: string, debtor: Debtor | undefined): Pair {
  if (kind === 'sale') return [`مبيعات نقدية — ${no}`, `Cash sale — ${no}`]
  if (kind === 'card' || !debtor) return [`بطاقة — ${no}`, `Card — ${no}`]
  const [ar, en] = debtor.name
  if (debtor.kind === 'employee') return [`على حساب موظف — ${ar} — ${no}`, `On employee account — ${en} — ${no}`]
  if (debtor.kind === 'corporate') return [`على حساب ${ar} — ${no}`, `On account, ${en} — ${no}`]
  return [`بيع آجل — ${ar} — ${no}`, `Credit sale — ${en} — ${no}`]
}
