// The records of one kind of workplace on this device, wherever they are kept.
import type { StoreRow } from '../../../desktop/bridge/calls/storage.ts'
import type { Records } from './store-document.rules.ts'

/** [collection, key, data as JSON text, writer's role, writer's account]. One whose data isn't a text is ignored. */
export type StoreRecord = readonly [coll: string, key: string, data: unknown, role?: string | null, w?: string | null]

export type RecordName = readonly [coll: string, key: string]

/** The caller's own: changing it changes nothing that is stored. */
export interface StoreCopy {
  /** Data texts by collection and key. */
  c: Record<string, Record<string, string>>
  /** Roles by record tag: the collection, "|" and the key. */
  by: Record<string, string>
  /** Accounts by record tag. */
  w: Record<string, string>
  rest: StoreFields
}

/** What a store holds besides its records. */
export interface StoreFields {
  v: number
  [field: string]: unknown
}

/** Writes answer whether they are kept. */
export interface LiveStore {
  read(): StoreCopy | null
  /** The data of some records, null where there is none. */
  texts(names: readonly RecordName[]): (string | null)[]
  /** The same with role and writer. */
  rows(names: readonly RecordName[]): (StoreRow | null)[]
  /** A record without role or writer loses the stored ones. */
  put(records: readonly StoreRecord[]): boolean
  /** A record without role or writer keeps the stored ones. */
  merge(records: readonly StoreRecord[]): boolean
  del(names: readonly RecordName[]): boolean
  /** Replaces everything but the records. */
  rest(fields: object): boolean
  kept(): StoreFields | null
  has(): boolean
  /** Whether it can be read now. */
  sound(): boolean
}

export const rowsOf = (records: Records | undefined, names: readonly RecordName[]) =>
  names.map(([coll, key]) => records?.get(coll)?.get(key) ?? null)

export const textsOf = (records: Records | undefined, names: readonly RecordName[]) =>
  rowsOf(records, names).map((row) => row?.[2] ?? null)

export function toRows(records: readonly StoreRecord[]) {
  const rows: StoreRow[] = []
  for (const [coll, key, data, role, w] of records) {
    if (typeof data === 'string') rows.push([String(coll), String(key), data, role || null, w || null])
  }
  return rows
}

/** The rows, with the stored role and writer where they have none. */
export function keepWriters(rows: StoreRow[], records?: Records) {
  return rows.map(([coll, key, data, role, w]): StoreRow => {
    const stored = records?.get(coll)?.get(key)
    return [coll, key, data, role || stored?.[3] || null, w || stored?.[4] || null]
  })
}
