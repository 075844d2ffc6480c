// The stock of each sample branch at cost: what it was worth when the page started, and what has come and gone since.
import type { Items } from '../stock/items.rules.ts'

interface Options {
  items: Pick<Items, 'P' | 'items'>
  /** Packs of an item at a branch. */
  qtyIn: (branch: string, item: string) => number
  places: readonly { id: string; base: number }[]
}

export function createBranchValues({ items, qtyIn, places }: Options) {
  const packsOf = (branch: string) => new Map(items.items().map(({ id }) => [id, qtyIn(branch, id)]))
  const atStart = new Map(places.map(({ id }) => [id, packsOf(id)]))

  return (branch: string) => {
    const start = atStart.get(branch)
    let value = places.find(({ id }) => id === branch)?.base ?? 0
    for (const { id } of items.items()) {
      value += (qtyIn(branch, id) - (start?.get(id) ?? 0)) * (items.P[id]?.cost ?? 0)
    }
    return value
  }
}
