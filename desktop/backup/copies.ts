// The checked copies that lie in the backups folder.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { type BackupOptions, backupsFolder, COPY_KINDS, type Copy, type CopyNote, groupOf } from './copy.ts'
import { isAhead } from './retention.rules.ts'

/**
 * Names in the folder that don't fit, such as `config.json`, are no copies. The test comes before
 * the id becomes part of a path, so an id with a separator in it is not looked up.
 */
const COPY_ID = new RegExp(`^\\d{8}-\\d{6}-(${COPY_KINDS.join('|')})(-\\d+)?$`)

export type Copies = ReturnType<typeof createCopies>

/**
 * Nothing is remembered between calls: each look reads the folder and the notes again.
 */
export function createCopies({ userData, place, now = Date.now }: Pick<BackupOptions, 'userData' | 'place' | 'now'>) {
  const folder = backupsFolder(userData)

  return {
    folder,
    folderOf: (id: string) => join(folder, id),
    noteOf: (id: string) => readNote(folder, id),
    about: (id: string) => readCopy(folder, id),
    list: () => listCopies(folder),

    /** Of this workplace. What was kept before data went is no sign that the present data has a copy. */
    newest(copies = listCopies(folder)) {
      const here = groupOf(place())
      // Takes the first match, so a list that is passed in must be sorted newest first, as `list`
      // gives it.
      return copies.find(({ group, kind, at }) => group === here && kind !== 'before' && !isAhead(at, now()))
    },
  }
}

/** Newest first. */
export const listCopies = (folder: string) =>
  entriesOf(folder)
    .map((id) => readCopy(folder, id))
    .filter((copy) => copy !== null)
    .sort((a, b) => b.at - a.at)

export function entriesOf(folder: string) {
  try {
    return readdirSync(folder)
  } catch {
    // A folder that is missing or can't be read counts as one without copies.
    return []
  }
}

function readCopy(folder: string, id: string): Copy | null {
  const note = readNote(folder, id)
  if (!note) return null
  // isNote doesn't look at these four, so a note may lack them; without mode and wp the group is
  // `|`.
  const { at, kind, mode = '', wp = '', who = '', name = '', db } = note
  const { size, records } = db
  return { id, at, kind, size, records, mode, wp, who, name, group: groupOf({ mode, wp }), ok: true }
}

/** Undefined: there is no such copy, or its note can't be read. */
function readNote(folder: string, id: string): CopyNote | undefined {
  if (!COPY_ID.test(id)) return undefined
  try {
    const note: unknown = JSON.parse(readFileSync(join(folder, id, 'meta.json'), 'utf8'))
    // The folder's name wins over the id in the note, so the id leads back to the folder it was
    // read from.
    return isNote(note) ? { ...note, id } : undefined
  } catch {
    return undefined
  }
}

function isNote(note: unknown): note is CopyNote {
  // Object() turns null into an empty object, which then fails the test instead of raising. Time
  // and size must be numbers, since copies are sorted by the one and summed by the other.
  const { v, at, kind, db } = Object(note) as Partial<CopyNote>
  return v === 1 && Number.isFinite(at) && COPY_KINDS.some((one) => one === kind) && Number.isFinite(db?.size)
}
