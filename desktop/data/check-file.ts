import { closeSync, openSync } from 'node:fs'
import { startWorker } from '../worker.ts'

export interface FileToCheck {
  path: string
  /** The same file, open for reading. */
  handle: number
  /** In ms. A check that will last longer says so early, and leaves half of the disk's time to others. */
  patience: number
}

/**
 * Reads a database file page by page, in a thread and on a connection of its own.
 * True when it is damaged; false when it is sound, and when the check itself failed.
 */
export async function checkFile(path: string, patience = 4000, willLast = () => {}) {
  let handle: number
  try {
    handle = openSync(path, 'r')
  } catch {
    return false
  }
  const worker = startWorker('check-file', { path, handle, patience } satisfies FileToCheck)
  const damaged = await new Promise<boolean>((resolve) => {
    worker.on('message', (found: 'will last' | boolean) => (found === 'will last' ? willLast() : resolve(found)))
    worker.once('error', () => resolve(false))
    worker.once('exit', () => resolve(false))
  })
  // Elsewhere than on Windows, closing any handle of a file ends the locks that SQLite holds on it.
  if (process.platform === 'win32') closeSync(handle)
  return damaged
}
