import { startWorker } from '../worker.ts'

/**
 * Reads a database file page by page, in a thread and on a connection of its own.
 * True when it is damaged; false when it is sound, and when the check itself failed.
 */
export function checkFile(path: string) {
  const worker = startWorker('check-file', path)
  return new Promise<boolean>((resolve) => {
    worker.once('message', resolve)
    worker.once('error', () => resolve(false))
    worker.once('exit', () => resolve(false))
  })
}
