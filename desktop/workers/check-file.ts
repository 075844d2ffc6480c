// Reads the database file that it is given page by page, and answers whether it is damaged.
import { DatabaseSync } from 'node:sqlite'
import { parentPort, workerData } from 'node:worker_threads'
import { findDamage } from '../data/damage.ts'
import { classify } from '../data/faults.ts'

parentPort?.postMessage(isDamaged(String(workerData)))

function isDamaged(path: string) {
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
