import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'

/** Milliseconds between two looks of a start that waits for its answer. */
const WAIT = 20
/** Milliseconds between two looks of the first start for others. */
const LOOK = 200
/** Milliseconds after which a first start that doesn't answer is left alone. */
const PATIENCE = 10_000

/**
 * Lets one start of the program own a folder. A second start hands its command line to the first.
 *
 * The lock is that of an SQLite file: the system grants it to one process alone, and takes it back when that
 * process ends, however it ends. So no lock is ever stale. It stays held as long as nothing else in this
 * process opens and closes that file.
 */
export function createInstanceLock(folder: string, onSecond: (argv: string[], workingDirectory: string) => void) {
  const starts = join(folder, 'Starts')
  let lock: DatabaseSync | undefined
  let looking: NodeJS.Timeout | undefined

  /** True for the first start; false for a second one, once the first knows of it. */
  function take(argv: readonly string[], workingDirectory: string): boolean {
    mkdirSync(starts, { recursive: true })
    if (lock || hold()) return true
    const message = join(starts, `${process.pid}.json`)
    writeFileSync(`${message}.tmp`, JSON.stringify({ argv, workingDirectory }))
    renameSync(`${message}.tmp`, message)
    for (let waited = 0; waited < PATIENCE && existsSync(message); waited += WAIT) {
      // The first may just be ending: then this start takes its place.
      if (hold()) break
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, WAIT)
    }
    rmSync(message, { force: true })
    return lock !== undefined
  }

  function hold() {
    const file = new DatabaseSync(join(folder, 'Running.lock'), { timeout: 0 })
    try {
      file.exec('PRAGMA journal_mode = MEMORY; BEGIN IMMEDIATE')
    } catch (reason) {
      file.close()
      if (isBusy(reason)) return false
      throw reason
    }
    lock = file
    looking = setInterval(readStarts, LOOK).unref()
    return true
  }

  function readStarts() {
    for (const name of readdirSync(starts)) {
      const start = name.endsWith('.json') && readStart(join(starts, name))
      if (start) onSecond(start.argv, start.workingDirectory)
    }
  }

  function release() {
    clearInterval(looking)
    lock?.close()
    lock = undefined
  }

  return { take, release }
}

function readStart(message: string): { argv: string[]; workingDirectory: string } | undefined {
  try {
    return JSON.parse(readFileSync(message, 'utf8'))
  } catch {
    // Taken back at this very moment by a start that lost its patience, or left half written by a power cut.
    return undefined
  } finally {
    rmSync(message, { force: true })
  }
}

const SQLITE_BUSY = 5

function isBusy(reason: unknown) {
  return reason instanceof Error && 'errcode' in reason && reason.errcode === SQLITE_BUSY
}
