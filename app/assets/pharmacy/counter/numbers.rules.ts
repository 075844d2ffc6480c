// Invoice numbers: "INV-2611-0660" is year and month, then a number that runs on over the months.
import type { PharmacyClock } from '../core/clock.ts'
import type { Invoice } from './invoice.rules.ts'

export interface NumbersOptions {
  clock: Pick<PharmacyClock, 'real' | 'ym'>
  invoices: readonly Pick<Invoice, 'no'>[]
}

export type Numbers = ReturnType<typeof createNumbers>

export function createNumbers({ clock, invoices }: NumbersOptions) {
  const numbers = {
    /** The next running number. Windows of a workplace share the highest; a refused sale gives its own back. */
    seq: clock.real ? 1 : 660,

    nextNo() {
      let no: string
      do no = `INV-${clock.ym}-${String(numbers.seq++).padStart(4, '0')}`
      while (invoices.some((invoice) => invoice.no === no))
      return no
    },
  }
  return numbers
}

/** The running number; 0 without one. */
export const noSeq = (no: string) => Number(/-(\d+)$/.exec(no)?.[1] ?? 0)

/** Up to and with the last hyphen. */
export const noPre = (no: string) => no.slice(0, no.lastIndexOf('-') + 1)

/** Newest first. */
export function noDesc(a: string, b: string) {
  return greaterFirst(noPre(a), noPre(b)) || noSeq(b) - noSeq(a) || greaterFirst(a, b)
}

export const greaterFirst = (a: string, b: string) => (a < b ? 1 : a > b ? -1 : 0)
