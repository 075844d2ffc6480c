// The invoices that other PCs wrote, each in the list of its day, and what the day's figures make of them.
import type { PharmacyClock } from '../core/clock.ts'
import type { Customers } from '../customers/customers.rules.ts'
import type { Tills } from '../tills/tills.rules.ts'
import type { Invoice, SoldRecord } from './invoice.rules.ts'
import type { Journal } from './journal.rules.ts'
import { noDesc } from './numbers.rules.ts'

export interface InvoiceDaysOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso'>
  tills: Pick<Tills, 'INVOICES' | 'day' | 'profit'>
  journal: Pick<Journal, 'SOLD'>
  customers: Pick<Customers, 'PATIENTS' | 'expect'>
}

export type InvoiceDays = ReturnType<typeof createInvoiceDays>

const MOST_NAMED = 6

export function createInvoiceDays({ clock, tills, journal: { SOLD }, customers }: InvoiceDaysOptions) {
  const { INVOICES } = tills
  /** Of earlier days, newest first. */
  const past = new Map<string, Invoice[]>()
  let version = 0

  const lists = () => [INVOICES, ...past.values()]

  function listOf(day: string) {
    const known = past.get(day)
    if (known) return known
    const made: Invoice[] = []
    past.set(day, made)
    return made
  }

  return {
    past,
    lists,
    /** Rises whenever invoices arrived. */
    invV: () => version,

    add(invoice: Invoice) {
      if (invoice.pid && !customers.PATIENTS[invoice.pid]) customers.expect(invoice.pid)
      if (clock.real && invoice.d && invoice.d !== clock.iso) {
        insert(listOf(invoice.d), invoice)
        return
      }
      // Sales of this PC stand where they were made, so today's lists may be out of order.
      INVOICES.unshift(invoice)
      INVOICES.sort(newestFirst)
      if (!invoice.sold) return
      SOLD.unshift(invoice.sold)
      SOLD.sort(newestFirst)
    },

    remove(invoice: Invoice) {
      for (const list of lists()) take(list, invoice)
      if (invoice.sold) take(SOLD, invoice.sold)
    },

    /** Whether the same sale stands here under a later number. */
    isRenumbered: ({ no, dv }: Invoice) =>
      lists().some((list) => list.some((other) => other.dv === dv && other.was?.includes(no))),

    /** After invoices arrived. */
    recount() {
      version++
      if (!clock.real) return
      tills.day.sales = INVOICES.reduce((sum, { total }) => sum + total, 0)
      tills.day.n = INVOICES.length
      tills.profit = Math.round(SOLD.reduce((sum, sold) => sum + profitOf(sold), 0))
    },

    /** Numbers that several sales carry. */
    duplicates() {
      if (!clock.real) return []
      const times = new Map<string, number>()
      for (const { no, sold } of lists().flat()) if (sold) times.set(no, (times.get(no) ?? 0) + 1)
      return [...times]
        .filter(([, count]) => count > 1)
        .slice(0, MOST_NAMED)
        .map(([no, count]) => `invoice number ${no} is carried by ${count} sales`)
    },
  }
}

const newestFirst = (a: { no: string }, b: { no: string }) => noDesc(a.no, b.no)

/** Into a list that is in order; before those of the same number. Most come in order, or in the opposite one. */
function insert<T extends { no: string }>(list: T[], record: T) {
  const [first, last] = [list[0], list.at(-1)]
  if (!first || newestFirst(first, record) >= 0) return void list.unshift(record)
  if (last && newestFirst(last, record) < 0) return void list.push(record)
  let [from, to] = [0, list.length]
  while (from < to) {
    const middle = (from + to) >> 1
    if (newestFirst(list[middle] as T, record) < 0) from = middle + 1
    else to = middle
  }
  list.splice(from, 0, record)
}

function take<T>(list: T[], record: T) {
  const place = list.indexOf(record)
  if (place >= 0) list.splice(place, 1)
}

const profitOf = ({ lines, other }: SoldRecord) =>
  [...lines, ...(other ?? [])].reduce((sum, { rev, cost }) => sum + rev - cost, 0)
