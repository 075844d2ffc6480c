// What the sale's discount panel offers, and what typing in it means.
import { numBad, parseN } from '../../wording/numbers.rules.ts'
import { r250 } from '../core/constants.rules.ts'
import type { Discount } from './sale.rules.ts'

/** How the discount is typed: a percent, or dinars. */
export type DiscountUnit = 'pct' | 'amt'

interface Figures {
  /** What the discount is taken off. */
  base: number
  /** Paid with loyalty points. */
  redeem: number
}

export interface Preset {
  type: 'pct' | 'round'
  v: number
  /** What would be left to pay. */
  total: number
  isOpen: boolean
  isActive: boolean
}

const PERCENTS = [5, 10, 15, 20]
const STEPS = [500, 1_000, 5_000]

export function discountPresets({ base, redeem }: Figures, asked: Discount, isEmpty: boolean): Preset[] {
  const left = Math.max(0, base - redeem)
  const isActive = (type: Discount['type'], v: number) => asked.type === type && asked.v === v
  return [
    ...PERCENTS.map((v) => ({
      type: 'pct' as const,
      v,
      total: left - Math.min(left, r250((base * v) / 100)),
      isOpen: !isEmpty && base > 0,
      isActive: isActive('pct', v),
    })),
    ...STEPS.map((v) => ({
      type: 'round' as const,
      v,
      total: left - (left % v),
      isOpen: !isEmpty && left > v && left % v > 0,
      isActive: isActive('round', v),
    })),
  ]
}

/** What a ready discount takes off is shown in dinars. */
export const unitOf = ({ type }: Discount): DiscountUnit => (type === 'pct' ? 'pct' : 'amt')

/** The unit that the person chose: the next text is judged by it, whatever the last one was taken for. */
export const chosenUnit = (disc: Discount): DiscountUnit => disc.typedAs ?? unitOf(disc)

/** Prices go in steps of 250: from there on a number means dinars, whichever unit is chosen. */
const LEAST_DINARS = 250

/** Nothing for a text with a fraction, which would be read as another amount. */
export function typedDiscount(text: string, unit: DiscountUnit): Discount | undefined {
  if (numBad(text)) return
  const v = parseN(text)
  if (unit === 'pct' && v >= LEAST_DINARS) return { type: 'amt', v, typedAs: 'pct' }
  return { type: unit, v: isNeither(text, unit) ? 0 : v }
}

/** Too high for a percentage and too low for dinars. */
export function isNeither(text: string, unit: DiscountUnit) {
  const v = parseN(text)
  return unit === 'pct' && v > 100 && v < LEAST_DINARS
}

/** The asked discount in the other unit. */
export function convertDiscount(unit: DiscountUnit, want: number, base: number): Discount {
  if (unit === 'amt') return { type: unit, v: want }
  return { type: unit, v: base > 0 ? Math.min(100, Math.round((want * 100) / base)) : 0 }
}
