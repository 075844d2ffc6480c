import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { existsSync, linkSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { SafeStorage } from 'electron'
import { app } from './app.ts'

const CIPHER = 'aes-256-gcm'
const KEY = 32
const NONCE = 12
const SEAL = 16

/**
 * Electron keeps its key in the system's keyring; here it is a file in the profile that only its user can read.
 * A sealed text is a nonce, the encrypted text and the seal over both.
 */
export const safeStorage = {
  isEncryptionAvailable: () => process.env.DORVANI_SECRETS !== 'off',

  encryptString(text: string): Buffer {
    const nonce = randomBytes(NONCE)
    const cipher = createCipheriv(CIPHER, readKey(), nonce)
    return Buffer.concat([nonce, cipher.update(text, 'utf8'), cipher.final(), cipher.getAuthTag()])
  },

  decryptString(sealed: Buffer): string {
    if (sealed.length < NONCE + SEAL) throw new Error('This is no sealed text.')
    const decipher = createDecipheriv(CIPHER, readKey(), sealed.subarray(0, NONCE), { authTagLength: SEAL })
    decipher.setAuthTag(sealed.subarray(-SEAL))
    return Buffer.concat([decipher.update(sealed.subarray(NONCE, -SEAL)), decipher.final()]).toString('utf8')
  },
} satisfies Partial<SafeStorage>

function readKey() {
  if (!safeStorage.isEncryptionAvailable()) throw new Error('Encryption is not available.')
  const file = join(app.getPath('userData'), 'Secrets.key')
  if (!existsSync(file)) createKey(file)
  const key = readFileSync(file)
  if (key.length !== KEY) throw new Error(`The key in ${file} is damaged.`)
  return key
}

/** Appears whole or not at all, and never replaces the key of another process. */
function createKey(file: string) {
  const temporary = `${file}.${process.pid}.tmp`
  try {
    writeFileSync(temporary, randomBytes(KEY), { mode: 0o600, flush: true })
    linkSync(temporary, file)
  } catch (reason) {
    if (!existsSync(file)) throw reason
  } finally {
    rmSync(temporary, { force: true })
  }
}
