/*
 * Checks which tone and which English words the backup rules choose, and how sizes are written.
 * Times are counted back from one fixed moment that is passed in as `now`, so the outcome does not
 * depend on the day of the run.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type BackupStatus, folderHealth, healthOf, sizeOf } from './status.rules.ts'

const NOW = Date.UTC(2026, 10, 9)
const DAY = 86_400_000

test('the line about the copies is green only for a checked one of the last three days', () => {
  const last = { id: 'c', at: NOW - DAY, kind: 'quit', size: 1, ok: true }
  const sound: BackupStatus = { ok: true, busy: false, last, error: '', list: [], code: true, folder: null }
  // Each row after the second changes one thing in `sound`. A copy exactly three days old is
  // already amber, because the limit is a strict less-than; `odd` has no entry among the faults,
  // so the sentence ends without a reason.
  const cases: [status: BackupStatus | undefined, tone: string, text: string][] = [
    [undefined, 'warn', 'The state of the backups is not known'],
    [sound, 'ok', 'Last checked copy: '],
    [{ ...sound, last: { ...last, at: NOW - 3 * DAY } }, 'warn', 'The last copy is old: '],
    [{ ...sound, last: { ...last, ok: false } }, 'warn', 'The last copy was not checked: '],
    [{ ...sound, last: null }, 'warn', 'No backup yet'],
    [{ ...sound, error: 'write' }, 'danger', 'The last backup did not succeed — Could not write'],
    [{ ...sound, error: 'odd' }, 'danger', 'The last backup did not succeed'],
  ]
  for (const [status, tone, text] of cases) {
    const health = healthOf(status, NOW)
    assert.deepEqual([health.tone, health.text[1]], [tone, text])
  }
  // A time of 0 means no copy yet, and an error outranks even a copy made just now.
  const second = (at: number, error = '') => folderHealth({ path: 'E:\\', at, error }, NOW).tone
  assert.deepEqual(
    [second(NOW), second(0), second(NOW - 4 * DAY), second(NOW, 'missing')],
    ['ok', 'warn', 'warn', 'danger'],
  )
})

test('sizes', () => {
  // 1,000,000 bytes is not above the MB threshold and stays in KB; 40 bytes would round to 0 and
  // is raised to 1.
  assert.deepEqual([18_440_000, 1_000_000, 40].map(sizeOf), ['18.4 MB', '1000 KB', '1 KB'])
})
