// The encrypted backup file: a header in clear, and a copy with all that belongs to it, which its password opens on any PC.
import { createHash, hkdfSync, randomBytes, type ScryptOptions, scrypt, scryptSync } from 'node:crypto'
import { type FileHandle, open } from 'node:fs/promises'
import { pipeline } from 'node:stream/promises'
import { promisify } from 'node:util'
import { createGunzip, createGzip } from 'node:zlib'
import { errorCode } from '../files.ts'
import type { KeyRecipe } from './config.ts'
import { CallerFailure, type Entry, joinEntries, ofCaller, type SinkFor, splitEntries } from './entries.ts'
import { BackupFailure } from './faults.ts'
import { openFrames, readAt, sealFrames } from './frames.ts'

export type { Entry, Sink } from './entries.ts'

/** In clear at the head of the file, in this order. */
export interface Header {
  v: 1
  kdf: KeyRecipe
  /** Base64 of 16 bytes that only this file has. */
  file: string
  /** When the copy in it was made, ms since 1970. */
  at: number
  /** The version of the application that wrote it. */
  app: string
}

export interface ContainerKey {
  /** From the password, by `derive`. */
  kek: Uint8Array
  kdf: KeyRecipe
}

export const EXT = 'dvbackup'

const MAGIC = Buffer.from('DVBACK1\n')
const START = MAGIC.length + 4
const LONGEST_HEADER = 4096
/** Part of every key: files written with another don't open. */
const LABEL = 'dorvani-backup-file-1'
/** How much zlib gives at a time: larger pieces wake the main thread less often. */
const PIECE = 256 * 1024

/** The file must not exist. Answers the number of bytes written; a failure may leave a part of the file. */
export async function writeContainer(
  target: string,
  { kek, kdf, app, at }: ContainerKey & Pick<Header, 'app' | 'at'>,
  entries: Iterable<Entry> | AsyncIterable<Entry>,
) {
  const header: Header = { v: 1, kdf, file: randomBytes(16).toString('base64'), at, app }
  const text = Buffer.from(JSON.stringify(header))
  const length = Buffer.alloc(4)
  length.writeUInt32BE(text.length)
  const file = await open(target, 'wx', 0o600)
  const key = keyOfFile(kek, header)
  let size = 0
  try {
    const write = async (bytes: Uint8Array) => {
      await file.writeFile(bytes)
      size += bytes.length
    }
    await write(Buffer.concat([MAGIC, length, text]))
    await pipeline(joinEntries(entries), createGzip({ level: 4, chunkSize: PIECE }), async (packed) => {
      for await (const frame of sealFrames(packed, { key, hash: hashOf(text) })) await write(frame)
    })
    await file.sync()
  } finally {
    key.fill(0)
    await file.close()
  }
  return size
}

/** The header, its hash, and where the frames start. */
export async function readHeader(path: string) {
  const file = await openToRead(path)
  try {
    return await headerOf(file)
  } finally {
    await file.close()
  }
}

/** `keyFor` derives the key from the password that the person gave; `sinkFor` answers nothing for what is passed over. */
export async function readContainer(
  path: string,
  keyFor: (kdf: KeyRecipe) => Uint8Array | Promise<Uint8Array>,
  sinkFor: SinkFor,
) {
  const file = await openToRead(path)
  let key: Uint8Array | undefined
  try {
    const { header, hash, start } = await headerOf(file)
    key = keyOfFile(await ofCaller(() => keyFor(header.kdf)), header)
    const count = await pipeline(
      openFrames(file, start, { key, hash }),
      createGunzip({ chunkSize: PIECE, rejectGarbageAfterEnd: true }),
      (text) => splitEntries(text, sinkFor),
    )
    return { count, header }
  } catch (reason) {
    if (reason instanceof CallerFailure) throw reason.cause
    if (reason instanceof BackupFailure) throw reason
    throw new BackupFailure('damaged', reason instanceof Error ? reason.message : String(reason))
  } finally {
    key?.fill(0)
    await file.close()
  }
}

async function openToRead(path: string) {
  try {
    return await open(path)
  } catch (reason) {
    throw errorCode(reason) === 'ENOENT' ? new BackupFailure('missing', 'the file is not there') : reason
  }
}

async function headerOf(file: FileHandle) {
  const { size } = await file.stat()
  const head = size < START ? Buffer.of() : await readAt(file, 0, START)
  if (!head.subarray(0, MAGIC.length).equals(MAGIC)) throw new BackupFailure('kind', 'not a Dorvani backup file')
  const length = head.readUInt32BE(MAGIC.length)
  if (length === 0 || length > LONGEST_HEADER) throw new BackupFailure('damaged', 'header length')
  const text = await readAt(file, START, length)
  return { header: parseHeader(text), hash: hashOf(text), start: START + length }
}

function parseHeader(text: Buffer): Header {
  let header: Partial<Header> & { v?: number }
  try {
    header = { ...JSON.parse(text.toString()) }
  } catch {
    throw new BackupFailure('damaged', 'header')
  }
  const { v, kdf, file } = header
  if (Number.isInteger(v) && Number(v) > 1) throw new BackupFailure('newer', 'a newer backup file')
  if (v !== 1 || !isRecipe(kdf) || typeof file !== 'string') throw new BackupFailure('damaged', 'header')
  return header as Header
}

const hashOf = (header: Uint8Array) => createHash('sha256').update(MAGIC).update(header).digest()

const keyOfFile = (kek: Uint8Array, { file }: Header) =>
  new Uint8Array(hkdfSync('sha256', kek, Buffer.from(file, 'base64'), LABEL, 32))

/** The text that a key is derived from: a generated code may be typed in small letters, with or without its hyphens. */
export function normal(text: string) {
  const typed = text.normalize('NFKC').trim()
  const letters = typed.replaceAll(/[\s\u2010-]/g, '')
  return /^[2-9A-HJ-NP-Z]{24}$/i.test(letters) ? letters.toUpperCase() : typed
}

export const newRecipe = (): KeyRecipe => ({ salt: randomBytes(16).toString('base64'), n: 65536, r: 8, p: 1 })

/** A recipe from a file must not take all memory, nor make a key that is quickly guessed. */
export function isRecipe(kdf: unknown): kdf is KeyRecipe {
  const { salt, n, r, p } = Object(kdf) as Partial<KeyRecipe>
  return (
    typeof salt === 'string' &&
    Buffer.from(salt, 'base64').length >= 16 &&
    [16384, 32768, 65536, 131072].includes(n ?? 0) &&
    r === 8 &&
    p === 1
  )
}

/** 32 bytes. */
export const derive = (text: string, recipe: KeyRecipe) => deriveKey(...ingredients(text, recipe))

/** The same on the calling thread: a fifth of a second. */
export const deriveNow = (text: string, recipe: KeyRecipe) => scryptSync(...ingredients(text, recipe))

const deriveKey = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt)

const ingredients = (text: string, { salt, n, r, p }: KeyRecipe): [string, Buffer, number, ScryptOptions] => [
  normal(text),
  Buffer.from(salt, 'base64'),
  32,
  { N: n, r, p, maxmem: 256 * 1024 ** 2 },
]
