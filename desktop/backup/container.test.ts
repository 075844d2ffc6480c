/*
 * Writes real backup files into a temporary folder, reads them back, and spoils them in many ways
 * to pin down which fault the reader names. The tests share one key, so a file that fails to open
 * does so for its content, not its password, unless a test passes another key. `write` makes a
 * file from named buffers, `framesOf` finds the places to cut or change, and `open` reads a file
 * to its end without keeping anything.
 */
import assert from 'node:assert/strict'
import { randomBytes } from 'node:crypto'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { derive, newRecipe, normal, readContainer, readHeader, writeContainer } from './container.ts'
import { sealFrames } from './frames.ts'

const MIB = 1024 * 1024
const folder = mkdtempSync(join(tmpdir(), 'dorvani-container-'))
after(() => rmSync(folder, { recursive: true }))

const key = { kek: randomBytes(32), kdf: newRecipe() }
const about = { at: 1, app: '1.0.0' }
/** Random, so that it stays as long when packed. */
const database = randomBytes(2.5 * MIB)
let files = 0

test('what was written comes back, piece by piece', async () => {
  const parts = { 'meta.json': Buffer.from('{}'), 'tavrel.db': database, 'journal/out.w1.u1.json': Buffer.of() }
  const { file, size } = await write(parts)
  const bytes = readFileSync(file)
  assert.equal(size, bytes.length)
  // 2.5 MiB that don't shrink fill two frames of 1 MiB and a part of a third.
  assert.equal(framesOf(bytes).length, 3)
  const { header } = await readHeader(file)
  // The id of the file is random, so it is blanked before the comparison.
  assert.deepEqual({ ...header, file: '' }, { v: 1, kdf: key.kdf, file: '', ...about })

  const read: Record<string, Buffer> = {}
  const { count } = await readContainer(
    file,
    () => key.kek,
    (name, size) => {
      // An entry without a receiver is passed over but still counted: three are counted below,
      // while `read` holds two.
      if (name === 'meta.json') return undefined
      const pieces: Uint8Array[] = []
      return {
        write: (piece) => pieces.push(piece),
        end() {
          read[name] = Buffer.concat(pieces)
          assert.equal(read[name].length, size)
        },
      }
    },
  )
  const { 'meta.json': _, ...rest } = parts
  assert.deepEqual([count, read], [3, rest])
})

test('a full frame is the last unless more follows', async () => {
  const frameKey = { key: key.kek, hash: randomBytes(32) }
  for (const [length, lengths] of [
    [MIB, [MIB]],
    [MIB + 1, [MIB, 1]],
  ] as const) {
    // The pieces of 300,000 bytes don't end where a frame does, so the frames have to be cut anew:
    // 1 MiB gives one frame, one byte more gives a second frame of 1.
    const frames = await Array.fromAsync(sealFrames(inPieces(Buffer.alloc(length)), frameKey))
    // Beyond its content a frame has 4 bytes for its length and 16 that sealing adds.
    assert.deepEqual(
      frames.map((frame) => frame.length - 4 - 16),
      lengths,
    )
  }
})

test('a file that is not whole, or not the one that was written, says what is wrong with it', async () => {
  const { file } = await write({ 'tavrel.db': database })
  const bytes = readFileSync(file)
  // The same content under the same password, but with its own random id, from which the key of
  // its frames is derived.
  const other = readFileSync((await write({ 'tavrel.db': database })).file)
  const [first = 0, second = 0, third = 0] = framesOf(bytes)
  const header = bytes.subarray(12, first).toString()
  // Puts another header before the same frames, with a length that fits it, so that the reader
  // gets as far as the text itself. Counting characters as bytes holds because the texts are
  // ASCII.
  const withHeader = (text: string) => {
    const length = Buffer.alloc(4)
    length.writeUInt32BE(text.length)
    return Buffer.concat([bytes.subarray(0, 8), length, Buffer.from(text), bytes.subarray(first)])
  }
  // Flips the lowest bit of one byte in a copy. At `second` that is the top byte of a frame's
  // length, which changes by 16 MiB.
  const changed = (at: number) => {
    const copy = Buffer.from(bytes)
    copy[at] = (copy[at] ?? 0) ^ 1
    return copy
  }
  // A first frame that doesn't open looks the same as a wrong password, hence `code`. Once it has
  // opened, the password is known to be right, and what fails later is `damaged`. A recipe is
  // refused before any key is made from it: scrypt takes 128 * n * r bytes, so 1048576 would need
  // 1 GiB, where 65536 needs 64 MiB.
  const cases: [what: string, bytes: Uint8Array, word: string][] = [
    ['cut after the first frame', bytes.subarray(0, second), 'code'],
    ['cut after the second frame', bytes.subarray(0, third), 'damaged'],
    ['cut in a frame', bytes.subarray(0, -5), 'damaged'],
    ['cut in a length', bytes.subarray(0, third + 2), 'damaged'],
    ['no frame', bytes.subarray(0, first), 'damaged'],
    ['a changed byte in the first frame', changed(second - 20), 'code'],
    ['a changed byte in a later one', changed(third - 20), 'damaged'],
    ['a frame length that no frame has', changed(second), 'damaged'],
    ['bytes at its end', Buffer.concat([bytes, Buffer.alloc(20)]), 'damaged'],
    ['a frame of another file', Buffer.concat([bytes.subarray(0, second), other.subarray(second)]), 'damaged'],
    ['frames out of order', Buffer.concat([bytes.subarray(0, first), bytes.subarray(second)]), 'code'],
    ['another header', withHeader(header.replace('1.0.0', '1.0.1')), 'code'],
    ['a newer format', withHeader('{"v":2}'), 'newer'],
    ['a weak key', withHeader(header.replace('65536', '2')), 'damaged'],
    ['a key that takes all memory', withHeader(header.replace('65536', '1048576')), 'damaged'],
    ['no JSON', withHeader('{'), 'damaged'],
    ['a cut header', bytes.subarray(0, first - 1), 'damaged'],
    ['another kind of file', Buffer.from('PK and so on, a long text'), 'kind'],
    ['an empty file', Buffer.of(), 'kind'],
  ]
  for (const [what, content, word] of cases) {
    const path = join(folder, 'damaged')
    writeFileSync(path, content)
    await assert.rejects(open(path), { word }, what)
  }
  await assert.rejects(open(file, randomBytes(32)), { word: 'code' })
  await assert.rejects(open(join(folder, 'nowhere')), { word: 'missing' })
})

test('an entry reaches no other place than its own', async () => {
  for (const name of ['../tavrel.db', 'journal/../x.json', 'journal/a/b.json', 'papers/x.bin', 'db/tavrel.db', '']) {
    const { file } = await write({ [name]: Buffer.of(1) })
    // `open` takes no entry, so the refusal comes from the name itself and not from a receiver.
    await assert.rejects(open(file), { word: 'damaged' }, name)
  }
})

test('what the receiver raises reaches its caller as it is', async () => {
  const { file } = await write({ 'tavrel.db': database })
  const full = Object.assign(new Error('no space'), { code: 'ENOSPC' })
  const fail = () => {
    throw full
  }
  // The receiver can fail when it is asked for, at a piece, or at the end. A full disk must not be
  // reported as a damaged file.
  for (const sink of [fail, () => ({ write: fail, end() {} }), () => ({ write() {}, end: fail })]) {
    await assert.rejects(
      readContainer(file, () => key.kek, sink),
      full,
    )
  }
  await assert.rejects(readContainer(file, fail, fail), full)
})

test('an entry that grows or shrinks while it is read fails the file', async () => {
  // Two bytes are read where 1 or 3 were announced. Each size has its own file, because
  // writeContainer refuses a target that exists.
  for (const size of [1, 3]) {
    const entry = { name: 'meta.json', size, read: () => [Buffer.alloc(2)] }
    await assert.rejects(writeContainer(join(folder, `size-${size}`), { ...key, ...about }, [entry]), {
      message: 'meta.json changed while it was read',
    })
  }
})

test('a generated code may be typed in small letters and with other gaps; a password is taken as it is', async () => {
  const code = '2345-6789-ABCD-EFGH-JKLM-NPQR'
  // The third has a 0, which no generated code contains, so it counts as a password and keeps its
  // hyphens. In the last, NFKC splits the ligature but leaves the Arabic digit.
  for (const [typed, expected] of [
    [` ${code.toLowerCase().replaceAll('-', ' ')}\n`, code.replaceAll('-', '')],
    [' My dog - Rex ', 'My dog - Rex'],
    [code.replace('2', '0'), code.replace('2', '0')],
    ['ﬁve ٢', 'five ٢'],
  ] as const) {
    assert.equal(normal(typed), expected)
  }
  // The smallest n that a recipe may have, with a quarter of the usual work; both calls need the
  // same salt to be comparable.
  const recipe = { ...newRecipe(), n: 16384 }
  assert.deepEqual(await derive(code, recipe), await derive(code.toLowerCase(), recipe))
})

async function write(parts: Record<string, Buffer>) {
  const file = join(folder, `${files++}.dvbackup`)
  const entries = Object.entries(parts).map(([name, bytes]) => ({
    name,
    size: bytes.length,
    read: () => inPieces(bytes),
  }))
  return { file, size: await writeContainer(file, { ...key, ...about }, entries) }
}

const open = (file: string, kek: Uint8Array = key.kek) =>
  readContainer(
    file,
    () => kek,
    () => undefined,
  )

async function* inPieces(bytes: Buffer) {
  // An empty buffer gives no piece at all, and the last piece may be shorter.
  for (let at = 0; at < bytes.length; at += 300_000) yield bytes.subarray(at, at + 300_000)
}

/** Where each frame begins. */
function framesOf(bytes: Buffer) {
  const starts: number[] = []
  // The header's length stands at byte 8 and its text starts at 12. With a header of 200 bytes the
  // first frame is at 212; a full one has the length 1,048,592, so the next is at 1,048,808.
  for (let at = 12 + bytes.readUInt32BE(8); at < bytes.length; at += 4 + bytes.readUInt32BE(at)) starts.push(at)
  return starts
}
