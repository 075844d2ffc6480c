// The closed shifts of the branches in view: what each line of their list says.
import type { Pair } from '../../wording/pair.rules.ts'
import type { ClosedShift, Stretch } from '../branches/branch-record.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { Who } from '../signin/who.rules.ts'
import type { DayParts, TillSpan } from './day-parts.rules.ts'
import { primaryOf, shortTillName, type TillDevices } from './till-devices.rules.ts'

export interface ClosedShiftOptions {
  clock: Pick<PharmacyClock, 'real'>
  dayParts: Pick<DayParts, 'spansOf'>
  devices: TillDevices
  who: Pick<Who, 'whoName'>
}

/** A closed shift and its branch. */
export interface ListedClose {
  v: ClosedShift
  br: string
}

export interface CloseLine {
  /** Of the whole shift, or of one person on one till. */
  from?: string
  to?: string
  tills: Pair[]
  by: Pair
  sales: number
  /** Where the drawer was counted on the till that the close is about. */
  isCounted: boolean
  /** Another till's drawer was counted too. */
  isOther: boolean
}

export type Outcome = 'ok' | 'short' | 'over'

export type ClosedShifts = ReturnType<typeof createClosedShifts>

/** The sample's history is that of these days before today. */
const SAMPLE_DAY = 9
const SAMPLE_REACH = 2

export const differenceOf = ({ cnt, exp }: Pick<ClosedShift, 'cnt' | 'exp'>) => cnt - exp

export function outcomeOf(close: Pick<ClosedShift, 'cnt' | 'exp'>): Outcome {
  const difference = differenceOf(close)
  return difference === 0 ? 'ok' : difference < 0 ? 'short' : 'over'
}

/** "08:00" and "15:00" of "08:00 – 15:00"; nothing when the text is another one. */
export function hoursOf(hrs: string): [from: string, to: string] | undefined {
  const [, from, to] = hrs.match(/^(\d\d:\d\d) – (\d\d:\d\d)$/) ?? []
  return from && to ? [from, to] : undefined
}

export function createClosedShifts({ clock, dayParts, devices, who }: ClosedShiftOptions) {
  type Part = Stretch & { dev?: string; isLast: boolean }

  function stretchesOf({ v, br }: ListedClose): Part[] {
    if (v.st?.length) {
      const last = v.st.length - 1
      return v.st.map((stretch, place) => ({ ...stretch, ...(v.dev && { dev: v.dev }), isLast: place === last }))
    }
    const during = sampleHours(v)
    if (!during) return []
    const spans = dayParts
      .spansOf(br, during.day)
      .filter(({ dev, from, to }) => (!v.dev || dev === v.dev) && from < during.to && (!to || to > during.from))
    return spans.map((span, place) => ({
      ...{ dev: span.dev, from: span.from, to: endOf(span, during.to), s: span.s, n: span.n },
      ...(span.who && { who: span.who }),
      isLast: !spans.slice(place + 1).some(({ dev }) => dev === span.dev),
    }))
  }

  /** Which of the sample's days a shift of its history belongs to, and when it was. */
  function sampleHours({ day, hrs }: ClosedShift) {
    const date = !clock.real && day[1].match(/(\d+) Nov/)?.[1]
    const hours = hoursOf(hrs)
    if (!date || !hours) return
    const offset = Number(date) - SAMPLE_DAY
    if (offset > 0 || offset < -SAMPLE_REACH) return
    const [from, to] = hours
    return { day: offset, from, to: to < from ? '24:00' : to }
  }

  const nameOf = (branch: string, id: string | undefined) => {
    const till = devices.tillsOf(branch).find((one) => one.id === id) ?? primaryOf(devices, branch)
    return till && shortTillName(till)
  }

  function tillsOf(close: ListedClose, stretches: readonly Part[]): Pair[] {
    const ids = close.v.dev ? [close.v.dev] : [...new Set(stretches.map(({ dev }) => dev))]
    return (ids.length ? ids : [undefined]).map((id) => nameOf(close.br, id)).filter((name) => !!name)
  }

  function linesOf(close: ListedClose): CloseLine[] {
    const { v, br } = close
    // Whoever has left the pharmacy is known by the record alone.
    const personOf = (id?: Stretch['who']) => (id && id !== (v.op ?? v.who) ? who.whoName(id) : v.by)
    const stretches = stretchesOf(close)
    const [only, ...others] = stretches
    if (!others.length) {
      const by = personOf(only?.who)
      return [{ tills: tillsOf(close, stretches), by, sales: v.sales, isCounted: true, isOther: false }]
    }
    const primary = primaryOf(devices, br)?.id
    return stretches.map(({ dev, from, to, s, who: person, isLast }) => {
      const isPrimary = !!v.dev || dev === primary
      const till = nameOf(br, dev)
      return {
        ...{ from, to, tills: till ? [till] : [], by: personOf(person), sales: s },
        ...{ isCounted: isLast && isPrimary, isOther: isLast && !isPrimary },
      }
    })
  }

  /** Everything that the search looks through, in small letters. */
  function textOf(close: ListedClose) {
    const stretches = stretchesOf(close)
    const people = stretches.map(({ who: person }) => who.whoName(person))
    return [close.v.day, close.v.by, ...tillsOf(close, stretches), ...people].flat().join('\n').toLowerCase()
  }

  return {
    linesOf,

    /** In the order of the records. */
    find(closes: readonly ListedClose[], typed: string, outcome: Outcome | 'all') {
      const text = typed.trim().toLowerCase()
      return closes.filter(
        (close) => (outcome === 'all' || outcomeOf(close.v) === outcome) && (!text || textOf(close).includes(text)),
      )
    },

    /** How many there are of each outcome, what they sold, and by how much they were off. */
    sumUp(closes: readonly ListedClose[]) {
      const sum = { n: closes.length, sales: 0, ok: 0, short: 0, over: 0, missing: 0, surplus: 0 }
      for (const { v } of closes) {
        const difference = differenceOf(v)
        sum.sales += v.sales
        sum[outcomeOf(v)]++
        if (difference < 0) sum.missing -= difference
        else sum.surplus += difference
      }
      return sum
    },
  }
}

/** Whoever stayed on was there until the close. One at midnight says nothing of who left before. */
function endOf({ to }: TillSpan, end: string) {
  if (end === '24:00') return to ?? '23:59'
  return to && to < end ? to : end
}
