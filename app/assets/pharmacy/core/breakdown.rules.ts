// Amounts and months in one line.
import { MONTHS } from '../../wording/dates.rules.ts'
import { num, whole } from '../../wording/numbers.rules.ts'
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'

export type Part = [label: string | Pair, value: unknown]

export interface PartOptions {
  sep?: string
  /** Lists parts of 0 too. */
  zeros?: boolean
}

/** "cash 5,000 · other 2,000": what a total consists of. Whatever the parts leave open is "other". */
export function breakdown(
  parts: readonly Part[],
  total: number | undefined,
  { sep = ' · ', zeros = false }: PartOptions,
  language: Language,
) {
  // Keeps one amount per part, zeros included, so that `place` below still points at the right
  // one.
  const amounts = parts.map(([, value]) => amountOf(value))
  const texts = parts.flatMap(([label], place) => {
    const amount = amounts[place] ?? 0
    return amount || zeros ? [`${typeof label === 'string' ? label : half(label, language)} ${signed(amount)}`] : []
  })
  // Rounding swallows fractions: parts of 5,000 against 7,000 leave 2,000, but a rest of 0.2 gives
  // 0 and no entry. Without a total nothing is open.
  const other = total === undefined ? 0 : Math.round(total - amounts.reduce((sum, amount) => sum + amount, 0))
  if (other) texts.push(`${half(['أخرى', 'other'], language)} ${signed(other)}`)
  return texts.join(sep)
}

/**
 * Text, NaN and Infinity count as 0, so one bad value can't turn the whole sum into NaN.
 */
const amountOf = (value: unknown) => (typeof value === 'number' && Number.isFinite(value) ? value : 0)
const signed = (amount: number) => (whole(amount) < 0 ? `−${num(-amount)}` : num(amount))

/** Of a day, or of "2026-11…" or "11/2026". */
export function monthAndYear(day: Date | string, language: Language) {
  const [year, month] = day instanceof Date ? [day.getFullYear(), day.getMonth() + 1] : written(day)
  // Months count from 1 here and the list from 0. A missing month looks up -1 and month 13 looks
  // up 12; neither has a name, hence the dash.
  const name = MONTHS[(month ?? 0) - 1]
  return name ? `${half(name, language)} ${year}` : '—'
}

/**
 * Only the second pattern is anchored at its end, so "2026-11-09" passes while "09/11/2026" gives
 * an empty list.
 */
function written(text: string) {
  const yearFirst = text.match(/^(\d{4})-(\d\d?)/)
  const monthFirst = text.match(/^(\d\d?)\/(\d{4})$/)
  if (yearFirst) return [Number(yearFirst[1]), Number(yearFirst[2])]
  return monthFirst ? [Number(monthFirst[2]), Number(monthFirst[1])] : []
}
