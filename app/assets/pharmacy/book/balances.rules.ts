// Sums and lists of cash-book entries.

import { isOwn } from './accounts.rules.ts'
import { type BookEntry, type EntryKind, momentOf } from './entry.rules.ts'

export interface BookFilter {
  /** On either side. */
  acct?: string
  from?: string
  to?: string
  kind?: EntryKind | readonly EntryKind[]
  br?: string | readonly string[]
  /** First and last day. */
  d0?: string
  d1?: string
  ref?: string
  emp?: string
  per?: string
  m?: string
  /** At least one side is an own account. */
  own?: boolean
}

export interface Flow {
  open: number
  in: number
  out: number
  close: number
}

const EXACT = ['from', 'to', 'ref', 'emp', 'per', 'm'] as const

export function matches(entry: BookEntry, filter: BookFilter) {
  const { acct, kind, br, d0, d1, own } = filter
  return (
    (!acct || entry.from === acct || entry.to === acct) &&
    EXACT.every((field) => filter[field] === undefined || entry[field] === filter[field]) &&
    isAmong(entry.kind, kind) &&
    isAmong(entry.br, br) &&
    (!d0 || entry.d >= d0) &&
    (!d1 || entry.d <= d1) &&
    (!own || isOwn(entry.from) || isOwn(entry.to))
  )
}

/** By day and time. Entries of one minute keep the order of their arrival. */
export function inOrder(entries: readonly BookEntry[]) {
  return entries.toSorted((a, b) => {
    const [first, second] = [momentOf(a), momentOf(b)]
    return first < second ? -1 : first > second ? 1 : 0
  })
}

/** What an entry adds to an account: below zero when it takes from it. */
export const signed = ({ to, amt }: Pick<BookEntry, 'to' | 'amt'>, account: string) => (to === account ? amt : -amt)

export function balanceAt(
  entries: readonly BookEntry[],
  account: string,
  day?: string | null,
  time?: string | null,
  branches?: string | readonly string[] | null,
) {
  const isBefore = ({ d, t }: BookEntry) => !day || d < day || (d === day && (!time || (t || '00:00') <= time))
  return entries
    .filter((entry) => isBefore(entry) && isAmong(entry.br, branches))
    .reduce((sum, entry) => sum + signed(entry, account), 0)
}

const isAmong = (value: string, allowed: string | readonly string[] | null | undefined) =>
  !allowed || (typeof allowed === 'string' ? value === allowed : allowed.includes(value))
