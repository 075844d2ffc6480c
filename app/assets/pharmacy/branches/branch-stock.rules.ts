// What each branch has in stock, counted from the items themselves.
import type { Items } from '../stock/items.rules.ts'
import { HERE } from '../tills/tills.rules.ts'

export interface BranchStockOptions {
  items: Pick<Items, 'P' | 'items' | 'itemValue' | 'itemProfit'>
  /** Packs of an item at a branch. */
  qtyIn: (branch: string, item: string) => number
}

/** Of other branches only the packs are known, not what each batch has cost. */
export function createBranchStock({ items, qtyIn }: BranchStockOptions) {
  const { P, itemValue, itemProfit } = items
  const sum = (figure: (id: string) => number) => items.items().reduce((total, { id }) => total + figure(id), 0)
  const cost = (id: string) => P[id]?.cost ?? 0
  const gain = (id: string) => (P[id]?.price ?? 0) - cost(id)
  return {
    units: (branch: string) => sum((id) => qtyIn(branch, id)),
    /** At cost. */
    value: (branch: string) => sum(branch === HERE ? itemValue : (id) => qtyIn(branch, id) * cost(id)),
    /** What selling it all would bring beyond its cost. */
    profit: (branch: string) => sum(branch === HERE ? itemProfit : (id) => qtyIn(branch, id) * gain(id)),
  }
}
