// What the last run prepared for this start: a restored copy in place of the data, an empty start, or leaving the
// workplace. Every step can be repeated, so that a power cut leaves the old or the new part, and the next start goes on.
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { StoredKey } from '../backup/config.ts'
import type { Database } from '../data/database.ts'
import { isJournalFile } from '../data/journal.ts'
import { PATIENCE, patiently, replaceFile } from '../files.ts'

/** The parts of the data, in the order in which they are put in place: the database last. */
export type DataPart = 'clinic-papers' | 'journal' | 'db'

/** `restore/restore.json`. An absent key counts as false or empty, but `clear` as true. */
export interface RestoreNote {
  v: 1
  /** When it was prepared, ms since 1970. */
  at: number
  parts: DataPart[]
  /** The folder beside the note that holds the parts. */
  stage: string
  /** The folder in `replaced` that takes what is replaced. */
  keep: string
  /** The pages' storage is cleared. */
  clear: boolean
  /** The pages' unsent work stays when their storage is cleared. */
  work?: boolean
  /** "workplace.account" whose unsent work comes from the copy. */
  back?: string
  /** The database may start empty. */
  fresh?: boolean
  /** This PC leaves its offline workplace. */
  forget?: boolean
  /** Opened the file that is restored: once that is in place, it is the workplace's recovery key here. */
  key?: StoredKey
  /** Why the parts are being taken out again. */
  failed?: string
}

export type Applied =
  | { applied: true; clear: boolean; work: boolean; back: string; fresh: boolean; forget?: true; key?: StoredKey }
  | { applied: false; failed: string; clear: false }

type Log = (line: string) => void

/** Ends the name of a folder whose data is nowhere else: earlier versions left a workplace without a copy. */
const ONLY_COPY = '-only-copy'
const MOST_REPLACED = 3
const LARGEST_REPLACED = 2 * 1024 ** 3

/** Call it before anything opens the data. Null: nothing was prepared. */
export function applyPending(profile: string, log: Log): Applied | null {
  if (!existsSync(noteFile(profile))) {
    cancelRestore(profile)
    return null
  }
  let note: Partial<RestoreNote> = {}
  try {
    note = readNote(profile)
    const result = {
      applied: true as const,
      clear: note.clear !== false,
      work: note.work === true,
      back: note.back ?? '',
      fresh: note.fresh === true,
      ...(note.key && { key: note.key }),
    }
    if (note.forget === true) {
      log('backup: this PC leaves its workplace')
      return { ...result, forget: true }
    }
    if (note.failed) throw new Error(note.failed)
    putInPlace(profile, note)
    log(`backup: a prepared restore was applied; what it replaced is in replaced/${clean(note.keep)}`)
    return result
  } catch (reason) {
    const failed = messageOf(reason)
    log(`backup: the prepared restore could not be applied: ${failed}`)
    takeOut(profile, { ...note, failed }, log)
    cancelRestore(profile)
    return { applied: false, failed, clear: false }
  }
}

/** Ends the operation, and lets go of the older folders of what was replaced. */
export function pendingDone(profile: string) {
  removePrepared(profile)
  const replaced = join(profile, 'replaced')
  if (!existsSync(replaced)) return
  // Their names begin with the time.
  const newestFirst = readdirSync(replaced)
    .filter((name) => !name.endsWith(ONLY_COPY))
    .sort()
    .reverse()
  let total = 0
  for (const [place, name] of newestFirst.entries()) {
    const folder = join(replaced, name)
    if (place < MOST_REPLACED) total += sizeOf(folder)
    if (place > 0 && (place >= MOST_REPLACED || total > LARGEST_REPLACED)) remove(folder)
  }
}

/** Drops what is prepared. What can't be removed now, the next start removes. */
export function cancelRestore(profile: string) {
  try {
    removePrepared(profile)
  } catch {
    // Without its note the folder means nothing.
  }
}

export interface StartEmptyOptions {
  profile: string
  database: Pick<Database, 'letGo'>
  log: Log
  now?: () => number
}

/** Puts the database aside, and allows the next start to begin with an empty one. Unsent work stays. */
export function startEmpty({ profile, database, log, now = Date.now }: StartEmptyOptions) {
  removePrepared(profile)
  database.letGo()
  const at = now()
  const keep = `${timeStamp(at)}-damaged`
  const live = join(profile, 'db')
  const aside = join(profile, 'replaced', keep, 'db')
  const isThere = existsSync(live)
  if (isThere) move(live, aside)
  try {
    writeNote(profile, { v: 1, at, parts: [], stage: '', keep, clear: true, work: true, fresh: true })
  } catch (reason) {
    if (isThere) move(aside, live)
    throw reason
  }
  log(`backup: started with nothing (asked for); what was there is in replaced/${keep}`)
}

/** At the next start this PC leaves its workplace. */
export function putAside(profile: string, at = Date.now()) {
  removePrepared(profile)
  const keep = `${timeStamp(at)}-left`
  writeNote(profile, { v: 1, at, parts: [], stage: '', keep, clear: true, forget: true })
}

/** After leaving: sets aside what the database doesn't hold. */
export function leftover(profile: string, at = Date.now()) {
  for (const part of ['journal', 'clinic-papers']) {
    const live = join(profile, part)
    if (existsSync(live)) move(live, join(profile, 'replaced', `${timeStamp(at)}-left`, part))
  }
}

/** The local time as YYYYMMDD-HHMMSS. */
export function timeStamp(at: number) {
  // Swedish writes 2026-03-01 09:30:00.
  return new Date(at).toLocaleString('sv-SE').replaceAll(/[-:]/g, '').replace(' ', '-')
}

/** Written last, when everything it names is ready. */
export function writeNote(profile: string, note: RestoreNote) {
  const file = noteFile(profile)
  mkdirSync(dirname(file), { recursive: true })
  replaceFile(file, JSON.stringify(note), { ...PATIENCE, temporary: `${file}.${process.pid}.tmp` })
}

const noteFile = (profile: string) => join(profile, 'restore/restore.json')

function readNote(profile: string): Partial<RestoreNote> {
  const note: unknown = JSON.parse(patiently(PATIENCE, () => readFileSync(noteFile(profile), 'utf8')))
  if (note === null || typeof note !== 'object') throw new Error('the note is not of the known form')
  return note
}

/** Names in the note become folders: nothing in them may lead elsewhere. */
const clean = (name: unknown) => (typeof name === 'string' ? name.replaceAll(/[^A-Za-z0-9_-]/g, '') : '')

const isPart = (part: unknown): part is DataPart => ['clinic-papers', 'journal', 'db'].includes(String(part))

function putInPlace(profile: string, note: Partial<RestoreNote>) {
  const { v, parts } = note
  const stage = clean(note.stage)
  const keep = clean(note.keep)
  if (v !== 1 || !Array.isArray(parts) || (parts.length && !(stage && keep))) {
    throw new Error('the note is not of the known form')
  }
  if (!parts.every(isPart)) throw new Error('the note names an unknown part')

  for (const part of parts) {
    const staged = join(profile, 'restore', stage, part)
    const live = join(profile, part)
    if (part === 'clinic-papers') addPapers(staged, live)
    else
      swap({ staged, live, aside: join(profile, 'replaced', keep, part) }, () => {
        if (part === 'journal') keepUnsentWork(live, staged, note.back ?? '')
      })
  }
}

interface Places {
  staged: string
  live: string
  /** Where the live part goes. */
  aside: string
}

function swap({ staged, live, aside }: Places, beforeFirstMove: () => void) {
  if (!existsSync(staged)) {
    // Moved in by an earlier start, unless it was being taken out again.
    if (!existsSync(live) && existsSync(aside)) throw new Error('a part is gone')
    return
  }
  if (existsSync(live)) {
    if (existsSync(aside)) {
      // Made by a start that was cut short: the one set aside is the real one.
      remove(live)
    } else {
      beforeFirstMove()
      move(live, aside)
    }
  }
  try {
    move(staged, live)
  } catch (reason) {
    if (!existsSync(live) && existsSync(aside)) move(aside, live)
    throw reason
  }
}

/** What was not sent at this moment wins over the copy's, except for the account whose own copy comes back. */
function keepUnsentWork(live: string, staged: string, back: string) {
  for (const name of readdirSync(live)) {
    if (!isJournalFile(name) || (back && name.includes(back))) continue
    const text = readFileSync(join(live, name), 'utf8')
    if (isJson(text)) replaceFile(join(staged, name), text, PATIENCE)
  }
}

/** Adds the copy's papers to those that are there, and replaces none. */
function addPapers(staged: string, live: string) {
  if (!existsSync(staged)) return
  for (const entry of readdirSync(staged, { recursive: true, withFileTypes: true })) {
    if (!entry.isFile()) continue
    const paper = join(entry.parentPath, entry.name)
    const target = join(live, paper.slice(staged.length))
    if (existsSync(target)) continue
    mkdirSync(dirname(target), { recursive: true })
    replaceFile(target, readFileSync(paper), { ...PATIENCE, mode: 0o600 })
  }
  remove(staged)
}

/** Puts back what was set aside. Papers that came with a restore stay. */
function takeOut(profile: string, note: Partial<RestoreNote>, log: Log) {
  const keep = clean(note.keep)
  if (!keep) return
  try {
    // A start that is cut short here must go on taking out, not take the parts for put in place.
    writeNote(profile, note as RestoreNote)
  } catch (reason) {
    log(`backup: ${messageOf(reason)}`)
  }
  for (const part of ['db', 'journal', 'clinic-papers']) {
    const live = join(profile, part)
    const aside = join(profile, 'replaced', keep, part)
    if (!existsSync(aside)) continue
    try {
      if (existsSync(live)) move(live, `${aside}-not-used`)
      move(aside, live)
    } catch (reason) {
      log(`backup: ${part} not put back: ${messageOf(reason)}`)
    }
  }
}

/** Drops what is prepared, or raises. */
export function removePrepared(profile: string) {
  // The note goes first: beside it, a half-removed restore would look like one that is in place.
  remove(noteFile(profile))
  remove(join(profile, 'restore'))
}

function move(from: string, to: string) {
  mkdirSync(dirname(to), { recursive: true })
  patiently(PATIENCE, () => renameSync(from, to))
}

const remove = (path: string) => patiently(PATIENCE, () => rmSync(path, { recursive: true, force: true }))

export function sizeOf(folder: string) {
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .reduce((total, { parentPath, name }) => total + statSync(join(parentPath, name)).size, 0)
}

function isJson(text: string) {
  try {
    JSON.parse(text)
    return true
  } catch {
    return false
  }
}

const messageOf = (reason: unknown) => (reason instanceof Error ? reason.message : String(reason))
