// Which copies stay.
import type { Copy } from './copy.ts'

const DAY = 24 * 60 * 60 * 1000
const GIB = 1024 ** 3

type Dated = Pick<Copy, 'id' | 'at' | 'kind' | 'group'>

/** The ids that stay: of this workplace some of each age, of others the newest few. */
export function keepers(copies: readonly Dated[], now: number, group: string) {
  const kept = new Set<string>()
  const keep = (some: Dated[]) => {
    for (const { id } of some) kept.add(id)
  }

  for (const [of, all] of Map.groupBy(newestFirst(copies), (copy) => copy.group)) {
    if (of !== group) {
      keep(all.filter(isBefore).slice(0, 3))
      keep(all.filter(isRegular).slice(0, 2))
      continue
    }
    const real = all.filter(({ at }) => !isAhead(at, now))
    const regular = real.filter(isRegular)
    keep(regular.slice(0, 3))
    keep(newestOfEach(regular, localDay).slice(0, 7))
    keep(newestOfEach(regular, week).slice(0, 4))
    const before = real.filter(isBefore)
    keep(before.slice(0, 3))
    // Whoever tries one copy after another has the day's work in the first of these.
    const today = before[0] && localDay(before[0].at)
    keep(before.filter(({ at }) => localDay(at) === today).slice(-1))
    keep(all.filter(({ at }) => isAhead(at, now)).slice(0, 2))
  }
  return kept
}

/** More than a day from now: the clock was wrong then, or is now. */
export const isAhead = (at: number, now: number) => at > now + DAY

/** Earlier than this program: with a dead battery the clock begins anew, and tells no copy's age. */
export const isUnset = (now: number) => now < Date.UTC(2023, 0)

/** How many bytes all copies may take, by the free ones of their disk (null: unknown) and those in use. */
export function sizeLimit(free: number | null, used: number) {
  return free === null ? 4 * GIB : Math.max(0, Math.min(4 * GIB, (free + used) / 5))
}

/** The ids that go, oldest first, until the others and the bytes already taken fit the limit. */
export function overLimit(kept: readonly (Dated & Pick<Copy, 'size'>)[], limit: number, taken: number, group: string) {
  const sorted = newestFirst(kept)
  const safe = new Set([
    ...sorted.filter((copy) => copy.group === group).slice(0, 2),
    // Of a workplace that this PC has left there may be nothing else.
    ...Map.groupBy(sorted.filter(isBefore), (copy) => copy.group)
      .values()
      .map(([newest]) => newest),
  ])
  const gone: string[] = []
  let total = taken + kept.reduce((sum, { size }) => sum + size, 0)
  for (const copy of sorted.reverse()) {
    if (total <= limit) break
    if (safe.has(copy)) continue
    gone.push(copy.id)
    total -= copy.size
  }
  return gone
}

const isBefore = ({ kind }: Dated) => kind === 'before'
const isRegular = ({ kind }: Dated) => kind !== 'before'

const newestFirst = <T extends Dated>(copies: readonly T[]) => copies.toSorted((a, b) => b.at - a.at)

const newestOfEach = (sorted: Dated[], span: (at: number) => string | number) =>
  [...Map.groupBy(sorted, ({ at }) => span(at)).values()].map(([newest]) => newest as Dated)

const localDay = (at: number) => new Date(at).toDateString()

/** From Monday, 00:00 UTC; 1 January 1970 was a Thursday. */
const week = (at: number) => Math.floor((at / DAY + 3) / 7)
