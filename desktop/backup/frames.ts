// The encrypted part of a backup file: frames that open only in their order, all of them, and in their own file.
import { createCipheriv, createDecipheriv } from 'node:crypto'
import type { FileHandle } from 'node:fs/promises'
import { BackupFailure } from './faults.ts'

export interface FrameKey {
  /** This file's own key. */
  key: Uint8Array
  /** The hash of its header. */
  hash: Uint8Array
}

const CIPHER = 'aes-256-gcm'
/** Bytes of plain text in every frame but the last. */
const FULL = 1024 * 1024
const TAG = 16
const LENGTH = 4

export async function* sealFrames(text: AsyncIterable<Uint8Array>, frameKey: FrameKey) {
  const frame = Buffer.allocUnsafe(FULL)
  let filled = 0
  let number = 0
  for await (const piece of text) {
    for (let at = 0; at < piece.length; ) {
      // Only more text shows that a full frame isn't the last.
      if (filled === FULL) {
        yield seal(frame, frameKey, { number, isLast: false })
        number++
        filled = 0
      }
      const taken = piece.subarray(at, at + FULL - filled)
      frame.set(taken, filled)
      filled += taken.length
      at += taken.length
    }
  }
  yield seal(frame.subarray(0, filled), frameKey, { number, isLast: true })
}

/** The plain text of the frames from `start` to the end of the file. */
export async function* openFrames(file: FileHandle, start: number, frameKey: FrameKey) {
  const { size } = await file.stat()
  if (start >= size) throw new BackupFailure('damaged', 'cut short')
  let number = 0
  for (let at = start; at < size; number++) {
    const length = (await readAt(file, at, LENGTH)).readUInt32BE()
    if (length < TAG || length > FULL + TAG) throw new BackupFailure('damaged', 'frame length')
    const body = await readAt(file, at + LENGTH, length)
    at += LENGTH + length
    yield open(body, frameKey, { number, isLast: at === size })
  }
}

/** Fails when the file ends before. */
export async function readAt(file: FileHandle, position: number, length: number) {
  const bytes = Buffer.allocUnsafe(length)
  for (let filled = 0; filled < length; ) {
    const { bytesRead } = await file.read(bytes, filled, length - filled, position + filled)
    if (!bytesRead) throw new BackupFailure('damaged', 'cut short')
    filled += bytesRead
  }
  return bytes
}

interface Place {
  number: number
  isLast: boolean
}

function seal(text: Uint8Array, { key, hash }: FrameKey, place: Place) {
  const cipher = createCipheriv(CIPHER, key, nonce(place), { authTagLength: TAG })
  cipher.setAAD(bind(hash, place))
  const length = Buffer.alloc(LENGTH)
  length.writeUInt32BE(text.length + TAG)
  return Buffer.concat([length, cipher.update(text), cipher.final(), cipher.getAuthTag()])
}

function open(body: Buffer, { key, hash }: FrameKey, place: Place) {
  const decipher = createDecipheriv(CIPHER, key, nonce(place), { authTagLength: TAG })
  decipher.setAAD(bind(hash, place))
  decipher.setAuthTag(body.subarray(-TAG))
  const text = decipher.update(body.subarray(0, -TAG))
  try {
    decipher.final()
  } catch {
    throw place.number === 0
      ? new BackupFailure('code', 'wrong recovery password')
      : new BackupFailure('damaged', 'the file is damaged')
  }
  return text
}

function nonce({ number }: Place) {
  const bytes = Buffer.alloc(12)
  bytes.writeBigUInt64BE(BigInt(number), 4)
  return bytes
}

const bind = (hash: Uint8Array, { isLast }: Place) => Buffer.concat([hash, Buffer.of(isLast ? 1 : 0)])
