// How the sample pharmacy's sales spread over its day.
import type { Invoice } from '../counter/invoice.rules.ts'

/** The share of a day's sales in each hour, from 08:00. */
export const DAYW = [0.05, 0.08, 0.1, 0.11, 0.1, 0.09, 0.09, 0.03, 0.04, 0.06, 0.07, 0.07, 0.06, 0.03, 0.02]

/** What is known of a branch's earlier invoices of today. */
export interface SampleDay {
  /** By the last four digits of their numbers. */
  pinned?: Record<number, Pick<Invoice, 'time' | 'pay' | 'total' | 'who'>>
  /** Payments partly in cash, partly by card. */
  mixed?: { n: number; cash: number; card: number }
  /** Invoices paid by card. */
  cards?: number
}

export const MAIN_DAY: SampleDay = {
  pinned: {
    648: { time: '18:26', pay: 'mixed', total: 19_750 },
    645: { time: '17:57', pay: 'credit', total: 46_250, who: ['دار رعاية السنديان', 'Sindian Care Home'] },
    641: { time: '17:14', pay: 'mixed', total: 12_000 },
  },
  mixed: { n: 3, cash: 21_500, card: 26_750 },
  cards: 18,
}

/** The share of the day's sales that is reached at a minute of the day. */
export function shareAt(minute: number) {
  const hour = Math.floor(minute / 60) - 8
  const before = DAYW.slice(0, Math.max(0, hour)).reduce((sum, weight) => sum + weight, 0)
  return before + ((DAYW[hour] ?? 0) * (minute % 60)) / 60
}

/** The minute of the day, between 08:00 and 23:00, at which a share is reached. */
export function minuteOf(share: number) {
  let from = 8 * 60
  let to = 23 * 60
  for (let halving = 0; halving < 24; halving++) {
    const middle = (from + to) / 2
    if (shareAt(middle) < share) from = middle
    else to = middle
  }
  return from
}

export const minutes = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5))

export function clockTime(minute: number) {
  const whole = Math.round(minute)
  return `${String(Math.floor(whole / 60)).padStart(2, '0')}:${String(whole % 60).padStart(2, '0')}`
}
