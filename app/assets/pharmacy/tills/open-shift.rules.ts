// Opening a shift: the counted float becomes what the drawer should hold, and the cash book agrees with it.
import { num } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { BookEntry, NewEntry } from '../book/entry.rules.ts'
import type { Money } from '../book/money.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import { rebase, type ShiftFigures } from './shift-figures.rules.ts'
import type { TillMove } from './till-devices.rules.ts'

export interface OpeningOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso' | 'hm'>
  /** This PC's till: its id, short name and figures. */
  till: { id: string; name: Pair; shift: ShiftFigures }
  branch: string
  money: Pick<Money, 'bookRow' | 'bookWhy' | 'bookFail' | 'markShift'>
  /** What the cash book holds in an account; nothing while there is no book. */
  balance: (account: string) => number | undefined
  /** Expected in the branch's other open drawers. */
  elsewhere: number
  moves: Record<string, TillMove>
  /** Takes down what the owner put into the drawer. */
  contributed: (entry: BookEntry) => void
}

/** Answers false when the cash book refused the float: the shift then stays closed. */
export function openWith(float: number, options: OpeningOptions) {
  const { clock, till, money, elsewhere, moves } = options
  if (!bookAgrees(float, options)) return false
  money.markShift(till.id)

  const { shift } = till
  rebase(shift, float, elsewhere)
  shift.since = clock.hm()
  shift.open = true
  if (clock.real) {
    shift.d ??= clock.iso
    shift.od = clock.iso
  }
  for (const move of Object.values(moves)) move.adj0 = move.adj ?? 0
  return true
}

/** What the drawer has too much by the book, or below 0 too little, and whether that is the owner's and not the safe's. */
export function surplusOf(
  float: number,
  { clock, till, branch, balance }: Pick<OpeningOptions, 'clock' | 'till' | 'branch' | 'balance'>,
) {
  const surplus = (balance(`drawer:${till.id}`) ?? float) - float
  return { surplus, isOwners: clock.real && surplus < 0 && (balance(`safe:${branch}`) ?? 0) < -surplus }
}

/** Moves what the drawer has too much or too little by the book. */
function bookAgrees(float: number, options: OpeningOptions) {
  const { clock, till, branch, money, contributed } = options
  const drawer = `drawer:${till.id}`
  const safe = `safe:${branch}`
  const { surplus, isOwners } = surplusOf(float, options)
  if (!surplus) return true
  const [ar, en] = till.name
  const amt = Math.abs(surplus)
  const deposit: NewEntry = { amt, from: drawer, to: safe, kind: 'deposit', dev: till.id }
  const contribution: NewEntry = { amt, from: 'owner', to: drawer, kind: 'contrib', dev: till.id }
  if (clock.real) {
    const tested = surplus > 0 ? deposit : contribution
    const reason = money.bookWhy({ ...tested, note: ['رصيد افتتاح', 'Opening float'] })
    if (reason) {
      money.bookFail({ ...tested, note: [`رصيد افتتاح ${ar}`, `Opening float of ${en}`] }, reason)
      return false
    }
  }

  function post(entry: NewEntry, note: Pair) {
    const row = money.bookRow({ ...entry, note })
    if (row?.kind === 'contrib') contributed(row)
    return !!row || !clock.real
  }
  if (surplus > 0) {
    return post(deposit, [
      `إيداع إغلاق ${ar} — يبقى في الدرج ${num(float)}`,
      `Closing deposit, ${en} — ${num(float)} stays in the drawer`,
    ])
  }
  if (isOwners) {
    return post(contribution, [`رصيد افتتاح ${ar} من المالك`, `Opening float of ${en} from the owner`])
  }
  return post({ ...contribution, from: safe, kind: 'xfer' }, [
    `رصيد افتتاح ${ar} من الخزنة`,
    `Opening float of ${en} from the safe`,
  ])
}
