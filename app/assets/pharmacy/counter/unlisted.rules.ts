// An item sold by name and price, outside the stock.
import { r250 } from '../core/constants.rules.ts'
import type { UnlistedItem } from './sale.rules.ts'

export interface UnlistedEntry {
  item: UnlistedItem
  isValid: boolean
  /** The typed price was no multiple of the smallest note. */
  isRounded: boolean
}

/** In the sample pharmacy prices are multiples of the smallest note. */
export function readUnlisted({ name, price, q }: UnlistedItem, isSample: boolean): UnlistedEntry {
  const item = { name, price: isSample ? r250(price) : price, q: Math.max(1, q) }
  const isValid = name !== '' && item.price >= (isSample ? 250 : 1) && !Number.isNaN(q)
  return { item, isValid, isRounded: item.price !== price }
}
