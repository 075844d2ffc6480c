// When the page draws what other windows and PCs changed: soon, but not under the hands of whoever is typing.
import type { Timers } from '../../cloud/pace.rules.ts'

export interface RedrawOptions {
  timers: Timers
  /** A dialog is open, or somebody is in the middle of an entry. */
  isBusy: () => boolean
  redraw: () => void
}

const SOON = 140
const BUSY = 500
/** 40 seconds. */
const MOST_DELAYS = 80
const AFTER_DIALOG = 60

export function createRedrawPace({ timers, isBusy, redraw }: RedrawOptions) {
  let cancel: (() => void) | undefined
  let delays = 0

  function plan(wait: number) {
    cancel?.()
    cancel = timers.after(wait, () => {
      cancel = undefined
      if (isBusy() && delays < MOST_DELAYS) {
        delays++
        plan(BUSY)
        return
      }
      delays = 0
      redraw()
    })
  }

  return {
    ask() {
      if (!cancel) plan(SOON)
    },
    dialogClosed() {
      if (cancel) plan(AFTER_DIALOG)
    },
  }
}
