// The clock of the pharmacy page: its day is fixed when the page loads, the time of day runs until that day is over.
import { MONTHS, SAMPLE_DAY, startOfDay } from '../../wording/dates.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'

export interface PharmacyClock {
  /** True with an account, false in the sample pharmacy. */
  real: boolean
  /** The page's day, at local midnight. */
  date: Date
  /** The page's day as "2026-11-09". */
  iso: string
  /** The day before, as "2026-11-08". */
  yiso: string
  /** The page's day as "09/11/2026". */
  dmy: string
  /** Year and month as invoice numbers begin: "2611". */
  ym: string
  /** The page's day in words. */
  day: { short: Pair; long: Pair }
  isoOf(date: Date): string
  /** With an account, its local fields read Baghdad time. */
  now(): Date
  /** The corrected time in milliseconds. */
  ms(): number
  /** Minutes since midnight. */
  min(): number
  /** "20:30", the time of every record. A page left open over midnight still writes into its own day: "23:59". */
  hm(): string
  hour(): number
}

/** What a clock is read from. */
export interface TimeSource {
  real: boolean
  day: Date
  /** The day is not today's, for tests. */
  isDayChosen?: boolean
  now(): Date
  ms(): number
  min(): number
}

/** The sample pharmacy's clock stands at 9 November 2026, 20:30. */
export function createSampleClock(pcTime: () => number = Date.now): PharmacyClock {
  return createClock({
    real: false,
    day: SAMPLE_DAY,
    now: () => new Date(pcTime()),
    ms: pcTime,
    min: () => 20 * 60 + 30,
  })
}

export function createClock(source: TimeSource): PharmacyClock {
  const date = startOfDay(source.day)
  const iso = isoOf(date)
  const [year, month, day] = iso.split('-')
  const isOver = () => source.real && !source.isDayChosen && isoOf(source.now()) > iso
  return {
    real: source.real,
    date,
    iso,
    yiso: isoOf(new Date(date.getFullYear(), date.getMonth(), date.getDate() - 1)),
    dmy: `${day}/${month}/${year}`,
    ym: iso.slice(2, 4) + month,
    day: { short: shortDay(date), long: longDay(date) },
    isoOf,
    now: source.now,
    ms: source.ms,
    min: source.min,
    hm: () => (isOver() ? '23:59' : `${two(Math.floor(source.min() / 60))}:${two(source.min() % 60)}`),
    hour: () => Math.floor(source.min() / 60),
  }
}

/** The day by local fields, as "2026-11-09". */
export function isoOf(date: Date) {
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`
}

const two = (number: number) => String(number).padStart(2, '0')

function shortDay(date: Date): Pair {
  const [weekday, weekdayEn] = WEEKDAYS[date.getDay()] as Pair
  const [month, monthEn] = MONTHS[date.getMonth()] as Pair
  const day = date.getDate()
  return [`${weekday} ${day} ${month}`, `${weekdayEn.slice(0, 3)} ${day} ${monthEn}`]
}

function longDay(date: Date): Pair {
  const [weekday, weekdayEn] = WEEKDAYS[date.getDay()] as Pair
  const [month] = MONTHS[date.getMonth()] as Pair
  const day = date.getDate()
  const year = date.getFullYear()
  return [`${weekday}، ${day} ${month} ${year}`, `${weekdayEn}, ${day} ${MONTHS_EN[date.getMonth()]} ${year}`]
}

export const WEEKDAYS: readonly Pair[] = [
  ['الأحد', 'Sunday'],
  ['الاثنين', 'Monday'],
  ['الثلاثاء', 'Tuesday'],
  ['الأربعاء', 'Wednesday'],
  ['الخميس', 'Thursday'],
  ['الجمعة', 'Friday'],
  ['السبت', 'Saturday'],
]

export const MONTHS_EN = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
]
