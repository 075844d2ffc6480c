// People's PINs: kept as hashes, tested, and guarded against guessing.
import { pbkdf2 } from '@noble/hashes/pbkdf2.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { type PageAccount, readAccount } from './account.rules.ts'
import { pinDigits } from './pin-digits.rules.ts'
import type { SafeStorage } from './safe-storage.rules.ts'
import { secondsAfter, waitUntil } from './waits.rules.ts'

interface PinOptions {
  storage: SafeStorage
  now: () => number
  /** That many random bytes. */
  random: (count: number) => Uint8Array
  /** The page's account, which also holds the PIN. */
  account: () => Pick<PageAccount, 'uid' | 'pin'> | null | undefined
  /** PBKDF2 outside the page's own code; the empty text where there is none. */
  deriveNow?: Derive<string>
  /** The same beside the page's thread. */
  deriveLater?: Derive<Promise<string>>
}

/** Answers 32 bytes in hex. */
type Derive<Answer> = (pin: string, salt: string, rounds: number) => Answer

export type Pins = ReturnType<typeof createPins>

/** Steps that stop wherever a hash has to be derived, so that a caller can wait for it or go on meanwhile. */
type Steps<Answer> = Generator<Parameters<Derive<string>>, Answer, string>

const ROUNDS = 240_000
const MOST_ROUNDS = 1_000_000
/** Hashes with this count were made another way. */
const CHAINED = 15_000

/** PBKDF2 in the page itself, for whoever cannot wait for the browser's own cryptography. */
export const deriveHere: Derive<string> = (pin, salt, rounds) =>
  bytesToHex(pbkdf2(sha256, pin, salt, { c: rounds, dkLen: 32 }))

export function createPins({ storage, now, random, account, deriveNow, deriveLater }: PinOptions) {
  /** Made or found matching last, so that the same person is known at once the next time. */
  let last = { pin: '', hash: '' }

  function derive(pin: string, salt: string, rounds: number) {
    if (rounds === CHAINED) return chain(pin, salt)
    return deriveNow?.(pin, salt, rounds) || deriveHere(pin, salt, rounds)
  }

  function run<Answer>(steps: Steps<Answer>) {
    let step = steps.next()
    while (!step.done) step = steps.next(derive(...step.value))
    return step.value
  }

  async function runLater<Answer>(steps: Steps<Answer>) {
    let step = steps.next()
    while (!step.done) {
      const [pin, salt, rounds] = step.value
      const derived = rounds === CHAINED ? '' : await deriveLater?.(pin, salt, rounds)
      step = steps.next(derived || derive(pin, salt, rounds))
    }
    return step.value
  }

  function* make(value: unknown): Steps<string> {
    const pin = readPin(value)
    if (!pin) return ''
    if (last.pin === pin && readHash(last.hash)?.rounds === ROUNDS) return last.hash
    const salt = bytesToHex(random(16))
    const hash = ['h1', ROUNDS, salt, yield [pin, salt, ROUNDS]].join('$')
    last = { pin, hash }
    return hash
  }

  function* is(value: unknown, stored: unknown): Steps<boolean> {
    const pin = readPin(value)
    if (!pin) return false
    if (isPlain(stored)) return String(stored) === pin
    const hash = readHash(stored)
    if (!hash) return false
    if (hash.text === last.hash) return pin === last.pin
    const matches = isSame(yield [pin, hash.salt, hash.rounds], hash.derived)
    if (matches) last = { pin, hash: hash.text }
    return matches
  }

  function* keep(value: unknown, old?: unknown): Steps<string> {
    if (isHash(value)) return String(value)
    if (readHash(old)?.rounds === ROUNDS && (yield* is(value, old))) return String(old)
    return yield* make(value)
  }

  function* check(value: unknown): Steps<boolean> {
    const stored = current()
    if (wait() > 0 || !stored) return false
    if (!(yield* is(value, stored))) {
      miss()
      return false
    }
    storage.write(TRIES, null)
    if (isPlain(stored)) {
      const hash = yield* make(value)
      if (current() === stored) store(hash)
    }
    return true
  }

  function* put(value?: unknown): Steps<string> {
    const hash = yield* make(value)
    store(hash)
    storage.write(TRIES, null)
    return hash
  }

  /** The device may hold another person's record by now: theirs is neither read nor written. */
  function record() {
    const stored = readAccount(storage.read('tavrel.account'))
    const shown = account()
    return !shown || shown.uid === stored?.uid ? stored : undefined
  }

  const current = () => account()?.pin || record()?.pin || ''

  function store(pin: string) {
    const stored = record()
    if (stored) storage.write('tavrel.account', JSON.stringify({ ...stored, pin }))
    const shown = account()
    if (shown) shown.pin = pin
  }

  function tries(): Tries {
    const uid = record()?.uid ?? account()?.uid ?? ''
    const stored = readTries(storage.read(TRIES))
    return stored && (!uid || stored.uid === uid) ? stored : { uid, n: 0, until: 0 }
  }

  /** Seconds before the next try is accepted. */
  function wait() {
    const found = tries()
    return secondsAfter(found.n, found, now(), () => storage.write(TRIES, JSON.stringify(found)))
  }

  function miss() {
    const { uid, n } = tries()
    const misses = n + 1
    storage.write(TRIES, JSON.stringify({ uid, n: misses, until: waitUntil(misses, now()) }))
  }

  return {
    /** Whether workplaces of a kind keep PINs as four digits: none does. */
    plain: (_kind?: string) => false,
    isHash,
    /** The hash to store for a PIN; the empty text for what is no PIN. */
    make: (pin: unknown) => run(make(pin)),
    /** Whether the PIN is the stored one, which is a hash or, from earlier, four digits. */
    is: (pin: unknown, stored: unknown) => run(is(pin, stored)),
    /** The hash to store for a PIN or a hash: the old one as long as it fits. */
    keep: (pin: unknown, old?: unknown) => run(keep(pin, old)),
    /** Whether the account has a PIN. */
    has: () => current() !== '',
    wait,
    /** Whether it is the account's PIN. A wrong one counts, and after some of them everybody waits. */
    check: (pin: unknown) => run(check(pin)),
    miss,
    /** Sets the account's PIN, or removes it. Answers what is stored. */
    put: (pin?: unknown) => run(put(pin)),
    /**
     * Another window has stored the account: a PIN that was changed there holds here, too. One that was removed stays
     * until the page closes, since a lock that is up needs it.
     */
    refresh() {
      const shown = account()
      const pin = record()?.pin
      if (shown && pin) shown.pin = pin
    },
    /** The slow calls for whoever can wait for the answer: the page goes on meanwhile. */
    later: {
      make: (pin: unknown) => runLater(make(pin)),
      is: (pin: unknown, stored: unknown) => runLater(is(pin, stored)),
      keep: (pin: unknown, old?: unknown) => runLater(keep(pin, old)),
      check: (pin: unknown) => runLater(check(pin)),
      put: (pin?: unknown) => runLater(put(pin)),
    },
  }
}

const TRIES = 'tavrel.pin.tries'

interface Tries {
  /** Account id; empty without an account. */
  uid: string
  /** Wrong tries in a row. */
  n: number
  until: number
}

function readTries(text: string | null): Tries | undefined {
  try {
    const stored = JSON.parse(text ?? 'null')
    if (!stored || typeof stored !== 'object') return undefined
    return { uid: String(stored.uid ?? ''), n: Number(stored.n) || 0, until: Number(stored.until) || 0 }
  } catch {
    return undefined
  }
}

/** The four digits of a typed PIN; the empty text for anything else. */
function readPin(value: unknown) {
  const digits = pinDigits(String(value ?? ''))
  return digits.length === 4 ? digits : ''
}

const isPlain = (stored: unknown) => /^[0-9]{4}$/.test(String(stored))

const isHash = (value: unknown) => HASH.test(String(value))
const HASH = /^h1\$([0-9]{1,7})\$([0-9a-f]{32})\$([0-9a-f]{64})$/

/** Nothing for what is no hash, or one with a count that no PIN is tested against. */
function readHash(stored: unknown) {
  const [text, count, salt = '', derived = ''] = HASH.exec(String(stored)) ?? []
  const rounds = Number(count)
  return text && rounds >= 1 && rounds <= MOST_ROUNDS ? { text, rounds, salt, derived } : undefined
}

function chain(pin: string, salt: string) {
  const tail = utf8ToBytes(`|${salt}|${pin}`)
  let digest = sha256(utf8ToBytes(`${salt}|${pin}`))
  for (let link = 1; link < CHAINED; link++) digest = sha256.create().update(digest).update(tail).digest()
  return bytesToHex(digest)
}

/** Takes as long wherever the texts differ. */
function isSame(one: string, other: string) {
  let difference = one.length ^ other.length
  for (let i = 0; i < one.length; i++) difference |= one.charCodeAt(i) ^ other.charCodeAt(i)
  return difference === 0
}
