// A live store in an ordinary browser: one document in the page's storage, read and written whole.
import type { StoreChange } from '../../../desktop/bridge/calls/storage.ts'
import { keepWriters, type LiveStore, rowsOf, textsOf, toRows } from './live-store.rules.ts'
import { type Contents, change, copy, join, restText, split } from './store-document.rules.ts'

export interface TextStorage {
  getItem(key: string): string | null
  setItem(key: string, value: string): void
}

export function createBrowserStore(key: string, storage: TextStorage): LiveStore {
  // Parsed afresh from storage at each call, so no records are held between calls and a write by
  // another window is seen by the next one.
  const contents = () => split(storage.getItem(key))
  // The starting point for writes that may create the document: no records and an empty rest.
  const opened = () => contents() ?? { records: new Map(), rest: restText({}) }

  function write(contents: Contents, made: StoreChange) {
    // Only this freshly parsed object is changed here. If `setItem` throws, as browser storage
    // does when full, the stored text stays as it was and the caller gets false.
    change(contents, made)
    try {
      storage.setItem(key, join(contents))
      return true
    } catch {
      return false
    }
  }

  return {
    read() {
      const found = contents()
      return found ? copy(found) : null
    },
    rows: (names) => rowsOf(contents()?.records, names),
    texts: (names) => textsOf(contents()?.records, names),
    put(records) {
      const put = toRows(records)
      return !put.length || write(opened(), { put })
    },
    merge(records) {
      const rows = toRows(records)
      if (!rows.length) return true
      const found = opened()
      // Unlike `put`, the new rows pass through `keepWriters` together with the stored records, so
      // the document is read before the rows are final.
      return write(found, { put: keepWriters(rows, found.records) })
    },
    del(names) {
      // Uses `contents` rather than `opened`: deleting from an absent document, or deleting no
      // names, succeeds without writing one.
      const found = names.length ? contents() : undefined
      return !found || write(found, { del: names.map(([coll, key]) => [String(coll), String(key)]) })
    },
    rest: (fields) => write(opened(), { json: restText(fields) }),
    kept() {
      const found = contents()
      return found ? JSON.parse(found.rest) : null
    },
    has: () => storage.getItem(key) !== null,
    sound: () => true,
  }
}
