/*
 * Sets up a counter on which a test can complete sales without a real cash book. `openTill` wires
 * one set of tills, journal, prescriptions and customers into the completion options and returns
 * the same objects, so a test sees directly what a sale changed. Entries that the book takes
 * gather in `posted`, reported reasons in `failures` and activity rows in `log`. A test calls
 * `state` before and after a completion to compare the two.
 */
import type { BookEntry, NewEntry } from '../book/entry.rules.ts'
import { createSampleClock } from '../core/clock.ts'
import { type PrescriberId, prescribers, samplePrescriptions } from '../prescriptions/sample.ts'
import { sampleTills } from '../tills/sample.ts'
import { oneTill } from '../tills/till-devices.rules.ts'
import { createTills } from '../tills/tills.rules.ts'
import { type CompletionOptions, completeSale } from './complete.rules.ts'
import { openCounter } from './counter.fixture.ts'
import { createJournal } from './journal.rules.ts'
import type { Sale } from './sale.rules.ts'

interface Situation extends Partial<CompletionOptions> {
  /** With an account. */
  real?: boolean
  /** Why the cash book refuses an entry, asked before any is posted and again at each. */
  why?: (entry: NewEntry) => string
  /**
   * Makes `bookRow` return null for an entry, which is how a failure shows up after `why` has
   * raised no objection.
   */
  fails?: (entry: NewEntry) => boolean
  sample?: Sale[]
}

/** The sample pharmacy's counter with its till, prescriptions and a cash book that keeps what it took. */
export function openTill({ real = false, why = () => '', fails = () => false, sample, ...options }: Situation = {}) {
  const clock = { ...createSampleClock(() => 0), real }
  const tills = createTills({ clock, sample: sampleTills() })
  // The counter gets the invoice list of these tills, so both see a completed sale.
  const counter = openCounter({ invoices: tills.INVOICES, ...(sample && { sample }) })
  const journal = createJournal({ clock, by: () => ['سنان', 'Sinan'] })
  const queue = samplePrescriptions()
  const posted: NewEntry[] = []
  const failures: string[] = []
  const log: unknown[] = []
  // Later spreads win: the test's own options come last and replace whole parts, such as
  // `pricing`.
  const completion: CompletionOptions = {
    ...{ clock, tills, journal, queue, devices: oneTill() },
    ...{ items: counter.items, customers: counter.customers, basket: counter, pricing: counter, sales: counter },
    numbers: counter.numbers,
    session: {
      ses: () => ({ dev: 'D1', who: 'fenra', role: 'owner', since: '', log: [] }),
      meName: () => ['سنان', 'Sinan'],
      actLog: (...row) => log.unshift(row),
    },
    who: { recWho: () => 'fenra', opNow: () => undefined, isManagerAccount: () => true },
    prescriber: (id) => prescribers[id as PrescriberId]?.n,
    money: {
      bookWhy: why,
      bookRow(entry) {
        if (fails(entry)) return null
        posted.push(entry)
        return entry as BookEntry
      },
      bookFail: (_entry, reason) => failures.push(reason),
    },
    ...options,
  }
  return {
    ...{ ...counter, tills, journal, queue, posted, failures, log, completion },
    // The default is worked out at each call, so after `openSale` it is the newly opened sale that
    // completes.
    complete: (sale = counter.sale()) => completeSale(sale, completion),
    /** Everything that a sale may change. */
    state: () =>
      JSON.stringify([
        ...[counter.items.P, counter.customers.PATIENTS, counter.sales, counter.numbers.seq],
        ...[tills, journal, queue, log],
      ]),
  }
}
