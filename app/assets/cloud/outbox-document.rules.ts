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
  get(key: string): string | null
  set(key: string, text: string | null): void
  setSync?(key: string, text: string | null): boolean
}

interface Kept extends OutboxDocument {
  /** Counts the saves, so that a copy that missed the last ones is known. */
  saves?: number
  /** When the records in `d` were changed. */
  t?: Record<string, number | undefined>
}

interface Options {
  key: string
  storage: SafeStorage
  journal: Journal | undefined
}

export function createOutboxCopies({ key, storage, journal }: Options) {
  let saves = 0
  let isStored = false
  let t: Kept['t']

  return {
    /** Whether page storage, at least, has the last save. */
    isStored: () => isStored,

    /** Notes when each record was changed. */
    read(times: Map<string, number>): OutboxDocument | undefined {
      const page = parse(storage.read(key))
      const journalled = parse(readJournal(journal, key))
      const isBehind = journalled?.saves !== undefined && (page?.saves ?? 0) > journalled.saves
      const newest = journalled && !isBehind ? journalled : page
      if (!newest) return undefined
      const { saves: count = 0, t: accepted, ...document } = newest
      saves = count
      t = accepted
      for (const [id, time] of Object.entries(t ?? {})) times.set(id, time ?? 0)
      for (const [id, [, , time]] of Object.entries(document.r)) times.set(id, time)
      return document
    },

    /** With `sure` the answer tells whether the disk has it, where there is a journal. */
    write({ r, n, d, dn }: OutboxDocument, times: Map<string, number>, sure: boolean) {
      saves++
      if (d) t = Object.fromEntries(Object.keys(d).map((id) => [id, times.get(id)]))
      const waiting = JSON.stringify({ r, n, t, saves })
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

export function readJournal(journal: Journal | undefined, key: string) {
  try {
    return journal?.get(key) ?? null
  } catch {
    return null
  }
}

function parse(text: string | null): Kept | undefined {
  try {
    const document = JSON.parse(text ?? 'null')
    return document?.r && document.n ? document : undefined
  } catch {
    return undefined
  }
}
