// A live store's two forms: one JSON document, which the page's storage holds, and rows, which the device database holds.
import type { StoreChange, StoreRow } from '../../../desktop/bridge/calls/storage.ts'
import type { StoreCopy, StoreFields } from './live-store.rules.ts'

/** Rows by collection and key, in their order. Maps, since names come from other devices: `__proto__` is a name too. */
export type Records = Map<string, Map<string, StoreRow>>

export interface Contents {
  records: Records
  /** The JSON text of every other field. */
  rest: string
}

/** Takes a document's text apart; nothing when it is no JSON object. */
export function split(text: string | null): Contents | undefined {
  const document = parse(text)
  if (!isObject(document)) return undefined
  const by = isObject(document.by) ? document.by : {}
  const w = isObject(document.w) ? document.w : {}
  const records: Records = new Map()
  for (const [coll, collection] of Object.entries(isObject(document.c) ? document.c : {})) {
    if (!isObject(collection)) continue
    const rows = new Map<string, StoreRow>()
    for (const key of Object.keys(collection)) {
      const data = collection[key]
      const tag = `${coll}|${key}`
      if (typeof data === 'string') rows.set(key, [coll, key, data, textOrNone(by[tag]), textOrNone(w[tag])])
    }
    if (rows.size) records.set(coll, rows)
  }
  return { records, rest: restText(document) }
}

export function join(contents: Contents) {
  const { c, by, w, rest } = copy(contents)
  return JSON.stringify({ ...rest, c, by: unlessEmpty(by), w: unlessEmpty(w) })
}

export function copy({ records, rest }: Contents): StoreCopy {
  const c: StoreCopy['c'] = Object.create(null)
  const by: StoreCopy['by'] = Object.create(null)
  const w: StoreCopy['w'] = Object.create(null)
  for (const [coll, rows] of records) {
    const collection: Record<string, string> = Object.create(null)
    c[coll] = collection
    for (const [key, [, , data, role, writer]] of rows) {
      collection[key] = data
      const tag = `${coll}|${key}`
      if (role) by[tag] = role
      if (writer) w[tag] = writer
    }
  }
  return { c, by, w, rest: JSON.parse(rest) }
}

export function fromRows(rows: StoreRow[], json: string): Contents {
  const contents: Contents = { records: new Map(), rest: restText(JSON.parse(json)) }
  change(contents, { put: rows })
  return contents
}

/** The JSON text of a document's fields other than its records. */
export function restText(document: object) {
  const { c, by, w, ...rest } = document as Record<string, unknown>
  return JSON.stringify({ v: 1, ...rest } satisfies StoreFields)
}

/** What the database does with the same change. */
export function change(contents: Contents, { put = [], del = [], json }: Readonly<StoreChange>) {
  const { records } = contents
  for (const [coll, key] of del) {
    const rows = records.get(coll)
    if (rows?.delete(key) && !rows.size) records.delete(coll)
  }
  for (const row of put) {
    const rows = records.get(row[0])
    if (rows) rows.set(row[1], row)
    else records.set(row[0], new Map([[row[1], row]]))
  }
  if (json !== undefined) contents.rest = json
}

/** The change that turns one store into the other, also in the order of its rows. */
export function diff(from: Contents | undefined, to: Contents) {
  const put: StoreRow[] = []
  const del: [coll: string, key: string][] = []
  for (const [coll, rows] of to.records) {
    const old = from?.records.get(coll) ?? new Map<string, StoreRow>()
    const moved = findMoved(old, rows)
    for (const [key, row] of rows) {
      if (moved.has(key)) del.push([coll, key])
      if (moved.has(key) || differs(old.get(key), row)) put.push(row)
    }
  }
  for (const [coll, rows] of from?.records ?? []) {
    const kept = to.records.get(coll)
    for (const key of rows.keys()) if (!kept?.has(key)) del.push([coll, key])
  }
  return { put, del, ...(from?.rest !== to.rest && { json: to.rest }) }
}

/**
 * The old keys that have to go to the end, since a new row only ever comes last. Keys that read as array indexes
 * never do: in a document they come first, wherever their rows stand.
 */
function findMoved(old: ReadonlyMap<string, StoreRow>, rows: ReadonlyMap<string, StoreRow>) {
  const moved = new Set<string>()
  const inOrder = old.keys()
  let places: Map<string, number> | undefined
  let last = -1
  let moving = false
  for (const key of rows.keys()) {
    if (!places) {
      const next = inOrder.next()
      if (next.done) break
      if (next.value === key) {
        last++
        continue
      }
      places = new Map(Array.from(old.keys(), (key, place) => [key, place]))
    }
    if (isIndex(key)) continue
    const place = places.get(key)
    if (place === undefined) moving = true
    else if (moving || place < last) {
      moved.add(key)
      moving = true
    } else last = place
  }
  return moved
}

function isIndex(key: string) {
  return /^(0|[1-9]\d{0,9})$/.test(key) && Number(key) < 4_294_967_295
}

function differs(old: StoreRow | undefined, row: StoreRow) {
  return !old || old[2] !== row[2] || (old[3] || null) !== (row[3] || null) || (old[4] || null) !== (row[4] || null)
}

function parse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return undefined
  }
}

function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

const textOrNone = (value: unknown) => (typeof value === 'string' && value ? value : null)
const unlessEmpty = (tags: Record<string, string>) => (Object.keys(tags).length ? tags : undefined)
