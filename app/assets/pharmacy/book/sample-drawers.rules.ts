// The money behind the sample pharmacy's drawers, yesterday and today, so that the book agrees with every shift figure.
import type { Pair } from '../../wording/pair.rules.ts'
import type { ClosedShift } from '../branches/branch-record.rules.ts'
import type { Branches } from '../branches/branches.rules.ts'
import { clockTime, minutes } from '../branches/sample-day.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { DayParts } from '../tills/day-parts.rules.ts'
import { primaryOf, shortTillName, type TillDevice, type TillDevices } from '../tills/till-devices.rules.ts'
import { CLEAR, drawerOf, safeOf } from './accounts.rules.ts'
import type { Book } from './book.rules.ts'
import type { NewEntry } from './entry.rules.ts'
import { tie } from './till-move.rules.ts'

export interface SampleDrawerOptions {
  clock: Pick<PharmacyClock, 'iso' | 'yiso' | 'hm'>
  book: Book
  branches: Pick<Branches, 'bd' | 'TWO' | 'olderInv'>
  dayParts: Pick<DayParts, 'amOf'>
  devices: TillDevices
  markShift: (till: string, day: string, time: string) => void
}

/** Fills one branch. Every sale of a shift is on the branch's main till. */
export function seedDrawers(branch: string, options: SampleDrawerOptions) {
  const { clock, branches, dayParts, devices, markShift } = options
  const till = primaryOf(devices, branch)
  const { shift, by, safe } = branches.bd(branch)
  // A branch without a main till, or whose shift has no start, gets no entries at all, not even
  // for its safe.
  if (!till || !shift.since) return
  const day: BranchDay = { ...options, branch, till, drawer: drawerOf(till.id) }
  // The shift's opening cash serves as yesterday's float too: each closed shift is brought back to
  // it, so today starts with the right sum.
  seedYesterday(day, shift.opening)

  const two = branches.TWO[branch]
  const am = two && dayParts.amOf(branch)
  // With a morning part, the current shift starts at the hand-over; otherwise when the shift was
  // opened.
  const start = am ? two.cut : shift.since
  if (am) {
    postSales(day, { amt: am.cash, by: two.am, from: am.since, to: two.cut })
    postExpenses(day, (time) => time < two.cut)
    postDifference(day, am.cnt - am.exp, clock.iso, two.cut, two.am, [
      'فرق عدّ عند تسليم الوردية',
      'Count difference at the shift hand-over',
    ])
  }
  // The mark stores book.n as it stands now, so the morning's entries must be posted before this
  // line and those of the current shift after it.
  markShift(till.id, clock.iso, start)
  // A move at exactly the hand-over time falls here, since the morning took only earlier ones.
  // Without a morning part no other call takes the early moves, so all are let in.
  postExpenses(day, (time) => !am || time >= start)
  // The shift's cash includes the morning's: with 900 in all and 400 before the hand-over, 500 is
  // posted here.
  postSales(day, { amt: shift.cash - (am?.cash ?? 0), by: two?.pm ?? by, from: start, to: clock.hm() })
  postCardAndCredit(day, by)
  // Must stay last, because it works out the safe's opening sum from the deposits posted so far.
  openSafe(day, safe, by)
}

interface BranchDay extends SampleDrawerOptions {
  branch: string
  till: TillDevice
  drawer: string
}

/**
 * A zero amount posts nothing and returns undefined, since the book takes only amounts above 0.
 * Callers can thus pass a difference or a total without testing it. The branch, till and sample
 * mark override whatever the entry has.
 */
function postSample({ book, branch, till }: BranchDay, entry: NewEntry) {
  if (entry.amt) return book.post({ ...entry, br: branch, dev: till.id, seed: 1 })
}

function seedYesterday(day: BranchDay, float: number) {
  const { book, branches, branch, clock, drawer, till } = day
  const d = clock.yiso
  // The shifts are picked by the text "8 Nov" in their label but dated with clock.yiso, so the
  // sample clock and the labels must mean the same day. Sorting compares the hours as text, which
  // needs two-digit hours.
  const shifts = branches
    .bd(branch)
    .hist.filter(({ day: [, english], today }) => english.includes('8 Nov') && !today)
    .sort((a, b) => (a.hrs < b.hrs ? -1 : 1))
  const [first] = shifts
  // Without a closed shift there is no opening balance either.
  if (!first) return
  const [name, nameEn] = shortTillName(till)
  postSample(day, {
    ...{ d, t: hoursOf(first)[0], amt: float, from: 'open', to: drawer, kind: 'open', by: first.by },
    note: [
      `رصيد ${name} في بداية 8 تشرين الثاني — يبدأ به الدفتر`,
      `${nameEn} at the start of 8 Nov — where the book starts`,
    ],
  })
  // Asked once, before the loop: asked inside it, the first shift's own deposit would stop the
  // second shift from making one.
  const hasDeposits = book.rows({ from: drawer, kind: 'deposit', d0: d, d1: d }).length > 0
  for (const shift of shifts) seedClosedShift(day, shift, float, hasDeposits)
}

function seedClosedShift(
  day: BranchDay,
  { day: label, by, exp, cnt, hrs }: ClosedShift,
  float: number,
  hasDeposits: boolean,
) {
  const { branch, clock, drawer, till } = day
  const d = clock.yiso
  const t = hoursOf({ hrs })[1]
  const [name, nameEn] = shortTillName(till)
  const note: Pair = [`مبيعات نقدية — ${label[0]}`, `Cash sales — ${label[1]}`]
  // Works back from the shift's figures. With a float of 100,000, 350,000 expected and 345,000
  // counted, sales are 250,000, the difference takes out 5,000 and the deposit 245,000, which
  // leaves 100,000 for the next shift.
  if (exp > float) postSample(day, { d, t, by, note, amt: exp - float, from: 'cust', to: drawer, kind: 'sale' })
  postDifference(day, cnt - exp, d, t, by, [
    `فرق عدّ · ${name} — ${label[0]}`,
    `Count difference · ${nameEn} — ${label[1]}`,
  ])
  if (hasDeposits || cnt <= float) return
  const stays = float.toLocaleString('en')
  // Five minutes after closing, but never past 23:59, so that the deposit stays on its day: 23:57
  // gives 23:59, not 00:02.
  postSample(day, {
    ...{ d, t: clockTime(Math.min(minutes(t) + 5, 23 * 60 + 59)), by, amt: cnt - float, from: drawer },
    ...{ to: safeOf(branch), kind: 'deposit' },
    note: [
      `إيداع إغلاق ${label[0]} — يبقى في الدرج ${stays}`,
      `Closing deposit, ${label[1]} — ${stays} stays in the drawer`,
    ],
  })
}

/**
 * Splits "08:00 – 15:00" into start and end. The separator is an en dash with a space on each
 * side; with a plain hyphen there would be no end.
 */
const hoursOf = ({ hrs }: Pick<ClosedShift, 'hrs'>) => hrs.split(' – ') as [from: string, to: string]

/**
 * Amounts are positive, so the direction carries the sign: −5,000 moves 5,000 from the drawer to
 * "diff", and a surplus goes the other way.
 */
function postDifference(day: BranchDay, difference: number, d: string, t: string, by: Pair, note: Pair) {
  const [from, to] = difference < 0 ? [day.drawer, 'diff'] : ['diff', day.drawer]
  postSample(day, { d, t, by, note, amt: Math.abs(difference), from, to, kind: 'diff' })
}

/**
 * One entry stands for all cash sales of the span and bears the time of its end.
 */
function postSales(day: BranchDay, sold: { amt: number; by: Pair; from: string; to: string }) {
  const { amt, by, from, to } = sold
  const inv = cashInvoices(day, from, to)
  const [name, nameEn] = shortTillName(day.till)
  postSample(day, {
    ...{ d: day.clock.iso, t: to, by, amt, inv, from: 'cust', to: day.drawer, kind: 'sale' },
    note: [`مبيعات نقدية — ${by[0]} على ${name} ${from}–${to}`, `Cash sales — ${by[1]} on ${nameEn} ${from}–${to}`],
  })
}

/**
 * Counts from the start up to, but not including, the end, so an invoice at the hand-over time
 * belongs to the afternoon alone. One without a time is left out.
 */
function cashInvoices({ branch, branches }: BranchDay, from: string, to: string) {
  const invoices = [...branches.bd(branch).inv, ...branches.olderInv(branch)]
  return invoices.filter(({ pay, time }) => (pay === 'cash' || pay === 'mixed') && time && time >= from && time < to)
    .length
}

/** What the drawer's list of moves says was paid out, among the times asked for. */
function postExpenses(day: BranchDay, isWithin: (time: string) => boolean) {
  const { branches, branch, clock, drawer, till } = day
  const { moves, exp } = branches.bd(branch)
  // The expense list writes days as day/month: 2026-11-09 becomes "09/11".
  const today = `${clock.iso.slice(8)}/${clock.iso.slice(5, 7)}`
  // Goes through a reversed copy, which leaves the branch's own list in its order. The moves
  // themselves are shared and get their till below.
  for (const move of moves.toReversed()) {
    const { time, type, amt, note, by } = move
    if (type !== 'exp' || amt >= 0 || typeof time !== 'string' || !isWithin(time)) continue
    // A move has no link to its expense, so they are matched by day, source and amount: a move of
    // −5,000 finds an expense of 5,000. Without a match the category is "other".
    const expense = exp.find((one) => 'd' in one && one.d === today && one.from === 'drawer' && one.amt === -amt)
    const cat = expense && 'cat' in expense ? String(expense.cat) : 'other'
    const row = postSample(day, {
      ...{ d: clock.iso, t: time, amt: -amt, from: drawer, to: `exp:${cat}`, kind: 'expense', cat, note },
      by: typeof by === 'string' ? [by, by] : by,
    })
    move.dev ??= till.id
    if (row) tie(move, row)
  }
}

/**
 * Neither sum enters the drawer: card money goes to the clearing account and credit to the
 * customers' debts.
 */
function postCardAndCredit(day: BranchDay, by: Pair) {
  const { card, credit } = day.branches.bd(day.branch).shift
  const soFar = { d: day.clock.iso, t: '20:25', from: 'cust', by }
  postSample(day, {
    ...{ ...soFar, amt: card, to: CLEAR, kind: 'card' },
    note: ['مبيعات بطاقة حتى الآن', 'Card sales so far'],
  })
  postSample(day, {
    ...{ ...soFar, amt: credit, to: 'ar:cust', kind: 'credit' },
    note: ['مبيعات آجلة — دفتر الديون', 'Credit sales — the debt book'],
  })
}

/** What the safe held before yesterday's deposits. */
function openSafe(day: BranchDay, holds: number, by: Pair) {
  // Opens the safe with what the deposits don't explain: if it holds 2,000,000 and the book
  // already shows 500,000, then 1,500,000 is posted, dated before those deposits.
  const safe = safeOf(day.branch)
  postSample(day, {
    ...{ d: day.clock.yiso, t: '00:00', amt: holds - day.book.bal(safe), from: 'open', to: safe, kind: 'open', by },
    note: ['رصيد الخزنة — يبدأ به الدفتر', 'Cash in the safe — where the book starts'],
  })
}
