/*
 * Checks that changeConfig merges into the stored file, and raises rather than overwrite it when
 * the file stays unreadable.
 */
import assert from 'node:assert/strict'
import fs, { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { changeConfig, readConfig } from './config.ts'

test('a change keeps what it does not name, also while a virus scanner holds the file', (t) => {
  const profile = mkdtempSync(join(tmpdir(), 'dorvani-config-'))
  t.after(() => rmSync(profile, { recursive: true }))
  const code = { wp: 'w1', kdf: { salt: '', n: 65536, r: 8, p: 1 }, sealed: 'x', at: 1 } as const
  const folder = { path: '/usb', at: 0, error: '' } as const
  assert.deepEqual(readConfig(profile), {})
  changeConfig(profile, { code })

  // The first three reads raise EBUSY and the fourth gets through, so the change has to outlast
  // them.
  let held = 3
  const read = fs.readFileSync
  const hold = t.mock.method(fs, 'readFileSync', (...given: Parameters<typeof read>) => {
    if (held-- > 0) throw Object.assign(new Error('held'), { code: 'EBUSY' })
    return read(...given)
  })
  t.mock.method(Atomics, 'wait', () => 'timed-out')
  // config.ts imports readFileSync by name and would keep the real one without this.
  syncBuiltinESMExports()
  changeConfig(profile, { folder })
  // More failures than the retries bear: the change raises before it writes, so the folder below
  // is still there.
  held = 99
  assert.throws(() => changeConfig(profile, { folder: null }), { code: 'EBUSY' })
  hold.mock.restore()
  syncBuiltinESMExports()
  assert.deepEqual(readConfig(profile), { code, folder })

  // Text that is no JSON counts as empty, so the code is not carried over.
  writeFileSync(join(profile, 'backups/config.json'), '{"code":')
  changeConfig(profile, { folder })
  assert.deepEqual(readConfig(profile), { folder })
})
