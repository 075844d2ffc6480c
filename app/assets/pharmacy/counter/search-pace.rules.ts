// When a typed text is searched for: at each key, unless that would hold up the typing.
import type { Timers } from '../../cloud/pace.rules.ts'

/** In milliseconds. */
const FRAME = 16
const PAUSE = 90

export function createSearchPace({ ticks, after }: Timers, search: () => void) {
  let isSlow = false
  let cancel: (() => void) | undefined

  function run() {
    stop()
    const from = ticks()
    search()
    isSlow = ticks() - from > FRAME
  }

  function stop() {
    cancel?.()
    cancel = undefined
  }

  return {
    /** A key changed the text. */
    follow() {
      stop()
      if (isSlow) cancel = after(PAUSE, run)
      else run()
    },
    /** Somebody acts on the results. */
    catchUp() {
      if (cancel) run()
    },
    stop,
  }
}
