import { statfs } from 'node:fs/promises'
import type { StorageState } from './storage-state.ts'

const LOW = 300 * 1024 * 1024
const FIRST_LOOK = 15_000
const EVERY = 10 * 60_000

/** Looks now and then at how much space the profile's disk has left. */
export function watchDisk(folder: string, storage: StorageState) {
  const look = async () => judgeSpace(await freeSpace(folder), storage)
  setTimeout(() => {
    void look()
    setInterval(look, EVERY).unref()
  }, FIRST_LOOK).unref()
}

/** Space that runs low is less urgent than a change that was lost; enough space ends all but damage. */
export function judgeSpace(free: number | null, storage: StorageState) {
  if (free === null) return
  const state = storage.kind()
  if (free >= LOW) {
    if (state !== 'damaged') storage.storageIs('ok', { free })
  } else if (state === 'ok') storage.storageIs('low', { free })
}

/** Free bytes on a folder's disk, or null when they can't be measured. */
export async function freeSpace(folder: string) {
  try {
    const { bavail, bsize } = await statfs(folder)
    return bavail * bsize
  } catch {
    return null
  }
}
