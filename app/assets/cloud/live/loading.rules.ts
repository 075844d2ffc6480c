// Brings the stored records onto the page at its start. What the page shows then counts as sent.
import type { Applied, Entry } from './applying.rules.ts'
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
  apply(entries: readonly Entry[]): Applied
  isHeld(id: string): boolean
  /** Takes how long each phase took. */
  boot: LiveLayer['boot']
  attempt(what: string, step: () => void): void
}

export function loadStored(layer: Options) {
  const { host, store, stored, writes, collections, dropped, apply, isHeld, boot, attempt } = layer
  const clock = stopwatch(host.timers.ticks)
  const { all } = collections
  for (const registered of all.values()) {
    if (registered.kind === 'rows') attempt('seed', () => registered.changes.list())
  }
  for (const unit of dropped) {
    const names = stored.keys(unit).map((key) => [unit, key] as const)
    for (const [, key] of names) stored.remove(unit, key)
    if (names.length) store.del(names)
  }

  const entries: Entry[] = []
  for (const unit of stored.units()) {
    for (const key of stored.keys(unit)) {
      const entry = entryOf(stored, unit, key)
      if (entry) entries.push(entry)
    }
  }
  boot.recs = entries.length
  boot.defs = all.size
  boot.prep = clock()
  const applied = apply(entries)
  boot.apply = clock()
  settleWriters(entries, { stored, writes, isAside: (id) => applied.refused.has(id) || isHeld(id) })

  for (const { name, unit } of all.values()) attempt(`norm ${name}`, () => unit.norm?.())
  for (const registered of all.values()) {
    const { name } = registered
    const began = host.timers.ticks()
    attempt('snap', () => {
      if (registered.kind !== 'rows') return registered.markAll()
      const keys = stored.keys(name)
      const { collection, changes } = registered
      changes.list(keys)
      const missing = keys.filter((key) => !collection.index.has(key))
      changes.markAll(new Map(missing.map((key) => [key, stored.get(name, key)?.text ?? 'null'])))
    })
    registered.cost = host.timers.ticks() - began
  }
  boot.snap = clock()
  return applied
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
function settleWriters(
  entries: readonly Entry[],
  { stored, writes, isAside }: Pick<Options, 'stored' | 'writes'> & { isAside(id: string): boolean },
) {
  for (const { id, unit, key, before } of entries) {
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
