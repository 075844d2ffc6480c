// The work on copies that would hold up the application, in a thread of its own.
import { startWorker } from '../worker.ts'
import type { CheckedDatabase } from './copy.ts'
import { BackupFailure, type BackupFault } from './faults.ts'
import type { CopyHands, CopyOrder, MadeCopy } from './make-copy.ts'

export type AsideTask =
  | { check: string }
  | {
      copy: CopyOrder
      /** By how many ms the caller's clock is ahead of the system's. */
      ahead: number
    }

export type AsideNews =
  { done: MadeCopy | CheckedDatabase } | { failed: BackupFault; message: string } | { log: string } | { copied: true }

/** As `verifyDb`: a large database takes seconds. */
export const verifyAside = (file: string) => aside({ check: file }) as Promise<CheckedDatabase>

export function copyAside(copy: CopyOrder, { copied, now, log }: Omit<CopyHands, 'copyTo'>) {
  return aside({ copy, ahead: now() - Date.now() }, { copied, log }) as Promise<MadeCopy>
}

function aside(task: AsideTask, { copied, log }: Partial<CopyHands> = {}) {
  return new Promise<MadeCopy | CheckedDatabase>((resolve, reject) => {
    const worker = startWorker('copy-database', task)
    worker.on('message', (news: AsideNews) => {
      if ('done' in news) resolve(news.done)
      else if ('failed' in news) reject(new BackupFailure(news.failed, news.message))
      else if ('log' in news) log?.(news.log)
      else copied?.()
    })
    worker.once('error', reject)
    worker.once('exit', (code) => reject(new Error(`the backup worker ended (${code})`)))
  })
}
