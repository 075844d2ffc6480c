// The cash book of the pharmacy page, joined with the models that it asks.
import type { Language, Pair } from '../../wording/pair.rules.ts'
import type { DrawerMove } from '../branches/branch-record.rules.ts'
import type { Branches, BranchPlace } from '../branches/branches.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { DayParts, History } from '../tills/day-parts.rules.ts'
import type { SessionModel } from '../tills/session.rules.ts'
import { shortTillName, type TillDevices } from '../tills/till-devices.rules.ts'
import type { ShiftMarker } from '../tills/till-state.rules.ts'
import type { Tills } from '../tills/tills.rules.ts'
import { createBook } from './book.rules.ts'
import { createMoney, shiftOf } from './money.rules.ts'
import { seedDrawers } from './sample-drawers.rules.ts'
import { createTillMoves } from './till-move.rules.ts'

export interface PharmacyBookOptions {
  clock: PharmacyClock
  language: () => Language
  tills: Tills
  branches: Branches
  devices: TillDevices
  dayParts: DayParts
  session: Pick<SessionModel, 'ses' | 'signerName' | 'actLog'>
  places: readonly BranchPlace[] | undefined
  /**
   * Shared and changed in place: markShift writes each till's new shift into this very object and
   * shiftOf reads it, so a copy would leave one side with old shifts.
   */
  markers: Record<string, ShiftMarker>
  drawerMoves: DrawerMove[]
  /**
   * While this gives undefined, bookSeed returns without starting the book, and bookRow refuses
   * each entry as "not ready".
   */
  history: () => History | undefined
  /** Tells the user what the book refused. */
  tell: (sentence: Pair) => void
  failed: (what: string, reason: unknown) => void
  /** This run of the page; none without a live layer. */
  runTag?: () => string | undefined
}

export type PharmacyBook = ReturnType<typeof createPharmacyBook>

/**
 * The ledger comes first, because the till moves and the money model both post into it. Creating
 * the book fills no drawers: that waits for bookSeed.
 */
export function createPharmacyBook(options: PharmacyBookOptions) {
  const { clock, tills, branches, devices, dayParts, session, markers, places } = options
  const allBranches = () => places?.map(({ id }) => id) ?? [tills.HERE]
  // Looks through the tills of all branches, not just this one. tillsOf is handed over without its
  // object, so it must work without `this`.
  const till = (id: string) =>
    allBranches()
      .flatMap(devices.tillsOf)
      .find((one) => one.id === id)
  const ledger = createBook({
    clock,
    liveTag: options.runTag,
    names: { till, branch: (id) => places?.find((place) => place.id === id)?.short },
    meName: session.signerName,
    branches: () => branches.scIds(),
    tillsOf: devices.tillsOf,
    // An entry from "cust" to "drawer:D1" gets the id of D1's mark. It is undefined when neither
    // side is a drawer, and in the sample, where markShift writes no id.
    shiftOf: (entry) => shiftOf(markers, entry),
  })
  const moves = createTillMoves({
    book: ledger,
    till: () => session.ses().dev || devices.here().id,
    meName: session.signerName,
    shift: tills.shift,
    moves: options.drawerMoves,
  })
  const money = createMoney({
    clock,
    liveTag: options.runTag,
    book: ledger,
    markers,
    language: options.language,
    meName: session.signerName,
    // An id that no branch lists is shown as it stands, in both languages.
    tillName(id) {
      const found = till(id)
      return found ? shortTillName(found) : [id, id]
    },
    hasDays: () => !!options.history(),
    ses: session.ses,
    // The call inside reaches the function seed below, not this method: a method's name is not in
    // scope in its own body.
    seed(markShift) {
      for (const branch of allBranches()) seed(branch, markShift)
    },
    refused,
    failed: (reason) => options.failed('The cash book refused an entry', reason),
  })

  /** A branch that fails leaves the others whole. */
  function seed(branch: string, markShift: typeof money.markShift) {
    try {
      seedDrawers(branch, { clock, book: ledger, branches, dayParts, devices, markShift })
    } catch (reason) {
      // Reported and not thrown, so the loop goes on to the next branch. The book already counts
      // as started, so a later bookSeed does not try this branch again.
      options.failed(`drawer seed ${branch}`, reason)
    }
  }

  function refused(amount: number | undefined, [note, noteEn]: Pair, reason: string) {
    // The log keeps the amount and the reason; the user's sentence below carries only the note.
    session.actLog(
      [`رفض دفتر المال قيداً بقيمة ${amount}`, `The money book refused a row of ${amount}`],
      [`${note} · ${reason}`, `${noteEn} · ${reason}`],
      ['المال', 'Money'],
    )
    options.tell([
      `لم يُقيَّد في دفتر المال: ${note} — راجع المدير`,
      `Not recorded in the money book: ${noteEn} — tell the manager`,
    ])
  }

  // Object.assign adds `till` to the ledger itself, so callers hold the same book that the money
  // model posts to.
  return {
    book: Object.assign(ledger, { till: moves.till }),
    ...money,
    shiftOf: (entry: { from?: string; to?: string }) => shiftOf(markers, entry),
  }
}
