// Taking money at the counter: what is typed as paid, and what that leaves.
import { numBad, parseN } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { Payment, Sale } from './sale.rules.ts'

/** The most that the number pad makes. */
const MOST = 99_999_999

/** Nothing typed is no amount, not an amount of 0. */
export function typedAmount(text: string): Pick<Payment, 'rec' | 'bad'> {
  if (!text.trim()) return { rec: null, bad: false }
  return { rec: parseN(text), bad: numBad(text) }
}

export type PadKey = `${number}` | 'del'

/** The amount after a key of the number pad. */
export function padAmount(rec: number | null, key: PadKey) {
  const digits = String(rec ?? '')
  const next = key === 'del' ? digits.slice(0, -1) : digits + key
  return next ? Math.min(Number(next), MOST) : null
}

/** Paid now, so that a credit sale keeps within its limit. */
export const payDifference = (rec: number | null, over: number, total: number) => Math.min(total, (rec ?? 0) + over)

/** Cash to hand back, also where the rest would have gone on a card or an account. */
export const changeOf = ({ type, rec }: Payment, total: number) =>
  type === 'card' ? 0 : Math.max(0, (rec ?? 0) - total)

/** The largest banknote: nobody hands one over only to get it back, so that an amount which leaves as much is a slip. */
export const LARGEST_NOTE = 50_000

export interface Due {
  label: Pair
  amount: number
  /** The sale can't be completed with it. */
  isWrong?: boolean
}

/** What the payment leaves: for the customer, on the card, or on the account that owes `owed` already. */
export function dueOf({ pay, emp, org, back }: Sale, total: number, owed: number): Due {
  if (back) return { label: ['الباقي من البيع السابق', 'Change of the last sale'], amount: back }
  const { type, rec } = pay
  const change = changeOf(pay, total)
  if (type === 'cash' && (rec ?? total) < total) {
    return { label: ['المتبقي على الزبون', 'Still due'], amount: total - (rec ?? 0), isWrong: true }
  }
  if (type === 'cash' || change) {
    return { label: ['الباقي للزبون', 'Change'], amount: change, isWrong: change >= LARGEST_NOTE }
  }
  const rest = total - (rec ?? 0)
  if (type === 'card') return { label: ['يُسحب من البطاقة', 'Charged to the card'], amount: total }
  if (type === 'mixed') return { label: ['الباقي على البطاقة', 'Rest on the card'], amount: rest }
  const label: Pair = emp
    ? ['على حساب الموظف بعد هذا البيع', 'On the employee’s account after this sale']
    : org
      ? ['رصيد الجهة بعد هذا البيع', 'Account balance after this sale']
      : ['الدين بعد هذا البيع', 'Debt after this sale']
  return { label, amount: owed + rest }
}
