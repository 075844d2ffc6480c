import { isWeight, type Size } from './tree.rules.ts'

/** Half a pixel more or less is no difference. */
export const TOLERANCE = 0.5

/**
 * The lengths of neighbours that share an extent: fixed sizes first, and weights share what is left. Together they fill
 * the extent; only where the minimums need more than there is does everybody get less.
 */
export function share(sizes: Size[], minimums: number[], available: number, maximums: number[]) {
  const least = (at: number) => minimums[at] ?? 0
  const most = (at: number) => Math.max(least(at), maximums[at] || Number.POSITIVE_INFINITY)
  const lengths = sizes.map((size, at) =>
    isWeight(size) ? 0 : Math.max(least(at), Math.min(most(at), Number.parseFloat(size))),
  )
  const weighted = [...sizes.keys()].filter((at) => isWeight(sizes[at]))
  const last = sizes.length - 1
  if (weighted.length) shareByWeight(lengths, available - sum(lengths))
  else lengths[last] = Math.max(least(last), (lengths[last] ?? 0) + available - sum(lengths))

  for (let at = last; at >= 0 && sum(lengths) > available + TOLERANCE; at--) {
    if (!isWeight(sizes[at])) lengths[at] = Math.max(least(at), (lengths[at] ?? 0) + available - sum(lengths))
  }
  const total = sum(lengths)
  if (total > available + TOLERANCE) return lengths.map((length) => (length * Math.max(0, available)) / total)
  const flexible = weighted[0] ?? last
  if (total < available - TOLERANCE) lengths[flexible] = (lengths[flexible] ?? 0) + available - total
  return lengths

  /** Who meets a limit keeps to it, and the others share anew. */
  function shareByWeight(lengths: number[], left: number) {
    const open = new Set(weighted)
    for (let settled = false; !settled; ) {
      settled = true
      const weights = sum([...open].map(weight))
      const rest = left - sum(weighted.filter((at) => !open.has(at)).map((at) => lengths[at] ?? 0))
      for (const at of [...open]) {
        const length = weights ? (rest * weight(at)) / weights : 0
        const isShort = length < least(at)
        const isLong = length > most(at) && [...open].some((other) => other !== at && !maximums[other])
        lengths[at] = isShort ? least(at) : isLong ? most(at) : length
        if (!isShort && !isLong) continue
        open.delete(at)
        settled = false
      }
    }
  }

  function weight(at: number) {
    return (sizes[at] as number) || 1
  }
}

const sum = (lengths: number[]) => lengths.reduce((total, length) => total + length, 0)
