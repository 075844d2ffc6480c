import { existsSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** The mark that a run is under way. One left behind tells the next start that this one did not end orderly. */
export function createRunningMark(profile: string) {
  const file = join(profile, 'running.txt')
  let uncleanEnd = false
  return {
    /** Whether the run before this one was killed, crashed or lost its power. */
    afterUncleanEnd: () => uncleanEnd,
    begin() {
      uncleanEnd = existsSync(file)
      try {
        writeFileSync(file, String(Date.now()))
      } catch {
        // A read-only profile must not stop the start.
      }
    },
    end: () => rmSync(file, { force: true }),
  }
}
