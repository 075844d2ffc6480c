// A counted drawer, at a close or when it changes hands: planned first, then either refused with nothing changed or
// applied whole. Whoever applies it publishes once, so that after a power cut all of it is there or nothing.
import { num } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { drawerOf } from '../book/accounts.rules.ts'
import type { NewEntry } from '../book/entry.rules.ts'
import type { Money } from '../book/money.rules.ts'
import type { BranchRecord, ClosedShift } from '../branches/branch-record.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { SessionModel } from './session.rules.ts'
import type { TillView } from './shift-views.rules.ts'

/** Whole numbers of notes by their value. */
export type Notes = Record<number, number>

export interface Counted {
  /** The till's shift as it is now. */
  shift: Pick<TillView, 'dev' | 'sales' | 'expected' | 'card' | 'retCard'>
  /** Dinars in the drawer. */
  cnt: number
  notes?: Notes
  /** Whose drawer it is, by person id, and the name that the record shows. */
  person: string
  name: Pair
}

export interface RecordOptions {
  clock: Pick<PharmacyClock, 'real'>
  /** The account's own person. */
  holder: string
  session: Pick<SessionModel, 'shSegs'>
}

/** What every record of a count says. Its kind, day and hours depend on why somebody counted. */
export function countRecord({ shift, cnt, notes, person, name }: Counted, { clock, holder, session }: RecordOptions) {
  return {
    by: name,
    dev: shift.dev,
    // Other PCs know the account; who used it stands beside.
    ...(clock.real ? { who: holder, ...(person !== holder && { op: person }) } : { who: person }),
    sales: shift.sales,
    exp: shift.expected,
    cnt,
    today: 1,
    card: shift.card - shift.retCard,
    ...(notes && { notes: { ...notes } }),
    st: session.shSegs(),
  } satisfies Partial<ClosedShift>
}

/** Brings the drawer by the book to what was counted. Nothing for an exact count. */
export function differenceRows(
  till: string,
  { exp, cnt }: Pick<ClosedShift, 'exp' | 'cnt'>,
  rest: NewEntry,
): NewEntry[] {
  if (cnt === exp) return []
  const drawer = drawerOf(till)
  const [from, to] = cnt < exp ? [drawer, 'diff'] : ['diff', drawer]
  return [{ ...rest, amt: Math.abs(cnt - exp), from, to, kind: 'diff', dev: till }]
}

export function drawerWords({ exp, cnt }: Pick<ClosedShift, 'exp' | 'cnt'>): Pair {
  if (cnt === exp) return ['الدرج مطابق', 'drawer exact']
  const amount = num(Math.abs(cnt - exp))
  return cnt < exp ? [`عجز ${amount}`, `short by ${amount}`] : [`زيادة ${amount}`, `over by ${amount}`]
}

export interface CountPlan {
  record: ClosedShift
  /** For the cash book, in their order. */
  rows: NewEntry[]
}

export interface CountOptions {
  branch: Pick<BranchRecord, 'zNew'>
  money: Pick<Money, 'bookWhy' | 'bookRow'>
}

/** Answers why the book refuses the plan, and has then changed nothing; else an empty text. */
export function applyCount({ record, rows }: CountPlan, { branch, money }: CountOptions) {
  const reason = rows.map((row) => money.bookWhy(row)).find((why) => why)
  if (reason) return reason
  branch.zNew ??= []
  branch.zNew.unshift(record)
  for (const row of rows) money.bookRow(row)
  return ''
}
