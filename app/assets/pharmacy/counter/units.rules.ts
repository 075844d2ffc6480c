// How the counter's records travel: invoices and their numbers, what the day wrote down, and this PC's open sales.
import type { Shape } from '../../cloud/live/shape.rules.ts'
import type { ListUnit, RisingUnit, RowsUnit, ValueUnit } from '../../cloud/live/unit.rules.ts'
import { isDay } from '../book/entry.rules.ts'
import { PAY } from '../core/constants.rules.ts'
import type { Writers } from '../identity/writers.rules.ts'
import type { Invoice } from './invoice.rules.ts'
import { checkInvoice } from './invoice-check.rules.ts'
import type { InvoiceDays } from './invoice-days.rules.ts'
import type { Journal, LoyaltyEntry, StockEvent } from './journal.rules.ts'
import type { Numbers } from './numbers.rules.ts'
import type { Sale, Sales } from './sale.rules.ts'

export interface CounterUnitOptions {
  real: boolean
  days: InvoiceDays
  journal: Journal
  numbers: Numbers
  sales: Pick<Sales, 'sales' | 'cur' | 'restore'>
  writers: Writers
  /** This run of the page; none without a live layer. */
  runTag: () => string | undefined
}

export function counterUnits(options: CounterUnitOptions) {
  const { journal, numbers, sales, runTag } = options

  /** Which run of a page wrote the record: this one, when nobody has said so. */
  function tagOf(record: { dv?: string }) {
    record.dv ||= runTag() ?? ''
    return record.dv
  }

  const seq: RisingUnit = {
    max: () => ({ inv: numbers.seq }),
    up(_name, number) {
      numbers.seq = number
    },
  }
  const ev: ListUnit<StockEvent> = {
    arr: () => journal.EVENTS,
    key: (event) => `${event.type}|${event.id}|${event.ref ?? ''}|${event.packs}|${tagOf(event)}`,
    front: true,
    cold: 0,
    log: true,
    apart: true,
    shape: { type: 's', id: 's', packs: 'n' },
  }
  const loy: ListUnit<LoyaltyEntry> = {
    arr: () => journal.LOYALTY,
    key: (entry) => [entry.pid, entry.ref, entry.pts, tagOf(entry)].join('|'),
    front: true,
    cold: 0,
    log: true,
    shape: { pid: 's', pts: 'n' },
  }
  const cart: ValueUnit<{ sales: Sale[]; cur: number }> = {
    cold: 0,
    mine: true,
    // What the lines and their customers are known by comes first.
    rank: 1,
    val: () => ({ sales: sales.sales, cur: sales.cur() }),
    set: sales.restore,
  }
  return { inv: invoices(options, tagOf), seq, ev, loy, cart }
}

const isPayment = (pay: unknown) => typeof pay === 'string' && Object.hasOwn(PAY, pay)

const SOLD: Shape = {
  ...{ no: 's', total: 'n+', pay: isPayment, 'who?': 's', 'dev?': 's', 'cashIn?': 'n+', 'disc?': 'n+' },
  lines: [{ id: 's', q: 'n+', rev: 'n', cost: 'n', u: 'n+' }],
  'other?': [{ name: 's', q: 'n+', rev: 'n', cost: 'n' }],
}

function invoices({ real, days, writers }: CounterUnitOptions, tagOf: (invoice: Invoice) => string): RowsUnit<Invoice> {
  // Two PCs may take one number at the same moment: each sale has its writer in its key.
  const key = (invoice: Invoice) => (invoice.sold ? `${invoice.no}~${tagOf(invoice)}` : invoice.no)
  return {
    rows: () => days.lists().flatMap((list) => list.map((invoice) => [key(invoice), invoice] as const)),
    parts: days.lists,
    key,
    cold: 0,
    log: true,
    shape: {
      ...{ no: 's', total: 'n+', pay: isPayment, pid: 's', 'items?': 'n+', 'time?': 's', 'd?': isDay },
      ...{ 'who?': 's', 'dev?': 's', 'sold?': SOLD },
    },
    ok: (invoice, current, _key, writer) => checkInvoice(invoice, current, writer, { real, ...writers }),
    leave(invoice, _key, writer) {
      if (!real || !writer || writer === '?ok' || !invoice.sold || writers.isMgrUid(writer)) return true
      return days.isRenumbered(invoice) || 'a posted invoice is not deleted'
    },
    add: days.add,
    del: days.remove,
    after: days.recount,
  }
}
