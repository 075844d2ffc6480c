// Money that goes into or out of this PC's drawer outside of a sale. A movement and its entry in the cash book hold each
// other.
import { liveKey } from '../../cloud/live/live-key.rules.ts'
import type { ListUnit } from '../../cloud/live/unit.rules.ts'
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
  return {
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
      tie(mv, row)
      moves.unshift(mv)
      return { dev, mv, row }
    },
  }
}

/** The entry's side is hidden: whoever copies or prints an entry doesn't get the movement too. */
export function tie(move: DrawerMove, entry: BookEntry) {
  move.book = entry
  Object.defineProperty(entry, 'mv', { value: move, configurable: true })
}

/** How the drawers' movements travel. Each comes after its entry, to which it refers. */
export function moveUnits(moves: DrawerMove[]) {
  /** A movement keeps its key while its entry is missing here. */
  const arrivedAs = new WeakMap<DrawerMove, string>()
  const untied = new Set<DrawerMove>()
  const unit: ListUnit<DrawerMove> = {
    arr: () => moves,
    key: (move) =>
      arrivedAs.get(move) ??
      move.book?.id ??
      liveKey([move.time, move.type, move.note, move.amt, move.by, move.dev].map((part) => part ?? null)),
    cold: 0,
    log: true,
    dels: false,
    keep: ({ book }) => !book?.seed,
    shape: { type: 's', amt: 'n', note: 'p', by: 'p' },
    pack(move, { plain }) {
      const { book, ...others } = move
      const fields = plain(others) as object
      // Null while the entry is missing here.
      return book === undefined ? fields : { ...fields, book: { $r: `book|${book?.id ?? arrivedAs.get(move)}` } }
    },
    add(move, key) {
      arrivedAs.set(move, key)
      untied.add(move)
      moves.unshift(move)
    },
    norm: tieArrived,
  }

  /** Also once entries have arrived. */
  function tieArrived() {
    for (const move of untied) {
      if (!move.book) continue
      tie(move, move.book)
      untied.delete(move)
    }
  }
  return { units: { mv: unit }, tieArrived }
}

function typeOf(kind: EntryKind, dir: 'in' | 'out') {
  const type = TYPES[kind]
  return dir === 'in' && type === 'out' ? 'in' : (type ?? dir)
}
