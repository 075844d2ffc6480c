// Brings the parts of a copy into the folder from which the next start puts them in place.
import { existsSync } from 'node:fs'
import { copyFile, type FileHandle, mkdir, open } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { StoredKey } from '../backup/config.ts'
import { derive, readContainer } from '../backup/container.ts'
import type { Copies } from '../backup/copies.ts'
import type { BackupOptions, CopyNote } from '../backup/copy.ts'
import { papersIn } from '../backup/export.ts'
import { BackupFailure } from '../backup/faults.ts'
import type { Password } from '../backup/password.ts'
import { text } from '../bridge/calls/text.ts'
import { isJournalFile } from '../data/journal.ts'

/**
 * What both ways of staging hand back about a copy; of the database's details only the hash is
 * kept.
 */
export type StagedNote = Pick<CopyNote, 'at' | 'mode' | 'device' | 'wp' | 'who' | 'name'> & {
  db: Pick<CopyNote['db'], 'sha256'>
}

export interface Staged {
  note: StagedNote
  /** Of the offline account; only a file brings it. */
  pinHash?: string
  /** What opened the file. */
  key?: StoredKey
}

const LARGEST_NOTE = 1024 ** 2
const LARGEST_PAPER = 32 * 1024 ** 2

interface FileOptions extends Pick<BackupOptions, 'userData' | 'safe'> {
  sealKey: Password['sealKey']
}

/**
 * Fills `folder` with the subfolders db, journal and clinic-papers, the names under which
 * putInPlace looks for the parts. It writes no restore note, so what it brings takes no effect by
 * itself.
 */
export async function stageCopy(
  folder: string,
  id: string,
  copies: Pick<Copies, 'folder' | 'noteOf' | 'folderOf'>,
  userData: string,
) {
  const note = copies.noteOf(id)
  if (!note) throw new BackupFailure('missing', 'there is no such copy')
  const copy = copies.folderOf(id)
  await copyToDisk(join(copy, 'tavrel.db'), join(folder, 'db/tavrel.db'))
  // Names from the note become paths, so only those that isJournalFile accepts are joined.
  for (const name of note.journal.filter(isJournalFile)) {
    await copyToDisk(join(copy, 'journal', name), join(folder, 'journal', name))
  }
  // Papers lie in one folder beside the copies, not inside the chosen one, so papers of other
  // copies come along too.
  const papers = join(copies.folder, 'papers')
  for (const paper of await papersIn(papers)) {
    const place = join('clinic-papers', paper)
    // Those that are here are never replaced.
    if (!existsSync(join(userData, place))) await copyToDisk(join(papers, paper), join(folder, place))
  }
  return { note } satisfies Staged
}

/**
 * Reads the container entry by entry, and the last callback picks a sink for each: database and
 * journal stream to disk, papers and notes collect in memory. The notes are judged only after the
 * whole file was read, so a failure can leave parts in `folder`.
 */
export async function stageFile(
  folder: string,
  { file, code }: { file: string; code: string },
  { userData, safe, sealKey }: FileOptions,
): Promise<Staged> {
  const names = new Set<string>()
  const texts = new Map<string, string>()
  // The file being written now. end() clears it; when reading breaks off midway, the finally block
  // closes it.
  let opened: FileHandle | undefined
  let key: StoredKey | undefined
  let kek: Uint8Array | undefined

  async function toFile(path: string) {
    await mkdir(dirname(path), { recursive: true })
    // With 'wx' an existing file makes this raise, so `folder` must not hold these parts yet.
    const target = await open(path, 'wx', 0o600)
    opened = target
    return {
      write: (piece: Uint8Array) => target.writeFile(piece),
      async end() {
        await target.sync()
        await target.close()
        opened = undefined
      },
    }
  }

  // The size is checked before anything is collected: for a note 1,048,576 bytes pass, one more
  // raises. Pieces are joined before decoding, so a character split between two of them stays
  // whole.
  function toMemory(size: number, most: number, take: (content: string) => unknown) {
    if (size > most) throw new BackupFailure('damaged', 'an entry is too large')
    const pieces: Uint8Array[] = []
    return {
      write: (piece: Uint8Array) => pieces.push(piece),
      end: () => take(Buffer.concat(pieces).toString()),
    }
  }

  try {
    await readContainer(
      file,
      async (kdf) => {
        kek = await derive(code, kdf)
        // Without `safe` the restore still works but brings no key. The workplace is not known
        // yet; `wp` is set from the note at the end.
        if (safe.available()) key = sealKey('', kdf, kek)
        return kek
      },
      (entry, size) => {
        // Lower case makes "Meta.json" and "meta.json" the same entry, as on a disk that ignores
        // case.
        const name = entry.toLowerCase()
        if (names.has(name)) throw new BackupFailure('damaged', 'an entry comes twice')
        names.add(name)
        if (name === 'tavrel.db') return toFile(join(folder, 'db/tavrel.db'))
        if (name.startsWith('journal/')) return toFile(join(folder, entry))
        if (!name.startsWith('papers/')) return toMemory(size, LARGEST_NOTE, (content) => texts.set(name, content))
        const paper = join('clinic-papers', name.slice('papers/'.length))
        if (existsSync(join(userData, paper))) return undefined
        // sealBytes takes the whole text, so a paper is held in memory and reaches the disk only
        // sealed.
        return toMemory(size, LARGEST_PAPER, async (paperText) => {
          const sink = await toFile(join(folder, paper))
          await sink.write(safe.sealBytes(paperText))
          await sink.end()
        })
      },
    )
  } finally {
    // Runs on success and failure alike, and must come after sealKey has used these bytes.
    kek?.fill(0)
    await opened?.close()
  }
  const meta = readJson<CopyNote>(texts.get('meta.json'))
  const secrets = readJson<{ pinHash: unknown }>(texts.get('secrets.json'))
  // An entry that never came and one that isn't JSON both arrive here as undefined.
  if (!meta?.db || !secrets || !names.has('tavrel.db')) throw new BackupFailure('damaged', 'parts are missing')
  const { pinHash } = secrets
  const note = readNote(meta)
  return {
    note,
    ...(key && { key: { ...key, wp: note.wp } }),
    ...(typeof pinHash === 'string' && { pinHash }),
  }
}

/** A file's note is somebody else's word: each field gets its form. */
function readNote({ at, mode, db, ...note }: Partial<CopyNote>): StagedNote {
  // Number.isFinite converts nothing: a time written as the string "1700000000000" is refused.
  if (!Number.isFinite(at)) throw new BackupFailure('damaged', 'the note has no time')
  return {
    at: Number(at),
    mode: mode === 'offline' || mode === 'cloud' ? mode : '',
    device: text(note.device),
    wp: text(note.wp),
    who: text(note.who),
    name: text(note.name),
    db: { sha256: text(db?.sha256) },
  }
}

/** After a power cut the copy must not be an empty file. */
async function copyToDisk(from: string, to: string) {
  await mkdir(dirname(to), { recursive: true })
  await copyFile(from, to)
  // Other windows go on meanwhile, and a large file takes seconds.
  const file = await open(to, 'r+')
  try {
    await file.sync()
  } finally {
    await file.close()
  }
}

function readJson<T extends object>(content = '') {
  try {
    // Object() turns a bare `null` into {}, so looking up a field gives undefined instead of
    // raising.
    return Object(JSON.parse(content)) as Partial<T>
  } catch {
    return undefined
  }
}
