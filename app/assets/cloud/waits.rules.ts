// How long somebody waits after wrong PINs.

const FREE = 4
const LONGEST = 300

/** The time before which no further try is accepted; 0 for none. */
export function waitUntil(misses: number, now: number) {
  return misses > FREE ? now + 1000 * Math.min(LONGEST, 30 * 2 ** (misses - FREE - 1)) : 0
}

/** A started second counts. A time beyond the longest wait was set by a clock that has been put right since. */
export function secondsUntil(time: number, now: number) {
  const seconds = Math.ceil((time - now) / 1000)
  return seconds > 0 && seconds <= LONGEST ? seconds : 0
}
