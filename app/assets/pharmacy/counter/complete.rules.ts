// Completes a sale in one pass: planned first, then either refused with nothing changed or applied whole.

import { money, num } from '../../wording/numbers.rules.ts'
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import type { Money } from '../book/money.rules.ts'
import { PAY } from '../core/constants.rules.ts'
import type { Customer } from '../customers/customers.rules.ts'
import type { SessionModel } from '../tills/session.rules.ts'
import { shortTillName, type TillDevices } from '../tills/till-devices.rules.ts'
import type { Tills } from '../tills/tills.rules.ts'
import type { Journal } from './journal.rules.ts'
import type { Numbers } from './numbers.rules.ts'
import type { Sale, Sales } from './sale.rules.ts'
import { type PlanOptions, planSale, type SafetyNotes, type SalePlan } from './sale-plan.rules.ts'
import type { ShelfOptions } from './shelf.rules.ts'

export type { SafetyNotes } from './sale-plan.rules.ts'

/**
 * One options object serves planning, the shelf check and completion, which is why `items` must
 * satisfy both of the first two.
 */
export interface CompletionOptions extends PlanOptions {
  items: PlanOptions['items'] & ShelfOptions['items']
  numbers: Numbers
  sales: Pick<Sales, 'renewSale'>
  tills: Pick<Tills, 'shift' | 'day' | 'profit' | 'INVOICES'>
  journal: Journal
  devices: Pick<TillDevices, 'here'>
  session: Pick<SessionModel, 'ses' | 'meName' | 'actLog'>
  /** The cash book, which joins the page after the models. */
  money: Pick<Money, 'bookWhy' | 'bookRow' | 'bookFail'>
}

/** What to tell the person: why not, or what was done. */
export type Completion = { refused: Pair } | { plan: SalePlan; done: Pair }

/** The sale may be paid and is on the shelf, and somebody is signed in. */
export function completeSale(sale: Sale, options: CompletionOptions, notes?: SafetyNotes): Completion {
  const { clock, numbers, sales } = options
  // Kept because `nextNo` moves the sequence on. A refusal before anything is posted puts it back,
  // so the invoice numbers get no gap.
  const next = numbers.seq
  const plan = planSale(sale, numbers.nextNo(), options, notes)
  if (clock.real) {
    // Asks the book about every row before posting any, so an objection to the second row cannot
    // leave the first one already in the book.
    const reason = plan.rows.map((row) => options.money.bookWhy(row)).find((why) => why)
    if (reason) {
      numbers.seq = next
      options.money.bookFail(plan.rows[0] ?? {}, reason)
      return { refused: NOT_TAKEN }
    }
    // Here the sequence is not put back: a row carrying this number may have reached the book, and
    // its reversal refers to it too.
    if (!postAll(plan, options)) return { refused: NOT_RECORDED }
  }
  // Must run before `renewSale`, because it still reads the redeemed points and the employee's
  // consent from the sale. The summary needs the plan alone and can follow the renewal.
  apply(sale, plan, options)
  sales.renewSale(sale, plan.change)
  return { plan, done: summary(plan) }
}

const NOT_TAKEN: Pair = [
  'لم يتم البيع — دفتر المال لا يقبل المبلغ. السلة كما هي',
  'The sale was not completed — the money book does not take the amount. The cart is unchanged',
]
const NOT_RECORDED: Pair = [
  'لم يتم البيع — تعذّر تسجيل المبلغ في دفتر المال. السلة كما هي',
  'The sale was not completed — the amount could not be recorded in the money book. The cart is unchanged',
]
const CANCELLED: Pair = ['إلغاء قيد بيع لم يكتمل', 'Cancelled row of a sale that did not complete']

/** All entries or none: those taken before a failure are reversed. Their number is not given out again. */
function postAll({ rows }: SalePlan, { money }: CompletionOptions) {
  // The search does the posting: `bookRow` is called row by row until one gives nothing back. If
  // the cash row is taken and the card row fails, `failed` is 1 and just the cash row is reversed.
  // With no rows the result is -1, which counts as success.
  const failed = rows.findIndex((row) => !money.bookRow(row))
  if (failed < 0) return true
  for (const { amt, from, to, ref, dev } of rows.slice(0, failed)) {
    // The amount keeps its sign; swapping `from` and `to` is what cancels the row.
    money.bookRow({ amt, from: to, to: from, ref, dev, kind: 'refund', note: CANCELLED })
  }
  return false
}

/** Nothing in here may refuse: every change belongs to the others. */
function apply(sale: Sale, plan: SalePlan, options: CompletionOptions) {
  const { clock, customers, tills, journal } = options
  const { sold, invoice, rest, dispensed } = plan
  const customer = customers.PATIENTS[sold.pid] as Customer
  const { shift, day } = tills
  shift.cash += sold.cashIn
  // The cash part is already counted, so this adds what cash did not cover. A mixed sale of 10,000
  // with 1,000 in cash puts 1,000 under cash and 9,000 under card; a credit sale would put the
  // 9,000 under credit.
  shift[sold.pay === 'credit' ? 'credit' : 'card'] += rest
  // The sample pharmacy sells whatever its book says.
  if (!clock.real) for (const row of plan.rows) options.money.bookRow(row)
  charge(sale, plan, customer, options)

  // The plan has already settled which batches give how much; choosing again here could differ
  // from what was priced and checked.
  for (const { batch, units } of plan.taken) batch.q -= units
  // Negative because the units leave the stock.
  for (const { id, u } of sold.lines) journal.log('sale', id, -u, sold.no)
  movePoints(sale, plan, customer, journal)
  day.sales += sold.total
  day.n++
  tills.profit += plan.profit

  if (dispensed) {
    Object.assign(dispensed.prescription, dispensed.changes)
    // The customer's link is cleared only when the prescription is finished and is still the one
    // linked. A partly dispensed one stays linked for the next visit.
    if (dispensed.changes.st === 'done' && customer.rx === dispensed.prescription.no) customer.rx = null
  }
  for (const { id } of sold.lines) {
    // Items that are not among the customer's regular medicines have no entry and are passed over.
    const regular = customer.rxm?.[id]
    if (regular) regular.last = clock.iso
  }
  journal.SOLD.unshift(sold)
  tills.INVOICES.unshift(invoice)
  writeLog(sold, options)
}

/** The unpaid part of a credit sale goes on the debtor's account. */
function charge(sale: Sale, plan: SalePlan, customer: Customer, options: CompletionOptions) {
  // For a company or a customer the rest is added to a balance, and adding 0 does no harm. For an
  // employee it becomes a purchase of its own, so that branch is skipped when nothing is left to
  // pay.
  const { debtor, rest, sold } = plan
  if (debtor?.kind === 'corporate') {
    debtor.account.bal += rest
    // Replaces the previous sale noted on the account, and holds the full total, not just the
    // unpaid rest.
    debtor.account.sale = [options.clock.iso, sold.total, [customer.ar, customer.en]]
  } else if (debtor?.kind === 'customer') {
    customer.debt += rest
  } else if (debtor && rest) {
    const by = options.session.meName()
    const consent = sale.empOk
    const line = options.accounts?.buy?.({ emp: debtor.id, amt: rest, no: sold.no, by, consent })
    // `buy` may be absent or return nothing; the sale then carries no link to a purchase.
    if (line) sold.empLine = line.id
    const [how, howEn] =
      consent?.how === 'pin' ? ['برمز الموظف', 'employee’s PIN'] : ['بعلامة الموافقة', 'consent tick']
    options.session.actLog(
      [`بيع على حساب موظف ${sold.no}`, `Sale on employee account ${sold.no}`],
      [`${debtor.name[0]} · ${money(rest, 'ar')} · ${how}`, `${debtor.name[1]} · ${money(rest, 'en')} · ${howEn}`],
      COUNTER,
    )
  }
}

/**
 * Spending and earning are booked as separate entries, and zeros are skipped. Redeeming 100 points
 * and earning 30 gives -100 and then +30, a net change of -70, with the +30 on top of the list.
 * `redeemPts` counts only while `redeem` is set.
 */
function movePoints({ redeem, redeemPts }: Sale, { sold, earned }: SalePlan, customer: Customer, journal: Journal) {
  for (const pts of [redeem ? -(redeemPts ?? 0) : 0, earned]) {
    if (!pts) continue
    customer.points += pts
    journal.LOYALTY.unshift({ pid: sold.pid, pts, ref: sold.no })
  }
}

const COUNTER: Pair = ['نقطة البيع', 'POS']

function writeLog({ no, pay, total, unchk }: SalePlan['sold'], { session, devices }: CompletionOptions) {
  const [till, tillEn] = shortTillName(devices.here())
  session.actLog(
    [`أتمّ البيع ${no} · ${PAY[pay][0]}`, `Completed sale ${no} · ${PAY[pay][1]}`],
    [`${num(total)} د.ع · ${till}`, `IQD ${num(total)} · ${tillEn}`],
    COUNTER,
  )
  // A sale made without the safety check gets a second row of its own, after the usual one.
  if (!unchk) return
  session.actLog([`بيع دون فحص السلامة الدوائية ${no}`, `Sold without the medication-safety check ${no}`], '', COUNTER)
}

/** What the person at the counter must know now: change to hand back, who owes the rest, the prescription. */
function summary({ sold, change, rest, debtor, dispensed }: SalePlan): Pair {
  // The first part is always there; the others join only when they apply, so an exact cash payment
  // without a prescription gives just this one.
  const parts: Pair[] = [[`تم البيع ${sold.no}`, `Sale ${sold.no} completed`]]
  if (change) parts.push([`الباقي ${money(change, 'ar')}`, `change ${money(change, 'en')}`])
  if (debtor && rest) parts.push(chargedTo(debtor))
  if (dispensed?.changes.st === 'done') {
    parts.push(['صُرفت الوصفة وأُشعر الطبيب', 'prescription dispensed, prescriber notified'])
  } else if (dispensed) {
    parts.push(['صرف جزئي للوصفة — أُشعر الطبيب', 'prescription partly dispensed, prescriber notified'])
  }
  const joined = (language: Language) => parts.map((part) => half(part, language)).join(' · ')
  return [joined('ar'), joined('en')]
}

/**
 * The order narrows the type: after the customer and the company, only the employee remains, the
 * one kind with a payroll month in `mon`.
 */
function chargedTo(debtor: NonNullable<SalePlan['debtor']>): Pair {
  const [ar, en] = debtor.name
  if (debtor.kind === 'customer') return ['سُجّل في دفتر الديون', 'recorded in the debt book']
  if (debtor.kind === 'corporate') return [`قُيّد على حساب ${ar}`, `charged to ${en}`]
  return [
    `على حساب ${ar} — يُخصم من راتب ${debtor.mon[0]}`,
    `on the account of ${en} — off the payroll of ${debtor.mon[1]}`,
  ]
}
