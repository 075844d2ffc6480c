/** Milliseconds between two questions, and how long an answer may take. */
const ASK_EVERY = 5000
const PATIENCE = 10_000

/** Tells when a page stops answering, and when it answers again. */
export function watchHang(ask: () => Promise<unknown>, tell: (isHung: boolean) => void) {
  let askedAt: number | undefined
  let isHung = false
  const timer = setInterval(() => {
    if (askedAt === undefined) {
      askedAt = performance.now()
      ask().then(hear, hear)
    } else if (!isHung && performance.now() - askedAt >= PATIENCE) {
      isHung = true
      tell(true)
    }
  }, ASK_EVERY).unref()

  function hear() {
    askedAt = undefined
    if (isHung) tell(false)
    isHung = false
  }
  return () => clearInterval(timer)
}
