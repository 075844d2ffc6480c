// The sample day's invoices before the listed ones, made so that together they add up to the day's and the shift's figures.
import { type PaymentKind, r250 } from '../core/constants.rules.ts'
import type { Invoice } from '../counter/invoice.rules.ts'
import { WALK_IN } from '../customers/customers.rules.ts'
import type { ShiftFigures } from '../tills/shift-figures.rules.ts'
import { clockTime, minuteOf, minutes, type SampleDay, shareAt } from './sample-day.rules.ts'

export interface BranchDay {
  day: { sales: number; n: number }
  /** Listed invoices, newest first. */
  inv: readonly Invoice[]
  shift: Pick<ShiftFigures, 'since' | 'card' | 'credit'>
  /** Who buys on credit. */
  debtors: readonly Pick<Invoice, 'pid' | 'who'>[]
  sample?: SampleDay
}

/**
 * The weight is an invoice's share within its kind of payment. Zero marks a pinned one, whose
 * total is fixed. It is removed before the invoices are returned.
 */
type Made = Invoice & { weight: number }

/** Newest first. The same day always gives the same invoices. */
export function earlierInvoices(branch: BranchDay): Invoice[] {
  const { day, inv, debtors } = branch
  const count = Math.max(0, day.n - inv.length)
  const oldest = inv.at(-1)
  // Numbers run down from just below the oldest listed one: after "0029" comes 28. With none
  // listed they run from `count` to 1.
  const newest = oldest ? Number(oldest.no.slice(-4)) - 1 : count
  const prefix = oldest ? oldest.no.slice(0, -4) : 'INV-'
  const pinned = branch.sample?.pinned ?? {}

  // The seed depends on the numbers alone, and the order of draws matters: first the shuffle, then
  // two for each invoice, pinned ones included. One more draw anywhere changes all that follow.
  const draw = draws(newest * 7919 + count * 104_729)
  const timeOf = timesByNumber(branch, newest, count)
  const left = amountsLeft(branch)
  const kinds = shuffled(kindsOf(branch, left, count - Object.keys(pinned).length), draw)

  let credits = 0
  const made = Array.from({ length: count }, (_, place): Made => {
    const number = newest - place
    const invoice = {
      no: prefix + String(number).slice(-4).padStart(4, '0'),
      time: timeOf(number),
      pid: WALK_IN,
      items: 1,
      total: 0,
      weight: 0.35 + draw() * draw() * 3.2,
    }
    const known = pinned[number]
    if (known) return { ...invoice, ...known, weight: 0 }
    const pay = kinds.shift() ?? 'cash'
    // Debtors take turns: with three of them, the fourth credit invoice is the first one's again.
    // Without debtors kindsOf makes no credit invoices, so the remainder is never by zero.
    return { ...invoice, pay, ...(pay === 'credit' && debtors[credits++ % debtors.length]) }
  })

  // Totals wait until every kind is dealt out, as a share needs the sum of its kind's weights.
  // Pinned invoices stay out: amountsLeft has already deducted them.
  for (const kind of KINDS)
    spread(
      left[kind],
      made.filter(({ pay, weight }) => pay === kind && weight),
    )
  // Follows from the final total: 15,000 gives 3 items, and from 35,000 on it is 6.
  return made.map(({ weight, ...invoice }) => ({
    ...invoice,
    items: Math.min(6, 1 + Math.floor(invoice.total / 7000)),
  }))
}

const KINDS = ['mixed', 'card', 'credit', 'cash'] as const

/** The first figures of the series decide the sample day: it needs exactly this arithmetic, rounding included. */
function draws(seed: number) {
  let state = seed
  return () => {
    // The product can exceed 2 ** 53 and is then rounded as a double. Exact integer arithmetic
    // would give another series.
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31
    return state / 2 ** 31
  }
}

/** Between two invoices whose times are known, the others follow the day's usual sales. */
function timesByNumber({ inv, shift, sample }: BranchDay, newest: number, count: number) {
  const pinned = Object.entries(sample?.pinned ?? {}).map(([number, { time }]) => anchor(Number(number), time))
  // Highest number first, which the search below relies on: the oldest listed invoice, the pinned
  // ones, then the shift's start just below the first made number.
  const anchors = [
    anchor(newest + 1, inv.at(-1)?.time || '20:00'),
    ...pinned.sort((a, b) => b.number - a.number),
    anchor(newest - count, shift.since || '08:00'),
  ]
  return (number: number) => {
    const place = anchors.findIndex((one, i) => i > 0 && one.number <= number)
    const earlier = anchors[place]
    const later = anchors[place - 1]
    if (!earlier || !later) return clockTime(anchors.at(-1)?.minute ?? 0)
    const from = shareAt(earlier.minute)
    // Between anchors 0 and 28, number 14 gets the minute by which half of the sales share between
    // them is reached, not the middle of the time.
    const part = (number - earlier.number) / (later.number - earlier.number || 1)
    return clockTime(minuteOf(from + (shareAt(later.minute) - from) * part))
  }
}

const anchor = (number: number, time: string | null | undefined) => ({ number, minute: minutes(time || '08:00') })

/** What the invoices to be made must add up to, by kind of payment. */
function amountsLeft({ day, inv, shift, sample }: BranchDay): Record<PaymentKind, number> {
  const known = [...Object.values(sample?.pinned ?? {}), ...inv]
  const total = (kind: PaymentKind) => sumOf(known.filter(({ pay }) => pay === kind))
  const split = sample?.mixed ?? { cash: 0, card: 0 }
  const mixed = split.cash + split.card - total('mixed')
  const card = shift.card - split.card - total('card')
  const credit = shift.credit - total('credit')
  // Cash is what remains: of 500,000 sold, with 120,000 known, 80,000 on card, 50,000 on credit
  // and nothing mixed, 250,000. The card part of mixed payments was taken off `card` above, so it
  // isn't counted twice.
  return { mixed, card, credit, cash: day.sales - sumOf(known) - mixed - card - credit }
}

const sumOf = (invoices: readonly { total: number }[]) => invoices.reduce((sum, { total }) => sum + total, 0)

function kindsOf({ inv, debtors, sample }: BranchDay, left: Record<PaymentKind, number>, free: number) {
  const known = [...Object.values(sample?.pinned ?? {}), ...inv]
  const countOf = (kind: PaymentKind) => known.filter(({ pay }) => pay === kind).length
  const all = left.mixed + left.card + left.credit + left.cash || 1
  const shareOf = (amount: number) => Math.round((free * amount) / all)
  const mixed = Math.max(0, (sample?.mixed?.n ?? 0) - countOf('mixed'))
  // At least one invoice while an amount is left, or nothing could carry it. Of 20 free invoices,
  // 50,000 out of 400,000 gives 2.5, rounded to 3.
  const credit = left.credit && debtors.length ? Math.max(1, shareOf(left.credit)) : 0
  const cards = sample?.cards ? sample.cards - countOf('card') : shareOf(left.card)
  const kinds: PaymentKind[] = [
    ...Array<PaymentKind>(mixed).fill('mixed'),
    ...Array<PaymentKind>(credit).fill('credit'),
    ...Array<PaymentKind>(left.card ? Math.max(1, cards) : 0).fill('card'),
  ]
  while (kinds.length < free) kinds.push('cash')
  return kinds
}

/**
 * Swaps in place from the end, using one draw fewer than the list has entries.
 */
function shuffled<T>(list: T[], draw: () => number) {
  for (let last = list.length - 1; last > 0; last--) {
    const other = Math.floor(draw() * (last + 1))
    const moved = list[last] as T
    list[last] = list[other] as T
    list[other] = moved
  }
  return list
}

/** Gives the invoices their totals by weight. The largest takes what rounding left. */
function spread(amount: number, invoices: Made[]) {
  const weights = invoices.reduce((sum, { weight }) => sum + weight, 0)
  for (const invoice of invoices) invoice.total = Math.max(250, r250((amount * invoice.weight) / weights))
  const largest = invoices.reduce<Made | undefined>(
    (top, one) => (top && top.total >= one.total ? top : one),
    undefined,
  )
  // May also subtract: totals of 4,000, 3,250 and 3,000 for an amount of 10,000 turn the largest
  // into 3,750. Without invoices of the kind nothing happens.
  if (largest) largest.total += amount - sumOf(invoices)
}
