// What a window that doesn't lead has changed, until the leader says that it is safe.
import { type Confirmation, fingerprint } from './confirmations.rules.ts'
import { isEntry, isRecord } from './outbox-document.rules.ts'
import type { Timers } from './pace.rules.ts'
import type { SafeStorage } from './safe-storage.rules.ts'

export type EarlyRecord = [data: string, role: string, time: number]

/** Records by record id, network records by network id. */
export interface EarlyItems {
  r: Record<string, EarlyRecord>
  n: Record<string, object>
}

/** The early queue of some window, as page storage holds it. */
export interface StoredQueue extends EarlyItems {
  key: string
  text: string
}

const RETRY_AFTER = 2000

interface Options {
  key: string
  storage: SafeStorage
  timers: Timers
}

export function createEarlyQueue({ key, storage, timers }: Options) {
  const items: EarlyItems = { r: {}, n: {} }
  // While a save is planned, further changes just join it, because save writes the whole of items.
  // A put during the wait for a retry doesn't shorten that wait.
  let isPlanned = false

  function plan(wait = 0) {
    if (isPlanned) return
    isPlanned = true
    timers.after(wait, () => {
      isPlanned = false
      save()
    })
  }

  function save() {
    if (!isEmpty(items)) {
      if (!storage.write(key, JSON.stringify(items))) plan(RETRY_AFTER)
    } else if (storage.read(key) !== null) storage.write(key, null)
  }

  return {
    key,
    items,
    save,
    put(id: string, record: EarlyRecord) {
      items.r[id] = record
      plan()
    },
    putNet(id: string, record: object) {
      items.n[id] = record
      plan()
    },
    /** What has changed again since the leader heard of it stays. */
    confirm(confirmations: Confirmation[]) {
      for (const [flag, id, print] of confirmations) {
        // The print covers different text by kind: for a record only its data, not role or time,
        // for a network record its whole JSON. An id that is no longer held gives undefined and is
        // passed over.
        const text = flag ? items.n[id] && JSON.stringify(items.n[id]) : items.r[id]?.[0]
        // Data "a" has the print "1:177670". If the record has become "b" meanwhile, its print is
        // "1:177671", so it stays for a later confirmation.
        if (text !== undefined && fingerprint(text) === print) delete (flag ? items.n : items.r)[id]
      }
      plan()
    },
    // Saves at once rather than by the timer. The object items itself stays the same, since it was
    // handed out, and only its two parts are replaced.
    clear() {
      items.r = {}
      items.n = {}
      save()
    },
  }
}

export const isEmpty = ({ r, n }: EarlyItems) => !Object.keys(r).length && !Object.keys(n).length

export function readEarlyQueues(storage: SafeStorage, prefix: string): StoredQueue[] {
  return storage
    .keys()
    .filter((key) => key.startsWith(prefix))
    .flatMap((key) => {
      // A key can vanish between the listing and this read when another window removes it; it is
      // skipped then.
      const text = storage.read(key)
      return text === null ? [] : [{ key, text, ...parse(text) }]
    })
}

function parse(text: string): EarlyItems {
  try {
    const { r, n } = JSON.parse(text) as Partial<EarlyItems>
    // Drops unsound entries one by one, so a damaged record doesn't cost the others. The default
    // covers a missing part; text that is no JSON, or a part that is null, throws and gives an
    // empty queue.
    const sound = <T>(items: Record<string, T> = {}, isSound: (item: unknown) => boolean) =>
      Object.fromEntries(Object.entries(items).filter(([, item]) => isSound(item)))
    return { r: sound(r, isEntry), n: sound(n, isRecord) }
  } catch {
    return { r: {}, n: {} }
  }
}
