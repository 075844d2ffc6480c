// Money that goes into or out of this PC's drawer outside of a sale.
import type { Pair } from '../../wording/pair.rules.ts'
import type { DrawerMove } from '../branches/branch-record.rules.ts'
import type { ShiftFigures } from '../tills/shift-figures.rules.ts'
import { drawerOf } from './accounts.rules.ts'
import type { Book } from './book.rules.ts'
import { type BookEntry, bothHalves, type EntryKind, given, type NewEntry } from './entry.rules.ts'

export interface TillMoveOptions {
  book: Pick<Book, 'post'>
  /** This PC's till. */
  till: () => string
  meName: () => Pair
  shift: ShiftFigures
  /** Newest first. */
  moves: DrawerMove[]
}

type Extra = Pick<NewEntry, 'by' | 'emp' | 'per' | 'm' | 'ref' | 'pid' | 'cat'>

export interface NewTillMove extends Extra {
  amt: number
  dir: 'in' | 'out'
  kind: EntryKind
  /** The other account. */
  other: string
  note: Pair | string
  /** The type that the drawer's list shows, where the kind doesn't say it. */
  type?: string
}

const TYPES: Partial<Record<EntryKind, string>> = {
  expense: 'exp',
  salary: 'sal',
  advance: 'sal',
  wd: 'wd',
  cashin: 'in',
  cashout: 'out',
  suppay: 'sup',
  float: 'out',
  xfer: 'out',
  deposit: 'out',
  diff: 'out',
  contrib: 'in',
}

export function createTillMoves({ book, till, meName, shift, moves }: TillMoveOptions) {
  const entries = new WeakMap<DrawerMove, BookEntry>()
  return {
    /** The entry behind a move of the drawer. */
    entryOf: (move: DrawerMove) => entries.get(move),
    link: (move: DrawerMove, entry: BookEntry) => void entries.set(move, entry),

    /** Throws when the book refuses the entry, and then changes nothing. */
    till({ amt, dir, kind, other, note, type, ...extra }: NewTillMove) {
      const dev = till()
      const drawer = drawerOf(dev)
      const by = extra.by ?? meName()
      const [from, to] = dir === 'in' ? [other, drawer] : [drawer, other]
      const row = book.post({ ...given(extra), amt, from, to, kind, note, by, dev })
      const change = dir === 'in' ? amt : -amt
      if (kind === 'expense' && dir === 'out') shift.out += amt
      else if (kind === 'collect' && dir === 'in') shift.coll = (shift.coll ?? 0) + amt
      else shift.adj += change
      const mv: DrawerMove = {
        time: ['الآن', 'Now'],
        type: type ?? typeOf(kind, dir),
        kind,
        note: bothHalves(note),
        amt: change,
        by,
        dev,
      }
      moves.unshift(mv)
      entries.set(mv, row)
      return { dev, mv, row }
    },
  }
}

function typeOf(kind: EntryKind, dir: 'in' | 'out') {
  const type = TYPES[kind]
  return dir === 'in' && type === 'out' ? 'in' : (type ?? dir)
}
