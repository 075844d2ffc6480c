import { pbkdf2Sync } from 'node:crypto'

/** Every window waits meanwhile: a fifth of a second at the most. */
const MOST_ROUNDS = 1_000_000

/** The derived part of a PIN's hash, in hex; the empty text for what is no PIN, no salt or no count. */
export function derivePin(pin: unknown, salt: unknown, rounds: unknown) {
  const isAsked =
    typeof pin === 'string' &&
    /^[0-9]{4}$/.test(pin) &&
    typeof salt === 'string' &&
    /^[0-9a-f]{32}$/.test(salt) &&
    typeof rounds === 'number' &&
    Number.isInteger(rounds) &&
    rounds >= 1 &&
    rounds <= MOST_ROUNDS
  return isAsked ? pbkdf2Sync(pin, salt, rounds, 32, 'sha256').toString('hex') : ''
}
