// The second copy of a clinic's papers: files are added and refreshed, never removed.
import { copyFileSync, existsSync, mkdirSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { flush, PATIENCE, patiently } from '../files.ts'
import { backupsFolder } from './copy.ts'
import { isDiskFull } from './faults.ts'

/**
 * Any 36 hex digits and hyphens pass, in whatever order. The end is anchored, so a name that goes
 * on after `.bin` is not mirrored.
 */
const PAPER_FILE = /^[0-9a-f-]{36}\.bin$/i

/** The papers stay sealed as they are. Raises the first failure, after it has tried them all. */
export function mirrorPapers(userData: string) {
  const papers = join(userData, 'clinic-papers')
  if (!existsSync(papers)) return
  const failures: unknown[] = []
  for (const place of readdirSync(papers, { withFileTypes: true }).filter((entry) => entry.isDirectory())) {
    const folder = join(papers, place.name)
    const mirror = join(backupsFolder(userData), 'papers', place.name)
    mkdirSync(mirror, { recursive: true, mode: 0o700 })
    for (const name of readdirSync(folder).filter((file) => PAPER_FILE.test(file))) {
      try {
        refresh(join(folder, name), join(mirror, name))
      } catch (reason) {
        // A full disk would fail the files after this one too, so it ends the run at once.
        if (isDiskFull(reason)) throw reason
        failures.push(reason)
      }
    }
  }
  if (failures.length) throw failures[0]
}

function refresh(paper: string, copy: string) {
  const { size, mtimeMs } = statSync(paper)
  const before = statSync(copy, { throwIfNoEntry: false })
  // A 900-byte copy written at 2000 ms still stands for a 900-byte paper of 1000 ms. Without a
  // copy the sizes differ, and the paper is copied.
  if (before?.size === size && before.mtimeMs >= mtimeMs) return
  const temporary = `${copy}.tmp`
  try {
    copyFileSync(paper, temporary)
    flush(temporary)
    // The flushed draft takes the copy's name in one step, so a failure before it leaves the
    // earlier copy whole.
    patiently(PATIENCE, () => renameSync(temporary, copy))
  } catch (reason) {
    rmSync(temporary, { force: true })
    throw reason
  }
}
