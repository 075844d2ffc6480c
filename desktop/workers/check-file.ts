// Reads the database file that it is given page by page, and answers whether it is damaged.
import { fstatSync, readSync } from 'node:fs'
import { DatabaseSync } from 'node:sqlite'
import { parentPort, workerData } from 'node:worker_threads'
import type { FileToCheck } from '../data/check-file.ts'
import { findDamage } from '../data/damage.ts'
import { classify } from '../data/faults.ts'

const { path, handle, patience } = workerData as FileToCheck
const PIECE = 1024 * 1024
/** After so many ms, the speed so far tells how long the whole file will take. */
const JUDGED_AFTER = 400

try {
  readAhead()
} catch {
  // The check itself says what is wrong.
}
parentPort?.postMessage(isDamaged())

/**
 * SQLite's own check jumps about in the file and can't be ended before its time: on a slow disk it would hold up all
 * who read there, and keep a closed application running. From the system's memory it takes a moment. So the file is
 * brought there first, from front to back; between two pieces this thread can end.
 */
function readAhead() {
  const { size } = fstatSync(handle)
  const piece = Buffer.allocUnsafe(PIECE)
  const start = performance.now()
  /** From one piece to the next, in ms: twice what reading one takes. */
  let turn = 0
  for (let done = PIECE; done - PIECE < size; done += PIECE) {
    const before = performance.now()
    readSync(handle, piece)
    const now = performance.now()
    if (turn) sleep(Math.max(0, before + turn - now))
    else if (now - start > JUDGED_AFTER && ((now - start) * size) / done > patience) {
      turn = (2 * (now - start) * PIECE) / done
      parentPort?.postMessage('will last')
    }
  }
}

function sleep(ms: number) {
  Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms)
}

function isDamaged() {
  try {
    const connection = new DatabaseSync(path, { readOnly: true, timeout: 5000 })
    try {
      return findDamage(connection, 3) !== ''
    } finally {
      connection.close()
    }
  } catch (reason) {
    return classify(reason) === 'damaged'
  }
}
