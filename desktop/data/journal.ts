// What must survive a power cut: one file for each key, on the disk before the call ends.
import { mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { errorCode, patiently, replaceFile } from '../files.ts'

export type Journal = ReturnType<typeof createJournal>

export interface JournalOptions {
  folder: string
  /** Writes the pages' own storage to the disk. */
  flush: () => void
  /** Hears of a change that was not kept. */
  failed: (kind: 'full' | 'unsaved') => void
  log: (line: string) => void
}

/** While another program holds a file. The page waits, too. */
const PATIENCE = { tries: 6, wait: 8 }
const FLUSH_AFTER = 120
const FLUSH_EVERY = 2000

export function createJournal({ folder, flush, failed, log }: JournalOptions) {
  let flushAsked = false
  setInterval(flush, FLUSH_EVERY).unref()

  const place = (key: string) => join(folder, `${key.replace(/[^A-Za-z0-9_.-]/g, '_')}.json`)

  function askFlush() {
    if (flushAsked) return
    flushAsked = true
    setTimeout(() => {
      flushAsked = false
      flush()
    }, FLUSH_AFTER).unref()
  }

  return {
    /** Whether an earlier run has left anything. */
    used: () => readNames(folder).length > 0,

    get(key: string) {
      try {
        return patiently(PATIENCE, () => readFileSync(place(key), 'utf8'))
      } catch (reason) {
        if (errorCode(reason) === 'ENOENT') return null
        throw reason
      }
    },

    /** True when the file now holds the text, or is gone for null. */
    set(key: string, text: string | null) {
      askFlush()
      try {
        mkdirSync(folder, { recursive: true })
        if (text === null) patiently(PATIENCE, () => rmSync(place(key), { force: true }))
        else replaceFile(place(key), text, PATIENCE)
        return true
      } catch (reason) {
        const code = errorCode(reason)
        log(`[journal] write failed ${code || reason}`)
        failed(code === 'ENOSPC' || code === 'EROFS' ? 'full' : 'unsaved')
        return false
      }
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
