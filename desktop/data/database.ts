// The device database: everything that pages keep, in one SQLite file.
import { existsSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { DatabaseSync } from 'node:sqlite'
import type { StoreChange, StoreContent } from '../bridge/calls/storage.ts'
import { findDamage } from './damage.ts'
import { classify, type Fault, messageOf, Refusal } from './faults.ts'
import { isEmpty, type OpenFile, openFile, PATIENT } from './opening.ts'
import { SCHEMA } from './schema.ts'

export type DatabaseState = 'ok' | 'busy' | 'damaged' | 'newer' | 'disk' | 'missing' | 'error'

/** [id, data as JSON text, role, uid, edit time in ms, signature, signing device, author, key fingerprint] */
export type LanRecordRow = [
  id: string,
  json: string,
  role: string,
  uid: string,
  t: number,
  sig: string,
  sigdev: string,
  author: string,
  fp: string,
]

export type LanNetRow = [id: string, rec: string, t: number]

export interface Database {
  readonly SCHEMA: 2
  readonly file: string
  readonly changes: number
  /** The last failure met while opening or checking. */
  readonly error: unknown
  state(): DatabaseState
  usable(): boolean
  /** Whether the file is open now. */
  isOpen(): boolean
  reopen(): DatabaseState
  /** Reads the whole file; empty when it is sound. */
  check(): '' | Exclude<DatabaseState, 'ok'>
  load(store: string, part?: { after: number; most: number }): StoreContent | null | undefined
  ver(store: string): number | undefined
  apply(store: string, change: StoreChange): number | undefined
  remove(store: string): boolean
  lan: {
    load(copy: string): { r: LanRecordRow[]; n: LanNetRow[] } | undefined
    save(copy: string, records: LanRecordRow[], nets: LanNetRow[]): boolean
    wipe(copy?: string): boolean
    copies(): string[] | undefined
    count(copy: string): { r: number; n: number } | undefined
  }
  kv: {
    get(key: string): string | undefined
    all(): Record<string, string> | undefined
    set(
      pairs: [key: string, value: string | null][],
      remap?: { store: string; from: string; to: string },
    ): number | undefined
  }
  sync(): void
  durable(): boolean
  /** False when changes could not be folded into the file: the next start has reason to check it. */
  close(): boolean
  settle(): boolean
  hold(on: boolean): void
  /** A copy into a new file, whole and consistent, but not yet forced to the disk. */
  copyTo(path: string): true
  letGo(): void
  condemn(reason: string): void
}

export interface DatabaseOptions {
  /** The folder of the database. */
  dir: string
  /** Hears of a change that was not kept, and of damage. */
  fault: (kind: 'damaged' | 'disk' | 'busy', reason: unknown) => void
  /** Hears of every change that was kept. */
  kept?: () => void
  /** Whether a person chose to start with empty data. */
  empty: () => boolean
  /** Whether this PC is known to have had data. */
  expect: () => boolean
  log: (line: string) => void
  /** Seals the rows that hold secrets. `open` raises for a text that it can't open. */
  sealing: { seal(text: string): string; open(sealed: string): string }
  now?: () => number
}

/** After a file was held by another program: how long calls are refused before it is tried again, in ms. */
const NEXT_TRY = 500
/** Free pages from which the file is made small again. */
const MANY_FREE_PAGES = 256
/** Operations whose failure means that a change of the person's was not kept. */
const CHANGES = ['apply', 'remove', 'kv set', 'lan save']

/** Opens the file at the first call that needs it. Apart from `kv.get` and `copyTo`, no call raises. */
export function createDatabase(options: DatabaseOptions): Database {
  const { dir, fault, log, now = Date.now } = options
  const file = join(dir, 'tavrel.db')
  /** Stands while the file counts as damaged, also for the next run. */
  const damageNote = join(dir, 'tavrel.damaged')
  /** This PC has had data in this database. */
  const usedMark = join(dir, 'tavrel.used')

  let current: OpenFile | undefined
  let refusal: Fault | '' = ''
  let lastTry = 0
  let error: unknown
  /** The log may hold changes that are not in the file yet. */
  let unsynced = false
  /** Another connection reads the whole file, and folding the log in would wait for it. */
  let held = false
  let suspect = false
  let marked = false
  let changes = 0

  function opened() {
    if (refusal === 'busy') {
      const since = now() - lastTry
      if (since >= 0 && since < NEXT_TRY) return undefined
    } else if (refusal) return undefined
    return current ?? open()
  }

  function open() {
    lastTry = now()
    try {
      current = openFile(file, {
        hadData: !options.empty() && (existsSync(usedMark) || options.expect()),
        suspect: suspect || existsSync(damageNote),
        sealing: options.sealing,
      })
      refusal = ''
      suspect = false
      // A killed run may have left changes in the log.
      unsynced = true
      attempt(() => rmSync(damageNote, { force: true }))
    } catch (reason) {
      error = reason
      refusal = classify(reason)
      if (refusal === 'damaged') condemn(messageOf(reason))
      tell('cannot open', reason)
    }
    return current
  }

  function state() {
    opened()
    return refusal || 'ok'
  }

  /** An operation without a name fails without a line in the log. */
  function read<T>(operation: string, step: (file: OpenFile) => T) {
    const file = opened()
    if (!file) return undefined
    try {
      return step(file)
    } catch (reason) {
      failed(operation, reason)
      return undefined
    }
  }

  /** All of the step or nothing of it. */
  function write<T>(operation: string, step: (file: OpenFile) => T) {
    return read(operation, (file) => {
      const { connection } = file
      try {
        connection.exec('begin immediate')
        const answer = step(file)
        connection.exec('commit')
        unsynced = true
        changes++
        options.kept?.()
        return answer
      } catch (reason) {
        undo(connection)
        throw reason
      }
    })
  }

  function failed(operation: string, reason: unknown) {
    tell(operation, reason)
    const kind = classify(reason)
    if (kind === 'damaged') condemn(messageOf(reason))
    // A file that could not be made smaller lost no change.
    if (kind === 'damaged' || (kind === 'disk' && operation !== 'vacuum')) fault(kind, reason)
    else if (CHANGES.includes(operation)) fault('busy', reason)
  }

  function tell(operation: string, reason: unknown) {
    if (operation) log(`tavrel db: ${operation}: ${messageOf(reason)}`)
  }

  function condemn(reason: string) {
    refusal = 'damaged'
    suspect = true
    attempt(() => writeFileSync(damageNote, `${new Date(now()).toISOString()} ${reason.slice(0, 200)}`))
  }

  function sync() {
    if (!current || !unsynced || held) return
    const { connection } = current
    // What does not work now is tried again at the next sync.
    if (!foldLog(connection)) return
    unsynced = false
    // In a damaged file even this look can fail.
    attempt(() => {
      if (marked || isEmpty(connection)) return
      writeFileSync(usedMark, '1')
      marked = true
    })
  }

  /** After much was removed: gives its space back, and leaves nothing of it readable in the log. */
  function tidy() {
    if (!current || held) return
    try {
      shrink(current.connection)
    } catch (reason) {
      failed('vacuum', reason)
    }
    sync()
  }

  function close() {
    sync()
    const connection = current?.connection
    current = undefined
    return attempt(() => connection?.close()) && (!unsynced || held)
  }

  return {
    SCHEMA,
    file,
    get changes() {
      return changes
    },
    get error() {
      return error
    },

    state,
    usable: () => opened() !== undefined,
    isOpen: () => current !== undefined,

    reopen() {
      if (refusal) close()
      refusal = ''
      return state()
    },

    check() {
      const file = opened()
      if (!file) return refusal
      try {
        const damage = findDamage(file.connection, 5)
        if (damage) throw new Refusal('damaged', damage)
        return ''
      } catch (reason) {
        error = reason
        tell('check', reason)
        const kind = classify(reason)
        if (kind === 'damaged') condemn(messageOf(reason))
        return kind
      }
    },

    load: (store, part) => read('load', ({ stores }) => stores.load(store, part)),
    ver: (store) => read('', ({ stores }) => stores.version(store)),
    apply: (store, change) => write('apply', ({ stores }) => stores.apply(store, change)),

    remove(store) {
      const removed = write('remove', ({ stores }) => stores.remove(store))
      if (removed) tidy()
      return removed === true
    },

    lan: {
      load: (copy) => read('lan load', ({ lan }) => lan.load(copy)),
      save: (copy, records, nets) => write('lan save', ({ lan }) => lan.save(copy, records, nets)) === true,
      wipe(copy) {
        const wiped = write('lan wipe', ({ lan }) => lan.wipe(copy))
        if (wiped) tidy()
        return wiped === true
      },
      copies: () => read('', ({ lan }) => lan.names()),
      count: (copy) => read('', ({ lan }) => lan.count(copy)),
    },

    kv: {
      get: (key) => opened()?.keyValues.get(key),
      all: () => read('kv all', ({ keyValues }) => keyValues.all()),
      set(pairs, remap) {
        const result = write('kv set', ({ stores, keyValues }) => {
          if (remap) stores.rename(remap)
          return keyValues.set(pairs)
        })
        // Nothing of a removed sign-in stays readable in the log. Its few pages are not worth writing the file anew.
        if (result?.removed) sync()
        return result?.changes
      },
    },

    sync,

    durable() {
      if (!current || refusal || held) return false
      sync()
      return !unsynced
    },

    close,

    settle() {
      if (!current?.connection.isTransaction) return false
      undo(current.connection)
      fault('busy', new Error('a change was left unfinished'))
      sync()
      return true
    },

    hold(on) {
      held = on
      // SQLite folds it in by itself, too, and then a change waits for a disk that is busy with the copy.
      attempt(() => current?.connection.exec(`pragma wal_autocheckpoint = ${on ? 0 : 1000}`))
      if (!on) sync()
    },

    copyTo(path) {
      const file = opened()
      if (!file) throw new Error('the database is not open')
      file.connection.prepare('vacuum into ?').run(path)
      return true
    },

    letGo() {
      close()
      refusal = ''
      error = undefined
      unsynced = false
      held = false
      suspect = false
      marked = false
    },

    condemn,
  }
}

/**
 * Folds the log into the file and empties it; false when it must be tried again. It waits for nobody who reads the
 * file, such as the thread that checks it: every window would wait, too.
 */
function foldLog(connection: DatabaseSync) {
  try {
    connection.exec('pragma busy_timeout = 0')
    return connection.prepare('pragma wal_checkpoint(truncate)').get()?.busy === 0
  } catch {
    return false
  } finally {
    connection.exec(PATIENT)
  }
}

function shrink(connection: DatabaseSync) {
  const free = Number(connection.prepare('pragma freelist_count').get()?.freelist_count)
  if (free > MANY_FREE_PAGES) connection.exec('vacuum')
}

/** After some failures, such as a full disk, SQLite has rolled back already: a second time would raise. */
function undo(connection: DatabaseSync) {
  if (connection.isTransaction) attempt(() => connection.exec('rollback'))
}

function attempt(step: () => void) {
  try {
    step()
    return true
  } catch {
    return false
  }
}
