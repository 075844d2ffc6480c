/*
 * Stores the rows of each copy in two tables, under the copy's name in the column st, through
 * statements prepared once and reused for the life of the connection. Save adds or updates rows,
 * load gives them back as arrays in the order save destructures, and wipe deletes. Fields are
 * normalised on the way in.
 */
import type { DatabaseSync } from 'node:sqlite'
import type { LanNetRow, LanRecordRow } from './database.ts'
import { isText, plainText } from './fields.ts'

/** The LAN layer's copies of workplaces: their records (`lan_rec`) and network records (`lan_net`). */
export function openLanCopies(connection: DatabaseSync) {
  // A peer's time may lie beyond the whole numbers that JavaScript holds, which the driver refuses to read as such.
  const selectRecords = connection.prepare(`
    select id, json, role, uid, cast(t as real), sig, sigdev, author, fp
    from lan_rec not indexed where st = ? order by n`)
  const selectNets = connection.prepare(
    'select id, rec, cast(t as real) from lan_net not indexed where st = ? order by n',
  )
  selectRecords.setReturnArrays(true)
  selectNets.setReturnArrays(true)
  // A row that exists is updated in place: n is not among the columns set, so the row keeps its
  // position in what load returns.
  const putRecord = connection.prepare(`
    insert into lan_rec (st, id, json, role, uid, t, sig, sigdev, author, fp) values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)
    on conflict (st, id) do update set
      json = excluded.json, role = excluded.role, uid = excluded.uid, t = excluded.t, sig = excluded.sig,
      sigdev = excluded.sigdev, author = excluded.author, fp = excluded.fp`)
  const putNet = connection.prepare(`
    insert into lan_net (st, id, rec, t) values (?, ?, ?, ?)
    on conflict (st, id) do update set rec = excluded.rec, t = excluded.t`)
  // A table name can't be a bound parameter, so each table gets its own pair of statements.
  const deletes = ['lan_rec', 'lan_net'].map((table) => ({
    copy: connection.prepare(`delete from ${table} where st = ?`),
    all: connection.prepare(`delete from ${table}`),
  }))
  // A union drops duplicates: a copy with rows in both tables is named once, and one with rows in
  // a single table is still named.
  const selectNames = connection.prepare('select st from lan_rec union select st from lan_net')
  const countRows = connection.prepare(`
    select
      (select count(*) from lan_rec where st = :copy) as r,
      (select count(*) from lan_net where st = :copy) as n`)

  return {
    load: (copy: string) => ({
      r: selectRecords.all(copy) as unknown as LanRecordRow[],
      n: selectNets.all(copy) as unknown as LanNetRow[],
    }),

    save(copy: string, records: LanRecordRow[], nets: LanNetRow[]) {
      for (const [id, json, role, uid, t, sig, sigdev, author, fp] of records) {
        // A row that fails the check is passed over, and the rest are still saved.
        if (!isText(id) || !isText(json)) continue
        const proof = [sig, sigdev, author, fp].map(field)
        putRecord.run(copy, id, json, field(role), field(uid), time(t), ...proof)
      }
      for (const [id, rec, t] of nets) {
        if (isText(id) && isText(rec)) putNet.run(copy, id, rec, time(t))
      }
      return true
    },

    wipe(copy?: string) {
      for (const table of deletes) {
        // Only undefined means every copy; an empty name deletes just the rows under that name.
        if (copy === undefined) table.all.run()
        else table.copy.run(copy)
      }
      return true
    },

    names: () => selectNames.all().map((row) => String(row.st)),

    count(copy: string) {
      const row = countRows.get({ copy })
      return { r: Number(row?.r), n: Number(row?.n) }
    },
  }
}

function field(value: unknown) {
  return plainText(value) ?? ''
}

/**
 * Text, NaN and infinities become 0, so '5' is stored as 0.
 */
function time(value: unknown) {
  return typeof value === 'number' && Number.isFinite(value) ? value : 0
}
