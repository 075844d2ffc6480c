// Money that the owner put into the pharmacy, newest first.
import type { ListUnit } from '../../cloud/live/unit.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { type IdOptions, madeId } from '../core/made-id.rules.ts'
import type { BookEntry } from './entry.rules.ts'

export interface Contribution {
  id: string
  /** 2026-11-09 */
  date: string
  /** Branch. */
  br: string
  amt: number
  to: 'drawer' | 'safe' | 'bank'
  note: Pair
  by: Pair
  book: BookEntry
  /** The till whose drawer it went into. */
  dev?: string
}

export type Contributions = ReturnType<typeof createContributions>

export function createContributions(ids: IdOptions) {
  const CONTRIB: Contribution[] = []
  const contrib: ListUnit<Contribution> = {
    arr: () => CONTRIB,
    front: true,
    cold: 0,
    dels: false,
    shape: { date: 's', amt: 'n+', to: 's', note: 'p' },
  }
  return {
    CONTRIB,
    /** Takes down what the cash book has taken. */
    contributed(book: BookEntry, to: Contribution['to']) {
      const { d: date, br, amt, note, by, dev } = book
      CONTRIB.unshift({ id: madeId('c', ids), date, br, amt, to, note, by, book, ...(dev && { dev }) })
    },
    units: { contrib },
  }
}
