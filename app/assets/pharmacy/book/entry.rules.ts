// A cash-book entry: a whole number of dinars that moves from one account to another.
import type { Pair } from '../../wording/pair.rules.ts'
import type { DrawerMove } from '../branches/branch-record.rules.ts'

export interface BookEntry {
  /** "B42"; with an account also the writer's run: "Bk3f-42"; or a fixed id, "BX-…". */
  id: string
  /** 2026-11-09 */
  d: string
  /** hh:mm; none sorts as midnight. */
  t: string | null
  /** Whole dinars, above 0. */
  amt: number
  from: string
  to: string
  kind: EntryKind
  note: Pair
  /** Who recorded it. */
  by: Pair
  /** Branch. */
  br: string
  /** The drawer's shift, or "fix" for an entry added later. */
  sh?: string
  /** The till where it happened. */
  dev?: string
  /** The document that it belongs to. */
  ref?: string
  emp?: string
  /** A month: the period that it is for. */
  per?: string
  /** Month of a pay run. */
  m?: string
  /** Expense category. */
  cat?: string
  /** Customer. */
  pid?: string
  /** Invoices that a summed sample sale stands for. */
  inv?: number
  /** Who is charged with a count difference. */
  who?: string
  /** An expense that belongs wholly to its period. */
  whole?: 0 | 1
  /** The count difference of a shift close that was added later. */
  zc?: 1
  /** The manager who approved an entry added later. */
  appr?: Pair
  /** A sample entry: never published. */
  seed?: 1
  /** The movement of the drawer that it stands for. It travels by itself. */
  readonly mv?: DrawerMove
}

/** What a caller gives; the book completes the rest. */
export type NewEntry = Partial<Omit<BookEntry, 'note'>> & { note?: Pair | string }

export type EntryKind = keyof typeof KIND

export const KIND = {
  open: ['رصيد افتتاحي', 'Opening balance'],
  sale: ['مبيعات نقدية', 'Cash sales'],
  refund: ['مرتجع نقدي', 'Cash refund'],
  collect: ['تحصيل دين', 'Debt collected'],
  receipt: ['مقبوضات', 'Receipt'],
  cashin: ['إيداع نقدي', 'Cash in'],
  cashout: ['سحب نقدي', 'Cash out'],
  expense: ['مصروف', 'Expense'],
  salary: ['رواتب', 'Salaries'],
  advance: ['سلفة', 'Advance'],
  wd: ['مسحوبات المالك', 'Owner’s withdrawal'],
  contrib: ['مساهمة المالك', 'Owner’s contribution'],
  suppay: ['دفعة مورّد', 'Supplier payment'],
  xfer: ['تحويل', 'Transfer'],
  float: ['تحويل رصيد بين الأدراج', 'Float between tills'],
  deposit: ['إيداع الإغلاق', 'Closing deposit'],
  diff: ['فرق عدّ', 'Count difference'],
  card: ['مبيعات بطاقة', 'Card sales'],
  settle: ['تسوية بطاقات من المصرف', 'Card settlement'],
  credit: ['بيع آجل', 'Credit sale'],
} satisfies Record<string, Pair>

const LIMIT = 100_000_000_000

export const isAmount = (amt: unknown) => Number.isSafeInteger(amt) && (amt as number) > 0 && (amt as number) < LIMIT

/** 2026-11-09 */
export const isDay = (day: unknown) => typeof day === 'string' && /^\d{4}-\d\d-\d\d$/.test(day)

export const isKind = (kind: unknown): kind is EntryKind => Object.hasOwn(KIND, String(kind))

/** Why the book refuses an entry, or an empty text. */
export function refusal({ amt, from, to, kind, d }: NewEntry) {
  if (!isAmount(amt)) return `invalid amount: ${amt} ${kind}`
  if (!from || !to || from === to) return `from/to ${from} → ${to}`
  if (!isKind(kind)) return `unknown kind ${kind}`
  if (!isDay(d)) return `date ${d}`
  return ''
}

/** The id of an entry that must exist once, whichever PC adds it. */
export const fixId = (ref: string, kind: string) => `BX-${ref.replace(/[<>"|]/g, '')}-${kind.replace(/[^a-zA-Z]/g, '')}`

export const isFixed = (id: string | undefined) => !!id?.startsWith('BX-')

export const momentOf = ({ d, t }: { d: string; t?: string | null }) => `${d} ${t || '00:00'}`

export const bothHalves = (text: Pair | string): Pair => (typeof text === 'string' ? [text, text] : text)

/** Without the fields that hold nothing, which would hide a default. */
export const given = <Fields extends object>(fields: Fields) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Fields
