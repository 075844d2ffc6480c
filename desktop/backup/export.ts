// A copy that leaves this PC: one encrypted file with all that belongs to it, read back before it counts.
import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { readdir, readFile, rename, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { messageOf } from '../data/faults.ts'
import { openKeyValues } from '../data/key-values.ts'
import { PATIENCE, whenFree } from '../files.ts'
import type { Profile } from '../offline/profile.ts'
import { type ContainerKey, derive, type Entry, newRecipe, readContainer, writeContainer } from './container.ts'
import type { Copies } from './copies.ts'
import { type BackupOptions, backupsFolder, type CopyNote } from './copy.ts'
import { isName } from './entries.ts'
import { BackupFailure, isDiskFull, refuse } from './faults.ts'
import type { Making } from './making.ts'
import { isTooShort, type Password } from './password.ts'

export type Exporting = ReturnType<typeof createExporting>

export interface Exported {
  ok: true
  path: string
  /** When the copy in the file was made, ms since 1970. */
  at: number
  /** Bytes. */
  size: number
  /** Papers that could not be opened and are not in the file. */
  skipped: number
}

const MIB = 1024 * 1024

export function createExporting(
  options: Pick<BackupOptions, 'userData' | 'safe' | 'app' | 'profileKey' | 'log'>,
  { copies, making, password }: { copies: Copies; making: Pick<Making, 'run' | 'reading'>; password: Password },
) {
  const { safe, app, log } = options
  const papers = join(backupsFolder(options.userData), 'papers')

  /** Without a password the stored key seals the file. */
  async function exportTo(path: string, text = '') {
    if (text && isTooShort(text)) return refuse('short')
    const stored = text ? undefined : password.storedKey()
    if (!text && !stored) return refuse('code')
    const made = await making.run('manual')
    if (!made.ok) {
      stored?.kek.fill(0)
      return made
    }
    try {
      const { size, skipped } = await writeCopyFile(made.id, path, stored ?? (await newKey(text)))
      return { ok: true, path, at: made.at, size, skipped } satisfies Exported
    } catch (reason) {
      log(`backup: export: ${messageOf(reason)}`)
      if (isDiskFull(reason)) return refuse('disk')
      return refuse(reason instanceof BackupFailure ? 'damaged' : 'write')
    }
  }

  /** The file takes its name, and the place of an earlier one, only when it has been read back whole. Wipes the key. */
  async function writeCopyFile(id: string, target: string, key: ContainerKey) {
    const part = `${target}.part`
    try {
      return await making.reading(id, async () => {
        const note = copies.noteOf(id)
        if (!note) throw new Error(`the copy ${id} is gone`)
        await rm(part, { force: true })
        const left = { skipped: 0 }
        const size = await writeContainer(part, { ...key, app, at: note.at }, entriesOf(note, left))
        await readBack(part, key, note.db.sha256)
        await whenFree(PATIENCE, () => rename(part, target))
        if (left.skipped) log(`backup: ${left.skipped} papers could not be opened and are not in the file`)
        return { size, skipped: left.skipped }
      })
    } catch (reason) {
      // What can't be removed now must not hide what went wrong.
      await rm(part, { force: true }).catch(() => {})
      throw reason
    } finally {
      key.kek.fill(0)
    }
  }

  async function* entriesOf(note: CopyNote, left: { skipped: number }) {
    const folder = copies.folderOf(note.id)
    const database = join(folder, 'tavrel.db')
    yield textEntry('meta.json', JSON.stringify(note))
    yield textEntry('secrets.json', JSON.stringify({ v: 1, pinHash: readPinHash(database) }))
    yield await fileEntry('tavrel.db', database)
    for (const name of note.journal) yield await fileEntry(`journal/${name}`, join(folder, 'journal', name))
    for (const name of await papersIn(papers)) {
      const text = await openPaper(join(papers, name))
      if (text === undefined) left.skipped++
      else yield textEntry(`papers/${name}`, text)
    }
  }

  /** What this PC's data protection sealed opens nowhere else: the file has it unsealed. */
  function readPinHash(file: string) {
    try {
      const connection = new DatabaseSync(file, { readOnly: true })
      try {
        const profile = openKeyValues(connection, safe).get(options.profileKey)
        const { sealedHash } = { ...JSON.parse(profile ?? 'null') } as Partial<Profile>
        return sealedHash ? safe.open(sealedHash) : null
      } finally {
        connection.close()
      }
    } catch (reason) {
      log(`backup: the PIN is not in the file: ${messageOf(reason)}`)
      return null
    }
  }

  async function openPaper(file: string) {
    try {
      return safe.openBytes(await whenFree(PATIENCE, () => readFile(file)))
    } catch {
      return undefined
    }
  }

  return { exportTo, writeCopyFile }
}

async function newKey(text: string): Promise<ContainerKey> {
  const kdf = newRecipe()
  return { kdf, kek: await derive(text, kdf) }
}

async function readBack(file: string, { kek }: ContainerKey, expected: string) {
  const hash = createHash('sha256')
  let isThere = false
  const sinkFor = (name: string) => {
    if (name !== 'tavrel.db') return undefined
    return {
      write: (piece: Uint8Array) => hash.update(piece),
      end() {
        isThere = true
      },
    }
  }
  try {
    await readContainer(file, () => kek, sinkFor)
  } catch (reason) {
    // With the very key that sealed it, even a first frame that doesn't open is damage.
    throw new BackupFailure('damaged', `the file read back: ${messageOf(reason)}`)
  }
  if (!isThere || hash.digest('hex') !== expected) {
    throw new BackupFailure('damaged', 'the file read back is not the one written')
  }
}

function textEntry(name: string, text: string): Entry {
  const bytes = Buffer.from(text)
  return { name, size: bytes.length, read: () => [bytes] }
}

async function fileEntry(name: string, path: string): Promise<Entry> {
  const { size } = await stat(path)
  return { name, size, read: () => createReadStream(path, { highWaterMark: MIB }) }
}

/** "place/paper.bin", of every clinic. */
export async function papersIn(folder: string) {
  const names: string[] = []
  for (const place of await readdir(folder).catch(() => [])) {
    for (const paper of await readdir(join(folder, place)).catch(() => [])) names.push(`${place}/${paper}`)
  }
  return names.filter((name) => isName(`papers/${name}`))
}
