export interface Timers {
  /** Milliseconds that no change of the PC's clock touches. */
  ticks(): number
  /** Calls the step after the wait, with 0 right after the current task. Answers how to cancel it. */
  after(wait: number, step: () => void): () => void
}

const LEAST_GAP = 40
const LONGEST_GAP = 300

export type Pace = ReturnType<typeof createPace>

/** Keeps a costly step to about a fifth of the page's time: it rests four times as long as it took. */
export function createPace({ ticks, after }: Timers, step: () => void) {
  let next = Number.NEGATIVE_INFINITY
  let cancel: (() => void) | undefined

  return {
    /** The step runs as soon as it may, or after a given wait. Once planned, it isn't planned again. */
    plan(wait = Math.max(0, next - ticks())) {
      cancel ??= after(wait, () => {
        cancel = undefined
        step()
      })
    },

    /** Does the work now, in place of a planned step. */
    run<T>(work: () => T) {
      cancel?.()
      cancel = undefined
      const from = ticks()
      const result = work()
      const end = ticks()
      next = end + Math.min(LONGEST_GAP, Math.max(LEAST_GAP, 4 * (end - from)))
      return result
    },
  }
}
