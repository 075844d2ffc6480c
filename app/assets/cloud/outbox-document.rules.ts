// The outbox as it is kept: the journal's copy is on the disk at once, page storage follows within seconds.
import { createPieces, type PiecesOptions } from './outbox-pieces.rules.ts'

/** The cloud client adds what follows the time. */
export type OutboxEntry = [
  data: string,
  role: string,
  /** Milliseconds since 1970, rising with each change of the record. */
  time: number,
  refused?: number,
  signature?: string,
  signedTime?: number,
  refusals?: number,
]

/** Records by record id, network records by network id. */
export interface OutboxDocument {
  r: Record<string, OutboxEntry>
  n: Record<string, object>
  /** What the server has accepted a short while ago. */
  d?: Record<string, unknown[]>
  dn?: Record<string, unknown[]>
}

/** Absent in a browser. */
export interface Journal {
  /** No value: it can't be read now. */
  get(key: string): string | null | undefined
  set(key: string, text: string | null): void
  setSync?(key: string, text: string | null): boolean
}

export interface Kept extends OutboxDocument {
  /** Counts the saves, so that a copy that missed the last ones is known. */
  saves?: number
  /** When the records in `d` were changed. */
  t?: Record<string, number | undefined>
  /** What is no entry, and the refused list had no room for. */
  odd?: Odd
  /** Names a text for the piece that follows it. */
  id?: string
  /** The `id` of the text whose records these are added to; all else replaces what it has. */
  after?: string
}

type Odd = [id: string, entry: unknown][]

export function createOutboxCopies(options: PiecesOptions) {
  const { storage, journal } = options
  const pieces = createPieces(options)
  let saves = 0
  let t: Kept['t']
  let odd: Odd = []
  let isInStep = false

  return {
    /** Whether page storage, at least, has the last save. */
    isStored: pieces.isStored,
    isDue: pieces.isDue,
    /** Page storage and the journal were read with the same contents, which need no other writing. */
    isInStep: () => isInStep,

    /**
     * Notes when each record was changed. What is no entry is handed to `refuse`, which answers whether it has taken it.
     * Null: there is nothing. No value: it can't be read now, and must not be written either.
     */
    read(
      times: Map<string, number>,
      refuse: (id: string, entry: unknown) => boolean,
    ): OutboxDocument | null | undefined {
      const journalled = pieces.read((place) => readJournal(journal, place), parse)
      if (journalled === undefined) return undefined
      const page = pieces.read(storage.read, parse)
      const isBehind = journalled?.saves !== undefined && (page?.saves ?? 0) > journalled.saves
      const newest = journalled && !isBehind ? journalled : page
      isInStep = !journal || page?.saves === journalled?.saves
      if (!newest) return null
      const { saves: count = 0, t: accepted, odd: refused = [], id: _id, after: _after, ...document } = newest
      saves = count
      t = accepted
      const found = [...refused, ...takeOdd(document.r, isEntry), ...takeOdd(document.n, isRecord, 'net\u0001')]
      odd = found.filter(([id, entry]) => !refuse(id, entry))
      isInStep &&= !found.length
      for (const [id, time] of Object.entries(t ?? {})) times.set(id, time ?? 0)
      for (const [id, [, , time]] of Object.entries(document.r)) times.set(id, time)
      return document
    },

    /** With `sure` the answer tells whether the disk has it, where there is a journal. `isQuiet`: nobody waits for it. */
    write({ r, n, d, dn }: OutboxDocument, times: Map<string, number>, sure: boolean, isQuiet: boolean) {
      saves++
      if (d) t = Object.fromEntries(Object.keys(d).map((id) => [id, times.get(id)]))
      const textOf = (r: OutboxDocument['r'], names: Pick<Kept, 'id' | 'after'>) =>
        JSON.stringify({ r, n, t, saves, ...(odd.length && { odd }), ...names })
      // Joined as text: `r` may be long.
      const withAccepted = (text: string) =>
        d || dn ? `${text.slice(0, -1)},${JSON.stringify({ d, dn }).slice(1)}` : text
      return pieces.write(r, { count: saves, textOf, withAccepted }, sure, isQuiet)
    },
  }
}

/** Null without a journal. */
export function readJournal(journal: Journal | undefined, key: string) {
  try {
    return journal ? journal.get(key) : null
  } catch {
    return undefined
  }
}

export const isEntry = (entry: unknown) =>
  Array.isArray(entry) && typeof entry[0] === 'string' && Number.isFinite(entry[2])

export const isRecord = (record: unknown) => record instanceof Object

/** Takes out what would stop whoever sends the rest. */
function takeOdd(entries: Record<string, unknown>, isSound: (entry: unknown) => boolean, prefix = ''): Odd {
  const odd = Object.entries(entries).filter(([, entry]) => !isSound(entry))
  for (const [id] of odd) delete entries[id]
  return odd.map(([id, entry]) => [prefix + id, entry])
}

function parse(text: string | null): Kept | undefined {
  try {
    const document = JSON.parse(text ?? 'null')
    return document?.r && document.n ? document : undefined
  } catch {
    return undefined
  }
}
