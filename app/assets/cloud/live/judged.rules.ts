// Records that arrived and aren't on the page: held until another has come, skipped, or set aside as wrong.
import type { RecordName } from '../live-store.rules.ts'
import type { Judged } from './options.rules.ts'

const MOST_ASIDE = 300
const MOST_OTHERS = 2_000

export type JudgedRecords<Entry extends Named> = ReturnType<typeof createJudgedRecords<Entry>>

interface Named {
  id: string
  unit: string
  key: string
}

export function createJudgedRecords<Entry extends Named>(warn: (text: string, ...about: unknown[]) => void) {
  /** By record id, the oldest first. */
  const held = new Map<string, { entry: Entry; why: string }>()
  const skipped = new Map<string, Judged>()
  const aside = new Map<string, Judged>()
  /** Taken in a corrected form, until their writer is known. */
  const corrected = new Map<string, RecordName>()

  return {
    hold(entry: Entry, why: string) {
      keep(held, entry.id, { entry, why }, MOST_OTHERS)
    },
    skip: ({ id, unit, key }: Entry, why: string) => keep(skipped, id, [unit, key, why], MOST_OTHERS),
    setAside({ id, unit, key }: Named, why: string) {
      if (aside.has(id)) return
      keep(aside, id, [unit, key, why], MOST_ASIDE)
      warn('live: a record was set aside', unit, key, why)
    },
    /** The record is on the page now. */
    accept(id: string) {
      // Where nothing waits the name isn't even looked up: at the start that counts.
      if (held.size) held.delete(id)
      if (skipped.size) skipped.delete(id)
      if (aside.size) aside.delete(id)
    },
    /** It may look different once somebody vouches for its writer. */
    judgeAgain({ id, unit, key }: Entry, isDue: boolean) {
      if (isDue) corrected.set(id, [unit, key])
      else if (corrected.size) corrected.delete(id)
    },
    unvouched: (): RecordName[] => [
      ...Array.from(aside.values(), ([unit, key]) => [unit, key] as const),
      ...corrected.values(),
    ],
    /** It will be judged anew. */
    forget(id: string) {
      aside.delete(id)
      corrected.delete(id)
    },
    isHeld: (id: string) => held.has(id),
    waiting: () => [...held.values()].map(({ entry }) => entry),
    /** Takes a record off the held ones, to be judged again. */
    release: (id: string) => held.delete(id),

    bad: () => [...aside.values()],
    held: () => [...held.values()].map(({ entry, why }): Judged => [entry.unit, entry.key, why]),
    skipped: () => [...skipped.values()],
  }
}

function keep<T>(map: Map<string, T>, id: string, value: T, most: number) {
  map.delete(id)
  map.set(id, value)
  const [oldest] = map.keys()
  if (map.size > most && oldest !== undefined) map.delete(oldest)
}
