// How long somebody waits after wrong PINs.

const FREE = 4
const LONGEST = 300

/** In seconds. */
const waitAfter = (misses: number) => (misses > FREE ? Math.min(LONGEST, 30 * 2 ** (misses - FREE - 1)) : 0)

/** The time before which no further try is accepted; 0 for none. */
export const waitUntil = (misses: number, now: number) => (misses > FREE ? now + 1000 * waitAfter(misses) : 0)

/** Answers the seconds that are left after so many misses, as `secondsLeft` does. */
export const secondsAfter = (misses: number, wait: { until: number }, now: number, save: () => void) =>
  secondsLeft(wait, waitAfter(misses), now, save)

/**
 * A started second counts. An end that is further away than the wait was long tells that the clock has been put back
 * since: the wait begins anew, so that this neither ends it nor makes it last until the clock is there again.
 */
export function secondsLeft(wait: { until: number }, length: number, now: number, save: () => void) {
  const latest = now + 1000 * length
  if (wait.until > latest) {
    wait.until = latest
    save()
  }
  return Math.max(0, Math.ceil((wait.until - now) / 1000))
}
