// Which of the device database's key-value rows a page may read and write: those by which a device comes back as itself.

export const MIRRORED_KEYS: ReadonlySet<string> = new Set([
  'tavrel.account',
  'tavrel.auth',
  'tavrel.lang',
  'tavrel.theme',
  'tavrel.cloud.wp',
  'tavrel.cloud.who',
  'tavrel.cloud.device',
  'tavrel.cloud.on',
  'tavrel.cloud.skew',
  ...['ph', 'doc', 'lab', 'desk', 'clinic'].flatMap((page) => [`tavrel.${page}.dev`, `tavrel.${page}.devid`]),
])

/** The number of changes so far. Pages read it and never write it. */
const COUNT = '#n'

const MOST_PAIRS = 64
/** In characters; a value must be shorter. */
const TOO_LONG = 4_000_000

type Pair = [key: string, value: string | null]

/** The rows that pages see. The others are the shell's own, and hold secrets. */
export function pickMirrored(rows: Record<string, string>) {
  return Object.fromEntries(Object.entries(rows).filter(([key]) => key === COUNT || MIRRORED_KEYS.has(key)))
}

/** A page's list of changes, when all of it may be written. */
export function readPairs(list: unknown): Pair[] | undefined {
  return Array.isArray(list) && list.length <= MOST_PAIRS && list.every(isPair) ? list : undefined
}

function isPair(pair: unknown): pair is Pair {
  if (!Array.isArray(pair) || pair.length !== 2 || !MIRRORED_KEYS.has(pair[0])) return false
  const value: unknown = pair[1]
  return value === null || (typeof value === 'string' && value.length < TOO_LONG)
}
