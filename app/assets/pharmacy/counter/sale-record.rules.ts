// What a sale at the counter is made of. Amounts are whole dinars.
import type { Pair } from '../../wording/pair.rules.ts'
import type { PaymentKind } from '../core/constants.rules.ts'

export type { PaymentKind } from '../core/constants.rules.ts'

export interface Sale {
  /** Customer id. */
  pid: string
  /** At most one for each item. */
  lines: BasketLine[]
  other: UnlistedItem[]
  /** As asked for; the basket's prices and the seller's role may allow less. */
  disc: Discount
  pay: Payment
  /** Retail or wholesale prices. */
  tier: 'r' | 'w'
  note: string
  /** Undo snapshots, newest last. */
  hist: string[]
  /** The corporate account that it is charged to. */
  org?: string | null
  /** The employee on whose account it goes, and the consent to take it off the pay. */
  emp?: string | null
  empOk?: { how: 'pin' | 'tick'; by: Pair } | null

  /** The severe safety alerts were acknowledged: their signature, and by whom. */
  ack: boolean
  ackSig?: string | null
  ackBy?: string | null
  /** What the server confirmed. */
  ackSrv?: { by: string; sig: string } | null
  /** The approving manager isn't known by name. */
  ackAny?: boolean
  /** Sold without a finished safety check. */
  unck?: { why: string; ids: string[] } | null

  /** A manager let it pass the credit limit of the account `limFor` by up to `limAmt`. */
  limOk?: boolean
  limFor?: string
  limAmt?: number
  limBy?: string
  limAny?: boolean
  /** A manager approved a discount of up to `amt`. */
  discOk?: { by: string; amt: number; any: boolean } | null

  /** Loyalty points taken off: dinars, points, and whose they are. */
  redeem?: number
  redeemPts?: number
  redeemFor?: string
  /** The prescription from the network that it answers. */
  nrx?: { id: string; pid: string; map: unknown; miss: unknown }
  /** Dose-label phrases by item. */
  lbl?: Record<string, string[]>
  /** Items taken out because they can't be sold any more, until the person was told. */
  gone?: string[]
  /** What the customer before gets back, shown until the first item is added. */
  back?: number
  /** The invoice number, once completed. */
  no?: string
}

export interface BasketLine {
  id: string
  /** In the line's unit. */
  q: number
  u: 'pack' | 'strip'
  /** The number of a batch that was picked. Without one the line goes to a batch that holds all of it. */
  bn?: string
  /** Typed label directions. They count only while `sigK` is the sale's label key. */
  sig?: string
  sigK?: string
}

/** Sold by name and price, outside the stock counts. */
export interface UnlistedItem {
  name: string
  /** Of one piece. */
  price: number
  q: number
}

export interface Discount {
  /** Percent, dinars, or down to a multiple. */
  type: 'pct' | 'amt' | 'round'
  v: number
  /** Typed as a percentage, but so high that dinars were meant. */
  typedAs?: 'pct'
}

export interface Payment {
  type: PaymentKind
  /** The amount typed: cash received, the cash part, or what is paid now on credit. */
  rec: number | null
  /** What was typed is no whole number. */
  bad?: boolean
}

export const lineCount = ({ lines, other }: Sale) => lines.length + (other?.length ?? 0)

/** Whom typed label directions are meant for: customer and linked prescription. */
export const lblKey = ({ pid, nrx }: Sale) => `${pid}|${nrx?.id ?? ''}`

/** Two equal keys: the basket did not change. */
export function cartKey({ pid, lines, other, disc, pay, tier, org, emp }: Sale) {
  return JSON.stringify([
    pid,
    lines.map(({ id, q, u, bn, sig, sigK }) => [id, q, u, bn, sig, sigK]),
    (other ?? []).map(({ name, price, q }) => [name, price, q]),
    [disc.type, disc.v],
    [pay.type, pay.rec, !!pay.bad],
    tier,
    org || '',
    emp || '',
  ])
}

/** What undo brings back. */
export const snapshot = ({ lines, other, disc, tier }: Sale) =>
  JSON.stringify({ lines, other: other ?? [], disc, tier: tier ?? 'r' })

/** The account that a credit sale burdens. */
export const creditAccount = ({ pid, org, emp }: Sale) => (emp ? `emp:${emp}` : org ? `org:${org}` : `pid:${pid}`)
