// The records of one unit by their keys, whatever form they have on the page.
import type { Tools } from './record-tools.rules.ts'
import type { RecordUnit } from './unit.rules.ts'

export interface CollectionOptions {
  /** This PC's id. */
  device: string
  /** Keys that are made before the start are the same on every PC, later ones differ. */
  hasStarted: () => boolean
  random?: () => number
}

export type Collection<R extends object = object> = ReturnType<typeof createCollection<R>>

export function createCollection<R extends object>(name: string, unit: RecordUnit<R>, options: CollectionOptions) {
  const { device, hasStarted, random = Math.random } = options
  /** Ends the keys of records that belong to one PC. */
  const suffix = unit.mine ? `@${device}` : ''
  /** As last listed or applied. */
  const index = new Map<string, R>()

  function keyOf(record: R, place: number) {
    if (unit.arr && unit.key) return String(unit.key(record, place))
    const known = (record as Keyed)[HIDDEN]
    if (known) return known
    return hide(record, hasStarted() ? `${device}-${makeKey(random)}` : `s${place}`)
  }

  /** Told apart where several have one key: no, no#1, no#2. */
  function* listed(records: readonly R[]): Iterable<[string, R]> {
    const taken = new Map<string, number>()
    for (const [place, record] of records.entries()) {
      const key = keyOf(record, place)
      const times = taken.get(key) ?? 0
      taken.set(key, times + 1)
      yield [times ? `${key}#${times}` : key, record]
    }
  }

  function onPage(): Iterable<readonly [string, R]> {
    if (unit.arr) return listed(unit.arr())
    if (unit.map) return Object.entries(unit.map()).filter((entry): entry is [string, R] => !!entry[1])
    if (unit.rows) return unit.rows()
    return [['0', unit.val()]]
  }

  /** New records that go to the front together, the last one first. */
  let gathered: R[] | undefined

  const ownKey = (key: string) => (suffix ? key.slice(0, -suffix.length) : key)

  return {
    name,
    unit,
    index,
    suffix,
    ownKey,
    keyOf,
    /** As the page lists them now, without the suffix. */
    entries: onPage,
    idOf: (key: string) => `${name}|${key}`,
    /** Whether the key is one of this PC's, where each PC has its own. */
    isMine: (key: string) => key.endsWith(suffix),
    publishesDeletions: unit.val ? false : unit.rows ? !!unit.del : unit.dels !== false,

    /** Looks at the page again. */
    list() {
      index.clear()
      for (const [key, record] of onPage()) index.set(key + suffix, record)
      return index
    },

    canAdd: !unit.val && (!unit.rows || !!unit.add),

    add(record: R, key: string) {
      if (unit.val) return
      const own = ownKey(key)
      if (unit.arr && !unit.key) hide(record, own)
      if (unit.add) unit.add(record, own)
      else if (unit.map) unit.map()[own] = record
      else if (unit.arr) {
        const list = unit.arr()
        if (gathered) gathered.push(record)
        else if (unit.front) list.unshift(record)
        else list.push(record)
        if (unit.sort) list.sort((a, b) => unit.sort?.(a, b) ?? 0)
      }
      index.set(key, record)
    },

    /**
     * Many new records, in one step where the unit puts each at the front: one by one every record would move all others.
     * Not where the unit itself looks at the list meanwhile.
     */
    addTogether(steps: () => void) {
      const looks = unit.fix || unit.hold || unit.merge || unit.apply || (unit.ok && !unit.bulk)
      if (unit.arr && unit.front && !unit.sort && !unit.add && !looks) gathered = []
      try {
        steps()
      } finally {
        if (unit.arr && gathered) {
          const list = unit.arr()
          const others = list.splice(0)
          for (const record of gathered.reverse()) list.push(record)
          for (const record of others) list.push(record)
        }
        gathered = undefined
      }
    },

    /** Nothing happens where the unit has no way to remove a record. */
    remove(key: string) {
      const record = index.get(key)
      if (!record || unit.val || (unit.rows && !unit.del)) return
      const own = ownKey(key)
      if (unit.del) unit.del(record, own)
      else if (unit.map) delete unit.map()[own]
      else if (unit.arr) {
        const list = unit.arr()
        const place = list.indexOf(record)
        if (place >= 0) list.splice(place, 1)
      }
      index.delete(key)
    },
  }
}

/** A record as it travels. */
export function recordText<R>({ pack, whole, omit }: RecordUnit<R>, record: R, tools: Tools) {
  if (pack) return JSON.stringify(pack(record, tools))
  return JSON.stringify(whole ? record : tools.plain(record, omit))
}

/** Not among the record's listed fields, so that it never travels. */
const HIDDEN = '_k'

interface Keyed {
  [HIDDEN]?: string
}

function hide(record: object, key: string) {
  Object.defineProperty(record, HIDDEN, { value: key, writable: true, configurable: true, enumerable: false })
  return key
}

const makeKey = (random: () => number) => random().toString(36).slice(2, 9).padEnd(7, '0')
