// A store's rows as one text. Hundreds of thousands of small values take a page seconds to receive, one long text doesn't.
import type { StoreRow } from './calls/storage.ts'

/** No stored text holds it. */
const END = '\0'
const FIELDS = 5

export const packRows = (rows: readonly StoreRow[]) => rows.flat().join(END)

export function unpackRows(text: string): StoreRow[] {
  const fields = text ? text.split(END) : []
  const rows: StoreRow[] = []
  for (let at = 0; at < fields.length; at += FIELDS) {
    const [coll = '', key = '', data = '', role, w] = fields.slice(at, at + FIELDS)
    rows.push([coll, key, data, role || null, w || null])
  }
  return rows
}
