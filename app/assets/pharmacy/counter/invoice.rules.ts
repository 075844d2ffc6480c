// A completed sale: the invoice that lists show, and the sold record with its lines inside it.
import type { Pair } from '../../wording/pair.rules.ts'
import type { PaymentKind } from '../core/constants.rules.ts'

export interface Invoice {
  /** "INV-2611-0659" */
  no: string
  /** hh:mm; none for a sale just made in the sample pharmacy. */
  time?: string | null
  /** Customer id. */
  pid?: string
  /** Lines, unlisted items included. */
  items: number
  pay: PaymentKind
  /** Whole dinars. */
  total: number
  /** 1 when it dispensed a prescription. */
  rx?: 0 | 1
  sold?: SoldRecord
  /** What it added to the customer's debt. */
  owed?: number
  note?: string
  tier?: 'r' | 'w'
  /** Cash received. */
  rec?: number | null
  dev?: string
  /** The customer's name where they have no record here, or the seller's person id. */
  who?: string | Pair
  op?: string
  /** The employee on whose account it went. */
  emp?: string | null
  d?: string
  /** The device that wrote it. */
  dv?: string
  /** Earlier numbers. */
  was?: string[]
}

export interface SoldRecord {
  no: string
  pid: string
  pay: PaymentKind
  total: number
  tier: 'r' | 'w'
  note: string
  /** The till. */
  dev: string
  /** The seller's person id. */
  who: string
  /** Who used the PC, when that wasn't the account's own person. */
  op?: string
  /** The entry of this PC's session log in which it was sold. */
  si: number
  lines: SoldLine[]
  other: SoldOther[]
  /** Before offers and discounts. */
  sub: number
  unchk?: { why: 'loading' | 'down'; by: string; t: string }
  ackd?: { by?: string; any?: 1; n: number; k: string; data: string }
  disc: number
  discBy?: string
  discOver?: number
  limBy?: string
  apprAny?: 1
  emp?: string
  /** The part taken in cash. */
  cashIn: number
  org?: string
  empLine?: string
  rxn?: string
  rxr?: unknown
  d?: string
  t?: string
  au?: string
  apprV?: 1
}

export interface SoldLine {
  id: string
  /** Packs; a fraction when strips were sold. */
  u: number
  rev: number
  cost: number
  q: number
  unit: 'pack' | 'strip'
  g: number
  bn?: string
  bx?: string
  sig?: string
}

export interface SoldOther {
  name: string
  q: number
  rev: number
  cost: number
  g: number
}
