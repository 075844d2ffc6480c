// The device's signing key. Two files hold it, and a key that can't be read is never replaced unasked.
import {
  createHash,
  createPrivateKey,
  createPublicKey,
  generateKeyPairSync,
  type KeyObject,
  randomBytes,
  sign,
} from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { SafeStorage } from 'electron'
import { errorCode, isHeld, patiently, replaceFile } from '../files.ts'

export type DeviceKey = ReturnType<typeof createDeviceKey>

export interface Key {
  /** Base64 of the public key in its standard encoding (SPKI, DER). */
  pub: string
  priv: KeyObject
}

export interface DeviceKeyOptions {
  /** The profile folder. */
  folder: string
  /** The system's data protection. */
  safe: Pick<SafeStorage, 'isEncryptionAvailable' | 'encryptString' | 'decryptString'>
  note: (line: string) => void
  now?: () => number
}

/** About a second. */
const PATIENCE = { tries: 11, wait: 100 }

/**
 * Texts that only the shell signs begin with "DV", a word of their own and a line feed. Neither pages nor the
 * local network get a signature over such a text; the shell's services sign theirs with `load().priv`.
 */
const SHELL_ONLY = /^DV[A-Z0-9]{1,16}\n/

/** A person can replace the key while the shell runs: ask for it at each use, and keep no copy. */
export function createDeviceKey({ folder, safe, note, now = Date.now }: DeviceKeyOptions) {
  const file = join(folder, 'device-key.json')
  const copy = join(folder, 'device-key.copy.json')
  /** There while a new key still needs a new device id. */
  const renewal = join(folder, 'device-key.new')
  let loaded: Key | undefined

  /** Fails with the code DEVICE_KEY when a key exists and can't be read. */
  function load() {
    loaded ??= find()
    return loaded
  }

  function find() {
    const first = read(file)
    const second = read(copy)
    if (first.is === 'sound') {
      if (second.is !== 'sound') attempt('no copy written: ', () => write(copy, first.text))
      else if (second.text !== first.text) note('device key: the copy is of another key and was left alone')
      return first.key
    }
    if (second.is === 'sound') {
      const why = first.is === 'none' ? 'the file is gone' : `the file cannot be read (${first.reason})`
      note(`device key: ${why}; its copy is used`)
      if (first.is !== 'held') {
        attempt('not put back: ', () => {
          if (first.is === 'unreadable') setAside(file, now())
          write(file, second.text)
        })
      }
      return second.key
    }
    const unreadable = first.is === 'none' ? second : first
    if (unreadable.is !== 'none') {
      throw Object.assign(new Error(`this device's key cannot be read: ${unreadable.reason}`), { code: 'DEVICE_KEY' })
    }
    const key = make()
    note('device key: made')
    return key
  }

  function read(path: string) {
    let text: string
    try {
      text = patiently(PATIENCE, () => readFileSync(path, 'utf8'))
    } catch (reason) {
      if (errorCode(reason) === 'ENOENT') return { is: 'none' } as const
      return { is: isHeld(reason) ? 'held' : 'unreadable', reason: describe(reason) } as const
    }
    try {
      return { is: 'sound', text, key: parse(text) } as const
    } catch (reason) {
      return { is: 'unreadable', reason: describe(reason) } as const
    }
  }

  function parse(text: string): Key {
    const { pub, priv, enc } = parseObject(text)
    if (typeof priv !== 'string') throw new Error('no private key')
    const opened = enc ? safe.decryptString(Buffer.from(priv, 'base64')) : priv
    const key = createPrivateKey({ key: Buffer.from(opened, 'base64'), format: 'der', type: 'pkcs8' })
    if (key.asymmetricKeyType !== 'ed25519') throw new Error('not an Ed25519 key')
    const own = encodePublic(createPublicKey(key))
    if (pub !== undefined && pub !== own) throw new Error('the two halves do not belong together')
    return { pub: own, priv: key }
  }

  /** Nothing is used that was not written in full: the next start would make another. */
  function make(): Key {
    const { privateKey, publicKey } = generateKeyPairSync('ed25519')
    const plain = privateKey.export({ format: 'der', type: 'pkcs8' }).toString('base64')
    const pub = encodePublic(publicKey)
    const enc = safe.isEncryptionAvailable()
    const text = JSON.stringify({ pub, priv: enc ? safe.encryptString(plain).toString('base64') : plain, enc })
    mkdirSync(folder, { recursive: true })
    write(copy, text)
    write(file, text)
    return { pub, priv: privateKey }
  }

  /** A failure is noted and the run goes on. */
  function attempt(failure: string, step: () => void) {
    try {
      step()
    } catch (reason) {
      note(`device key: ${failure}${describe(reason)}`)
    }
  }

  return {
    load,

    /** Whether a key is there, read or not. */
    exists: () => existsSync(file),

    /** False when a key exists and can't be read: only a person may then ask for another. */
    readable() {
      try {
        load()
        return true
      } catch (reason) {
        return errorCode(reason) !== 'DEVICE_KEY'
      }
    },

    /** Names this device, in backups for instance: the key's fingerprint in hex. */
    id: () => createHash('sha256').update(Buffer.from(load().pub, 'base64')).digest('hex'),

    /** Signs a text for a page or for the local network. Empty for a text that only the shell signs. */
    sign(text: string) {
      if (SHELL_ONLY.test(text)) {
        note('signing refused: a text only the shell signs')
        return ''
      }
      return sign(null, Buffer.from(text), load().priv).toString('base64')
    },

    /** Makes a new key in place of one that can't be read. A person has asked for it. */
    replace() {
      const time = now()
      setAside(file, time)
      setAside(copy, time)
      // Before the key, so that one made only at the next start gets its new device id, too.
      attempt('', () => writeFileSync(renewal, '1'))
      loaded = make()
      note('device key: replaced by a new one (asked for)')
      return loaded
    },

    /**
     * Gives the device a new id when its key was replaced: other PCs would take another key under the old id
     * for a stranger. `store` keeps the id and answers whether it did. True when a new id was stored.
     */
    renewId(store: (id: string) => boolean) {
      if (!existsSync(renewal)) return false
      if (store(randomBytes(5).toString('hex') + now().toString(36)) !== true) return false
      attempt('', () => patiently(PATIENCE, () => rmSync(renewal, { force: true })))
      return true
    },
  }
}

function write(path: string, text: string) {
  replaceFile(path, text, { ...PATIENCE, mode: 0o600, temporary: `${path}.${process.pid}.tmp` })
}

function setAside(path: string, time: number) {
  try {
    patiently(PATIENCE, () => renameSync(path, `${path}.bad-${time}`))
  } catch (reason) {
    if (errorCode(reason) !== 'ENOENT') throw reason
  }
}

/** The parser's own message would quote the text, and with it the key. */
function parseObject(text: string): Record<string, unknown> {
  try {
    return { ...JSON.parse(text) }
  } catch {
    throw new Error('not JSON')
  }
}

const encodePublic = (key: KeyObject) => key.export({ format: 'der', type: 'spki' }).toString('base64')

const describe = (reason: unknown) => (reason instanceof Error ? reason.message : String(reason))
