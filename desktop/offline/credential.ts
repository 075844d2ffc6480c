// The PIN that signs in, and the waits after wrong ones.
import { randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'

/** What an account, and the recovery of its PIN, remember of wrong tries. */
export interface Tries {
  /** In a row. */
  failures?: number
  /** No try is taken before this time, ms since 1970. */
  retryAt?: number
}

const FIRST_WAIT = 1_500
const LONGEST_WAIT = 300_000
const MOST_FAILURES = 10

export const isPin = (value: unknown): value is string => typeof value === 'string' && /^[0-9]{6}$/.test(value)

/** Of earlier accounts. */
export const isPassword = (value: unknown): value is string =>
  typeof value === 'string' && value.length >= 8 && value.length <= 72

export const newSalt = () => randomBytes(32).toString('hex')

export const hashCredential = (credential: string, salt: string) =>
  scryptSync(credential, Buffer.from(salt, 'hex'), 64, { N: 16_384, r: 8, p: 1 }).toString('hex')

export function isSameHash(one: string, other: string) {
  const [first, second] = [Buffer.from(one), Buffer.from(other)]
  return first.length === second.length && timingSafeEqual(first, second)
}

/** A wait longer than the longest was set under another clock, and counts for nothing. */
export function mustWait({ retryAt = 0 }: Tries, now: number) {
  return retryAt > now && retryAt - now <= LONGEST_WAIT
}

export function afterMiss({ failures = 0 }: Tries, now: number) {
  const misses = Math.min(failures + 1, MOST_FAILURES)
  return { failures: misses, retryAt: now + Math.min(LONGEST_WAIT, FIRST_WAIT * 2 ** (misses - 1)) }
}
