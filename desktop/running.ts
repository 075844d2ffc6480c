import { existsSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

export type RunningMark = ReturnType<typeof createRunningMark>

/** The mark that a run is under way. One left behind tells the next start that this one did not end orderly. */
export function createRunningMark(profile: string) {
  const file = join(profile, 'running.txt')
  return {
    isThere: () => existsSync(file),
    begin() {
      try {
        writeFileSync(file, String(Date.now()))
      } catch {
        // A read-only profile must not stop the start.
      }
    },
    end: () => rmSync(file, { force: true }),
  }
}
