// The periods that reports offer, and how far back the pharmacy's records go.
import { daysFrom } from '../../wording/dates.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { Book } from '../book/book.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { DayRange } from './calendar.rules.ts'

export interface PeriodOptions {
  clock: Pick<PharmacyClock, 'real' | 'date'>
  book: Pick<Book, 'all' | 'ver'>
}

export const PER_LONG = {
  quarter: ['هذا الربع', 'This quarter'],
  lastq: ['الربع الماضي', 'Last quarter'],
  year: ['هذه السنة', 'This year'],
  lasty: ['السنة الماضية', 'Last year'],
} satisfies Record<string, Pair>

const USUAL_REACH = -59
const LONGEST_REACH = -1830
const NO_LIMIT = -1_000_000

export function createPeriods({ clock, book }: PeriodOptions) {
  const today = clock.date
  const [year, month] = [today.getFullYear(), today.getMonth()]
  const quarter = month - (month % 3)
  /** Months and days roll over year ends as calendar dates do. */
  const day = (ofYear: number, ofMonth: number, date = 1) => daysFrom(new Date(ofYear, ofMonth, date), today)
  const MS = day(year, month)

  let known: { ver: number; first: number | undefined } | undefined

  /** The day of the earliest entry; nothing in an empty book. */
  function firstEntry() {
    if (known?.ver === book.ver) return known.first
    let first: string | undefined
    for (const { d, seed } of book.all) if (!seed && (first === undefined || d < first)) first = d
    known = { ver: book.ver, first: first === undefined ? undefined : daysFrom(first, today) }
    return known.first
  }

  const ranges: Record<string, DayRange> = {
    quarter: [day(year, quarter), 0],
    lastq: [day(year, quarter - 3), day(year, quarter, 0)],
    year: [day(year, 0), 0],
    lasty: [day(year - 1, 0), day(year, 0, 0)],
    month: [MS, 0],
    lastm: [day(year, month - 1), MS - 1],
  }

  return {
    /** The first of this month. */
    MS,
    PER_LONG,
    perRange: (period: string): DayRange | null => (Object.hasOwn(ranges, period) ? (ranges[period] ?? null) : null),

    /** As many days of the period before; nothing for the shorter periods. */
    perPrev(period: string, [first, last]: DayRange): DayRange | null {
      const soFar = (from: number): DayRange => [from, Math.min(from + last - first, first - 1)]
      if (period === 'quarter') return soFar(day(year, quarter - 3))
      if (period === 'year') return soFar(day(year - 1, 0))
      if (period === 'lastq') return [day(year, quarter - 6), day(year, quarter - 3, 0)]
      if (period === 'lasty') return [day(year - 2, 0), day(year - 1, 0, 0)]
      return null
    },

    /** The earliest day that a date field takes. */
    histK() {
      const first = clock.real ? firstEntry() : undefined
      return Math.min(USUAL_REACH, Math.max(LONGEST_REACH, first ?? USUAL_REACH))
    },
    /** The first day with records: nothing before it is compared. */
    firstK: () => (clock.real ? Math.min(0, firstEntry() ?? 0) : NO_LIMIT),
  }
}
