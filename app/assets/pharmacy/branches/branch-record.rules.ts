// What the pharmacy page holds of one branch.
import type { Pair } from '../../wording/pair.rules.ts'
import type { BookEntry } from '../book/entry.rules.ts'
import type { Invoice } from '../counter/invoice.rules.ts'
import { closedShift, type ShiftFigures } from '../tills/shift-figures.rules.ts'

export interface BranchRecord {
  /** Today's sales in dinars and number of invoices. */
  day: { sales: number; n: number }
  /** Today's. */
  profit: number
  /** The profit's change: "+12%". */
  delta: string
  /** Items in the catalogue. */
  items: number
  /** Packs in stock. */
  units: number
  /** Cash in the branch's safe. */
  safe: number
  /** Debts collected this month. */
  collected: readonly [amount: number, count: number]
  /** Factor on an item's daily sales in reorder suggestions. */
  rate: number
  /** Scale of made-up past days; 0 for none. */
  mf: number
  /** Who is in charge of today's shift. */
  by: Pair
  /** Sales of the six days before today in thousands of dinars, oldest first. */
  week: readonly number[]
  shift: ShiftFigures
  /** Today's, newest first. */
  inv: Invoice[]
  moves: DrawerMove[]
  exp: Expense[]
  /** Customers' debts, of other branches only. */
  debts: BranchDebt[]
  ret: CustomerReturn[]
  /** Closed shifts, newest first. */
  hist: ClosedShift[]
  /** Batches that other branches hold; `q` are packs. */
  bat: [item: string, batch: string, expiry: string, q: number][]
  pinv: unknown[]
  po: unknown[]
  pret: unknown[]
  rxl: Prescription[]
  /** Closes and hand-overs recorded today. */
  zNew?: ClosedShift[]
}

export interface DrawerMove {
  /** hh:mm, or "now" in both languages. */
  time: string | Pair
  type: string
  note?: Pair
  /** Negative when cash left the drawer. */
  amt: number
  by: Pair | string
  kind?: string
  dev?: string
  /** Its entry in the cash book; null until that has arrived. */
  book?: BookEntry | null
}

/** An expense. Its other fields belong to the expenses screen. */
export type Expense = Record<string, unknown> | readonly unknown[]

export interface BranchDebt {
  name: Pair
  file?: string
  phone?: string
  debt: number
  /** Age in days. */
  old: number
}

export interface CustomerReturn {
  /** "RET-2611-003" */
  no: string
  /** dd/mm/yyyy */
  date: string
  inv: string
  it: [item: string, packs: number][]
  item: Pair
  why: Pair
  amt: number
  by: Pair
  /** Person id of the cashier, and of who used the PC when that wasn't the account's own person. */
  who?: string
  op?: string
  /** The till. */
  dev?: string
  rc?: number
  /** The run of the page that wrote it. */
  dv?: string
  /** Its first number, when it got another one since. */
  k0?: string
}

export interface ClosedShift {
  day: Pair
  /** "08:00 – 15:00" */
  hrs: string
  by: Pair
  sales: number
  /** Cash expected in the drawer. */
  exp: number
  /** Cash counted. */
  cnt: number
  today?: 0 | 1
  kind?: string
  /** The till. */
  dev?: string
  /** The day as 2026-11-09. */
  d?: string
  /** Whose drawer it was, by person id. */
  who?: string
  /** Who used the PC, when that wasn't the account's own person. */
  op?: string
  /** 1 when a manager made it. */
  mg?: 0 | 1
  /** Who worked on the till meanwhile. */
  st?: Stretch[]
  /** Who counted, and who took the drawer over, by person id. */
  cntBy?: string | Pair | null
  to?: string | Pair | null
  /** Who answers for the difference, and who confirmed the count with a PIN. */
  charged?: string | Pair | null
  conf?: string | Pair | null
  /** A manager who saw the count, so that nobody answers for its difference. */
  witness?: string | Pair | null
  [field: string]: unknown
}

/** Part of a closed shift: one person on one till. */
export interface Stretch {
  who?: string | Pair
  /** hh:mm */
  from: string
  to: string
  /** Dinars sold, and number of sales. */
  s: number
  n: number
}

export const RXST = {
  new: ['جديدة', 'New', 'info'],
  prog: ['قيد التجهيز', 'In progress', 'accent'],
  await: ['بانتظار الطبيب', 'Awaiting doctor', 'warn'],
  part: ['صرف جزئي', 'Partly dispensed', 'violet'],
  done: ['صُرفت', 'Dispensed', 'ok'],
} satisfies Record<string, readonly [ar: string, en: string, tone: string]>

export type PrescriptionState = keyof typeof RXST

export interface Prescription {
  /** "RX-2611-0021" */
  no: string
  pat: Pair
  st: PrescriptionState
  /** The prescriber and time, or a note. */
  sub: Pair
  [field: string]: unknown
}

export interface PrescriptionDetails {
  /** The prescriber's id. */
  doc: string
  pid: string
  at: string
  items: [item: string, packs: number, note?: Pair][]
  diag?: Pair
  note?: Pair
}

/** A day of two shifts. */
export interface TwoShifts {
  /** hh:mm, when the morning shift ends. */
  cut: string
  /** The same as shown. */
  end: string
  am: Pair
  pm: Pair
}

/** Reads as a branch where nothing happened. */
export const emptyBranch = (): BranchRecord => ({
  day: { sales: 0, n: 0 },
  profit: 0,
  delta: '',
  items: 0,
  units: 0,
  safe: 0,
  collected: [0, 0],
  rate: 0,
  mf: 0,
  by: ['', ''],
  week: [0, 0, 0, 0, 0, 0],
  shift: closedShift(),
  inv: [],
  moves: [],
  exp: [],
  debts: [],
  ret: [],
  hist: [],
  bat: [],
  pinv: [],
  po: [],
  pret: [],
  rxl: [],
})
