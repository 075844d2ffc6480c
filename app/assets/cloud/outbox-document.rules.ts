// The outbox as it is kept: the journal's copy is on the disk at once, page storage follows within seconds.
import type { SafeStorage } from './safe-storage.rules.ts'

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

interface Kept extends OutboxDocument {
  /** Counts the saves, so that a copy that missed the last ones is known. */
  saves?: number
  /** When the records in `d` were changed. */
  t?: Record<string, number | undefined>
  /** What is no entry, and the refused list had no room for. */
  odd?: Odd
}

type Odd = [id: string, entry: unknown][]

interface Options {
  key: string
  storage: SafeStorage
  journal: Journal | undefined
}

export function createOutboxCopies({ key, storage, journal }: Options) {
  let saves = 0
  let isStored = false
  let t: Kept['t']
  let odd: Odd = []

  return {
    /** Whether page storage, at least, has the last save. */
    isStored: () => isStored,

    /**
     * Notes when each record was changed. What is no entry is handed to `refuse`, which answers whether it has taken it.
     * Null: there is nothing. No value: it can't be read now, and must not be written either.
     */
    read(
      times: Map<string, number>,
      refuse: (id: string, entry: unknown) => boolean,
    ): OutboxDocument | null | undefined {
      const text = readJournal(journal, key)
      if (text === undefined) return undefined
      const page = parse(storage.read(key))
      const journalled = parse(text)
      const isBehind = journalled?.saves !== undefined && (page?.saves ?? 0) > journalled.saves
      const newest = journalled && !isBehind ? journalled : page
      if (!newest) return null
      const { saves: count = 0, t: accepted, odd: refused = [], ...document } = newest
      saves = count
      t = accepted
      odd = [...refused, ...takeOdd(document.r, isEntry), ...takeOdd(document.n, isRecord, 'net\u0001')].filter(
        ([id, entry]) => !refuse(id, entry),
      )
      for (const [id, time] of Object.entries(t ?? {})) times.set(id, time ?? 0)
      for (const [id, [, , time]] of Object.entries(document.r)) times.set(id, time)
      return document
    },

    /** With `sure` the answer tells whether the disk has it, where there is a journal. */
    write({ r, n, d, dn }: OutboxDocument, times: Map<string, number>, sure: boolean) {
      saves++
      if (d) t = Object.fromEntries(Object.keys(d).map((id) => [id, times.get(id)]))
      const waiting = JSON.stringify({ r, n, t, saves, ...(odd.length && { odd }) })
      // Joined as text: `r` may be long.
      const whole = d || dn ? `${waiting.slice(0, -1)},${JSON.stringify({ d, dn }).slice(1)}` : waiting
      isStored = storage.write(key, waiting)
      if (!journal) return isStored
      if (sure && journal.setSync) return journal.setSync(key, whole)
      journal.set(key, whole)
      return isStored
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
