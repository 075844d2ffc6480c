import { createClock, type PharmacyClock } from '../core/clock.ts'

interface Options {
  pcTime(): number
  /** This PC's clock corrected by the server's; nothing where the difference isn't known. */
  trustedTime?(): number
  /** Another day for the page, for tests. */
  day?: Date
}

/** With an account: Baghdad time, whatever the PC's time zone. Without the server's time the PC's own clock and zone. */
export function createAccountClock({ pcTime, trustedTime, day }: Options): PharmacyClock {
  const ms = trustedTime ?? pcTime

  function now() {
    const time = new Date(ms())
    if (!trustedTime) return time
    return new Date(time.getTime() + (180 + time.getTimezoneOffset()) * 60_000)
  }

  function min() {
    const time = now()
    return time.getHours() * 60 + time.getMinutes()
  }

  return createClock({ real: true, day: day ?? now(), isDayChosen: !!day, now, ms, min })
}
