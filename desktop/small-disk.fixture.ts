import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'

/** Only root on Linux can make one: elsewhere the test is skipped. */
export function smallDisk(t: TestContext, size: string) {
  const dir = mkdtempSync(join(tmpdir(), 'dorvani-full-'))
  const mounted = spawnSync('mount', ['-t', 'tmpfs', '-o', `size=${size}`, 'tmpfs', dir]).status === 0
  t.after(() => {
    // Databases in it are closed after this.
    if (mounted) spawnSync('umount', ['--lazy', dir])
    rmSync(dir, { recursive: true, force: true })
  })
  if (mounted) return dir
  t.skip('a small disk can be made by root on Linux only')
  return undefined
}
