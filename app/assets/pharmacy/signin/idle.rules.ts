// How long nobody has touched this PC. All its windows count: they share one till, and while somebody sells in one of them
// the others lie idle.
import type { Timers } from '../../cloud/pace.rules.ts'

export interface IdleOptions {
  /** Epoch milliseconds, which go on while the PC sleeps. */
  now: () => number
  timers: Pick<Timers, 'after'>
  /** After how many the PC counts as left; 0 for never. */
  minutes: () => number
  /** Tells the other windows that this one is in use. */
  tell: () => void
  /** Answers whether the PC was locked. */
  left: () => boolean
}

const MINUTE = 60_000
const TELL_EVERY = 1_000
/** The window that was used last acts alone: the others only when it is gone. More than what they may know too late. */
const OTHERS_WAIT = 2_000

export function createIdle({ now, timers, minutes, tell, left }: IdleOptions) {
  let usedAt = now()
  let toldAt = Number.NEGATIVE_INFINITY
  let cancel: (() => void) | undefined

  function idleFor() {
    // The PC's clock was set back.
    if (now() < usedAt - OTHERS_WAIT) usedAt = now()
    return now() - usedAt
  }

  /** Answers whether the PC was locked now. */
  function look() {
    cancel?.()
    cancel = undefined
    const most = minutes() * MINUTE
    if (!most) return false
    const rest = most - idleFor()
    const isLocked = rest <= 0 && left()
    cancel = timers.after(rest > 0 ? rest : most, look)
    return isLocked
  }

  return {
    idleFor,
    /** At the start, and when the setting changes. */
    look,
    /** A press, a key or the wheel. Answers whether it came too late: a PC that slept locks before anything is pressed. */
    used() {
      const most = minutes() * MINUTE
      if (most && idleFor() >= most && look()) return true
      usedAt = now()
      if (usedAt - toldAt >= TELL_EVERY || usedAt < toldAt) {
        toldAt = usedAt
        tell()
      }
      return false
    },
    usedElsewhere() {
      usedAt = now() + OTHERS_WAIT
    },
  }
}
