// Brings the stored records onto the page at its start. What the page shows then counts as sent.
import { type Entry, type KeysByUnit, type StoredEntries, splitId } from './applying.rules.ts'
import type { Collections } from './collections.rules.ts'
import type { HostStore, LiveHost, LiveLayer } from './options.rules.ts'
import { stopwatch } from './stopwatch.rules.ts'
import type { Stored } from './stored.rules.ts'
import type { WriteQueue } from './write-queue.rules.ts'

interface Options {
  host: Pick<LiveHost, 'timers'>
  store: HostStore
  stored: Stored
  writes: WriteQueue
  collections: Collections
  dropped: ReadonlySet<string>
  load(stored: StoredEntries): { loaded: KeysByUnit; refused: ReadonlySet<string> }
  isHeld(id: string): boolean
  /** Takes how long each phase took. */
  boot: LiveLayer['boot']
  attempt(what: string, step: () => void): void
}

/**
 * The order matters: dropped units go first, then the stored records are applied, writers are
 * settled, units are normalised, and last the result is marked. Answers the keys that were loaded,
 * by unit.
 */
export function loadStored(layer: Options) {
  const { host, store, stored, writes, collections, dropped, load, isHeld, boot, attempt } = layer
  const clock = stopwatch(host.timers.ticks)
  const { all } = collections
  for (const registered of all.values()) {
    if (registered.kind === 'rows') attempt('seed', () => registered.changes.list())
  }
  for (const unit of dropped) {
    // The keys are gathered before the first removal, and the store then gets one call for the
    // whole unit, or none if nothing was there.
    const names = stored.keys(unit).map((key) => [unit, key] as const)
    for (const [, key] of names) stored.remove(unit, key)
    if (names.length) store.del(names)
  }

  // Taken after the dropped units are gone, so those are neither counted nor applied. The same
  // lists serve again below, when the page's state is marked.
  const keys = new Map(stored.units().map((unit) => [unit, stored.keys(unit)]))
  boot.recs = [...keys.values()].reduce((sum, { length }) => sum + length, 0)
  boot.defs = all.size
  boot.prep = clock()
  const { loaded, refused } = load({
    units: [...keys.keys()],
    keys: (unit) => keys.get(unit) ?? [],
    entry: (unit, key) => entryOf(stored, unit, key),
  })
  boot.apply = clock()
  // Has to wait for `load`: only then is it known which records were refused or held and so are
  // not on the page.
  settleWriters({ stored, writes, isAside: (id) => refused.has(id) || isHeld(id) })

  // All units are normalised before the first one is marked, since what `norm` changes afterwards
  // would look like a change made by the page.
  for (const { name, unit } of all.values()) attempt(`norm ${name}`, () => unit.norm?.())
  for (const registered of all.values()) {
    const { name } = registered
    const began = host.timers.ticks()
    attempt('snap', () => {
      // Counters and rising numbers have no rows to list, so they are marked as a whole.
      if (registered.kind !== 'rows') return registered.markAll()
      const { changes } = registered
      const known = keys.get(name) ?? []
      changes.list(known)
      // The stored text is passed as a function and looked up by key, so no second list of all
      // texts is built.
      changes.markAll(known, (key) => stored.text(name, key))
    })
    registered.cost = host.timers.ticks() - began
  }
  boot.snap = clock()
  return loaded
}

/** Field by field: with a hundred thousand records each object that is made on the way counts. */
function entryOf(stored: Stored, unit: string, key: string): Entry | undefined {
  const before = stored.get(unit, key)
  if (!before) return
  const id = `${unit}|${key}`
  return {
    id,
    unit,
    key,
    before,
    text: before.text,
    role: undefined,
    writer: undefined,
    from: '',
    src: 'load',
    live: false,
    isKnown: stored.isMarked(id),
  }
}

/** Records of writers whom nobody has vouched for are remembered once they are on the page. */
function settleWriters(options: Pick<Options, 'stored' | 'writes'> & { isAside(id: string): boolean }) {
  // What happens depends on the writer. "?ok" is rewritten as "?", marked and queued for writing.
  // "?" is marked unless the record was refused or is held. Any other writer takes the mark away.
  const { stored, writes, isAside } = options
  for (const id of stored.unvouched()) {
    const [unit, key] = splitId(id)
    const before = stored.get(unit, key)
    // The record behind a remembered id may be gone; then there is nothing to settle.
    if (!before) continue
    if (before.writer === '?ok') {
      // An older way to remember it.
      stored.set(unit, key, { ...before, writer: '?' })
      stored.setMark(id, true)
      writes.put([[unit, key, before.text, before.role || null, '?']], false)
    } else if (before.writer !== '?') stored.setMark(id, false)
    else if (!isAside(id)) stored.setMark(id, true)
  }
}
