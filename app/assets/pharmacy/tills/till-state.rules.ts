// What a till has besides its figures: whether its shift is open, since when, and where that shift began.
import type { PharmacyClock } from '../core/clock.ts'
import { FIGURES, type Figure, type ShiftFigures } from './shift-figures.rules.ts'

/** Where a till's shift began in the cash book. */
export interface ShiftMarker {
  d: string
  t: string
  /** Entries that the book held then. */
  n: number
  id?: string
}

export type TillState = Partial<Omit<ShiftFigures, Figure>>

export const isFigure = (field: string): field is Figure => (FIGURES as readonly string[]).includes(field)

export const stateOf = (till: ShiftFigures): TillState =>
  Object.fromEntries(Object.entries(till).filter(([field]) => !isFigure(field)))

/** Figures that came with the state are left alone. */
export function setState(till: ShiftFigures, state: TillState, clock: Pick<PharmacyClock, 'real' | 'iso'>) {
  for (const field of Object.keys(till)) {
    if (!isFigure(field) && !(field in state)) delete till[field as keyof ShiftFigures]
  }
  Object.assign(till, stateOf(state as ShiftFigures))
  till.open = !!till.open
  till.since ??= ''
  if (clock.real) rollDay(till, clock.iso)
}

export function rollDay(till: ShiftFigures, today: string) {
  if (!till.d || till.d === today) return
  if (till.open) {
    till.x = today
  } else if (till.x !== today) {
    delete till.re
    delete till.x
    till.since = ''
    till.d = today
  }
}
