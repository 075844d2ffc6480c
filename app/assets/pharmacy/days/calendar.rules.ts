// Days as the reports count them: 0 is today, -1 yesterday. Ranges are [first, last], both included.
import { dayOf, daysFrom, MONTHS } from '../../wording/dates.rules.ts'
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import { isoOf, MONTHS_EN, type PharmacyClock, WEEKDAYS } from '../core/clock.ts'

export type DayRange = readonly [first: number, last: number]

export interface CalendarOptions {
  clock: Pick<PharmacyClock, 'date' | 'hour'>
  language: () => Language
}

export type Calendar = ReturnType<typeof createCalendar>

export function createCalendar({ clock, language }: CalendarOptions) {
  // Taken once, so every day number of this calendar counts from the same date.
  const today = clock.date
  const thisYear = today.getFullYear()
  const t = (pair: Pair | undefined) => half(pair, language())

  // Date carries days over month and year ends: -1 on 1 March gives the last day of February.
  const dOf = (day: number) => new Date(thisYear, today.getMonth(), today.getDate() + day)
  // Takes a date with or without a time after it, since only the first ten characters count.
  // Months go to dayOf as written, 1 for January.
  const kOf = (iso: string) => {
    const [year = 0, month = 0, date = 0] = iso.slice(0, 10).split('-').map(Number)
    return daysFrom(dayOf(year, month, date), today)
  }
  const dm = (day: number) => `${two(dOf(day).getDate())}/${two(dOf(day).getMonth() + 1)}`
  const weekday = (day: number) => WEEKDAYS[dOf(day).getDay()]
  // English names are cut to three letters; Arabic ones stay whole, as slice without an end keeps
  // everything.
  const wdn = (day: number) => t(weekday(day)).slice(0, language() === 'en' ? 3 : undefined)

  function dLong(day: number) {
    const date = dOf(day)
    const month = date.getMonth()
    return `${date.getDate()} ${t([MONTHS[month]?.[0] ?? '', MONTHS_EN[month] ?? ''])}`
  }

  /** Only where it isn't this year. */
  function yearsOf(first: number, last: number) {
    // A range from December 2025 into January 2026 gets " (2025–2026)" whichever of them is this
    // year.
    const [from, to] = [dOf(first).getFullYear(), dOf(last).getFullYear()]
    if (from !== to) return ` (${from}–${to})`
    return from === thisYear ? '' : ` ${from}`
  }

  // One day reads "Mon 9 November", days of one month "3–9 November", others "30 October – 5
  // November". The years are compared too, or March of one year to March of the next would pass
  // for one month.
  function span([first, last]: DayRange) {
    if (first === last) return `${wdn(first)} ${dLong(first)}`
    const [from, to] = [dOf(first), dOf(last)]
    const isOneMonth = from.getMonth() === to.getMonth() && from.getFullYear() === to.getFullYear()
    return isOneMonth ? `${from.getDate()}–${dLong(last)}` : `${dLong(first)} – ${dLong(last)}`
  }

  return {
    dOf,
    iso: (day: number) => isoOf(dOf(day)),
    kOf,
    /** "09/11" */
    dm,
    /** "09/11/2026" */
    dmy: (day: number) => `${dm(day)}/${dOf(day).getFullYear()}`,
    /** "9 Nov", with its year when that isn't this one. */
    dmw(day: number) {
      const date = dOf(day)
      const year = date.getFullYear() === thisYear ? '' : ` ${date.getFullYear()}`
      return `${date.getDate()} ${t(MONTHS[date.getMonth()])}${year}`
    },
    wdn,
    dayName: (day: number) => (day === 0 ? t(['اليوم', 'Today']) : day === -1 ? t(['أمس', 'Yesterday']) : wdn(day)),
    dLong,
    /** "3–9 November" */
    spanTxt: (range: DayRange) => span(range) + yearsOf(...range),
    get NOWH() {
      return clock.hour()
    },
  }
}

const two = (number: number) => String(number).padStart(2, '0')
