// Numbers as people read and type them. Latin digits, a comma every three, a point before decimals.
import type { Language } from './pair.rules.ts'

export interface Currency {
  ar: string
  en: string
  /** Decimals that money is shown with. */
  dec: number
}

export const DINAR: Readonly<Currency> = { ar: 'د.ع', en: 'IQD', dec: 0 }

// "negative" leaves the sign away where the rounded number is 0.
const formats = Array.from(
  { length: 4 },
  (_, decimals) =>
    new Intl.NumberFormat('en-US', {
      minimumFractionDigits: decimals,
      maximumFractionDigits: decimals,
      signDisplay: 'negative',
    }),
)

/** To the nearest whole number, a half towards the larger one. */
export const num = (value: unknown) => grouped(whole(value))

export const num1 = (value: unknown) => grouped(amount(value), 1)
const upToTwo = new Intl.NumberFormat('en-US', { maximumFractionDigits: 2, signDisplay: 'negative' })

/** With at most two decimals, and none where there are none. */
export const num2 = (value: unknown) => upToTwo.format(amount(value))

/** Rounds to the decimals of the currency, halves away from zero. */
export function money(value: unknown, language: Language, currency: Readonly<Currency> = DINAR) {
  const number = grouped(amount(value), currency.dec)
  return language === 'ar' ? `${amongArabic(number)} ${currency.ar}` : `${currency.en} ${number}`
}

/** Right-to-left text would put the minus behind the number. */
export const amongArabic = (number: string) => (number.startsWith('-') ? `\u200e${number}` : number)

export const whole = (value: unknown) => Math.round(amount(value))

/** The whole part of a typed number, 0 when there is none. It has no sign: "12.5" is 12, "1.250" and "1,250" are 1250. */
export const parseN = (typed: unknown) => Number(numCut(typed).whole)

/** Whether a typed amount has a fraction, which parseN would drop. */
export const numBad = (typed: unknown) => /[1-9]/.test(numCut(typed).fraction)

function numCut(typed: unknown) {
  const text = latin(String(typed ?? ''))
    .replace(/[^\d.]/g, '')
    .replace(/^\.+/, '')
  // In Iraq points part thousands as well.
  if (/^[1-9]\d{0,2}(\.\d{3})+$/.test(text)) return { whole: text.replaceAll('.', ''), fraction: '' }
  const [whole = '', ...fraction] = text.split('.')
  return { whole, fraction: fraction.join('.') }
}

/** Typed text with Latin digits and a point before decimals, without the signs that part thousands. */
export function latin(text: string) {
  return latinDigits(text)
    .replaceAll('\u066b', '.')
    .replace(/[\u066c\u060c,\s]/g, '')
}

/** Arabic and Persian digits as Latin ones, without the unseen direction marks that pasted text carries. */
export function latinDigits(text: string) {
  return text
    .replace(/[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g, '')
    .replace(/[\u0660-\u0669\u06f0-\u06f9]/g, (digit) => String(digit.charCodeAt(0) & 15))
}

/** What is no number counts as 0. */
function amount(value: unknown) {
  const number = Number(value)
  return Number.isFinite(number) ? number : 0
}

function grouped(number: number, decimals = 0) {
  return (formats[decimals] ?? formats[0])?.format(number) ?? ''
}
