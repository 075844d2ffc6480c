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
  /** The records, one list after the other. */
  lists: readonly (readonly object[])[]
  /** Their keys, where the page itself names them. */
  named?: readonly string[]
}

export type Tracking = ReturnType<typeof createTracking>

/** Beyond that a fresh start costs less. */
const MOST_MOVED = 4_000

export function createTracking(collection: Collection, { twinMin, note }: Options) {
  const { unit, index, suffix } = collection
  const keyFunction = unit.arr || unit.rows ? unit.key : undefined
  const isKeyedByPlace = !!keyFunction && keyFunction.length > 1
  /** As last seen, in the page's order. */
  let records: object[] = []
  let keys: string[] = []
  let isListed = false
  /** Some keys can't be followed: those that have a "#" of their own, or that name several records. */
  let hasOddKeys = false
  /** The last look found the page and the index alike. */
  let isIndexTaken = false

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
      if (isIndexTaken) return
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

  /** Nothing where a map is as it was: that is seen before a list is made of it. */
  function read(): Seen | undefined {
    if (unit.arr) return { lists: [unit.arr()] }
    if (unit.rows && unit.parts && unit.key) return { lists: unit.parts() }
    if (unit.map && isSameMap(unit.map())) return
    const records: object[] = []
    const named: string[] = []
    for (const [key, record] of collection.entries()) {
      named.push(suffix ? key + suffix : key)
      records.push(record)
    }
    return { lists: [records], named }
  }

  function isSameMap(map: Partial<Record<string, object>>) {
    let place = 0
    for (const key of Object.keys(map)) {
      const record = map[key]
      if (!record) continue
      if (records[place] !== record || keys[place] !== (suffix ? key + suffix : key)) return false
      place++
    }
    return place === records.length
  }

  function follow() {
    isIndexTaken = false
    if (!isListed) return relist()
    const seen = read()
    if (!seen) return
    const { lists, named } = seen
    let length = 0
    for (const list of lists) length += list.length
    const start = countSame(lists, named)
    if (start === length && start === records.length) return
    const end = countSameAtEnd(lists, named, Math.min(records.length, length) - start)

    const removed = keys.slice(start, keys.length - end)
    const moved = removed.length + length - end - start
    if (hasOddKeys || isKeyedByPlace) return relist()
    if (moved > MOST_MOVED) {
      isIndexTaken = takeIndex(seen)
      if (!isIndexTaken) relist()
      return
    }
    const added = cut(lists, start, length - end)
    const own = named?.slice(start, length - end) ?? added.map((record, at) => keyOf(record, start + at) + suffix)
    const isNumbered = areShared(removed, own, added)
    if (isNumbered && (!unit.arr || unit.mine || length <= twinMin || own.some((key) => key.includes('#'))))
      return relist()
    tracking.place = Math.max(0, tracking.place - removed.length)
    records.splice(start, removed.length, ...added)
    if (isNumbered) return number(start, removed, own)
    keys.splice(start, removed.length, ...own)
    take(removed, new Map(own.map((key, at) => [key, added[at] as object])))
  }

  function countSame(lists: Seen['lists'], named: Seen['named']) {
    let place = 0
    for (const list of lists) {
      for (let at = 0; at < list.length; at++) {
        if (records[place] !== list[at] || (named && keys[place] !== named[place])) return place
        place++
      }
    }
    return place
  }

  function countSameAtEnd(lists: Seen['lists'], named: Seen['named'], most: number) {
    let count = 0
    for (let last = lists.length - 1; last >= 0; last--) {
      const list = lists[last] ?? []
      for (let at = list.length - 1; at >= 0; at--) {
        const isSame = records[records.length - 1 - count] === list[at]
        if (count === most || !isSame || (named && keys.at(-1 - count) !== named.at(-1 - count))) return count
        count++
      }
    }
    return count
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

  /** Equal keys are told apart in the order of the list: those around a change may have another number now. */
  function number(start: number, removed: readonly string[], own: readonly string[]) {
    const shared = new Set([...removed.map(withoutNumber), ...own])
    const before = keys.filter((key) => shared.has(withoutNumber(key)))
    keys.splice(start, removed.length, ...own)
    const times = new Map<string, number>()
    const numbered = new Map<string, object>()
    for (let place = 0; place < keys.length; place++) {
      const key = withoutNumber(keys[place] as string)
      if (!shared.has(key)) continue
      const time = times.get(key) ?? 0
      times.set(key, time + 1)
      keys[place] = time ? `${key}#${time}` : key
      numbered.set(keys[place] as string, records[place] as object)
    }
    take(before, numbered)
  }

  function take(removed: readonly string[], named: ReadonlyMap<string, object>) {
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

  /** A large batch has put its records into the index already. False where the page holds others, or names them otherwise. */
  function takeIndex({ lists, named }: Seen) {
    const seen = lists.flat()
    const next = named ? !keyFunction && [...named] : nameAll(seen)
    if (!next || index.size !== seen.length) return false
    // Most come in the order of the page, or in the opposite one: then none is looked up.
    const [known, held] = [[...index.keys()], [...index.values()]]
    if (unit.arr && unit.front) for (const list of [known, held]) list.reverse()
    let isInOrder = true
    for (let place = 0; place < seen.length; place++) {
      const key = next[place] as string
      if (held[place] === seen[place] && known[place] === key) next[place] = known[place] as string
      else if (index.get(key) === seen[place]) isInOrder = false
      else return false
    }
    if (!isInOrder && new Set(seen).size !== seen.length) return false
    records = seen
    keys = next
    hasOddKeys = false
    tracking.isAnew = true
    tracking.place = 0
    return true
  }

  /** Only keys that were equal before are told apart, in the order of the list. Nothing where one has a "#" of its own. */
  function nameAll(seen: readonly object[]) {
    const shared = new Map<string, number>()
    for (const key of index.keys()) if (key.includes('#')) shared.set(withoutNumber(collection.ownKey(key)), 0)
    const names: string[] = []
    for (let place = 0; place < seen.length; place++) {
      const record = seen[place] as object
      const own = keyOf(record, place)
      if (own.includes('#')) return
      const times = shared.size ? shared.get(own) : undefined
      const name = (times ? `${own}#${times}` : own) + suffix
      names.push(name)
      if (times === undefined) continue
      shared.set(own, times + 1)
      index.set(name, record)
      note(collection, name, record)
    }
    return names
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

/** From one place to another, as if the lists were one. */
function cut(lists: Seen['lists'], start: number, end: number) {
  const found: object[] = []
  let first = 0
  for (const list of lists) {
    if (first < end && first + list.length > start) found.push(...list.slice(Math.max(0, start - first), end - first))
    first += list.length
  }
  return found
}

const withoutNumber = (key: string) => (key.includes('#') ? key.replace(/#\d+$/, '') : key)
