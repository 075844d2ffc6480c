// Makes one copy on the thread that calls it: whole, checked, and in the place of those that it makes superfluous.
import { createHash } from 'node:crypto'
import {
  closeSync,
  copyFileSync,
  existsSync,
  mkdirSync,
  openSync,
  readdirSync,
  readSync,
  renameSync,
  statSync,
} from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { messageOf } from '../data/faults.ts'
import { isJournalFile } from '../data/journal.ts'
import { errorCode, flush, freeBytes, PATIENCE, patiently, replaceFile } from '../files.ts'
import { timeStamp } from '../recovery/restore.ts'
import { backupsFolder, type CheckedDatabase, type CopyNote, groupOf } from './copy.ts'
import { BackupFailure, isDiskFull } from './faults.ts'
import { mirrorPapers } from './papers.ts'
import { DRAFT, prune, sweep } from './removal.ts'

export interface CopyOrder {
  /** The profile folder. */
  userData: string
  /** The file of the live database. */
  live: string
  about: Pick<CopyNote, 'kind' | 'app' | 'device' | 'mode' | 'wp' | 'who' | 'name'>
  /** The ids of copies that are being read, and stay. */
  spare: string[]
}

export interface CopyHands {
  /** Writes the live database, whole and consistent, into a new file. */
  copyTo: (file: string) => void
  /** The live database is no longer read. */
  copied?: () => void
  now: () => number
  log: (line: string) => void
}

export interface MadeCopy {
  note: CopyNote
  /** The copy stands, but the clinic's papers found no room beside it. */
  papersFull: boolean
}

const MB = 1024 * 1024

export function makeCopy(order: CopyOrder, hands: CopyHands): MadeCopy {
  const { userData, about, spare } = order
  const { now, log } = hands
  const note = copyData(order, hands)
  const attempt = (step: () => void, what = '') => {
    try {
      step()
      return false
    } catch (reason) {
      log(`backup: ${what}${messageOf(reason)}`)
      return isDiskFull(reason)
    }
  }
  attempt(() => prune({ userData, group: groupOf(about), now: now(), spare: [...spare, note.id], log }))
  // At the end of a run its person waits.
  const papersFull = about.kind !== 'quit' && attempt(() => mirrorPapers(userData), 'papers: ')
  return { note, papersFull }
}

/** The folder gets its proper name last: whatever ends this before leaves a draft, which the next copy removes. */
function copyData({ userData, live, about }: CopyOrder, { copyTo, copied, now }: CopyHands) {
  const folder = backupsFolder(userData)
  mkdirSync(folder, { recursive: true })
  sweep(folder)
  try {
    requireSpace(folder, live)
    const id = freeId(folder, `${timeStamp(now())}-${about.kind}`)
    const draft = join(folder, DRAFT + id)
    // First, so that work which reaches the database meanwhile is in both, never in neither.
    const journal = copyJournal(join(userData, 'journal'), join(draft, 'journal'))
    const file = join(draft, 'tavrel.db')
    copyTo(file)
    flush(file)
    copied?.()
    const db = verifyDb(file)
    const note: CopyNote = { v: 1, id, at: now(), ...about, db, journal }
    replaceFile(join(draft, 'meta.json'), JSON.stringify(note), PATIENCE)
    patiently(PATIENCE, () => renameSync(draft, join(folder, id)))
    return note
  } catch (reason) {
    sweep(folder)
    throw reason
  }
}

/** Copies a database from a connection of its own. */
export const copyFrom = (live: string) => (file: string) => {
  const connection = new DatabaseSync(live, { readOnly: true, timeout: 5000 })
  try {
    connection.prepare('vacuum into ?').run(file)
  } finally {
    connection.close()
  }
}

/** Reads a copied database whole; anything unsound in it raises `damaged`. */
export function verifyDb(file: string): CheckedDatabase {
  return { ...hash(file), ...readSound(file) }
}

function requireSpace(folder: string, live: string) {
  if (!existsSync(live)) throw new BackupFailure('missing', 'there is no database file')
  const free = freeBytes(folder)
  if (free !== null && free < statSync(live).size * 1.5 + 64 * MB) {
    throw new BackupFailure('disk', 'not enough free space')
  }
}

function freeId(folder: string, id: string) {
  let free = id
  for (let number = 2; existsSync(join(folder, free)); number++) free = `${id}-${number}`
  return free
}

/** Answers the names of the copied files. */
function copyJournal(from: string, to: string) {
  mkdirSync(to, { recursive: true })
  if (!existsSync(from)) return []
  return readdirSync(from).filter((name) => {
    if (!isJournalFile(name)) return false
    try {
      patiently(PATIENCE, () => copyFileSync(join(from, name), join(to, name)))
    } catch (reason) {
      // Its work was sent just now.
      if (errorCode(reason) === 'ENOENT') return false
      throw reason
    }
    flush(join(to, name))
    return true
  })
}

function readSound(file: string) {
  let connection: DatabaseSync | undefined
  try {
    connection = new DatabaseSync(file, { readOnly: true })
    const found = connection
      .prepare('pragma integrity_check(3)')
      .all()
      .map((row) => String(row.integrity_check))
    if (found.join() !== 'ok') throw new Error(found.join(' | ').slice(0, 200))
    const counts = connection
      .prepare(
        'select (select count(*) from rec) as records, (select count(*) from kv) as keys, user_version as layout from pragma_user_version',
      )
      .get()
    return { records: Number(counts?.records), layout: Number(counts?.layout) }
  } catch (reason) {
    throw new BackupFailure('damaged', `the copy is damaged: ${messageOf(reason)}`)
  } finally {
    connection?.close()
  }
}

function hash(file: string) {
  const sha256 = createHash('sha256')
  const piece = Buffer.allocUnsafe(MB)
  const handle = openSync(file, 'r')
  try {
    let size = 0
    for (let read = readSync(handle, piece); read > 0; read = readSync(handle, piece)) {
      sha256.update(piece.subarray(0, read))
      size += read
    }
    return { size, sha256: sha256.digest('hex') }
  } finally {
    closeSync(handle)
  }
}
