// What a layer tells of itself: its stored records, and what is wrong with those that arrived.
import type { Entry } from './applying.rules.ts'
import type { Collections, Registered } from './collections.rules.ts'
import type { JudgedRecords } from './judged.rules.ts'
import type { UnitFigures } from './options.rules.ts'
import type { Stored } from './stored.rules.ts'
import type { WriteQueue } from './write-queue.rules.ts'

interface Options {
  collections: Collections
  stored: Stored
  judged: JudgedRecords<Entry>
  writes: WriteQueue
}

export function createFigures({ collections, stored, judged, writes }: Options) {
  const { all, tools } = collections
  const { ok } = writes
  const { bad, held, skipped } = judged

  // Gives undefined for a record that the store doesn't have; `rec` builds on that.
  const raw = (unit: string, key: string) => stored.get(unit, key)?.text

  return {
    raw,
    // A missing record becomes the text 'null' and so answers null. Each call parses anew, so
    // changing the answer changes neither the page nor the store.
    rec: (unit: string, key: string): unknown => JSON.parse(raw(unit, key) ?? 'null'),
    keys: stored.keys,
    has: (unit: string) => stored.keys(unit).length > 0,
    by: (unit: string, key: string) => stored.get(unit, key)?.role ?? '',
    author: (unit: string, key: string) => stored.get(unit, key)?.writer ?? '',
    stored: () => Object.fromEntries(stored.units().map((unit) => [unit, stored.keys(unit).length])),

    /** What the page holds now, as it would be sent. */
    snap: () =>
      Object.fromEntries(
        Array.from(all.values(), (registered) => {
          // Units of other kinds give their snapshot as it is. For rows, `list` has to run before
          // `texts`: the known list of records may be behind the page's own until then.
          if (registered.kind !== 'rows') return [registered.name, registered.snap()]
          registered.changes.list()
          return [registered.name, registered.changes.texts()]
        }),
      ),
    defs: () =>
      Array.from(all.values(), (registered): UnitFigures => {
        const { name, kind, isCold, cost } = registered
        // For rows `n` counts the records in the index, for other kinds the names in a fresh
        // snapshot.
        const n = registered.kind === 'rows' ? registered.collection.index.size : Object.keys(registered.snap()).length
        // Rounds to two decimals: a cost of 1.2345 shows as 1.23.
        return { name, kind, n, cold: isCold, ms: Math.round(cost * 100) / 100, mine: isMine(registered) }
      }),

    ok,
    pending: tools.tie,
    bad,
    held,
    skipped,
    // An empty list means that there is nothing to report. Records that are merely held or skipped
    // don't appear here; `held` and `skipped` tell of those.
    check() {
      const waiting = tools.tie()
      return [
        ...bad().map(([unit, key, why]) => `set aside: ${unit}|${key} — ${why}`),
        ...(waiting ? [`${waiting} references not tied`] : []),
        ...(ok() ? [] : ['the store did not take a write']),
      ]
    },
  }
}

const isMine = (registered: Registered) => registered.kind === 'rows' && !!registered.unit.mine
