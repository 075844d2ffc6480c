// Days as people type them, the month as the calendar shows it, and where the calendar stands.
import { dayOf, MONTHS } from '../wording/dates.rules.ts'
import { latinDigits } from '../wording/numbers.rules.ts'
import { half, type Language, type Pair } from '../wording/pair.rules.ts'

/** Saturday first: heading and name. */
const WEEK: readonly { short: Pair; name: Pair; weekend?: true }[] = [
  { short: ['س', 'Sa'], name: ['السبت', 'Saturday'], weekend: true },
  { short: ['ح', 'Su'], name: ['الأحد', 'Sunday'] },
  { short: ['ن', 'Mo'], name: ['الاثنين', 'Monday'] },
  { short: ['ث', 'Tu'], name: ['الثلاثاء', 'Tuesday'] },
  { short: ['ر', 'We'], name: ['الأربعاء', 'Wednesday'] },
  { short: ['خ', 'Th'], name: ['الخميس', 'Thursday'] },
  { short: ['ج', 'Fr'], name: ['الجمعة', 'Friday'], weekend: true },
]

const ENGLISH_MONTHS = 'January February March April May June July August September October November December'.split(
  ' ',
)

/** A day as fields hold it. */
export const WRITTEN_DAY = /^\d\d\/\d\d\/\d{4}$/

const TYPED_DAY = /^(\d\d?)\s*\D\s*(\d\d?)(?:\s*\D\s*(\d{4}))?$/

/**
 * The typed day: "impossible" for one like 31/2, "unreadable" for what is no day, nothing for an empty field.
 * Without a year it is one of this year. Two digits name no year: 26 may be a birth in 1926.
 */
export function readDay(typed: string, today: Date): Date | 'impossible' | 'unreadable' | undefined {
  const text = latinDigits(typed).trim()
  if (!text) return undefined
  const [found, date, month, year = today.getFullYear()] = text.match(TYPED_DAY) ?? []
  if (!found) return 'unreadable'
  return dayOf(Number(year), Number(month), Number(date)) ?? 'impossible'
}

/** As dd/mm/yyyy. */
export function writeDay(day: Date) {
  const two = (n: number) => String(n).padStart(2, '0')
  return `${two(day.getDate())}/${two(day.getMonth() + 1)}/${String(day.getFullYear()).padStart(4, '0')}`
}

export function moveDays(day: Date, days: number) {
  return new Date(day.getFullYear(), day.getMonth(), day.getDate() + days)
}

/** The same day of another month, or its last one where it is shorter. */
export function moveMonths(day: Date, months: number) {
  const last = new Date(day.getFullYear(), day.getMonth() + months + 1, 0)
  return new Date(last.getFullYear(), last.getMonth(), Math.min(day.getDate(), last.getDate()))
}

/** Days to go for an arrow key, which moves the way it points; nothing for other keys. */
export function daysOfKey(key: string, language: Language): number | undefined {
  const right = language === 'en' ? 1 : -1
  return { ArrowRight: right, ArrowLeft: -right, ArrowUp: -7, ArrowDown: 7 }[key]
}

export const weekHeadings = (language: Language) =>
  WEEK.map(({ short, weekend }) => ({ text: half(short, language), weekend }))

export interface CalendarDay {
  day: Date
  isWeekend: boolean
  /** As a screen reader says it. */
  label: string
}

/** The days of a month, and how many cells stay empty before the first one. */
export function monthOf(day: Date, language: Language) {
  const first = new Date(day.getFullYear(), day.getMonth(), 1)
  const length = new Date(day.getFullYear(), day.getMonth() + 1, 0).getDate()
  const title = `${language === 'en' ? ENGLISH_MONTHS[day.getMonth()] : half(MONTHS[day.getMonth()], language)} ${day.getFullYear()}`
  const comma = language === 'en' ? ',' : '،'
  const days = Array.from({ length }, (_, i): CalendarDay => {
    const each = moveDays(first, i)
    const { name, weekend } = WEEK[columnOf(each)] as (typeof WEEK)[number]
    return { day: each, isWeekend: weekend === true, label: `${half(name, language)}${comma} ${i + 1} ${title}` }
  })
  return { title, empty: columnOf(first), days }
}

const columnOf = (day: Date) => (day.getDay() + 1) % 7

interface Size {
  width: number
  height: number
}

const EDGE = 8
const GAP = 4

/** The calendar's corner in the window: below its field, or above it where there is no room below. */
export function placeCalendar(
  field: { left: number; right: number; top: number; bottom: number },
  calendar: Size,
  page: Size,
  language: Language,
) {
  const start = language === 'en' ? field.left : field.right - calendar.width
  const left = Math.max(EDGE, Math.min(start, page.width - EDGE - calendar.width))
  const below = field.bottom + GAP
  const fits = below + calendar.height <= page.height - EDGE
  return { left, top: fits ? below : Math.max(EDGE, field.top - GAP - calendar.height) }
}
