import type { DatabaseSync } from 'node:sqlite'
import type { StoreChange, StoreContent, StoreRow } from '../bridge/calls/storage.ts'
import { isText, plainText } from './fields.ts'

/** Page stores: a row for each record (`rec`), and one for the rest of the document with its version (`meta`). */
export function openStores(connection: DatabaseSync) {
  // In the order of the row numbers: the unique index would only add a sort to a walk over nearly the whole table.
  const selectRecords = connection.prepare(
    'select coll, key, data, role, w, n from rec not indexed where store = ? and n > ? order by n limit ?',
  )
  selectRecords.setReturnArrays(true)
  const putRecord = connection.prepare(`
    insert into rec (store, coll, key, data, role, w) values (?, ?, ?, ?, ?, ?)
    on conflict (store, coll, key) do update set data = excluded.data, role = excluded.role, w = excluded.w`)
  const deleteRecord = connection.prepare('delete from rec where store = ? and coll = ? and key = ?')
  const deleteRecords = connection.prepare('delete from rec where store = ?')

  const selectMeta = connection.prepare('select json, ver from meta where store = ?')
  const raiseVersion = connection.prepare(`
    insert into meta (store, json, ver)
      values (:store, coalesce(:json, '{}'), coalesce((select ver from seq where store = :store), 0) + 1)
    on conflict (store) do update set json = coalesce(:json, json), ver = ver + 1
    returning ver`)
  const keepVersion = connection.prepare('insert or replace into seq select store, ver from meta where store = ?')
  const deleteMeta = connection.prepare('delete from meta where store = ?')

  // A record that already stands under its new key stays as it is, and so does the one that would replace it.
  const renameInRecords = connection.prepare(`
    update or ignore rec set
      key = replace(key, :from, :to),
      data = replace(data, :from, :to),
      w = iif(w = :from, :to, w)
    where store = :store and (instr(key, :from) or instr(data, :from) or w = :from)`)
  const renameInMeta = connection.prepare(
    'update meta set json = replace(json, :from, :to), ver = ver + 1 where store = :store',
  )

  function version(store: string) {
    return Number(selectMeta.get(store)?.ver ?? -1)
  }

  return {
    version,

    /** The whole store, or at most so many rows of it, from a place that an earlier part named. */
    load(store: string, { after = 0, most = -1 } = {}): StoreContent | null {
      const meta = selectMeta.get(store)
      if (!meta) return null
      const rows = selectRecords.all(store, after, most) as unknown as StoreRow[]
      let last = 0
      for (const row of rows) last = Number((row as unknown[]).pop())
      return { json: String(meta.json), ver: Number(meta.ver), rows, ...(rows.length === most && { next: last }) }
    },

    /** The store's new version. */
    apply(store: string, { put = [], del = [], json }: StoreChange) {
      for (const [coll, key] of del) deleteRecord.run(store, plainText(coll), plainText(key))
      for (const [coll, key, data, role, w] of put) {
        if (!isText(data) || hasNul(coll) || hasNul(key)) continue
        putRecord.run(store, plainText(coll), plainText(key), data, plainText(role), plainText(w))
      }
      return Number(raiseVersion.get({ store, json: typeof json === 'string' ? json : null })?.ver)
    },

    /** A store of this name that comes again counts on from the last version, so that no window mistakes it. */
    remove(store: string) {
      keepVersion.run(store)
      deleteRecords.run(store)
      deleteMeta.run(store)
      return true
    },

    /** An account's id becomes another one wherever the store names it. */
    rename(change: { store: string; from: string; to: string }) {
      const { store, from, to } = change
      renameInRecords.run({ store, from, to })
      renameInMeta.run({ store, from, to })
    },
  }
}

function hasNul(value: unknown) {
  return typeof value === 'string' && !isText(value)
}
