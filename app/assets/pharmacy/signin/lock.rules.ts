// Locking the PC: nobody works on it until somebody types a PIN, and its drawer stays with whoever locked it.
import { count, NOUNS } from '../../wording/nouns.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { SessionModel } from '../tills/session.rules.ts'
import { shortTillName, type TillDevice } from '../tills/till-devices.rules.ts'

interface LockOptions {
  isSample: boolean
  session: Pick<SessionModel, 'ses' | 'endEntry' | 'lock' | 'actLog'>
  till: () => TillDevice
  isShiftOpen: () => boolean
  isWoman: (person: string) => boolean
  /** Answers whether the person can't come back yet: without a PIN they first choose one. */
  gate?: (person: string, isAuto: boolean) => boolean
  /** Milliseconds since anybody touched this PC. */
  idleFor: () => number
  locked: () => void
}

/** Answers whether the PC was locked; `auto` when nobody has touched it for a while. */
export function createLock({ isSample, session, till, isShiftOpen, isWoman, gate, idleFor, locked }: LockOptions) {
  return (auto = false) => {
    const { who: person } = session.ses()
    if (!person || (isSample && !isShiftOpen()) || gate?.(person, auto)) return false
    const ended = session.endEntry()
    if (ended) ended.locked = 1
    const [ar, en] = shortTillName(till())
    session.actLog([`قفل ${ar}`, `Locked ${en}`], auto ? afterMinutes() : staysWith(person))
    session.lock(person)
    locked()
    return true
  }

  function afterMinutes(): Pair {
    const minutes = Math.max(1, Math.round(idleFor() / 60_000))
    return [
      `تلقائياً بعد ${count(minutes, NOUNS.minute, 'ar', { gen: true })} بلا استخدام`,
      `by itself after ${minutes} idle min`,
    ]
  }

  function staysWith(person: string): Pair {
    return isWoman(person)
      ? ['الدرج بعهدتها', 'the drawer stays with her']
      : ['الدرج بعهدته', 'the drawer stays with him']
  }
}
