// New pack prices for items that are on sale, and what they mean for the strip and for wholesale. Worked out first, so
// that they can be shown, then set all at once.
import { MINM, r250, up250 } from '../core/constants.rules.ts'
import type { DrugRow, Items } from './items.rules.ts'
import type { StockRecord } from './stock-record.rules.ts'

type Catalogue = Pick<Items, 'items' | 'P'>
export type Prices = Pick<StockRecord, 'price' | 'priceS' | 'price2'>

export interface NewPrices {
  row: DrugRow
  item: StockRecord
  prices: Prices
}

export interface Change {
  /** Of one category; empty for all items. */
  category: string
  /** In percent. */
  by: number
  /** Pack prices are rounded up, not to the nearest. */
  isUp: boolean
}

/** Above the cost by a fifth. */
export const suggestedPrice = ({ cost }: Pick<StockRecord, 'cost'>) => up250((cost * 6) / 5)

/**
 * Strip and wholesale prices follow the pack's by its share. They go to the nearest 250: rounded up like the pack's, a
 * strip of 250 would double at +5 %. Nor do they stay under their cost. Those set by hand stay.
 */
export function pricesWith(item: StockRecord, price: number, [to, from] = followed(item, price)): Prices {
  const { cost, strips, man, priceS, price2 } = item
  const moved = (old: number, unitCost: number) => Math.max(250, r250((old * to) / from), up250(unitCost))
  const prices: Prices = { price }
  if (!man?.strip) {
    if (strips > 1) prices.priceS = moved(priceS || up250((item.price || price) / strips), cost / strips)
    else if (priceS) prices.priceS = price
  }
  // Without one of its own, the counter works it out from the pack's.
  if (!man?.whole && price2) prices.price2 = moved(price2, cost)
  return prices
}

/** In two whole numbers: as a fraction it would put half steps on the wrong side. */
type Share = readonly [to: number, from: number]

const followed = (item: StockRecord, price: number): Share => (item.price ? [price, item.price] : [1, 1])

export function planPrices({ items, P }: Catalogue, { category, by, isUp }: Change): NewPrices[] {
  const share = 100 + by
  const round = isUp ? up250 : r250
  return items().flatMap((row) => {
    const item = P[row.id]
    if (!item || (category && item.cat !== category)) return []
    const price = Math.max(250, round((item.price * share) / 100))
    return [{ row, item, prices: pricesWith(item, price, [share, 100]) }]
  })
}

export function setPrices(planned: readonly Pick<NewPrices, 'item' | 'prices'>[]) {
  for (const { item, prices } of planned) Object.assign(item, prices)
}

/** Items without a cost have no margin. */
export function marginFigures({ items, P }: Catalogue) {
  const low: { row: DrugRow; item: StockRecord; margin: number }[] = []
  let [count, sum, below] = [0, 0, 0]
  for (const row of items()) {
    const item = P[row.id]
    if (!item || !(item.cost > 0)) continue
    const margin = ((item.price - item.cost) / item.cost) * 100
    count++
    sum += margin
    if (margin < 0) below++
    if (margin < MINM) low.push({ row, item, margin })
  }
  return { low, below, mean: count ? sum / count : 0 }
}
