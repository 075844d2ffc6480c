// How the cash book travels. Entries are only ever added: balances on all PCs are sums over the same ones.
import type { ListUnit } from '../../cloud/live/unit.rules.ts'
import type { DrawerMove } from '../branches/branch-record.rules.ts'
import type { Writers } from '../identity/writers.rules.ts'
import type { Book } from './book.rules.ts'
import { type BookEntry, isAmount, isDay, isKind } from './entry.rules.ts'
import { moveUnits } from './till-move.rules.ts'

export interface BookUnitOptions {
  drawerMoves: DrawerMove[]
  book: Pick<Book, 'list' | 'ver' | 'add' | 'refresh'>
  writers: Pick<Writers, 'isMgrUid'>
}

/** Money that leaves the pharmacy by a manager's word alone. */
const MANAGERS_ONLY: readonly string[] = ['wd', 'expense', 'salary', 'advance'] satisfies BookEntry['kind'][]

/**
 * The `book` unit and the movements' unit share one moveUnits instance, so that entries arriving
 * here can tie the movements that came without them.
 */
export function bookUnits({ book, writers, drawerMoves }: BookUnitOptions) {
  const moves = moveUnits(drawerMoves)
  const unit: ListUnit<BookEntry> = {
    arr: book.list,
    key: ({ id }) => id,
    cold: 0,
    log: true,
    apart: true,
    bulk: true,
    ver: () => book.ver,
    // Must agree with the movements' `keep`, which leaves out those tied to a seed entry:
    // otherwise a movement could travel with a reference to an entry that doesn't.
    keep: ({ seed }) => !seed,
    dels: false,
    shape: {
      ...{ id: 's', d: isDay, amt: 'n+', from: 's', to: 's', kind: isKind },
      ...{ 'by?': 'p', 'note?': 'p', 't?': 's', 'pid?': 's' },
    },
    // True accepts; a text refuses and says why. Amount and accounts are checked first, whoever
    // wrote the entry. A manager's 'wd' passes, another account's is refused, and 'suppay' passes
    // from either.
    ok({ amt, from, to, kind }, _current, _key, writer) {
      if (!isAmount(amt)) return 'invalid amount'
      if (from === to) return 'from = to'
      if (!writer || !MANAGERS_ONLY.includes(kind) || writers.isMgrUid(writer)) return true
      return 'money out written by an account that is not a manager'
    },
    add: book.add,
    // Movements whose `book` is still empty stay in the waiting set for a later call.
    after() {
      book.refresh()
      moves.tieArrived()
    },
  }
  return { book: unit, ...moves.units }
}
