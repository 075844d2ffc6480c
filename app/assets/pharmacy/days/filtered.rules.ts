// A day's figures for one category, seller, till or way of paying, counted invoice by invoice.
import type { AccountDay, InvoiceFact } from './day-record.rules.ts'

/** What is left out doesn't filter. */
export interface DayFilter {
  /** A category. */
  cat?: string
  /** A seller's English name. */
  who?: string
  pay?: 'cash' | 'card' | 'credit'
  /** A till. */
  dev?: string
}

export interface Filtered {
  s: number
  n: number
  /** Not a number where an invoice counts only in part, and nobody can say which part of its goods. */
  cost: number
  /** Invoices left out, and their sales in the category: how much of those was paid this way can't be told. */
  x: number
  xa: number
  hrs: number[]
  vs: InvoiceFact[]
}

export const isFilter = (filter: DayFilter | undefined) =>
  !!filter && !!(filter.cat || filter.who || filter.pay || filter.dev)

export function filtered(day: AccountDay, { cat, who, pay, dev }: DayFilter): Filtered {
  const result: Filtered = { s: 0, n: 0, cost: 0, x: 0, xa: 0, hrs: Array(24).fill(0), vs: [] }
  const seller = who ? day.by.findIndex(({ name }) => name[1] === who) : undefined
  const till = dev ? day.dev.findIndex(({ id }) => id === dev) : undefined
  for (const fact of day.fx) {
    if ((seller !== undefined && fact.by !== seller) || (till !== undefined && fact.dev !== till)) continue
    const part = cat ? fact.cats[cat] : { rev: fact.s, cost: fact.cost }
    const paid = pay ? fact[pay] : fact.s
    if (!part || !paid) continue
    const isPaidInPart = paid !== fact.s
    if (isPaidInPart && part.rev !== fact.s) {
      result.x++
      result.xa += part.rev
      continue
    }
    const amount = isPaidInPart ? paid : part.rev
    result.s += amount
    result.n++
    result.cost += isPaidInPart ? Number.NaN : part.cost
    result.hrs[fact.h] = (result.hrs[fact.h] ?? 0) + amount
    result.vs.push(fact)
  }
  return result
}
