// The outbox and the live store hold the same changes. The outbox is on the disk first, so after a power cut it knows
// what the store has lost; once the store has a change on the disk, an offline workplace's outbox has no more use for it.

import { NOTES, readNote } from './live/ahead.rules.ts'
import type { LiveStore } from './live-store.rules.ts'
import { type Outbox, SEP, splitId } from './outbox.rules.ts'

type Record = readonly [collection: string, key: string, data: string, role: string, account: string]

export interface ReplayOptions {
  boot: Pick<Outbox['members'], 'out' | 'saveOut' | 'push'> & { gone(): boolean }
  store: Pick<LiveStore, 'texts' | 'rows' | 'merge'>
  /** The account whose outbox it is. */
  account: string
  /** Tells the workplace's windows. */
  post: (records: Record[]) => void
  setLocal: (key: string, value: string) => void
  /** Whether the store's changes so far are on the disk. */
  durable: () => Promise<boolean>
  now: () => number
}

/** Time for whoever else takes records out of the outbox. */
const KEPT_FOR = 60_000
const PAGE_KEYS = '_kv'

export type Replay = ReturnType<typeof createReplay>

export function createReplay({ boot, store, account, post, setLocal, durable, now }: ReplayOptions) {
  /** Those of the outbox's records whose text the store has, or hasn't. */
  function compared(ids: readonly string[], isHeld: boolean) {
    const texts = store.texts(ids.map(splitId))
    return ids.filter((id, place) => (texts[place] === boot.out.r[id]?.[0]) === isHeld)
  }

  /** All windows may have ended before the outbox had their last changes. */
  function catchUp() {
    const noted = store.texts(NOTES).flatMap(readNote)
    const missed = noted.filter(([unit, key, at]) => at > (boot.out.r[unit + SEP + key]?.[2] ?? 0))
    const rows = store.rows(missed.map(([unit, key]) => [unit, key]))
    for (const [place, [, , at]] of missed.entries()) {
      const [unit, key, data, role, writer] = rows[place] ?? []
      // With a writer it has come from another PC since.
      if (unit && key && data && !writer && isSound(data)) boot.push(unit, key, data, role, true, at)
    }
  }

  return {
    /** Puts back what the store has lost. */
    replayOutbox() {
      catchUp()
      const ids = Object.keys(boot.out.r)
      if (!ids.length) return
      const isPageKey = (id: string) => splitId(id)[0] === PAGE_KEYS
      for (const id of ids.filter(isPageKey)) setLocal(splitId(id)[1], boot.out.r[id]?.[0] ?? '')
      const lost = compared(
        ids.filter((id) => !isPageKey(id)),
        false,
      )
      if (!lost.length) return
      const records = lost.map((id): Record => {
        const [data = '', role = ''] = boot.out.r[id] ?? []
        return [...splitId(id), data, role, account]
      })
      store.merge(records)
      post(records)
    },

    /** Answers how many records went. */
    async prune() {
      const isOld = (id: string) => (boot.out.r[id]?.[2] ?? 0) < now() - KEPT_FOR
      const asked = compared(Object.keys(boot.out.r).filter(isOld), true)
      const times = asked.map((id) => boot.out.r[id]?.[2])
      if (!asked.length || !(await durable()) || boot.gone()) return 0
      // What changed while the disk was asked may not be on it.
      const unchanged = asked.filter((id, place) => boot.out.r[id]?.[2] === times[place])
      for (const id of unchanged) delete boot.out.r[id]
      if (unchanged.length) boot.saveOut(true)
      return unchanged.length
    },
  }
}

/** A damaged text stays where it is: another PC may have the record. */
function isSound(text: string) {
  try {
    JSON.parse(text)
    return true
  } catch {
    return false
  }
}
