// The stock of each sample branch at cost: what it was worth when the page started, and what has come and gone since.
import type { Items } from '../stock/items.rules.ts'

interface Options {
  items: Pick<Items, 'P' | 'items'>
  /** Packs of an item at a branch. */
  qtyIn: (branch: string, item: string) => number
  places: readonly { id: string; base: number }[]
}

export function createBranchValues({ items, qtyIn, places }: Options) {
  /** Packs, by branch and item. */
  const atStart = new Map(
    places.map(({ id: branch }) => {
      const held = items.items().map(({ id }) => [id, qtyIn(branch, id)] as const)
      return [branch, new Map(held.filter(([, packs]) => packs !== 0))]
    }),
  )

  return (branch: string) => {
    const start = atStart.get(branch)
    let value = places.find(({ id }) => id === branch)?.base ?? 0
    for (const { id } of items.items()) {
      const change = qtyIn(branch, id) - (start?.get(id) ?? 0)
      if (change) value += change * (items.P[id]?.cost ?? 0)
    }
    return value
  }
}
