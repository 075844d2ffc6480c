import { closeSync, fsyncSync, openSync, renameSync, rmSync, statfsSync, writeFileSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'

/** Another program, such as a virus scanner, holds the file just now. */
const HELD = ['EPERM', 'EACCES', 'EBUSY', 'ENOTEMPTY']

export interface Patience {
  /** How often a file that another program holds is tried in all. */
  tries: number
  /** Milliseconds between two tries. */
  wait: number
}

/** About a second, as a virus scanner may take for a large file. */
export const PATIENCE: Patience = { tries: 16, wait: 60 }

/**
 * Puts a text or bytes into a file so that a power cut leaves the old file or the new one, never a half.
 * Blocks while another program holds the file; raises what went wrong in the end.
 */
export function replaceFile(
  path: string,
  content: string | Uint8Array,
  {
    tries = 6,
    wait = 8,
    mode,
    temporary = `${path}.tmp`,
  }: Partial<Patience> & { mode?: number; temporary?: string } = {},
) {
  try {
    const file = openSync(temporary, 'w', mode)
    try {
      writeFileSync(file, content)
      fsyncSync(file)
    } finally {
      closeSync(file)
    }
    patiently({ tries, wait }, () => renameSync(temporary, path))
  } catch (reason) {
    rmSync(temporary, { force: true })
    throw reason
  }
}

/** Forces what was written into a file to the disk. */
export function flush(path: string) {
  const file = openSync(path, 'r+')
  try {
    fsyncSync(file)
  } finally {
    closeSync(file)
  }
}

/** Runs a step on a file again while another program holds the file. */
export function patiently<T>({ tries, wait }: Patience, step: () => T): T {
  for (let attempt = 1; ; attempt++) {
    try {
      return step()
    } catch (reason) {
      if (attempt >= tries || !isHeld(reason)) throw reason
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, wait)
    }
  }
}

/** The same for a step that others needn't wait for. */
export async function whenFree<T>({ tries, wait }: Patience, step: () => Promise<T>): Promise<T> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await step()
    } catch (reason) {
      if (attempt >= tries || !isHeld(reason)) throw reason
      await sleep(wait)
    }
  }
}

/** Whether a step failed only because another program holds the file. */
export const isHeld = (reason: unknown) => HELD.includes(errorCode(reason))

/** Free bytes on a folder's disk, or null when they can't be measured. */
export function freeBytes(folder: string) {
  try {
    const { bavail, bsize } = statfsSync(folder)
    return bavail * bsize
  } catch {
    return null
  }
}

/** The system's word for a failure, such as "ENOSPC"; empty when it has none. */
export function errorCode(reason: unknown) {
  const code = reason instanceof Error && 'code' in reason ? reason.code : ''
  return typeof code === 'string' ? code : ''
}
