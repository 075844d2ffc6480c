// What the fields of a form ask for, what was typed into them, and what is wrong with it.
import { readDay, writeDay } from '../dates/calendar.rules.ts'
import type { Markup } from '../markup.ts'
import { latinDigits, num, numBad, parseN } from '../wording/numbers.rules.ts'
import type { Pair } from '../wording/pair.rules.ts'

export interface Field {
  /** `whole` is a whole number, `month` an expiry typed as MM/YY, `barcode` takes every scan in its dialog, `note` a text of several lines, `choice` a select whose options all show. */
  kind: 'text' | 'note' | 'phone' | 'barcode' | 'money' | 'whole' | 'date' | 'month' | 'select' | 'choice' | 'tick'
  label: Pair
  /** What it holds at first. */
  value?: string | number | boolean
  /** With what is said when it is missing. An amount of 0 is missing too, unless `min` is 0. */
  required?: true | Pair
  /** Of a number, or of a day as 2026-11-09. */
  min?: number | string
  max?: number | string
  /** Said in place of the usual when the entry can't be read or lies outside its limits. */
  wrong?: Pair
  /** So many characters at most. */
  length?: number
  options?: readonly Option[]
  placeholder?: Pair
  /** A line below it. */
  hint?: Pair
  /** A word within it, at its end. Amounts have their currency, unless it is false. */
  unit?: Pair | false
  /** A button within it, at its end. */
  button?: Markup
  /** The element's id, where others know it. */
  id?: string
  /** It spans two columns. */
  wide?: boolean
}

/** The last is a quiet word beside the text, such as a balance. */
export type Option = readonly [value: string, text: Pair, note?: string]

export type Fields = Record<string, Field>

/** Days are read as 2026-11-09 and months as 2026-11; what is left empty is '' or 0. */
export type Values<F extends Fields> = {
  [Name in keyof F]: F[Name]['kind'] extends 'money' | 'whole'
    ? number
    : F[Name]['kind'] extends 'tick'
      ? boolean
      : string
}

export interface Entry {
  /** NaN for a number that can't be read. */
  value: string | number | boolean
  fault?: Pair
}

export const FRACTION: Pair = ['اكتب رقماً كاملاً بلا كسور', 'Type a whole number, without a fraction']

const UNREADABLE = {
  money: FRACTION,
  whole: FRACTION,
  date: ['اكتب التاريخ هكذا: 25/03/2026', 'Write the date like 25/03/2026'],
  month: ['أدخل الصلاحية بصيغة شهر/سنة، مثل 05/27', 'Enter the expiry as MM/YY, for example 05/27'],
} as const satisfies Partial<Record<Field['kind'], Pair>>

export function readEntry(field: Field, typed: string | boolean, today: Date): Entry {
  const { kind, required, min, max, wrong } = field
  const value = typeof typed === 'string' ? readText(kind, typed.trim(), today) : typed
  if (value === undefined) {
    const fault = wrong ?? UNREADABLE[kind as keyof typeof UNREADABLE]
    return { value: isNumber(kind) ? Number.NaN : '', fault }
  }
  const isEmpty = typeof typed === 'string' && !typed.trim()
  if (required && (isEmpty || (!value && min !== 0))) return { value, fault: missing(field) }
  if (isEmpty) return { value }
  if (min !== undefined && value < min) return { value, fault: wrong ?? beyond(field, 'min', min) }
  if (max !== undefined && value > max) return { value, fault: wrong ?? beyond(field, 'max', max) }
  return { value }
}

const isNumber = (kind: Field['kind']) => kind === 'money' || kind === 'whole'

/** Nothing for what can't be read. */
function readText(kind: Field['kind'], text: string, today: Date) {
  if (isNumber(kind)) return numBad(text) || (text && !/\d/.test(latinDigits(text))) ? undefined : parseN(text)
  if (!text) return ''
  if (kind === 'month') return readMonth(text)
  if (kind !== 'date') return text
  const day = readDay(text, today)
  return day instanceof Date ? turned(writeDay(day)) : undefined
}

/** Two digits are a year of this century. */
function readMonth(text: string) {
  const [, month = '', year = ''] = latinDigits(text).match(/^(\d\d?)\s*\D\s*(\d{4}|\d\d)$/) ?? []
  const full = year.length === 2 ? `20${year}` : year
  return /^20\d\d$/.test(full) && Number(month) >= 1 && Number(month) <= 12
    ? `${full}-${month.padStart(2, '0')}`
    : undefined
}

function missing({ label: [ar, en], required }: Field): Pair {
  return typeof required === 'object' ? required : [`«${ar}» مطلوب`, `“${en}” is required`]
}

const LIMITS = {
  min: { number: ['لا أقل من', 'at least'], string: ['لا قبل', 'not before'] },
  max: { number: ['لا أكثر من', 'at most'], string: ['لا بعد', 'not after'] },
} as const

function beyond({ label: [ar, en] }: Field, end: keyof typeof LIMITS, limit: number | string): Pair {
  const [inArabic, inEnglish] = LIMITS[end][typeof limit as 'number' | 'string']
  const written = typeof limit === 'number' ? num(limit) : turned(limit)
  return [`${ar}: ${inArabic} ${written}`, `${en}: ${inEnglish} ${written}`]
}

/** A value as its field shows it. */
export function written({ kind, value = '' }: Field) {
  if (kind === 'money' && value !== '') return num(value)
  return kind === 'date' || kind === 'month' ? turned(String(value)) : String(value)
}

/** 2026-11-09 as 09/11/2026 and back. */
const turned = (day: string) =>
  day
    .split(/[-/]/)
    .reverse()
    .join(day.includes('-') ? '/' : '-')
