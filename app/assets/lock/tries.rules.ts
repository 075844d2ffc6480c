// Wrong PINs on this device, counted for each person, whoever is asked in between.
import type { SafeStorage } from '../cloud/safe-storage.rules.ts'
import { secondsAfter, waitUntil } from '../cloud/waits.rules.ts'

const KEY = 'tavrel.pin.wait'

interface Tries {
  /** The name as it was shown. Absent: of anybody. */
  who?: string
  /** Wrong tries in a row. */
  n: number
  until: number
}

export type CountedTries = ReturnType<typeof countTries>

/** A person is known by the names of both languages, so that switching the language starts no new count. */
export function countTries({ storage, now }: { storage: SafeStorage; now: () => number }) {
  /** The person tried last stands first. */
  const read = () => readTries(storage.read(KEY))

  function write([last, ...others]: Tries[]) {
    storage.write(KEY, last ? JSON.stringify({ ...last, ...(others.length && { others }) }) : null)
  }

  const isOf = (names: string[]) => (tries: Tries) => tries.who === undefined || names.includes(tries.who)

  return {
    /** Whole seconds before the person's next try. */
    wait(names: string[]) {
      const all = read()
      const own = all.find(isOf(names))
      return own ? secondsAfter(own.n, own, now(), () => write(all)) : 0
    },
    miss(names: string[]) {
      const all = read()
      const n = (all.find(isOf(names))?.n ?? 0) + 1
      const others = all.filter((tries) => !isOf(names)(tries))
      write([{ who: names[0], n, until: waitUntil(n, now()) }, ...others])
    },
    /** The PIN was right. */
    clear(names: string[]) {
      const all = read()
      const others = all.filter((tries) => !isOf(names)(tries))
      if (others.length < all.length) write(others)
    },
  }
}

function readTries(text: string | null): Tries[] {
  try {
    const stored = JSON.parse(text ?? 'null')
    if (!stored || typeof stored !== 'object') return []
    const { others, ...last } = stored
    return [last, ...(Array.isArray(others) ? others : [])].map(({ who, n, until }) => ({
      who: who || undefined,
      n: Number(n) || 0,
      until: Number(until) || 0,
    }))
  } catch {
    return []
  }
}
