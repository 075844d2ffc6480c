// Days in local time. Each function is given the start of today.
import { html, ltr, type Markup } from '../markup.ts'
import { latinDigits } from './numbers.rules.ts'
import { half, type Language, type Pair } from './pair.rules.ts'

/** A date, days from today, or a text that begins with 2026-11-09, 9/11 or 9/11/2026. */
export type Day = Date | number | string | null | undefined

/** The day that sample workplaces live in. */
export const SAMPLE_DAY = new Date(2026, 10, 9)

export const MONTHS: readonly Pair[] = [
  ['كانون الثاني', 'Jan'],
  ['شباط', 'Feb'],
  ['آذار', 'Mar'],
  ['نيسان', 'Apr'],
  ['أيار', 'May'],
  ['حزيران', 'Jun'],
  ['تموز', 'Jul'],
  ['آب', 'Aug'],
  ['أيلول', 'Sep'],
  ['تشرين الأول', 'Oct'],
  ['تشرين الثاني', 'Nov'],
  ['كانون الأول', 'Dec'],
]

const DAY_MS = 86_400_000

export function startOfDay(date: Date) {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate())
}

/** Nothing for what names no day, like 30 February. */
export function toDate(day: Day, today: Date): Date | undefined {
  if (day instanceof Date) return Number.isNaN(day.getTime()) ? undefined : day
  if (typeof day === 'number') {
    return toDate(new Date(today.getFullYear(), today.getMonth(), today.getDate() + day), today)
  }
  const text = latinDigits(day ?? '').trim()
  const written = text.match(/^(\d{4})-(\d\d)-(\d\d)/)
  if (written) return dayOf(Number(written[1]), Number(written[2]), Number(written[3]))
  // 1/1/85 is no day of this year.
  const typed = text.match(/^(\d\d?)\/(\d\d?)(?:\/(\d{4})|(?!\d|\/\d))/)
  if (typed) return dayOf(Number(typed[3] ?? today.getFullYear()), Number(typed[2]), Number(typed[1]))
}

/** Whole days from today, negative in the past; 0 for no date. */
export function daysFrom(day: Day, today: Date) {
  const date = toDate(day, today)
  return date ? (dayNumber(date) - dayNumber(today)) / DAY_MS : 0
}

/** "3 Jul", with its year when that isn't this one. Today is left out beside a time. */
export function when(day: Day, time: string | undefined, today: Date, language: Language): Markup {
  const date = toDate(day, today)
  const clock = time ? ltr(time) : undefined
  if (!date) return clock ?? html`—`
  if (dayNumber(date) === dayNumber(today)) return clock ?? html`${half(['اليوم', 'Today'], language)}`
  const year = date.getFullYear() === today.getFullYear() ? '' : ` ${date.getFullYear()}`
  const text = `${date.getDate()} ${half(MONTHS[date.getMonth()], language)}${year}`
  return clock ? html`${text} ${clock}` : html`${text}`
}

/** Nothing for a day that no month has. */
export function dayOf(year: number, month: number, date: number) {
  const day = new Date(year, month - 1, date)
  // Of the year 26, Date would make 1926.
  const exists = day.getFullYear() === year && day.getMonth() === month - 1 && day.getDate() === date
  return exists ? day : undefined
}

/** The same for all times of a day, and even where the clocks change. */
function dayNumber(date: Date) {
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate())
}
