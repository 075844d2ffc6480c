// An item sold by name and price, outside the stock.
import { numBad, parseN } from '../../wording/numbers.rules.ts'
import { r250 } from '../core/constants.rules.ts'
import type { UnlistedItem } from './sale.rules.ts'

interface Typed {
  name: string
  price: string
  q: string
}

export interface UnlistedEntry {
  item: UnlistedItem
  isValid: boolean
  /** The typed price was no multiple of the smallest note. */
  isRounded: boolean
}

/** In the sample pharmacy prices are multiples of the smallest note. */
export function readUnlisted({ name, price, q }: Typed, isSample: boolean): UnlistedEntry {
  const typedPrice = parseN(price)
  const item = {
    name: name.trim(),
    price: isSample ? r250(typedPrice) : typedPrice,
    q: Math.max(1, parseN(q)),
  }
  const isValid = item.name !== '' && item.price >= (isSample ? 250 : 1) && !numBad(price) && !numBad(q)
  return { item, isValid, isRounded: item.price !== typedPrice }
}
