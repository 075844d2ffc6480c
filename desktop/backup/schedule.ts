// When copies are made without anybody asking.
import { messageOf } from '../data/faults.ts'
import type { Backup } from './backup.ts'
import type { Copies } from './copies.ts'
import type { BackupOptions } from './copy.ts'
import { isLarge, type Making } from './making.ts'

const SECOND = 1000
const HOUR = 60 * 60 * SECOND

interface Parts {
  copies: Copies
  making: Making
  toFolder: Backup['toFolder']
}

export function createSchedule(options: BackupOptions, { copies, making, toFolder }: Parts) {
  const { db, log, now = Date.now } = options
  const timers: NodeJS.Timeout[] = []
  let stopped = false

  // No copy at all counts as infinitely old, so one is made at once. Otherwise a copy aged 5 hours
  // is renewed by the first look, or by a later one if the database is large and changed; else it
  // lasts until 24 hours.
  async function look(first: boolean) {
    if (stopped) return
    try {
      const newest = copies.newest()
      const age = newest ? now() - newest.at : Number.POSITIVE_INFINITY
      const often = first || (isLarge(db.file) && making.isChanged())
      if (age >= (often ? 4 : 24) * HOUR) await making.run(first || !newest ? 'start' : 'daily')
      // Asked even when no copy was made, so a folder that failed before is tried again at the
      // next look. The schedule may have been stopped during the run above.
      if (!stopped) await toFolder(false)
    } catch (reason) {
      // The timers drop the promise, so a failure let through here would be an unhandled
      // rejection.
      log(`backup: ${messageOf(reason)}`)
    }
  }

  return {
    start({ firstMs = 20 * SECOND, everyMs = HOUR } = {}) {
      timers.push(
        setTimeout(() => void look(true), firstMs),
        setInterval(() => void look(false), everyMs),
      )
      // Waiting for the next look must not keep the process alive.
      for (const timer of timers) timer.unref()
    },

    stop() {
      // Clearing the timers does not end a look that is under way; this flag keeps it from going
      // on to the folder.
      stopped = true
      for (const timer of timers) clearTimeout(timer)
    },
  }
}
