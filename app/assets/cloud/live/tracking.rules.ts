// Follows the records of one unit by the objects themselves: only what came or went since the last look is keyed anew.
// With tens of thousands of records a look at their list costs far less than a look at their keys.
import type { Collection } from './collection.rules.ts'

interface Options {
  /** Longer lists number equal keys anew only around those that changed. */
  twinMin: number
  /** Records of other units refer to this object by the key. */
  note(collection: Collection, key: string, record: object): void
}

interface Seen {
  records: readonly object[]
  /** Where the page itself names them. */
  keys?: readonly string[]
}

export type Tracking = ReturnType<typeof createTracking>

/** Beyond that a fresh start costs less. */
const MOST_MOVED = 4_000

export function createTracking(collection: Collection, { twinMin, note }: Options) {
  const { unit, index, suffix } = collection
  const keyFunction = unit.arr || unit.rows ? unit.key : undefined
  const isKeyedByPlace = !!keyFunction && keyFunction.length > 1
  /** As last seen, in the page's order. */
  let records: readonly object[] = []
  let keys: readonly string[] = []
  let isListed = false
  /** Some keys can't be followed: those that have a "#" of their own, or that name several records. */
  let hasOddKeys = false

  const tracking = {
    /** Keys of records that came, or have another record now. */
    came: new Set<string>(),
    /** Keys that had a record. */
    gone: new Set<string>(),
    /** Everything was listed anew: any record may have changed its key. */
    isAnew: false,
    /** How far a look has come that goes on later. */
    place: 0,
    keys: () => keys,
    records: () => records,
    follow,
    relist,
    isKeptBy,

    /** Whoever asks has looked at everything. */
    forgetNews() {
      tracking.isAnew = false
      tracking.came.clear()
      tracking.gone.clear()
    },

    /** What a batch did to the index is held against the page, which may have done something else. */
    confirm(applied: Iterable<string>) {
      const wanted = new Set(applied)
      if (!wanted.size) return
      const found = new Set<string>()
      for (const [place, key] of keys.entries()) {
        if (!wanted.has(key)) continue
        found.add(key)
        index.set(key, records[place] as object)
      }
      for (const key of wanted) if (!found.has(key)) index.delete(key)
    },
  }

  function read(): Seen {
    if (unit.arr) return { records: unit.arr() }
    if (unit.rows && unit.parts && unit.key) return { records: unit.parts().flat() }
    const records: object[] = []
    const keys: string[] = []
    if (unit.map) {
      const map = unit.map()
      for (const key of Object.keys(map)) {
        const record = map[key]
        if (record) add(key, record)
      }
    } else for (const [key, record] of collection.entries()) add(key, record)
    return { records, keys }

    function add(key: string, record: object) {
      keys.push(suffix ? key + suffix : key)
      records.push(record)
    }
  }

  function follow() {
    if (!isListed) return relist()
    const seen = read()
    const now = seen.records
    const isSame = (before: number, after: number) =>
      records[before] === now[after] && (!seen.keys || keys[before] === seen.keys[after])
    const shorter = Math.min(records.length, now.length)
    let start = 0
    while (start < shorter && isSame(start, start)) start++
    if (start === records.length && start === now.length) return
    let end = 0
    while (end < shorter - start && isSame(records.length - 1 - end, now.length - 1 - end)) end++

    const removed = keys.slice(start, keys.length - end)
    const added = now.slice(start, now.length - end)
    if (hasOddKeys || isKeyedByPlace || removed.length + added.length > MOST_MOVED) return relist()
    const named =
      seen.keys?.slice(start, now.length - end) ?? added.map((record, place) => keyOf(record, start + place) + suffix)
    tracking.place = Math.max(0, tracking.place - removed.length)
    if (!areShared(removed, named, added)) {
      const next = [...keys.slice(0, start), ...named, ...keys.slice(keys.length - end)]
      return take(now, next, removed, new Map(named.map((key, place) => [key, added[place] as object])))
    }
    if (!unit.arr || unit.mine || now.length <= twinMin || named.some((key) => key.includes('#'))) return relist()
    number(
      now,
      [...keys.slice(0, start).map(withoutNumber), ...named, ...keys.slice(keys.length - end).map(withoutNumber)],
      [...removed.map(withoutNumber), ...named],
    )
  }

  const keyOf = (record: object, place: number) =>
    unit.rows && unit.key ? String(unit.key(record, place)) : collection.keyOf(record, place)

  /** Whether some of these keys name other records, too. */
  function areShared(removed: readonly string[], named: readonly string[], added: readonly object[]) {
    const free = new Set(removed)
    const taken = new Set<string>()
    const hasTwin = (key: string) => !!keyFunction && index.has(`${collection.ownKey(key)}#1${suffix}`)
    return (
      removed.some((key) => hasTwin(key) || (keyFunction && key.includes('#'))) ||
      named.some((key, place) => {
        const other = index.get(key)
        const isTaken = taken.has(key) || (other && other !== added[place] && !free.has(key))
        taken.add(key)
        return isTaken || hasTwin(key) || (keyFunction && key.includes('#'))
      })
    )
  }

  /** Equal keys are told apart in the order of the list, where that isn't as it was. */
  function number(now: readonly object[], own: readonly string[], changed: readonly string[]) {
    const shared = new Set(changed)
    const times = new Map<string, number>()
    const named = new Map<string, object>()
    const next = own.map((key, place) => {
      const time = times.get(key) ?? 0
      times.set(key, time + 1)
      const numbered = time ? `${key}#${time}` : key
      if (shared.has(key)) named.set(numbered, now[place] as object)
      return numbered
    })
    take(
      now,
      next,
      keys.filter((key) => shared.has(withoutNumber(key))),
      named,
    )
  }

  function take(
    now: readonly object[],
    next: readonly string[],
    removed: readonly string[],
    named: ReadonlyMap<string, object>,
  ) {
    records = unit.arr ? [...now] : now
    keys = next
    for (const key of removed) {
      if (!named.has(key)) index.delete(key)
      tracking.gone.add(key)
    }
    for (const [key, record] of named) {
      index.set(key, record)
      note(collection, key, record)
      tracking.came.add(key)
    }
  }

  function relist() {
    const seen: object[] = []
    const next: string[] = []
    index.clear()
    for (const [own, record] of collection.entries()) {
      const key = suffix ? own + suffix : own
      seen.push(record)
      next.push(key)
      index.set(key, record)
      note(collection, key, record)
    }
    records = seen
    keys = next
    const isOdd = (key: string, place: number) =>
      key.includes('#') && keyOf(seen[place] as object, place) !== withoutNumber(collection.ownKey(key))
    hasOddKeys = index.size < keys.length || (!!keyFunction && keys.some(isOdd))
    isListed = true
    tracking.isAnew = true
    tracking.place = 0
  }

  /** False once the record names itself otherwise. */
  function isKeptBy(key: string, record: object) {
    if (!keyFunction || isKeyedByPlace) return true
    const own = collection.ownKey(key)
    const named = keyOf(record, 0)
    return own === named || (own.startsWith(`${named}#`) && withoutNumber(own) === named)
  }

  return tracking
}

const withoutNumber = (key: string) => (key.includes('#') ? key.replace(/#\d+$/, '') : key)
