// Between a page's objects and records: objects refer to one another and keep their identity, records are plain data.
// A reference to another record travels as {"$r": "unit|key"}, a date as {"$d": ms}, what can't travel as {"$c": 1}.
import { replace } from './screen.rules.ts'
import type { RecordTools } from './unit.rules.ts'

/** What a layer knows of its records. */
export interface KnownRecords {
  find(unit: string, key: string): object | undefined
  /** "unit|key" of an object that is a record. */
  idOf(object: object): string | undefined
}

export type Tools = ReturnType<typeof createRecordTools>

const MOST_WAITING = 400

export function createRecordTools({ find, idOf }: KnownRecords) {
  /** References to records that haven't arrived. */
  let waiting: { holder: Holder; field: string; id: string }[] = []

  function recordOf(id: string) {
    const split = id.indexOf('|')
    return find(id.slice(0, split), id.slice(split + 1))
  }

  /** What a field becomes: what stands there already, brought up to date, wherever that is possible. */
  function settle(old: unknown, received: unknown, holder: Holder, field: string): unknown {
    if (typeof received !== 'object' || received === null) return received
    if (Array.isArray(received)) return Array.isArray(old) ? mergeList(old, received) : make([], received)
    if (isReference(received)) {
      const record = recordOf(received.$r)
      if (record) return record
      waiting.push({ holder, field, id: received.$r })
      return old ?? null
    }
    if ('$c' in received) return old
    if ('$d' in received && Object.keys(received).length === 1) return new Date(Number(received.$d))
    return isPlain(old) && !idOf(old) ? merge(old, received) : make({}, received)
  }

  function make(target: object, received: object) {
    const holder = target as Holder
    for (const [field, value] of Object.entries(received)) holder[field] = settle(undefined, value, holder, field)
    return target
  }

  function mergeList(list: unknown[], received: readonly unknown[]) {
    const old = [...list]
    const free = new Map<string, number[]>()
    const names = old.map(identityOf)
    for (const [index, name] of names.entries()) {
      if (name === undefined) continue
      const places = free.get(name)
      if (places) places.push(index)
      else free.set(name, [index])
    }
    list.length = received.length
    for (const [index, item] of received.entries()) {
      const name = identityOf(item)
      const place = name === undefined ? index : free.get(name)?.shift()
      const match = place !== undefined && names[place] === name ? old[place] : undefined
      list[index] = settle(fits(match, item) ? match : undefined, item, list as unknown as Holder, String(index))
    }
    return list
  }

  function merge<T extends object>(target: T, received: object, omit: readonly string[] = []): T {
    if (Array.isArray(target) && Array.isArray(received)) return mergeList(target, received) as T
    const holder = target as Holder
    for (const field of Object.keys(holder)) {
      if (!Object.hasOwn(received, field) && !omit.includes(field) && !staysHere(holder, field)) delete holder[field]
    }
    for (const [field, value] of Object.entries(received)) {
      if (omit.includes(field)) continue
      const own = Object.getOwnPropertyDescriptor(holder, field)
      if (own && (!own.writable || !fits(own.value, value))) continue
      holder[field] = settle(own?.value, value, holder, field)
    }
    return target
  }

  /** Without functions, getters and page elements; `omit` counts for the object's own fields. */
  function plain(value: unknown, omit: readonly string[] = []): unknown {
    const path: object[] = []

    function plainOf(value: unknown): unknown {
      if (typeof value === 'function') return
      if (typeof value !== 'object' || value === null) return value
      const id = path.length ? idOf(value) : undefined
      if (id !== undefined) return { $r: id }
      if (value instanceof Date) return { $d: value.getTime() }
      if (isElement(value)) return
      if (isCollection(value) || path.includes(value)) return { $c: 1 }
      path.push(value)
      const made = Array.isArray(value) ? value.map((item) => plainOf(item) ?? null) : plainFields(value)
      path.pop()
      return made
    }

    function plainFields(object: object) {
      const made: Record<string, unknown> = {}
      for (const field of Object.keys(object)) {
        if (path.length === 1 && omit.includes(field)) continue
        const own = Object.getOwnPropertyDescriptor(object, field)
        const inner = own?.get ? undefined : plainOf(own?.value)
        if (inner !== undefined) made[field] = inner
      }
      return made
    }

    return plainOf(value)
  }

  return {
    merge,
    build: <T>(received: T) => settle(undefined, received, {}, '') as T,
    find,
    plain,
    replace,

    /** After each batch: sets the references whose records have arrived. Answers how many still wait. */
    tie() {
      waiting = waiting.filter(({ holder, field, id }) => {
        const record = recordOf(id)
        if (record) holder[field] = record
        return !record
      })
      waiting = waiting.slice(-MOST_WAITING)
      return waiting.length
    },
  } satisfies RecordTools & Record<string, unknown>
}

type Holder = Record<string, unknown>

const IDENTITIES = ['id', 'no', 'ref', 'key', 'seq'] as const

/** Tells the items of a list apart, so that each keeps its object wherever it moves. */
function identityOf(item: unknown) {
  if (typeof item !== 'object' || item === null) return
  const field = IDENTITIES.find((name) => isName((item as Holder)[name]))
  return field && `${field}:${typeof (item as Holder)[field]}:${(item as Holder)[field]}`
}

const isName = (value: unknown) => typeof value === 'string' || typeof value === 'number'

/** A field keeps its type, so that the page's code never meets a text where it counts. */
function fits(old: unknown, received: unknown) {
  if (old === null || old === undefined || received === null) return true
  if (typeof old === 'number') return Number.isFinite(received)
  if (typeof old === 'string') return isName(received)
  if (Array.isArray(old)) return Array.isArray(received) || isReference(received) || isMark(received, '$c')
  if (typeof old === 'object') return typeof received === 'object' && !Array.isArray(received)
  return true
}

/** What no record carries can't be missing from one. */
function staysHere(holder: Holder, field: string) {
  const own = Object.getOwnPropertyDescriptor(holder, field)
  if (!own || own.get || own.set || !own.configurable) return true
  const { value } = own
  if (value === null || value === undefined || typeof value === 'function') return true
  return typeof value === 'object' && (isCollection(value) || isElement(value))
}

const isMark = (value: unknown, mark: string) => typeof value === 'object' && value !== null && mark in value

const isReference = (value: unknown): value is { $r: string } =>
  isMark(value, '$r') && typeof (value as { $r: unknown }).$r === 'string'

const isPlain = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value) && !(value instanceof Date)

export const isCollection = (value: object) =>
  value instanceof Map || value instanceof Set || value instanceof WeakMap || value instanceof WeakSet

export const isElement = (value: object) => 'nodeType' in value && typeof value.nodeType === 'number'
