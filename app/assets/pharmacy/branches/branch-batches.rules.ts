// The batches that each branch holds. Other branches report packs of an item, but only some of its batches.

import type { Items } from '../stock/items.rules.ts'
import type { StockRecord } from '../stock/stock-record.rules.ts'
import { HERE } from '../tills/tills.rules.ts'
import type { BranchRecord } from './branch-record.rules.ts'
import type { BatchRow, BranchPlace } from './branches.rules.ts'

export interface BranchBatchOptions {
  items: Pick<Items, 'P' | 'items' | 'daysLeft'>
  bd: (branch: string) => Pick<BranchRecord, 'bat'>
  /** Packs of an item at a branch. */
  qtyIn: (branch: string, item: string) => number
  places: () => readonly Pick<BranchPlace, 'id' | 'code'>[] | undefined
}

/** A batch with fewer days left says nothing about what another branch has received since. */
const LONG_LIFE = 180
/**
 * For a remainder whose item has no batch here, or whose latest has 180 days or fewer left.
 */
const UNKNOWN_EXPIRY = '2028-03'

export function createBranchBatches({ items, bd, qtyIn, places }: BranchBatchOptions) {
  const { P, daysLeft } = items

  // Looks at this branch's own batches. Sorting as text gives date order only while expiries are
  // written year first, like "2028-03".
  function latestExpiry(item: StockRecord) {
    const latest = item.b
      .map(({ exp }) => exp)
      .sort()
      .at(-1)
    return latest && daysLeft(latest) > LONG_LIFE ? latest : UNKNOWN_EXPIRY
  }

  // Known packs become strips, and packs without a known batch become one extra row. With 10
  // strips a pack, 3 known packs and 5 reported, the rows hold 30 and 20 strips.
  function batchesElsewhere(branch: string, id: string, item: StockRecord, known: BranchRecord['bat']) {
    // Expired batches don't count as placed, yet stay in the list, so their packs come on top of
    // those reported.
    const placed = known.reduce((sum, [, , exp, packs]) => sum + (daysLeft(exp) >= 0 ? packs : 0), 0)
    const batches = known.map(([, no, exp, packs]) => ({ no, exp, q: packs * item.strips }))
    const rest = qtyIn(branch, id) - placed
    if (rest <= 0) return batches
    const code = places()?.find((place) => place.id === branch)?.code || 'BR'
    // A branch coded "KR" and a `bc` ending in 0417 give "KR-0417".
    return [...batches, { no: `${code}-${item.bc.slice(-4)}`, exp: latestExpiry(item), q: rest * item.strips }]
  }

  return function brBatches(branch: string, within = Number.POSITIVE_INFINITY): BatchRow[] {
    const known = Map.groupBy(branch === HERE ? [] : bd(branch).bat, ([id]) => id)
    const rows: BatchRow[] = []
    for (const d of items.items()) {
      const ofItem = known.get(d.id) ?? []
      // Other branches' items need a known batch or a reported pack; the rest are skipped before
      // their record is read.
      const item = branch === HERE || ofItem.length || qtyIn(branch, d.id) > 0 ? P[d.id] : undefined
      if (!item) continue
      for (const b of branch === HERE ? item.b : batchesElsewhere(branch, d.id, item, ofItem)) {
        const dl = daysLeft(b.exp)
        // `within` itself is excluded. Empty batches are dropped for this branch only.
        if (dl < within && (branch !== HERE || b.q > 0)) rows.push({ d, b, dl, br: branch })
      }
    }
    return rows
  }
}
