// Which batches the stock screen lists.
import { latinDigits } from '../../wording/numbers.rules.ts'
import { norm } from '../../wording/search.rules.ts'
import type { BatchRow } from '../branches/branches.rules.ts'
import type { DrugRow, Items } from './items.rules.ts'

/** "30", "90" and "180": good for at most so many days more. */
export type BatchFilter = 'all' | 'expired' | '30' | '90' | '180'

export function passes(days: number, filter: BatchFilter) {
  if (filter === 'all') return true
  return filter === 'expired' ? days < 0 : days >= 0 && days <= Number(filter)
}

export function countBatches(rows: readonly BatchRow[]) {
  const counts = { all: rows.length, expired: 0, 30: 0, 90: 0, 180: 0 }
  for (const { dl } of rows) {
    if (dl < 0) counts.expired++
    else for (const most of [30, 90, 180] as const) if (dl <= most) counts[most]++
  }
  return counts
}

export function createBatchSearch({ P, bname }: Pick<Items, 'P' | 'bname'>) {
  /** What is searched for the batches of an item: a key must not put 15,000 names together again. */
  const names = new Map<DrugRow, string>()
  /** By the names as they are written: they outlive the sales that redraw the list. */
  const forms = new Map<string, string>()

  function namesOf(row: DrugRow) {
    let text = names.get(row)
    if (text === undefined) {
      const written = [row.ar, row.en, row.brand, P[row.id]?.bar, bname(row)].join(' · ')
      text = forms.get(written) ?? norm(written)
      forms.set(written, text)
      names.set(row, text)
    }
    return text
  }

  return {
    /** Tells whether the typed text is in the names of an item or in the batch number. */
    matching(typed: string) {
      const text = norm(typed)
      const isNumber = createNumberTest(typed)
      return (row: DrugRow | undefined, no: string) => !text || (!!row && namesOf(row).includes(text)) || isNumber(no)
    },
    /** Names may have changed. */
    forget: () => names.clear(),
  }
}

/** Tells whether the typed text is in a number, as it stands or with its Arabic digits read. */
export function createNumberTest(typed: string) {
  const text = typed.trim().toLowerCase()
  const latin = latinDigits(text)
  return (no = '') => {
    const number = no.toLowerCase()
    return number.includes(latin) || number.includes(text)
  }
}
