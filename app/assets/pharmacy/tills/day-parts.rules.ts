// How a branch's day divides: into its morning and evening, and into who held which till.
import type { Pair } from '../../wording/pair.rules.ts'
import type { ClosedShift } from '../branches/branch-record.rules.ts'
import type { Branches } from '../branches/branches.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import { r250 } from '../core/constants.rules.ts'
import type { Invoice, SoldRecord } from '../counter/invoice.rules.ts'
import type { Who } from '../signin/who.rules.ts'
import { primaryOf, type TillDevices } from './till-devices.rules.ts'
import { HERE } from './tills.rules.ts'

export interface DayPartOptions {
  clock: Pick<PharmacyClock, 'day'>
  branches: Branches
  devices: TillDevices
  who: Pick<Who, 'whoId' | 'teamEntry'>
  history?: () => History | undefined
  /** Today's sales made on this PC. */
  soldHere: () => readonly SoldRecord[]
}

/** The days as the reports keep them. Day 0 is today, -1 yesterday. */
export interface History {
  rec(branch: string, day: number): DayRecord | null | undefined
  devSpans?(branch: string, day: number): readonly GivenSpan[] | null | undefined
}

export interface DayRecord {
  /**
   * `s` is dinars sold and `n` the number of sales, as in TillSpan. The order matters: madeSpans
   * treats the first person specially.
   */
  by: readonly { name: Pair; s: number; n: number }[]
  /** Invoice number to the place of its till. */
  sellDev?: Record<string, number>
}

/**
 * Looser than TillSpan, because the reports may leave things out and madeSpans may have no end to
 * give. spansOfDay turns both into the strict form.
 */
interface GivenSpan {
  dev: string | { id: string }
  who?: string | Pair | null
  from?: string
  to?: string | null
  s?: number
  n?: number
}

export interface TillSpan {
  dev: string
  who?: string | Pair
  from: string
  /** None while still on. */
  to?: string
  /** Dinars sold, and number of sales. */
  s: number
  n: number
}

/**
 * A morning worked out afterwards from invoices and moves, not from a count: `cnt` repeats `exp`,
 * so it shows no difference.
 */
export interface MorningHalf {
  cash: number
  card: number
  credit: number
  out: number
  n: number
  sales: number
  exp: number
  cnt: number
  since: string
  opening: number
  by: Pair
  /** Among the closed shifts. */
  row: ClosedShift
}

export type DayParts = ReturnType<typeof createDayParts>

/**
 * Both maps live as long as the returned object. An answer once given stays the same even if more
 * is sold later, so fresh figures need a fresh call.
 */
export function createDayParts(options: DayPartOptions) {
  const mornings = new Map<string, MorningHalf | undefined>()
  const spans = new Map<string, TillSpan[]>()
  return {
    /** Nothing on a day of one shift. */
    amOf: (branch: string) => once(mornings, branch, () => morningOf(branch, options)),
    /** When the morning shift ends. */
    cutOf: (branch: string) => options.branches.TWO[branch]?.cut,
    /** Who held which till, by start. */
    spansOf: (branch: string, day = 0) => once(spans, `${branch} ${day}`, () => spansOfDay(branch, day, options)),
  }
}

function once<Value>(kept: Map<string, Value>, key: string, make: () => Value) {
  // Asks whether the key is there, not whether the value is: a branch with one shift keeps
  // `undefined`, and that answer must not be worked out again each time.
  if (!kept.has(key)) kept.set(key, make())
  return kept.get(key) as Value
}

function morningOf(branch: string, { branches, clock }: DayPartOptions): MorningHalf | undefined {
  const two = branches.TWO[branch]
  if (!two) return
  const { inv, moves, shift } = branches.bd(branch)
  const { since, opening } = shift
  // Times are compared as text, which holds only while hours have two digits: "09:30" comes before
  // "14:00", but "9:30" would not. An invoice at the very minute of the cut belongs to the
  // evening, and one without a time is left out.
  const invoices = [...inv, ...branches.olderInv(branch)].filter(({ time }) => time && time < two.cut)
  const paid = paidParts(invoices, branches.splitOf(branch))
  // Money out is stored as negative amounts, so subtracting them gives a positive sum: moves of
  // -5,000 and -3,000 make 8,000. Moves without a time in text cannot be placed in a half and are
  // skipped.
  const out = moves
    .filter(({ time, amt }) => amt < 0 && typeof time === 'string' && time < two.cut)
    .reduce((sum, { amt }) => sum - amt, 0)
  const sales = paid.cash + paid.card + paid.credit
  // Only cash changes what the drawer holds; card and credit count in `sales` alone. An opening of
  // 100,000 with 250,000 in cash and 8,000 paid out leaves 342,000.
  const exp = opening + paid.cash - out
  const [day, dayEn] = clock.day.short
  return {
    ...paid,
    out,
    n: invoices.length,
    sales,
    exp,
    cnt: exp,
    since,
    opening,
    by: two.am,
    row: {
      day: [`${day} · صباحية`, `${dayEn} · morning`],
      hrs: `${since} – ${two.end}`,
      by: two.am,
      sales,
      exp,
      cnt: exp,
      today: 1,
    },
  }
}

/** Mixed payments are divided as the branch's sample day divides them. */
export function paidParts(invoices: readonly Invoice[], split?: { cash: number; card: number }) {
  // The keys are the values that `pay` can have. `mixed` is only gathered here and is shared out
  // below, so it is not in the answer.
  const paid = { cash: 0, card: 0, credit: 0, mixed: 0 }
  for (const { pay, total } of invoices) paid[pay] += total
  // The card part is whatever the cash part leaves, so the two always add up to the mixed total,
  // however r250 rounds. For 100,000 mixed and a split of 60 to 40, r250 is given 60,000. Without
  // a split all of it counts as card.
  const inCash = split ? r250((paid.mixed * split.cash) / (split.cash + split.card)) : 0
  return { cash: paid.cash + inCash, card: paid.card + paid.mixed - inCash, credit: paid.credit }
}

function spansOfDay(branch: string, day: number, options: DayPartOptions): TillSpan[] {
  const given = givenSpans(branch, day, options)
  // An empty list from the reports counts as none, and the spans are then made from the day's
  // people. A span without a start gets an empty text and so sorts first.
  return (given?.length ? given : madeSpans(branch, day, options))
    .map(({ dev, who, from, to, s, n }) => ({
      dev: typeof dev === 'string' ? dev : dev.id,
      ...(who && { who }),
      from: from ?? '',
      ...(to && { to }),
      s: s ?? 0,
      n: n ?? 0,
    }))
    .sort((a, b) => (a.from < b.from ? -1 : a.from > b.from ? 1 : 0))
}

function givenSpans(branch: string, day: number, { history }: DayPartOptions) {
  try {
    return history?.()?.devSpans?.(branch, day)
  } catch {
    // The reports may not have the day yet: it is worked out from its people.
  }
}

/**
 * Builds plausible spans from who sold how much: people are divided into morning and evening, then
 * dealt out over the branch's tills. The hours are those of the shifts, not of the sales.
 */
function madeSpans(branch: string, day: number, options: DayPartOptions): GivenSpan[] {
  const { branches, devices, who, history, soldHere } = options
  const two = branches.TWO[branch]
  const primary = primaryOf(devices, branch)
  const listed = devices.tillsOf(branch)
  // A branch that lists no tills may still have a primary one, which then takes everybody. With
  // neither there is nothing to hold, and the answer is empty.
  const tills = listed.length || !primary ? listed : [primary]
  if (!tills.length) return []
  // Each person is copied because the totals of the first are lowered below; without the copy that
  // would change the reports' own record, and again at each call.
  const people = (history?.()?.rec(branch, day)?.by ?? []).map((person) => ({ ...person }))
  const first = people[0]
  // Today's sales on this PC are taken off the first person of this branch. With 300,000 listed
  // and 120,000 sold here, 180,000 stays; if nothing is left, the filter on `s` drops the person
  // altogether.
  if (first && day === 0 && branch === HERE) {
    first.s -= soldHere().reduce((sum, { total }) => sum + total, 0)
    first.n -= soldHere().length
  }
  // In this branch the team entry says who works evenings. Elsewhere the first person listed is
  // taken as the morning and everybody after as the evening. A branch with one shift has no
  // evening at all.
  const isEvening = (person: { name: Pair }) =>
    !!two && (branch === HERE ? who.teamEntry(person.name)?.sh === 'e' : person !== first)
  const start = day === 0 ? branches.bd(branch).shift.since || '08:00' : branch === HERE || two ? '08:00' : '09:00'
  // Today has no end yet, so its last spans stay open.
  const end = day === 0 ? undefined : '23:00'

  const sellers = people.filter(({ s }) => s > 0)
  const groups = [sellers.filter((person) => !isEvening(person)), sellers.filter(isEvening)]
  // The index of the group serves as a flag: 0 is the morning, 1 the evening. Within a group
  // people go round the tills, so three on two tills get the first, the second and the first
  // again; the evening starts over at the first till.
  return groups.flatMap((group, evening) =>
    group.map(({ name, s, n }, place) => ({
      dev: tills[place % tills.length]?.id ?? '',
      who: who.whoId(name) ?? name,
      from: evening && two ? two.cut : start,
      to: !evening && two ? two.end : end,
      s,
      n,
    })),
  )
}
