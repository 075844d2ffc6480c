/*
 * Runs `createDeviceKey` on real temporary folders and compares what it returns, notes and throws
 * with the files left on disk. `start` fills a folder and supplies a sealer that can be undone and
 * a clock that stands at 7. A second `start` on the files of the first plays the next run of the
 * program, since a loaded key is remembered only within one `createDeviceKey` call.
 */
import assert from 'node:assert/strict'
import { createPublicKey, generateKeyPairSync, verify } from 'node:crypto'
import fs, { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { createDeviceKey } from './device-key.ts'

const FILE = 'device-key.json'
const COPY = 'device-key.copy.json'

/** Seals by turning the text around: enough to tell a sealed key from an open one. */
const turn = (text: string) => [...text].reverse().join('')
const SAFE = {
  isEncryptionAvailable: () => true,
  encryptString: (text: string) => Buffer.from(turn(text)),
  decryptString: (sealed: Buffer) => turn(sealed.toString()),
}

test('what becomes of the key for each state of its two files', (t) => {
  const [a, b] = [madeText(t), madeText(t)]
  // The private half of `a` with the public half of `b`: `parse` derives the public key from
  // `priv` and rejects the file because `pub` differs.
  const mixed = JSON.stringify({ ...JSON.parse(a), pub: JSON.parse(b).pub })
  const rsa = generateKeyPairSync('rsa', { modulusLength: 1024 }).privateKey.export({ format: 'der', type: 'pkcs8' })
  // With `enc` false the sealer isn't asked, and without `pub` no halves are compared, so the
  // check of the key type is what rejects this one.
  const foreign = JSON.stringify({ priv: rsa.toString('base64'), enc: false })
  const aside = `${FILE}.bad-7`
  const unread = /^this device's key cannot be read: /
  // Each row holds the state, the files before, the text whose key must load or the error
  // expected, and the files after.
  for (const [state, files, expected, left] of [
    ['sound', { [FILE]: a, [COPY]: a }, a, { [FILE]: a, [COPY]: a }],
    ['no copy', { [FILE]: a }, a, { [FILE]: a, [COPY]: a }],
    ['bad copy', { [FILE]: a, [COPY]: '{' }, a, { [FILE]: a, [COPY]: a }],
    ['copy of another key', { [FILE]: a, [COPY]: b }, a, { [FILE]: a, [COPY]: b }],
    ['no file', { [COPY]: b }, b, { [FILE]: b, [COPY]: b }],
    ['empty file', { [FILE]: '', [COPY]: b }, b, { [FILE]: b, [COPY]: b, [aside]: '' }],
    ['halves of two keys', { [FILE]: mixed, [COPY]: b }, b, { [FILE]: b, [COPY]: b, [aside]: mixed }],
    ['another kind of key', { [FILE]: foreign }, unread, { [FILE]: foreign }],
    ['neither reads', { [FILE]: '', [COPY]: 'null' }, unread, { [FILE]: '', [COPY]: 'null' }],
    ['only a bad copy', { [COPY]: '' }, unread, { [COPY]: '' }],
  ] as [string, Record<string, string>, string | RegExp, Record<string, string>][]) {
    const { folder, key } = start(t, files)
    if (expected instanceof RegExp) {
      assert.throws(key.load, { code: 'DEVICE_KEY', message: expected }, state)
      assert.equal(key.readable(), false, state)
    } else {
      assert.equal(key.load().pub, JSON.parse(expected).pub, state)
    }
    // Comparing the whole folder also catches a leftover temporary file, and shows that a failed
    // `load` writes and moves nothing.
    assert.deepEqual(readAll(folder), left, state)
  }
})

test('a new key is sealed, or written open only where the system seals nothing', (t) => {
  for (const enc of [true, false]) {
    const { folder, key } = start(t, {}, { ...SAFE, isEncryptionAvailable: () => enc })
    const { pub, priv } = key.load()
    const files = readAll(folder)
    const plain = priv.export({ format: 'der', type: 'pkcs8' }).toString('base64')
    assert.deepEqual(Object.keys(files).sort(), [COPY, FILE])
    assert.equal(files[FILE], files[COPY])
    assert.equal(files[FILE]?.includes(plain), !enc)
    if (process.platform !== 'win32') assert.equal(statSync(join(folder, FILE)).mode & 0o777, 0o600)
    // This sealer is available in both rounds: the `enc` stored in the file decides how `priv` is
    // read, not what the system offers now.
    assert.equal(start(t, files).key.load().pub, pub)
  }
  const failing = () => {
    throw new Error('no keyring')
  }
  // `make` seals before it writes, so a failing sealer leaves no file at all, and no open key in
  // its place.
  const { folder, key } = start(t, {}, { ...SAFE, encryptString: failing })
  assert.throws(key.load, /no keyring/)
  assert.deepEqual(readAll(folder), {})
})

test('a damaged file never brings its private key into the log', (t) => {
  const { notes, key } = start(t, { [FILE]: 'MC4CAQAwBQYDK2Vw', [COPY]: madeText(t) })
  key.load()
  assert.deepEqual(notes, ['device key: the file cannot be read (not JSON); its copy is used'])
})

test('a file that another program holds is waited for, and stays where it is', (t) => {
  const text = madeText(t)
  const { folder, key } = start(t, { [FILE]: text, [COPY]: text })
  const read = fs.readFileSync
  let tries = 0
  const replaceRead = (replacement: typeof read) => {
    fs.readFileSync = replacement
    // Named imports of a built-in module follow a changed `fs` property only after this call;
    // without it `device-key.ts` would go on using the real function.
    syncBuiltinESMExports()
  }
  t.after(() => replaceRead(read))
  replaceRead(((path: string, encoding: 'utf8') => {
    // "device-key.copy.json" doesn't end with "device-key.json", so the copy can still be read.
    if (!path.endsWith(FILE)) return read(path, encoding)
    tries++
    throw Object.assign(new Error('held'), { code: 'EBUSY' })
  }) as typeof read)
  assert.equal(key.load().pub, JSON.parse(text).pub)
  // `readAll` goes through the same function and would fail on the held file.
  replaceRead(read)
  assert.equal(tries, 11)
  assert.deepEqual(Object.keys(readAll(folder)).sort(), [COPY, FILE])
})

test('a key made anew at request brings a new device id at the next start', (t) => {
  const { folder, key } = start(t, { [FILE]: 'old', [COPY]: 'older' })
  const { pub } = key.replace()
  assert.equal(key.load().pub, pub)
  const files = readAll(folder)
  assert.equal(files[`${FILE}.bad-7`], 'old')
  assert.equal(files[`${COPY}.bad-7`], 'older')

  const next = start(t, files)
  assert.equal(next.key.load().pub, pub)
  // A refused id leaves the marker file in place, so the next call can try again.
  assert.equal(
    next.key.renewId(() => false),
    false,
  )
  const ids: string[] = []
  const store = (id: string) => ids.push(id) > 0
  assert.equal(next.key.renewId(store), true)
  assert.equal(next.key.renewId(store), false)
  assert.equal(ids.length, 1)
  // Five random bytes give ten hex digits, and the clock's 7 is "7" in base 36.
  assert.match(ids[0] ?? '', /^[0-9a-f]{10}7$/)
  assert.equal(existsSync(join(next.folder, 'device-key.new')), false)
})

test('a signature holds for any text, and is refused for what only the shell signs', (t) => {
  const { key } = start(t)
  const pub = createPublicKey({ key: Buffer.from(key.load().pub, 'base64'), format: 'der', type: 'spki' })
  // The rows sit at the edges of the pattern: A to Q is 17 characters, one too many, and is
  // signed; A to P is 16 and is refused. A missing word, a leading space or a dot in place of the
  // line feed also falls outside it.
  for (const [text, signed] of [
    ['', true],
    ['باراسيتامول\n500', true],
    ['DVLAN1.abc', true],
    ['DV\nx', true],
    ['DVABCDEFGHIJKLMNOPQ\nx', true],
    [' DVX\nx', true],
    ['DVX\nx', false],
    ['DVABCDEFGHIJKLMNOP\n', false],
  ] as const) {
    const signature = key.sign(text)
    assert.equal(signature !== '', signed, text)
    if (signed) assert.ok(verify(null, Buffer.from(text), pub, Buffer.from(signature, 'base64')), text)
  }
})

function start(t: TestContext, files: Record<string, string> = {}, safe = SAFE) {
  const folder = mkdtempSync(join(tmpdir(), 'dorvani-key-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  for (const [name, text] of Object.entries(files)) writeFileSync(join(folder, name), text)
  const notes: string[] = []
  return { folder, notes, key: createDeviceKey({ folder, safe, note: (line) => notes.push(line), now: () => 7 }) }
}

/**
 * Each call makes a different key, but `SAFE` seals them all, so another folder's `start` can open
 * it.
 */
function madeText(t: TestContext) {
  const { folder, key } = start(t)
  key.load()
  return readFileSync(join(folder, FILE), 'utf8')
}

const readAll = (folder: string): Record<string, string> =>
  Object.fromEntries(readdirSync(folder).map((name) => [name, readFileSync(join(folder, name), 'utf8')]))
