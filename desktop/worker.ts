import { extname } from 'node:path'
import { Worker } from 'node:worker_threads'

/** Starts a file of `workers/` in a thread of its own: the source when run from source, else its bundle. */
export function startWorker(name: string, workerData: unknown) {
  return new Worker(new URL(`workers/${name}${extname(import.meta.url)}`, import.meta.url), { workerData })
}
