/*
 * Runs the real encryption against a key file in a temporary profile, which is removed afterwards.
 */
import assert from 'node:assert/strict'
import { mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { app } from './app.ts'
import { safeStorage } from './secrets.ts'

const folder = mkdtempSync(join(tmpdir(), 'secrets-'))
// The key's path is worked out at each use, so setting it here, after the import, is early enough.
app.setPath('userData', folder)
after(() => rmSync(folder, { recursive: true }))

test('opens only what it sealed, with a key that nobody else can read', () => {
  const text = 'كلمة السر: s3cret'
  const sealed = safeStorage.encryptString(text)
  assert.equal(safeStorage.decryptString(sealed), text)
  // A fresh nonce each time makes the same text seal differently.
  assert.notDeepEqual(safeStorage.encryptString(text), sealed)

  // One changed bit in the nonce, the encrypted text or the seal must each make opening fail.
  for (const index of [0, 15, sealed.length - 1]) {
    const changed = Buffer.from(sealed)
    changed[index] = (changed[index] ?? 0) ^ 1
    assert.throws(() => safeStorage.decryptString(changed))
  }
  // Shorter than the 28 bytes of nonce and seal together.
  assert.throws(() => safeStorage.decryptString(sealed.subarray(0, 20)))

  // The prefix would also catch a temporary key file left behind.
  const files = readdirSync(folder).filter((name) => name.startsWith('Secrets'))
  assert.deepEqual(files, ['Secrets.key'])
  if (process.platform !== 'win32') assert.equal(statSync(join(folder, 'Secrets.key')).mode & 0o777, 0o600)
})

test('can be switched off', () => {
  process.env.DORVANI_SECRETS = 'off'
  assert.equal(safeStorage.isEncryptionAvailable(), false)
  assert.throws(() => safeStorage.encryptString('text'))
  delete process.env.DORVANI_SECRETS
})
