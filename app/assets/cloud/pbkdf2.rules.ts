// SHA-256 and PBKDF2 in the page itself, for whoever cannot wait for the browser's own cryptography.
// biome-ignore-all lint/style/noNonNullAssertion: no index leaves its array

/** PBKDF2 with HMAC-SHA256: 32 bytes in hex. Both texts are ASCII, the password at most 64 characters, the salt 51. */
export function pbkdf2(password: string, salt: string, rounds: number) {
  const inner = keyedState(password, 0x36)
  const outer = keyedState(password, 0x5c)
  const state = new Int32Array(8)
  const derived = new Int32Array(8)
  let message = pad([...bytesOf(salt), 0, 0, 0, 1], 64)
  for (let round = 0; round < rounds; round++) {
    state.set(inner)
    compress(state, message)
    // From here on each message is a digest of 32 bytes, with the same padding behind it.
    if (round === 0) message = pad(new Array(32).fill(0), 64)
    message.set(state)
    state.set(outer)
    compress(state, message)
    message.set(state)
    for (let word = 0; word < 8; word++) derived[word]! ^= state[word]!
  }
  return hex(derived)
}

export function sha256(bytes: number[]) {
  const state = Int32Array.from(START)
  const message = pad(bytes)
  for (let block = 0; block < message.length; block += 16) compress(state, message.subarray(block, block + 16))
  return bytesIn(state)
}

export const bytesOf = (ascii: string) => Array.from(ascii, (sign) => sign.charCodeAt(0))

export const hexOf = (bytes: ArrayLike<number>) =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')

const hex = (words: Int32Array) => hexOf(bytesIn(words))

/** The state after the block that HMAC puts before a message. */
function keyedState(key: string, mask: number) {
  const state = Int32Array.from(START)
  const block = bytesOf(key.padEnd(64, '\0')).map((byte) => byte ^ mask)
  compress(state, wordsIn(block))
  return state
}

/** The words of a message with its end mark and its length in bits; so many bytes came before it. */
function pad(bytes: number[], before = 0) {
  const zeros = (119 - (bytes.length % 64)) % 64
  const words = wordsIn([...bytes, 0x80, ...new Array(zeros + 8).fill(0)])
  words[words.length - 1] = (before + bytes.length) * 8
  return words
}

function wordsIn(bytes: number[]) {
  const view = new DataView(Uint8Array.from(bytes).buffer)
  return Int32Array.from({ length: bytes.length / 4 }, (_, word) => view.getInt32(word * 4))
}

function bytesIn(words: Int32Array) {
  return [...words].flatMap((word) => [word >>> 24, (word >>> 16) & 255, (word >>> 8) & 255, word & 255])
}

const PRIMES = Array.from({ length: 310 }, (_, i) => i + 2).filter((n) => {
  for (let divisor = 2; divisor * divisor <= n; divisor++) if (n % divisor === 0) return false
  return true
})

/** The first 32 bits behind the point. */
const fraction = (root: number) => ((root % 1) * 2 ** 32) | 0

const START = PRIMES.slice(0, 8).map((prime) => fraction(Math.sqrt(prime)))
const ROUND = Int32Array.from(PRIMES, (prime) => fraction(Math.cbrt(prime)))

const schedule = new Int32Array(64)

/** Takes one block of 16 words into the state. Runs half a million times for one PIN: no allocation, no calls. */
function compress(state: Int32Array, block: Int32Array) {
  const w = schedule
  for (let i = 0; i < 16; i++) w[i] = block[i]!
  for (let i = 16; i < 64; i++) {
    const x = w[i - 15]!
    const y = w[i - 2]!
    const s0 = ((x >>> 7) | (x << 25)) ^ ((x >>> 18) | (x << 14)) ^ (x >>> 3)
    const s1 = ((y >>> 17) | (y << 15)) ^ ((y >>> 19) | (y << 13)) ^ (y >>> 10)
    w[i] = (w[i - 16]! + s0 + w[i - 7]! + s1) | 0
  }
  let a = state[0]!
  let b = state[1]!
  let c = state[2]!
  let d = state[3]!
  let e = state[4]!
  let f = state[5]!
  let g = state[6]!
  let h = state[7]!
  for (let i = 0; i < 64; i++) {
    const s1 = ((e >>> 6) | (e << 26)) ^ ((e >>> 11) | (e << 21)) ^ ((e >>> 25) | (e << 7))
    const t1 = (h + s1 + ((e & f) ^ (~e & g)) + ROUND[i]! + w[i]!) | 0
    const s0 = ((a >>> 2) | (a << 30)) ^ ((a >>> 13) | (a << 19)) ^ ((a >>> 22) | (a << 10))
    const t2 = (s0 + ((a & b) ^ (a & c) ^ (b & c))) | 0
    h = g
    g = f
    f = e
    e = (d + t1) | 0
    d = c
    c = b
    b = a
    a = (t1 + t2) | 0
  }
  state[0]! += a
  state[1]! += b
  state[2]! += c
  state[3]! += d
  state[4]! += e
  state[5]! += f
  state[6]! += g
  state[7]! += h
}
