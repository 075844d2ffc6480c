import { existsSync, mkdirSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { pathToFileURL } from 'node:url'
import { findDamage } from './damage.ts'
import type { DatabaseOptions } from './database.ts'
import { classify, Refusal } from './faults.ts'
import { openKeyValues } from './key-values.ts'
import { openLanCopies } from './lan-copies.ts'
import { readLayout, SCHEMA, updateLayout } from './schema.ts'
import { openStores } from './stores.ts'

export type OpenFile = ReturnType<typeof openFile>

/** For another program that holds the file for a moment. */
export const PATIENT = 'pragma busy_timeout = 3000'

/** Bytes: more than SQLite needs to open a file. */
const ENOUGH = 128 * 1024

/** Opens the database file for good, or raises why it cannot serve. */
export function openFile(
  file: string,
  {
    hadData,
    suspect,
    sealing,
  }: {
    /** This PC has had data, so that an empty file means a loss. */
    hadData: boolean
    /** The file counted as damaged: it is read whole before anything is written. */
    suspect: boolean
    sealing: DatabaseOptions['sealing']
  },
) {
  mkdirSync(dirname(file), { recursive: true })
  // After a kill SQLite's files are there, and may be what fills the disk.
  if (!existsSync(`${file}-shm`)) requireSpace(dirname(file))
  const size = statSync(file, { throwIfNoEntry: false })?.size
  if (hadData && size === undefined) throw new Refusal('missing', 'the database file is gone')
  if (hadData && size === 0) throw new Refusal('damaged', 'the database file is empty')
  if (size) refuseNewer(file)

  const connection = new DatabaseSync(file)
  try {
    const damage = suspect && findDamage(connection, 5)
    if (damage) throw new Refusal('damaged', damage)
    connection.exec('pragma journal_mode = wal')
    connection.exec(`pragma synchronous = normal; pragma secure_delete = on; ${PATIENT}`)
    connection.exec('begin immediate')
    updateLayout(connection)
    connection.exec('commit')
    if (hadData && isEmpty(connection)) throw new Refusal('damaged', 'the database has nothing in it')
    const keyValues = openKeyValues(connection, sealing)
    // The start reads its language there, and much else: damage among these few rows is met here, not one by one.
    keyValues.all()
    return { connection, stores: openStores(connection), lan: openLanCopies(connection), keyValues }
  } catch (reason) {
    // Closing undoes what was begun.
    connection.close()
    throw reason
  }
}

/**
 * On a full disk SQLite can't make its files beside the database, and reports that as if another program held them.
 * Raises only what a full or read-only disk raises.
 */
function requireSpace(folder: string) {
  const trial = join(folder, 'space.tmp')
  let failure: unknown
  try {
    writeFileSync(trial, Buffer.alloc(ENOUGH))
  } catch (reason) {
    failure = reason
  }
  try {
    rmSync(trial, { force: true })
  } catch {
    // A virus scanner may hold it. The next trial takes its place.
  }
  if (failure && classify(failure) === 'disk') throw failure
}

/**
 * Looks before anything opens the file for writing, which would fold in its log.
 * Without a log, "immutable" keeps SQLite from making files beside it.
 */
function refuseNewer(file: string) {
  const address = pathToFileURL(file)
  if (!existsSync(`${file}-wal`)) address.search = 'immutable=1'
  const connection = new DatabaseSync(address, { readOnly: true })
  try {
    const layout = readLayout(connection)
    if (layout <= SCHEMA) return
    throw new Refusal(
      'newer',
      `this database was made by a newer version of the app (layout ${layout}, this one knows ${SCHEMA})`,
    )
  } finally {
    connection.close()
  }
}

/** Without any value or record, as no database is that was ever used. */
export function isEmpty(connection: DatabaseSync) {
  return !connection.prepare('select 1 from kv union all select 1 from rec limit 1').get()
}
