// Today's record of a branch: who sold how much. The sample's books start from it.

import type { DayParts, DayRecord, History } from '../tills/day-parts.rules.ts'
import type { Branches } from './branches.rules.ts'

export function createSampleDays(
  branches: Pick<Branches, 'bd' | 'TWO'>,
  dayParts: () => Pick<DayParts, 'amOf'>,
): History {
  // Filled at the first request, with plain numbers, so later changes in the branch's day leave
  // these starting figures as they were.
  const records = new Map<string, DayRecord>()

  function today(branch: string): DayRecord {
    const { day, by } = branches.bd(branch)
    const two = branches.TWO[branch]
    // Without two shifts, or without a morning part, the whole day goes to one name.
    const am = two && dayParts().amOf(branch)
    if (!am) return { by: [{ name: by, s: day.sales, n: day.n }] }
    // The second row is the remainder, so both add up to the day's sales and invoice count.
    return {
      by: [
        { name: two.am, s: am.sales, n: am.n },
        { name: two.pm, s: day.sales - am.sales, n: day.n - am.n },
      ],
    }
  }

  return {
    rec(branch, day) {
      if (day !== 0) return
      const record = records.get(branch) ?? today(branch)
      records.set(branch, record)
      return record
    },
  }
}
