// What a backup file holds once it is open: named entries, one after another, and a mark at their end.
import { BackupFailure } from './faults.ts'

/**
 * A reader gets `size` before the first byte of content, so it has to be known before `read` is
 * called, and `read` has to give exactly that many bytes.
 */
export interface Entry {
  name: string
  /** Bytes. */
  size: number
  read: () => Iterable<Uint8Array> | AsyncIterable<Uint8Array>
}

/** Takes an entry's content. What it raises ends the reading, and reaches the caller as it is. */
export interface Sink {
  write(piece: Uint8Array): unknown
  end(): unknown
}

export type SinkFor = (name: string, size: number) => Sink | undefined | Promise<Sink | undefined>

/**
 * Checked before the head is gathered, so a damaged length can't make the reader collect up to 4
 * GiB.
 */
const LONGEST_HEAD = 4096
const LARGEST = 64 * 1024 ** 3
const NAMES = [
  /^(tavrel\.db|meta\.json|secrets\.json)$/i,
  /^journal\/[a-z0-9_.-]{1,160}\.json$/i,
  /^papers\/[0-9a-f-]{36}\/[0-9a-f-]{36}\.bin$/i,
]

/**
 * Content has no mark of its own end; the next head is found only by counting `size` bytes.
 * Content that grew or shrank since it was measured therefore has to raise, or all after it would
 * be read out of step.
 */
export async function* joinEntries(entries: Iterable<Entry> | AsyncIterable<Entry>) {
  let count = 0
  for await (const { name, size, read } of entries) {
    yield writeHead({ n: name, s: size })
    let left = size
    for await (const piece of read()) {
      left -= piece.length
      // The piece that goes too far isn't yielded, and the negative rest raises below, as a
      // positive one does for content that came short.
      if (left < 0) break
      yield piece
    }
    if (left !== 0) throw new Error(`${name} changed while it was read`)
    count++
  }
  yield writeHead({ end: true, count })
}

/** Answers how many there were. */
export async function splitEntries(text: AsyncIterable<Uint8Array>, sinkFor: SinkFor) {
  const intake = takeFrom(text)
  for (let count = 0; ; count++) {
    const head = await readHead(intake)
    if (head.end === true) {
      if (head.count !== count) throw new BackupFailure('damaged', 'entries missing')
      // Asking for one more byte also runs the source to its end, so a failure that it raises only
      // there isn't missed.
      if (await intake.next(1)) throw new BackupFailure('damaged', 'data after the end')
      return count
    }
    const { n: name, s: size } = head
    if (!isName(name) || !isSize(size)) throw new BackupFailure('damaged', 'entry')
    // Without a sink the content is still pulled and counted, since the next head starts right
    // after it.
    const sink = await ofCaller(() => sinkFor(name, size))
    for (let left = size; left > 0; ) {
      const piece = await intake.next(left)
      if (!piece) throw new BackupFailure('damaged', 'cut short')
      left -= piece.length
      if (sink) await ofCaller(() => sink.write(piece))
    }
    if (sink) await ofCaller(() => sink.end())
  }
}

/** Tells what the caller's own functions raised from what the file did. */
export class CallerFailure extends Error {}

export async function ofCaller<T>(step: () => T | Promise<T>) {
  try {
    // The `await` is needed here: a promise returned as it is would reject outside this `try`.
    return await step()
  } catch (reason) {
    throw new CallerFailure('', { cause: reason })
  }
}

/**
 * `{"n":"meta.json","s":2}` is 23 bytes, so it goes out as 00 00 00 17 and the text. The length
 * counts bytes, not characters.
 */
function writeHead(head: object) {
  const text = Buffer.from(JSON.stringify(head))
  const length = Buffer.alloc(4)
  length.writeUInt32BE(text.length)
  return Buffer.concat([length, text])
}

async function readHead(intake: Intake): Promise<Record<string, unknown>> {
  const length = (await intake.take(4)).readUInt32BE()
  if (length === 0 || length > LONGEST_HEAD) throw new BackupFailure('damaged', 'entry')
  const text = (await intake.take(length)).toString()
  try {
    // The spread turns a bare `null` or number into an object without fields, which then fails the
    // name check instead of raising a TypeError.
    return { ...JSON.parse(text) }
  } catch {
    throw new BackupFailure('damaged', 'entry')
  }
}

/** Whether a reader accepts it. */
export const isName = (name: unknown): name is string =>
  typeof name === 'string' && NAMES.some((form) => form.test(name))

const isSize = (size: unknown): size is number =>
  Number.isSafeInteger(size) && Number(size) >= 0 && Number(size) <= LARGEST

type Intake = ReturnType<typeof takeFrom>

/**
 * `next` and `take` share the unread rest of one piece, so each call must be awaited before
 * another.
 */
function takeFrom(text: AsyncIterable<Uint8Array>) {
  const pieces = text[Symbol.asyncIterator]()
  let piece: Uint8Array = Buffer.of()

  /** Some bytes, `most` at the most; undefined at the end. */
  async function next(most: number) {
    // Empty pieces are skipped, so that only `undefined` means the end.
    while (!piece.length) {
      const { done, value } = await pieces.next()
      if (done) return undefined
      piece = value
    }
    // Of 10 bytes held, `next(4)` gives 4 and keeps 6; `next(20)` then gives those 6 without
    // waiting for more.
    const taken = piece.subarray(0, most)
    piece = piece.subarray(most)
    return taken
  }

  async function take(length: number) {
    const taken: Uint8Array[] = []
    for (let left = length; left > 0; ) {
      const part = await next(left)
      if (!part) throw new BackupFailure('damaged', 'cut short')
      taken.push(part)
      left -= part.length
    }
    return Buffer.concat(taken)
  }

  return { next, take }
}
