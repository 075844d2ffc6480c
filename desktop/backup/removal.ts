// Takes copies off this PC: whole ones by the rules that say which stay, and what was left half made.
import { existsSync, renameSync, rmSync } from 'node:fs'
import { basename, join } from 'node:path'
import { messageOf } from '../data/faults.ts'
import { freeBytes, PATIENCE, patiently } from '../files.ts'
import { sizeOf } from '../recovery/restore.ts'
import { entriesOf, listCopies } from './copies.ts'
import { backupsFolder } from './copy.ts'
import { isUnset, keepers, overLimit, sizeLimit } from './retention.rules.ts'

/** Begins the name of a folder that is no copy: not yet, or no longer. */
export const DRAFT = '.tmp-'

type Log = (line: string) => void

export interface Pruning {
  userData: string
  /** The present workplace's. */
  group: string
  now: number
  /** Ids that stay whatever the rules say: the one just made, and those that are being read. */
  spare: readonly string[]
  log: Log
}

export function prune({ userData, group, now, spare, log }: Pruning) {
  const folder = backupsFolder(userData)
  const copies = listCopies(folder)
  const staying = isUnset(now) ? new Set(copies.map(({ id }) => id)) : keepers(copies, now, group)
  const taken = existsSync(join(userData, 'replaced')) ? sizeOf(join(userData, 'replaced')) : 0
  const used = copies.reduce((total, { size }) => total + size, taken)
  const limit = sizeLimit(freeBytes(folder), used)
  const kept = copies.filter(({ id }) => staying.has(id))
  for (const id of overLimit(kept, limit, taken, group)) staying.delete(id)
  for (const id of spare) staying.add(id)
  const going = copies.filter(({ id }) => !staying.has(id))
  discard(
    folder,
    going.map(({ id }) => join(folder, id)),
    log,
  )
  sweep(folder)
}

/**
 * Makes drafts of folders, and answers them: a copy that is removed by halves would still be listed as whole.
 * What can't be renamed now is tried again at the next pruning.
 */
export function discard(backups: string, folders: readonly string[], log: Log) {
  return folders.flatMap((folder) => {
    const id = basename(folder)
    const draft = join(backups, DRAFT + id)
    try {
      patiently(PATIENCE, () => renameSync(folder, draft))
      return [draft]
    } catch (reason) {
      log(`backup: ${id} not removed: ${messageOf(reason)}`)
      return []
    }
  })
}

/** Removes what is no copy. Not while one is made. */
export function sweep(folder: string) {
  for (const name of entriesOf(folder)) {
    if (!name.startsWith(DRAFT)) continue
    try {
      rmSync(join(folder, name), { recursive: true, force: true, maxRetries: 3, retryDelay: 60 })
    } catch {
      // Another program holds it until the next time.
    }
  }
}
