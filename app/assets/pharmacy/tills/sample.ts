// The sample day at the main branch, 9 November 2026 at 20:30. The invoices before the listed ones are made from these
// figures (earlier-invoices.rules.ts).
import type { Invoice } from '../counter/invoice.rules.ts'
import type { ShiftFigures } from './shift-figures.rules.ts'
import type { DayFigures } from './tills.rules.ts'

/** New records at each call, since a page changes them. */
export const sampleTills = (): { day: DayFigures; shift: ShiftFigures; invoices: Invoice[] } =>
  structuredClone({ day, shift, invoices })

const day: DayFigures = { sales: 763_750, n: 83 }

const shift: ShiftFigures = {
  open: true,
  since: '08:02',
  opening: 150_000,
  cash: 486_500,
  card: 212_750,
  credit: 64_500,
  out: 35_000,
  ret: 0,
  adj: 0,
}

const invoices: Invoice[] = [
  { no: 'INV-2611-0659', time: '20:21', pid: 'walkin', items: 2, pay: 'cash', total: 9_000 },
  { no: 'INV-2611-0658', time: '20:12', pid: 'talib', items: 4, pay: 'card', total: 22_250 },
  { no: 'INV-2611-0657', time: '20:01', pid: 'walkin', items: 1, pay: 'cash', total: 3_250 },
  { no: 'INV-2611-0656', time: '19:47', pid: 'hala', items: 2, pay: 'credit', total: 12_250 },
  { no: 'INV-2611-0655', time: '19:38', pid: 'walkin', items: 5, pay: 'cash', total: 17_500 },
  { no: 'INV-2611-0654', time: '19:25', pid: 'kawthar', items: 2, pay: 'cash', total: 7_000, rx: 1 },
  { no: 'INV-2611-0653', time: '19:12', pid: 'walkin', items: 3, pay: 'card', total: 14_750 },
]
