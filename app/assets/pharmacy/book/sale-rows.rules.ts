// The cash-book entries that a completed sale makes.
import type { PaymentKind } from '../core/constants.rules.ts'
import type { NewEntry } from './entry.rules.ts'

export interface SaleMoney {
  /** Invoice number. */
  no: string
  pay: PaymentKind
  total: number
  /** The part taken in cash. */
  cashIn: number
  /** The employee on whose account a credit sale goes. */
  emp?: string | null
  /** The corporate account of a credit sale. */
  org?: string | null
}

export type SaleRow = NewEntry & {
  amt: number
  from: string
  to: string
  kind: 'sale' | 'card' | 'credit'
  ref: string
}

/** Without notes and tills, which the caller adds. The cash part goes into the drawer account. */
export function saleRows({ no, pay, total, cashIn, emp, org }: SaleMoney, drawer: string): SaleRow[] {
  const rows: SaleRow[] = []
  const add = (amt: number, to: string, kind: SaleRow['kind']) => rows.push({ amt, from: 'cust', to, kind, ref: no })
  if (cashIn > 0) add(cashIn, drawer, 'sale')
  const rest = total - cashIn
  if (rest <= 0) return rows
  if (pay === 'card' || pay === 'mixed') add(rest, 'clear:card', 'card')
  else if (pay === 'credit' && emp)
    rows.push({ amt: rest, from: 'cust', to: `staff:${emp}`, kind: 'credit', emp, ref: no })
  else if (pay === 'credit') add(rest, org ? `org:${org}` : 'ar:cust', 'credit')
  return rows
}
