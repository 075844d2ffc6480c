// What several PCs know of one batch. Its quantity is the sum of what each of them took and added, and of the winning
// correction by a manager; batches added to an item that other PCs know already travel as records of their own.
import type { PharmacyClock } from '../core/clock.ts'
import type { Items } from './items.rules.ts'
import type { Batch, BatchRecord } from './stock-record.rules.ts'

export interface BatchRecordOptions {
  clock: Pick<PharmacyClock, 'iso' | 'ms'>
  items: Pick<Items, 'P' | 'batchFind'>
  /** This run of the page; none without a live layer. */
  runTag: () => string | undefined
  /** Whether other PCs know the item already. */
  isShared: (item: string) => boolean
  isManagerAccount: () => boolean
}

/** A manager's correction of one batch. */
export interface BatchFix {
  /** Units. */
  d: number
  /** 1 for the first correction of the batch, one more for each further one. */
  g: number
  /** Milliseconds. */
  at: number
  dv?: string
}

export type BatchRecords = ReturnType<typeof createBatchRecords>

/** Names an item's batch: "warfarin|AB12". */
export const batchKey = (item: string, no: string) => `${item}|${no}`

export function splitBatchKey(key: string): [item: string, no: string] {
  const split = key.indexOf('|')
  return [key.slice(0, split), key.slice(split + 1)]
}

export function createBatchRecords({ clock, items, runTag, isShared, isManagerAccount }: BatchRecordOptions) {
  // Keys arrive from other PCs: none may mean a member that every object has.
  const records: Record<string, BatchRecord> = Object.create(null)
  const fixes: Record<string, BatchFix> = Object.create(null)
  /** Corrections that the quantities here hold already. */
  const applied = new Map<string, number>()
  const changes = { count: 0 }
  const batchOf = (key: string) => items.batchFind(...splitBatchKey(key))

  function batRec(item: string, batch: Batch) {
    const key = batchKey(item, batch.no)
    if (records[key] || !isShared(item)) return
    const { no, exp, lot, cost } = batch
    records[key] = {
      ...{ id: item, no, exp, dv: runTag() ?? '', d: clock.iso },
      ...(lot !== undefined && { lot }),
      ...(cost !== undefined && { cost }),
    }
    changes.count++
  }

  /** Brings the quantities in step with the winning corrections. */
  function fixSync() {
    for (const [key, { d }] of Object.entries(fixes)) {
      const batch = batchOf(key)
      const before = applied.get(key) ?? 0
      if (!batch || d === before) continue
      batch.q += d - before
      applied.set(key, d)
    }
  }

  return {
    records,
    fixes,
    applied,
    /** Counts the changes of the records. */
    changes,
    batRec,
    fixSync,

    /** Whether this PC made the record. */
    isOwn({ dv }: { dv?: string }) {
      const device = runTag()?.slice(0, -3)
      return !!device && !!dv?.startsWith(device)
    },

    /** A batch was added to an item, or took in another cost. */
    batchChanged(item: string, batch: Batch) {
      const record = records[batchKey(item, batch.no)]
      if (!record) return batRec(item, batch)
      if (batch.cost === undefined || batch.cost === record.cost) return
      record.cost = batch.cost
      changes.count++
    },

    /** Corrects a batch by some units. False for whoever isn't a manager. */
    fix(key: string, units: number) {
      if (!isManagerAccount()) return false
      const { d = 0, g = 0 } = fixes[key] ?? {}
      fixes[key] = { d: d + units, g: g + 1, at: clock.ms(), dv: runTag() ?? '' }
      fixSync()
      return true
    },

    // What the arrivals leave for a person to look at.
    /** Numbers that came more than once in the last record of an item, with their expiries. */
    twice: new Map<string, [no: string, exp: string][]>(),
    /** Units of batches that an item here doesn't have. */
    orphans: new Map<string, number>(),
    severalExpiries: () => Object.values(records).filter(({ exs }) => (exs?.length ?? 0) > 1),
  }
}
