// What enters a basket, and how much of it: a line never takes more than its batch holds.
import type { Pair } from '../../wording/pair.rules.ts'
import type { Batch, Items } from '../stock/items.rules.ts'
import type { BasketLine, Sales, UnlistedItem } from './sale.rules.ts'

export interface BasketOptions {
  items: Pick<Items, 'P' | 'DB' | 'sellable' | 'effQ'>
  sales: Pick<Sales, 'sale' | 'snap'>
}

export type Basket = ReturnType<typeof createBasket>

/** What returns a pair did something else than asked: the pair says it to the person. */
export function createBasket({ items, sales: { sale, snap } }: BasketOptions) {
  const { P, sellable, effQ } = items
  const stripsOf = (id: string) => P[id]?.strips || 1
  const lineOf = (id: string) => sale().lines.find((line) => line.id === id)

  /** The batch that the line is sold from; none when the item has no sellable one. */
  function batchOf({ id, b, bn }: BasketLine): Batch | undefined {
    const batches = sellable(id)
    return (bn === undefined ? batches[b] : batches.find(({ no }) => no === bn)) ?? batches[0]
  }

  function clampLine(line: BasketLine): Pair | undefined {
    const units = effQ(batchOf(line), P[line.id])
    let most = Math.floor(units / (line.u === 'pack' ? stripsOf(line.id) : 1))
    if (most < 1 && line.u === 'pack') {
      line.u = 'strip'
      most = units
    }
    if (line.q <= most) return
    line.q = Math.max(1, most)
    return [`المتوفر في هذه التشغيلة: ${line.q}`, `Only ${line.q} available in this batch`]
  }

  function removeLine(id: string) {
    snap()
    sale().lines = sale().lines.filter((line) => line.id !== id)
  }

  /** Below 1 the line goes. */
  function changeQty(id: string, by: number): Pair | undefined {
    const line = lineOf(id)
    if (!line) return
    if (line.q + by < 1) {
      removeLine(id)
      return
    }
    snap()
    line.q += by
    return clampLine(line)
  }

  return {
    batchOf,
    /** The units of stock that the line takes. */
    lineStrips: ({ id, q, u }: BasketLine) => (u === 'strip' ? q : q * stripsOf(id)),
    clampLine,
    removeLine,

    /** `isStep`: it can be undone by itself. */
    add(id: string, isStep = true): Pair | undefined {
      if (!sellable(id).length) {
        const [ar, en] = [P[id]?.bar, items.DB.drug(id)?.brand]
        return [`غير متوفر — أُضيف ${ar || en} إلى النواقص`, `Out of stock — ${en || ar} added to shortages`]
      }
      if (isStep) snap()
      const known = lineOf(id)
      const line: BasketLine = known ?? { id, q: 0, u: 'pack', b: 0 }
      if (!known) sale().lines.push(line)
      line.q++
      return clampLine(line)
    },

    changeQty,
    /** Of the line that was added last. */
    changeLastQty(by: number): Pair | undefined {
      const last = sale().lines.at(-1)
      return last && changeQty(last.id, by)
    },

    setUnit(id: string, unit: BasketLine['u']): Pair | undefined {
      const line = lineOf(id)
      if (!line) return
      if (line.u !== unit) snap()
      line.u = unit
      return clampLine(line)
    },

    pickBatch(id: string, no: string): Pair | undefined {
      const line = lineOf(id)
      const place = sellable(id).findIndex((batch) => batch.no === no)
      if (!line || place < 0) return
      snap()
      line.b = place
      line.bn = no
      return clampLine(line)
    },

    addUnlisted(item: UnlistedItem) {
      snap()
      sale().other.push(item)
    },

    /** Below 1 the item goes. */
    changeUnlistedQty(index: number, by: number) {
      const item = sale().other[index]
      if (!item) return
      snap()
      item.q += by
      if (item.q < 1) sale().other.splice(index, 1)
    },

    removeUnlisted(index: number) {
      snap()
      sale().other.splice(index, 1)
    },
  }
}
