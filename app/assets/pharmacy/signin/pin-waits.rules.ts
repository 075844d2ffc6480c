// How long each person waits after wrong PINs. All windows of the PC share the record, and it survives a restart.
import type { SafeStorage } from '../../cloud/safe-storage.rules.ts'
import { secondsLeft } from '../../cloud/waits.rules.ts'

const KEY = 'tavrel.ph.pinwait'
const SECONDS = [30, 60, 120, 300, 900]
const LONGEST = 900
const TRIES = 3

interface Wait {
  /** Wrong PINs in a row since the last wait. */
  f: number
  /** Waits so far, 5 at most. */
  n: number
  /** Epoch milliseconds. */
  until: number
}

export function createPinWaits({ storage, now }: { storage: SafeStorage; now: () => number }) {
  const read = () => readWaits(storage.read(KEY))
  const write = (waits: Map<string, Wait>) =>
    storage.write(KEY, waits.size ? JSON.stringify(Object.fromEntries(waits)) : null)

  return {
    /** Whole seconds before the next try. */
    left(person: string) {
      const waits = read()
      const wait = waits.get(person)
      return wait ? secondsLeft(wait, lengthOf(wait), now(), () => write(waits)) : 0
    },
    tries: (person: string) => read().get(person)?.f ?? 0,
    /** The third wrong PIN in a row starts the first wait; after it every further one starts a longer wait at once. */
    miss(person: string) {
      const waits = read()
      const wait = waits.get(person) ?? { f: 0, n: 0, until: 0 }
      wait.f++
      if (wait.n > 0 || wait.f >= TRIES) {
        wait.n = Math.min(wait.n + 1, SECONDS.length)
        wait.f = 0
        wait.until = now() + lengthOf(wait) * 1000
      }
      write(waits.set(person, wait))
    },
    clear(person: string) {
      const waits = read()
      if (waits.delete(person)) write(waits)
    },
  }
}

const lengthOf = ({ n }: Wait) => SECONDS[n - 1] ?? LONGEST

function readWaits(text: string | null) {
  const waits = new Map<string, Wait>()
  try {
    const stored = JSON.parse(text ?? 'null')
    // One wait for everybody, as an earlier release kept it.
    if (!stored || typeof stored !== 'object' || Array.isArray(stored) || 'until' in stored) return waits
    for (const [person, wait] of Object.entries<Partial<Wait> | null>(stored)) {
      waits.set(person, { f: Number(wait?.f) || 0, n: Number(wait?.n) || 0, until: Number(wait?.until) || 0 })
    }
  } catch {}
  return waits
}
