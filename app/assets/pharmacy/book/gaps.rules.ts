// Sales whose money the book lacks, each with the entries that put it right. A manager adds them.
import type { Pair } from '../../wording/pair.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { Invoice, SoldRecord } from '../counter/invoice.rules.ts'
import type { ShiftMarker } from '../tills/till-state.rules.ts'
import { HERE } from '../tills/tills.rules.ts'
import { drawerOf, safeOf } from './accounts.rules.ts'
import type { Book } from './book.rules.ts'
import { fixId, momentOf, type NewEntry } from './entry.rules.ts'
import { missRows, missWhere } from './missing.rules.ts'
import type { SaleRow } from './sale-rows.rules.ts'

export interface BookGap {
  id: string
  d: string
  t: string | null
  what: Pair
  amt: number
  /** With fixed ids: a gap that two PCs close leaves each entry once. */
  rows: NewEntry[]
  /** What "It did not happen" does. */
  drop?: () => void
  done?: (posted: unknown[]) => void
}

export interface GapOptions {
  clock: Pick<PharmacyClock, 'iso'>
  book: Pick<Book, 'all' | 'touching'>
  markers: Readonly<Record<string, ShiftMarker>>
  /** Today's and those of past days. */
  invoices: readonly Invoice[]
  /** This PC's device id, with which the tags of its own records begin. */
  device: string
  /** This PC's till. */
  till: string
  isOpen: (till: string) => boolean
  sellerOf: (sold: SoldRecord) => Pair
}

const LABELS: Record<SaleRow['kind'], Pair> = {
  sale: ['بيع نقدي', 'Cash sale'],
  card: ['بيع بالبطاقة', 'Card sale'],
  credit: ['بيع آجل', 'Credit sale'],
}

export function saleGaps(options: GapOptions): BookGap[] {
  const { clock, book, markers, invoices, device, till, isOpen } = options
  const tillOf = ({ dev, sold }: Invoice) => dev ?? sold?.dev ?? till
  const momentOfSale = ({ d, time }: Invoice) => ({ d: d ?? clock.iso, t: time ?? null })

  /** Another PC adds what it sold today, and an open shift may still be posting. */
  function isSkipped(invoice: Invoice) {
    const moment = momentOfSale(invoice)
    if (moment.d === clock.iso && !invoice.dv?.startsWith(device)) return true
    const marker = markers[tillOf(invoice)]
    return !!marker && isOpen(tillOf(invoice)) && momentOf(moment) >= momentOf(marker)
  }

  return missRows(invoices, book.all, isSkipped).map(({ v, row }) => {
    const moment = momentOfSale(v)
    const key = `${v.no}~${v.dv ?? ''}`
    const base = { ...moment, dev: tillOf(v), by: options.sellerOf(v.sold as SoldRecord), br: HERE }
    const note: Pair = [`قيد مستدرك — ${v.no}`, `Added later — ${v.no}`]
    const rows: NewEntry[] = [{ ...base, ...row, id: fixId(key, row.kind), note }]
    if (row.kind === 'sale') {
      const drawer = drawerOf(base.dev)
      const where = missWhere(moment, drawer, markers[base.dev], book.touching(drawer))
      const back = { ...base, id: fixId(key, 'back'), amt: row.amt, from: drawer }
      if (where) rows.push({ ...back, ...returned(where, v.no) })
    }
    const [label, labelEn] = LABELS[row.kind]
    const what: Pair = [`${label} ${v.no}`, `${labelEn} ${v.no}`]
    return { id: `sale:${key}:${row.kind}`, ...moment, what, amt: row.amt, rows }
  })
}

function returned(where: 'owner' | 'safe', no: string): NewEntry {
  if (where === 'safe') {
    const note: Pair = [`إلى الخزنة — قيد مستدرك ${no}`, `To the safe — added later ${no}`]
    return { to: safeOf(HERE), kind: 'deposit', note }
  }
  const note: Pair = [
    `عكس مساهمة سدّت نقص القيد — ${no}`,
    `Takes back the contribution that covered the missing row — ${no}`,
  ]
  return { to: 'owner', kind: 'wd', note }
}
