// This PC's clock, corrected by the server's, read in Baghdad: UTC plus 3 hours all year.

interface ClockOptions {
  /** This PC's clock. */
  now: () => number
  read: (key: string) => string | null
}

export type TrustedClock = ReturnType<typeof createTrustedClock>

/** Milliseconds by which the server is ahead; the cloud client measures them. */
const SKEW = 'tavrel.cloud.skew'
const READ_EVERY = 2000
const BAGHDAD = 3 * 3_600_000

export function createTrustedClock({ now: pcTime, read }: ClockOptions) {
  let skew: number | undefined
  let readAt = Number.NEGATIVE_INFINITY

  function difference() {
    const time = pcTime()
    if (Math.abs(time - readAt) > READ_EVERY) {
      const text = read(SKEW)?.trim()
      skew = text && Number.isFinite(Number(text)) ? Number(text) : undefined
      readAt = time
    }
    return skew
  }

  const now = () => pcTime() + (difference() ?? 0)

  function parts(time = now()) {
    const date = new Date(time + BAGHDAD)
    return {
      y: date.getUTCFullYear(),
      m: date.getUTCMonth() + 1,
      d: date.getUTCDate(),
      h: date.getUTCHours(),
      mi: date.getUTCMinutes(),
      s: date.getUTCSeconds(),
      /** 0 is Sunday. */
      dow: date.getUTCDay(),
    }
  }

  return {
    now,
    parts,
    /** 2026-11-09 */
    day(time?: number) {
      const { y, m, d } = parts(time)
      return [String(y).padStart(4, '0'), two(m), two(d)].join('-')
    },
    /** 09:05 */
    hm(time?: number) {
      const { h, mi } = parts(time)
      return `${two(h)}:${two(mi)}`
    },
    /** Whole minutes by which the server is ahead; null where it isn't known. */
    skewed() {
      const found = difference()
      return found === undefined ? null : Math.round(found / 60_000) || 0
    },
    /** The difference was measured again. */
    fresh() {
      readAt = Number.NEGATIVE_INFINITY
    },
  }
}

const two = (number: number) => String(number).padStart(2, '0')
