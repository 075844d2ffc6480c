/*
 * Checks that a process which calls `checkFile` and then exits is not held up by the thread still
 * reading. The test writes a small script around the real module, runs it as a child over a huge
 * sparse file, and waits for its exit.
 */
import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'

const skip = process.platform === 'win32' && 'the file would really take its space'

test('a process that ends does not wait for the file to be read', { skip, timeout: 30_000 }, async (t) => {
  const dir = mkdtempSync(join(tmpdir(), 'dorvani-check-'))
  const file = join(dir, 'tavrel.db')
  writeFileSync(file, '')
  // A hole of a terabyte: minutes of reading.
  truncateSync(file, 2 ** 40)
  const script = join(dir, 'check.mjs')
  writeFileSync(
    script,
    `import { checkFile } from ${JSON.stringify(join(import.meta.dirname, 'check-file.ts'))}
    checkFile(${JSON.stringify(file)}, 4000, () => process.exit(7))`,
  )
  const child = spawn(process.execPath, [script], { stdio: 'inherit' })
  t.after(() => {
    child.kill('SIGKILL')
    rmSync(dir, { recursive: true, force: true })
  })
  // Code 7 comes from the script's own callback, and a null signal means that nothing had to kill
  // it.
  assert.deepEqual(await once(child, 'exit'), [7, null])
})
