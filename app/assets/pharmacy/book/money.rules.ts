// How the page posts money. A refusal is reported to the user and answered with null; nothing here throws.
import type { Language, Pair } from '../../wording/pair.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { ShiftMarker } from '../tills/till-state.rules.ts'
import { isDrawer } from './accounts.rules.ts'
import type { Book } from './book.rules.ts'
import { type DrawerLines, drawerLines } from './drawer-lines.rules.ts'
import { type BookEntry, bothHalves, given, type NewEntry } from './entry.rules.ts'

export interface MoneyOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso' | 'hm' | 'ms'>
  book: Book
  /** Where each till's shift began in the book, by till id. The tills' own rows publish them. */
  markers: Record<string, ShiftMarker>
  language: () => Language
  meName: () => Pair
  tillName: (till: string) => Pair
  /** Whether the day records are there, without which the book can't start. */
  hasDays: () => boolean
  /** Makes sure that this PC's working record exists. */
  ses: () => unknown
  /** Fills the drawers of the sample pharmacy. */
  seed?: (markShift: Money['markShift']) => void
  /** Tells the user, and the activity log, what the book refused. */
  refused: (amount: number | undefined, note: Pair, reason: string) => void
  failed: (reason: unknown) => void
  liveTag?: () => string | undefined
}

export type Money = ReturnType<typeof createMoney>

const NOT_READY = 'not ready'

export function createMoney(options: MoneyOptions) {
  const { clock, book, markers } = options
  let isStarted = false

  const withDefaults = (entry: NewEntry): NewEntry => ({
    d: clock.iso,
    t: clock.hm(),
    by: options.meName(),
    ...given(entry),
  })

  function bookFail(entry: NewEntry, reason: string) {
    options.refused(entry.amt, bothHalves(entry.note || (entry.kind ?? '')), reason)
  }

  function refuse(entry: NewEntry, reason: string) {
    bookFail(entry, reason)
    return null
  }

  function markShift(till: string, d = clock.iso, t = clock.hm()) {
    const id = clock.real ? `${options.liveTag?.() || 'x'}-${clock.ms().toString(36)}` : undefined
    markers[till] = { d, t, n: book.n, ...(id && { id }) }
  }

  return {
    /** Starts the book, once its day records are there. Until then it takes no entry. */
    bookSeed() {
      if (isStarted || !options.hasDays()) return
      isStarted = true
      options.ses()
      if (clock.real) book.clearSeed()
      else options.seed?.(markShift)
    },

    /** The stored entry, or null when the book refused it. */
    bookRow(entry: NewEntry): BookEntry | null {
      if (!isStarted) return refuse(entry, NOT_READY)
      try {
        return book.post(withDefaults(entry))
      } catch (reason) {
        options.failed(reason)
        return refuse(entry, reason instanceof Error ? reason.message : String(reason))
      }
    },

    /** Why the book would refuse the entry, or an empty text. */
    bookWhy: (entry: NewEntry): string => (isStarted ? book.valid(withDefaults(entry)) : NOT_READY),

    bookFail,
    markShift,
    drawerShift: (till: string): ShiftMarker | null => (markers[till] ? { ...markers[till] } : null),

    /** Nothing before the book has started, or for a till whose shift has no beginning in it. */
    drawerLines(till: string): DrawerLines | null {
      const marker = markers[till]
      if (!isStarted || !marker) return null
      const { language, tillName } = options
      return drawerLines(book, { till, marker, real: clock.real, language: language(), tillName })
    },
  }
}

/** The shift of the drawer that an entry touches, with an account. */
export function shiftOf(markers: Record<string, ShiftMarker>, { from, to }: Pick<NewEntry, 'from' | 'to'>) {
  const drawer = [from, to].find(isDrawer)
  return drawer && markers[drawer.slice('drawer:'.length)]?.id
}
