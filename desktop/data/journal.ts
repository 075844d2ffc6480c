// What must survive a power cut: one file for each key, on the disk before the call ends.
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { errorCode, patiently, replaceFile } from '../files.ts'

export type Journal = ReturnType<typeof createJournal>

export interface JournalOptions {
  folder: string
  /** Writes the pages' own storage to the disk. */
  flush: () => void
  /** Hears of a change that was not kept. */
  failed: (kind: 'full' | 'unsaved') => void
  /** Hears that everything is kept again; also when it always was. */
  kept?: () => void
  log: (line: string) => void
}

export const isJournalFile = (name: string) => /^[A-Za-z0-9_.-]+\.json$/.test(name)

/** While another program holds a file. The page waits, too. */
const PATIENCE = { tries: 6, wait: 8 }
const LOOK_EVERY = 250
/** Then a file that can't be read is set aside, so that the pages go on without it. */
const LOOKS = 120
const FLUSH_AFTER = 120
const FLUSH_EVERY = 2000
const TRY_AGAIN = 2000

export function createJournal({ folder, flush, failed, kept, log }: JournalOptions) {
  let flushAsked = false
  setInterval(flush, FLUSH_EVERY).unref()

  /** Files that could not be read, and are looked at until they can. */
  const unread = new Set<string>()

  /** Texts that the disk did not take and nobody was told of. */
  const untaken = new Map<string, string | null>()
  let isRetryPlanned = false

  const place = (key: string) => join(folder, `${key.replace(/[^A-Za-z0-9_.-]/g, '_')}.json`)

  function askFlush() {
    if (flushAsked) return
    flushAsked = true
    setTimeout(() => {
      flushAsked = false
      flush()
    }, FLUSH_AFTER).unref()
  }

  /** No value: it could not be read, which is no sign that nothing is there. */
  function read(file: string) {
    try {
      const once = () => readFileSync(file, 'utf8')
      return unread.has(file) ? once() : patiently(PATIENCE, once)
    } catch (reason) {
      return errorCode(reason) === 'ENOENT' ? null : undefined
    }
  }

  function watch(file: string) {
    if (unread.has(file)) return
    unread.add(file)
    let looks = 0
    const timer = setInterval(() => {
      if (read(file) === undefined && (++looks < LOOKS || !setAside(file))) return
      clearInterval(timer)
      unread.delete(file)
    }, LOOK_EVERY)
    timer.unref()
  }

  /** A file that can't even be renamed is still held by somebody: it may yet be read. */
  function setAside(file: string) {
    const aside = `${file}.unread-${Date.now()}`
    try {
      renameSync(file, aside)
    } catch {
      return false
    }
    log(`[journal] could not be read, kept as ${aside}`)
    failed('unsaved')
    return true
  }

  /** True when the file now holds the text, or is gone for null. */
  function set(key: string, text: string | null) {
    askFlush()
    try {
      mkdirSync(folder, { recursive: true })
      if (text === null) patiently(PATIENCE, () => rmSync(place(key), { force: true }))
      else replaceFile(place(key), text, PATIENCE)
    } catch (reason) {
      const code = errorCode(reason)
      log(`[journal] write failed ${code || reason}`)
      failed(code === 'ENOSPC' || code === 'EROFS' ? 'full' : 'unsaved')
      return false
    }
    untaken.delete(key)
    if (!untaken.size) kept?.()
    return true
  }

  function planRetry() {
    if (isRetryPlanned) return
    isRetryPlanned = true
    setTimeout(() => {
      isRetryPlanned = false
      for (const [key, text] of [...untaken]) set(key, text)
      if (untaken.size) planRetry()
    }, TRY_AGAIN).unref()
  }

  return {
    /** Whether an earlier run has left anything. */
    used: () => readNames(folder).length > 0,

    /** Null: nothing is there. No value: it can't be read now. */
    get(key: string) {
      const file = place(key)
      const text = read(file)
      if (text === undefined) watch(file)
      return text
    },

    set,

    /** For whoever gets no answer: a text that fails is tried again until the disk has it, or a later one. */
    keep(key: string, text: string | null) {
      if (set(key, text)) return
      untaken.set(key, text)
      planRetry()
    },
  }
}

function readNames(folder: string) {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}
