// The recovery password of this PC's workplace. Only the key made from it is kept, sealed for this user of this PC.
import { randomBytes, timingSafeEqual } from 'node:crypto'
import { changeConfig, type KeyRecipe, keyOf, readConfig, type StoredKey } from './config.ts'
import { type ContainerKey, derive, deriveNow, isRecipe, newRecipe, normal } from './container.ts'
import type { BackupOptions } from './copy.ts'
import { isDiskFull, refuse } from './faults.ts'

export type Password = ReturnType<typeof createPassword>

const LETTERS = '23456789ABCDEFGHJKLMNPQRSTUVWXYZ'
const SHORTEST = 10

export const isTooShort = (text: string) => [...normal(text)].length < SHORTEST

export function createPassword(
  options: Pick<BackupOptions, 'userData' | 'safe' | 'place' | 'log' | 'changed' | 'now'>,
) {
  const { userData, safe, log, changed, now = Date.now } = options

  const here = () => {
    const place = options.place()
    return place.mode && place.wp
  }

  /** Of the present workplace when none is named. Undefined also when another user or PC sealed it. */
  function storedKey(wp = here()): (ContainerKey & { at: number }) | undefined {
    const code = wp && keyOf(readConfig(userData), wp)
    if (!code || !isRecipe(code.kdf)) return undefined
    try {
      const kek = Buffer.from(safe.open(code.sealed), 'base64')
      return kek.length === 32 ? { kek, kdf: code.kdf, at: code.at } : undefined
    } catch {
      return undefined
    }
  }

  /** As `storedKey`, for whoever doesn't need the key. */
  function codeOf(wp?: string) {
    const stored = storedKey(wp)
    stored?.kek.fill(0)
    return stored && { at: stored.at }
  }

  const hasCode = (wp?: string) => codeOf(wp) !== undefined

  async function checkCode(text: string, wp?: string) {
    const stored = storedKey(wp)
    return stored !== undefined && isSame(await derive(text, stored.kdf), stored.kek)
  }

  function checkCodeNow(text: string, wp?: string) {
    const stored = storedKey(wp)
    return stored !== undefined && isSame(deriveNow(text, stored.kdf), stored.kek)
  }

  async function setCode(text: string, old: string | null = null, { lost = false } = {}) {
    if (isTooShort(text)) return refuse('short')
    const wp = here()
    if (!wp) return refuse('denied')
    if (!lost && hasCode(wp) && !(await checkCode(old ?? '', wp))) return refuse('old')
    if (!safe.available()) return refuse('storage')
    try {
      const kdf = newRecipe()
      const kek = await derive(text, kdf)
      changeConfig(userData, { code: sealKey(wp, kdf, kek) })
      kek.fill(0)
    } catch (reason) {
      log(`backup: recovery password not saved: ${reason instanceof Error ? reason.message : reason}`)
      return refuse(isDiskFull(reason) ? 'disk' : 'storage')
    }
    changed()
    return { ok: true as const }
  }

  /** As `config.json` keeps a key. */
  const sealKey = (wp: string, kdf: KeyRecipe, kek: Uint8Array): StoredKey => ({
    ...{ wp, kdf },
    sealed: safe.seal(Buffer.from(kek).toString('base64')),
    at: now(),
  })

  return {
    storedKey,
    checkCode,
    checkCodeNow,
    setCode,
    sealKey,
    codeOf,
    hasCode,

    /** Six groups of four letters and digits, none of which looks like another. */
    newCode() {
      const letters = Array.from(randomBytes(24), (byte) => LETTERS[byte & 31]).join('')
      return letters.replaceAll(/.{4}(?=.)/g, '$&-')
    },
  }
}

/** Wipes both. */
function isSame(typed: Buffer, stored: Uint8Array) {
  const same = timingSafeEqual(typed, stored)
  typed.fill(0)
  stored.fill(0)
  return same
}
