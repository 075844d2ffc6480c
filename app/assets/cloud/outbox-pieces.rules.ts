// A long outbox isn't written whole for a few more records: they go into pieces beside it. Each piece names the text
// that it follows, so that one that has lost its place, by a failed write or a new whole text, counts for nothing.
import type { Journal, Kept, OutboxDocument, OutboxEntry } from './outbox-document.rules.ts'
import type { SafeStorage } from './safe-storage.rules.ts'

export interface PiecesOptions {
  key: string
  storage: SafeStorage
  journal: Journal | undefined
  /** This window's id. */
  wid: string
  /** In characters: a longer outbox gets pieces, and a piece of half this length gets a successor. */
  long?: number
}

type Records = OutboxDocument['r']

interface Written {
  /** Of the text that the next piece follows. */
  id: string
  /** Copies: the cloud client changes entries in place. */
  entries: Map<string, OutboxEntry>
  /** Page storage has all of it, too. */
  isStored: boolean
}

const LONG = 16_000
/** With more the whole text is written again as soon as nobody waits for it, or at the latest. */
const FEW = 3
const MOST = 40

export function createPieces({ key, storage, journal, wid, long = LONG }: PiecesOptions) {
  const placeOf = (piece: number) => `${key}.added${piece}`
  let written: Written | undefined
  /** Pieces that have a successor, or would get one. */
  let full = 0
  /** Places that may hold something. */
  let used = 0
  let isStored = false

  function writeWhole(records: Records, save: Save, sure: boolean) {
    const id = wid + save.count
    const text = save.textOf(records, { id })
    const isLong = text.length >= long
    isStored = storage.write(key, text)
    const isKept = writeJournal(key, save.withAccepted(text), sure || isLong || used > 0)
    const isSure = isOnDisk(isKept)
    written = isLong && isSure ? { id, entries: copyOf(records), isStored } : undefined
    full = 0
    if (isSure && isStored) clear()
    return isKept
  }

  function writePiece(before: Written, changed: Records, save: Save, sure: boolean) {
    const id = wid + save.count
    const text = save.textOf(changed, { id, after: before.id })
    const isFull = text.length >= long / 2
    used = Math.max(used, full + 1)
    isStored = before.isStored && storage.write(placeOf(full), text)
    const isKept = writeJournal(placeOf(full), save.withAccepted(text), sure || isFull)
    if (isFull && isOnDisk(isKept)) {
      for (const [id, entry] of Object.entries(changed)) before.entries.set(id, [...entry])
      Object.assign(before, { id, isStored })
      full++
    }
    return isKept
  }

  /** Whether what follows may build on it. */
  const isOnDisk = (isKept: boolean) => (journal ? !!journal.setSync && isKept : isStored)

  function writeJournal(place: string, text: string, sure: boolean) {
    if (!journal) return isStored
    if (sure && journal.setSync) return journal.setSync(place, text)
    journal.set(place, text)
    return isStored
  }

  function clear() {
    for (; used > 0; used--) {
      storage.write(placeOf(used - 1), null)
      journal?.set(placeOf(used - 1), null)
    }
  }

  return {
    /** Whether page storage, at least, has the last save. */
    isStored: () => isStored,
    /** The whole text should be written again when nobody waits. */
    isDue: () => full >= FEW,

    /** Null: there is nothing. No value: it can't be read now. */
    read(from: (place: string) => string | null | undefined, parse: (text: string | null) => Kept | undefined) {
      const text = from(key)
      if (text === undefined) return undefined
      let document = parse(text)
      if (!text || text.length < long) return document ?? null
      for (let piece = 0; document?.id; piece++) {
        const text = from(placeOf(piece))
        if (text === undefined) return undefined
        if (text !== null) used = Math.max(used, piece + 1)
        const next = parse(text)
        if (next?.after !== document.id) break
        document = { ...next, r: { ...document.r, ...next.r } }
      }
      return document ?? null
    },

    /** With `sure` the answer tells whether the disk has it, where there is a journal. `isQuiet`: nobody waits for it. */
    write(records: Records, save: Save, sure: boolean, isQuiet: boolean) {
      const changed = written && full < (isQuiet ? FEW : MOST) && changedSince(written.entries, records)
      return written && changed ? writePiece(written, changed, save, sure) : writeWhole(records, save, sure)
    },
  }
}

/** What is written at a save. */
export interface Save {
  count: number
  /** Some of the records, with all that the outbox holds beside them. */
  textOf(records: Records, names: Pick<Kept, 'id' | 'after'>): string
  /** Adds what the server has accepted, which only the journal keeps. */
  withAccepted(text: string): string
}

const copyOf = (records: Records) =>
  new Map(Object.entries(records).map(([id, entry]) => [id, [...entry] as OutboxEntry]))

/** Nothing when some have gone since. */
function changedSince(before: Written['entries'], records: Records) {
  const changed: Records = {}
  let known = 0
  for (const [id, entry] of Object.entries(records)) {
    const old = before.get(id)
    if (old) known++
    if (old?.length !== entry.length || old.some((part, place) => part !== entry[place])) changed[id] = entry
  }
  return known === before.size ? changed : undefined
}
