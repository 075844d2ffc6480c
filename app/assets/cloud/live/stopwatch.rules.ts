/** Answers the milliseconds since it was last asked. */
export function stopwatch(ticks: () => number) {
  let last = ticks()
  return () => {
    const since = last
    last = ticks()
    return last - since
  }
}
