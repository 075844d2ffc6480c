// What enters a basket, and how much of it: a line never takes more than its batch holds.
import type { Pair } from '../../wording/pair.rules.ts'
import type { Batch, Items } from '../stock/items.rules.ts'
import type { BasketLine, Sales, UnlistedItem } from './sale.rules.ts'

export interface BasketOptions {
  items: Pick<Items, 'P' | 'DB' | 'sellable' | 'effQ'>
  sales: Pick<Sales, 'sale' | 'snap'>
}

export type Basket = ReturnType<typeof createBasket>

/** `refusal`: why nothing was added. `told`: what was added otherwise than asked. */
export interface Added {
  refusal?: Pair
  told?: Pair
}

/** What returns a pair did something else than asked: the pair says it to the person. */
export function createBasket({ items, sales: { sale, snap } }: BasketOptions) {
  const { P, sellable, effQ } = items
  const stripsOf = (id: string) => P[id]?.strips || 1
  const lineOf = (id: string) => sale().lines.find((line) => line.id === id)
  /** The units of stock that the line takes. */
  const lineStrips = ({ id, q, u }: BasketLine) => (u === 'strip' ? q : q * stripsOf(id))
  const unitsFor = (line: BasketLine) => effQ(batchOf(line), P[line.id])

  /**
   * The batch that the line is sold from: the picked one, else the first that holds all of the line, else the fullest.
   * None when the item has no sellable one.
   */
  function batchOf(line: BasketLine): Batch | undefined {
    const batches = sellable(line.id)
    const picked = line.bn !== undefined && batches.find(({ no }) => no === line.bn)
    if (picked) return picked
    const needed = lineStrips(line)
    const units = (batch: Batch) => effQ(batch, P[line.id])
    return batches.find((batch) => units(batch) >= needed) ?? batches.toSorted((a, b) => units(b) - units(a))[0]
  }

  function clampLine(line: BasketLine): Pair | undefined {
    const units = unitsFor(line)
    let most = Math.floor(units / (line.u === 'pack' ? stripsOf(line.id) : 1))
    if (most < 1 && line.u === 'pack') {
      line.u = 'strip'
      most = units
    }
    if (line.q <= most) return
    line.q = Math.max(1, most)
    return onlyLeft(line.q)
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
    lineStrips,
    clampLine,
    removeLine,

    /** One more of the item, whole or not at all. `isStep`: it can be undone by itself. */
    add(id: string, isStep = true): Added {
      if (!sellable(id).length) {
        const [ar, en] = [P[id]?.bar, items.DB.drug(id)?.brand]
        return {
          refusal: [`غير متوفر — أُضيف ${ar || en} إلى النواقص`, `Out of stock — ${en || ar} added to shortages`],
        }
      }
      const known = lineOf(id)
      if (known) {
        const more = { ...known, q: known.q + 1 }
        if (unitsFor(more) < lineStrips(more)) return { refusal: onlyLeft(known.q) }
      }
      if (isStep) snap()
      const line: BasketLine = known ?? { id, q: 0, u: 'pack' }
      if (!known) sale().lines.push(line)
      line.q++
      clampLine(line)
      return line.u === 'strip' ? { told: ONE_STRIP } : {}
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
      if (!line || !sellable(id).some((batch) => batch.no === no)) return
      snap()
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

const onlyLeft = (q: number): Pair => [`المتوفر في هذه التشغيلة: ${q}`, `Only ${q} available in this batch`]

const ONE_STRIP: Pair = ['أُضيف شريط واحد، لا علبة', 'Added one strip, not a pack']
