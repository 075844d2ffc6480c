// Whether the cash book holds what the closed shifts say.
import { drawerOf, safeOf } from '../book/accounts.rules.ts'
import type { Book } from '../book/book.rules.ts'
import { momentOf } from '../book/entry.rules.ts'
import type { Branches } from '../branches/branches.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { ClosingRecord } from './close.rules.ts'

export interface CloseCheckOptions {
  clock: Pick<PharmacyClock, 'iso'>
  branches: Pick<Branches, 'bd'>
  book: Pick<Book, 'touching' | 'bal'>
}

/** Problems, in English: they are for whoever keeps the program. */
export function checkCloses({ clock, branches, book }: CloseCheckOptions, ids: readonly string[]) {
  return ids.flatMap((branch) => {
    // A close without `keep` was not split into float and deposit, so there is nothing to compare.
    // The filter is also what makes the cast to `ClosingRecord` hold for `keep`.
    const closes = (branches.bd(branch).zNew ?? []).filter(({ keep }) => keep !== undefined) as ClosingRecord[]
    return closes.flatMap((close) => problemsOf(close, safeOf(branch)))
  })

  function problemsOf({ dev = '', d = clock.iso, hrs, keep, dep, cnt }: ClosingRecord, safe: string) {
    const drawer = drawerOf(dev)
    const rows = book.touching(drawer)
    // The last five characters of the hours are the closing time: '08/11 10:00 – 11:00' gives
    // '11:00'.
    const closedAt = momentOf({ d, t: hrs.slice(-5) })
    // Of a row of the same minute nobody knows whether it came before.
    const isLast = !rows.some((row) => momentOf(row) > closedAt || (momentOf(row) === closedAt && !row.zc))
    const balance = book.bal(drawer)
    // A close that sent nothing to the safe needs no entry; otherwise drawer, safe and amount must
    // all match.
    const isDeposited =
      !dep ||
      rows.some(
        ({ kind, from, to, zc, amt }) => kind === 'deposit' && from === drawer && to === safe && zc && amt === dep,
      )
    // The checks are independent: with 250,000 counted and 150,000 deposited, a `keep` of 100,250
    // fails both of the first two.
    return [
      ...(isLast && balance !== keep ? [`drawer ${balance} ≠ kept ${keep}`] : []),
      ...(keep + dep === cnt ? [] : ['kept + deposit ≠ counted']),
      ...(isDeposited ? [] : [`deposit ${dep} not in the book`]),
    ].map((problem) => `shift close ${drawer}: ${problem}`)
  }
}
