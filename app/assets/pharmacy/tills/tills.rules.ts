// The running figures of the counter: the day's sales, today's invoices, and what went into and out of each drawer.
import type { PharmacyClock } from '../core/clock.ts'
import type { Invoice } from '../counter/invoice.rules.ts'
import { addSh, closedShift, drw, type ShiftFigures, type ShiftView, shvOf } from './shift-figures.rules.ts'
import { rollDay } from './till-state.rules.ts'

export type { Invoice, SoldLine, SoldOther, SoldRecord } from '../counter/invoice.rules.ts'
export type { Figure, ShiftBaseline, ShiftFigures, ShiftView } from './shift-figures.rules.ts'
export type { ShiftMarker } from './till-state.rules.ts'

export interface DayFigures {
  /** Dinars sold today. */
  sales: number
  /** Invoices of today. */
  n: number
}

export interface TillOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso'>
  /** Each PC has a drawer of its own, and this one is `own`. Counts only with an account. */
  drawers?: { multi: boolean; own: string }
  /** Absent with an account. */
  sample?: { day: DayFigures; shift: ShiftFigures; invoices: Invoice[] }
}

export type Tills = ReturnType<typeof createTills>

/** This branch. */
export const HERE = 'main'
/** The till that all PCs share until they get drawers of their own. */
export const SHARED_TILL = 'D1'
/** The till of one PC. */
export const OWN_TILL = /^D[a-z0-9]{5}$/

export function createTills(options: TillOptions) {
  const { clock, sample } = options
  const MULTI = clock.real && !!options.drawers?.multi
  const MYTILL = MULTI ? (options.drawers?.own ?? SHARED_TILL) : SHARED_TILL
  const shift: ShiftFigures = { ...closedShift(), ...sample?.shift }
  const objects = new Map([[MYTILL, shift]])
  /** Person ids by till, as the other PCs last told; empty for nobody. */
  const lastUsers = new Map<string, string>()

  /** A till's figures, made when it is first named. */
  function objOf(till: string) {
    const known = objects.get(till)
    if (known) return known
    const made: ShiftFigures = closedShift()
    objects.set(till, made)
    return made
  }

  const tillIds = () => (MULTI ? [...new Set([SHARED_TILL, MYTILL, ...objects.keys()])] : [SHARED_TILL])

  return {
    HERE,
    MULTI,
    MYTILL,
    day: sample?.day ?? { sales: 0, n: 0 },
    /** Profit of today's sales. */
    profit: 0,
    /** The shift of this PC's till. */
    shift,
    /** Today's, newest first. */
    INVOICES: sample?.invoices ?? [],

    objOf,
    tillIds,
    drw,
    drawer: () => drw(shift),
    shvOf: (till: string) => shvOf(objOf(till)),
    lastUsers,

    /** All tills together, each since its last hand-over when rebased. */
    aggShift(isRebased: boolean): ShiftView {
      const all = tillIds().map(objOf)
      const sum = addSh(isRebased ? all.map(shvOf) : all)
      sum.d = all.find(({ d }) => d && d !== clock.iso)?.d ?? clock.iso
      if (all.some(({ x }) => x === clock.iso)) sum.x = clock.iso
      if (all.some(({ re }) => re)) sum.re = 1
      return sum
    },

    /** Starts the day of closed tills; an open shift goes on under its own day. */
    shNorm() {
      if (clock.real) for (const till of objects.values()) rollDay(till, clock.iso)
    },
  }
}
