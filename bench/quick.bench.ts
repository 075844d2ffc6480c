/*
 * Builds a pharmacy's records without a browser or a disk and measures the processor time of its
 * live layer on this thread. Publishing is averaged over many rounds, while sweeps and audits are
 * measured slice by slice. Timers do not wait: the layer's tasks go into a list, and idle runs
 * those that are due on a clock that jumps ahead. All steps share one layer and one stock, so the
 * sales of earlier steps are still there in later ones.
 */
import { createLive } from '../app/assets/cloud/live/factory.rules.ts'
import type { LiveUnit } from '../app/assets/cloud/live/unit.rules.ts'
import { createDrugList } from '../app/assets/drugs/drug-list.rules.ts'
import { createClock } from '../app/assets/pharmacy/core/clock.ts'
import { generateDays, generatePharmacy } from '../app/assets/pharmacy/core/generate.ts'
import { createInvoiceDays } from '../app/assets/pharmacy/counter/invoice-days.rules.ts'
import { createJournal } from '../app/assets/pharmacy/counter/journal.rules.ts'
import { createNumbers } from '../app/assets/pharmacy/counter/numbers.rules.ts'
import { counterUnits } from '../app/assets/pharmacy/counter/units.rules.ts'
import { createCustomers } from '../app/assets/pharmacy/customers/customers.rules.ts'
import { customerUnits } from '../app/assets/pharmacy/customers/units.rules.ts'
import { createWriters } from '../app/assets/pharmacy/identity/writers.rules.ts'
import { createBatchRecords } from '../app/assets/pharmacy/stock/batch-records.rules.ts'
import { createItems } from '../app/assets/pharmacy/stock/items.rules.ts'
import { stockUnits } from '../app/assets/pharmacy/stock/units.rules.ts'
import { createTills } from '../app/assets/pharmacy/tills/tills.rules.ts'
import { print } from './measure.ts'

const FRAME = 1000 / 60
const ROUNDS = 300

/** This thread's own time, without other programs'. Some systems count it in steps of 4 ms: only sums are exact. */
function spent() {
  const { user, system } = process.threadCpuUsage()
  // Node counts this time in microseconds; everything here is in milliseconds.
  return (user + system) / 1000
}

/** What the live layer takes from a person who works, with 15,000 items and 30,000 invoices. */
export async function measure() {
  const { layer, sell, idle } = openPage()
  layer.start()
  const publish = (change: () => void) => {
    let time = 0
    // Twenty rounds warm up uncounted. Dividing the sum of the other 300 gives a usable mean even
    // where a single round reads as 0 or 4 ms. The change itself is made before the clock is read.
    for (let round = -20; round < ROUNDS; round++) {
      change()
      const from = spent()
      layer.fast()
      if (round >= 0) time += spent() - from
    }
    return time / ROUNDS
  }
  print(
    'live: a click or key press that changes nothing',
    publish(() => {}),
  )
  print('live: a sale', publish(sell))

  const slices: number[] = []
  // 200 presses stand 90 ms apart on the simulated clock, and every twentieth comes with a sale,
  // so ten sales fall into the sweeps.
  for (let press = 0; press < 200; press++) {
    if (press % 20 === 0) sell()
    layer.fast()
    slices.push(...idle(90))
  }
  const late = slices.filter((time) => time > FRAME).length
  print('live: longest slice of a sweep while somebody types', Math.max(...slices))
  print(`live: slices of ${slices.length} that were longer than a frame`, late, '')
  // A simulated minute lets open work finish first, so that its slices do not count in the twenty
  // minutes that follow.
  idle(60_000)
  print('live: longest slice of an audit', Math.max(...idle(1_200_000)))
  // The figures only mean something if an audit really ran and found nothing that the quick
  // publishing had missed.
  if (!layer.stat.audits || layer.stat.missed)
    throw new Error(`${layer.stat.audits} audits, ${layer.stat.missed} missed`)
}

function openPage() {
  const day = new Date(2026, 10, 9)
  const clock = createClock({ real: true, day, now: () => day, ms: () => 1, min: () => 0 })
  const pharmacy = generatePharmacy(15_000)
  const runTag = () => 'aaaaarun'
  const items = createItems({ db: createDrugList(() => 'en'), clock, language: () => 'en', batchChanged() {} })
  Object.assign(items.P, pharmacy.stock)
  const customers = createCustomers({ language: () => 'en' })
  Object.assign(customers.PATIENTS, pharmacy.customers)
  const tills = createTills({ clock })
  const journal = createJournal({ clock, by: () => ['نور', 'Noor'] })
  const numbers = createNumbers({ clock, invoices: tills.INVOICES })
  const days = createInvoiceDays({ clock, tills, journal, customers })
  for (const { iso, invoices } of generateDays(pharmacy, { before: day, perDay: 83 })) days.past.set(iso, invoices)
  const batches = createBatchRecords({ clock, items, runTag, isShared: () => true, isManagerAccount: () => true })
  const units: Record<string, object> = {
    ...stockUnits({ items, batches }),
    ...customerUnits({ customers, mayAcknowledge: () => true }),
    ...counterUnits({
      ...{ real: true, days, journal, numbers, runTag },
      sales: { sales: [], cur: () => 0, restore() {} },
      writers: createWriters({ real: true, team: () => [] }),
    }),
  }

  let tasks: { at: number; run(): void }[] = []
  /** Waiting costs nothing here. */
  let skipped = 0
  // The layer's clock is the processor time spent plus the waits jumped over. With the clock at
  // 100 and a task due at 150, skipped grows by 50 and the task runs at once.
  const ticks = () => spent() + skipped
  const live = createLive({
    store: () => ({
      on: true,
      // This store starts empty and answers every write with success, so no storage work gets into
      // the figures.
      read: () => null,
      rows: () => [],
      put: () => true,
      del: () => true,
      rest: () => true,
      kept: () => null,
    }),
    ...{ storage: undefined, boot: () => undefined, account: () => null, now: Date.now, random: Math.random },
    timers: {
      ticks,
      after(wait, run) {
        const task = { at: ticks() + wait, run }
        tasks.push(task)
        // Cancelling removes this very object, so another task due at the same time stays.
        return () => {
          tasks = tasks.filter((other) => other !== task)
        }
      },
    },
    connect: () => () => {},
    onStored() {},
    onHide() {},
    onSync() {},
    announce() {},
    warn: console.warn,
    error: console.error,
  })
  const layer = live.create({ key: 'tavrel.ph.live' })
  for (const [name, unit] of Object.entries(units)) layer.reg(name, unit as LiveUnit)

  const ids = Object.keys(items.P)
  let number = 0
  return {
    layer,
    /** Three items from the middle of the stock. */
    sell() {
      number++
      const [sold] = days.past.values().next().value ?? []
      if (sold) tills.INVOICES.unshift({ ...structuredClone(sold), no: `INV-${number}`, d: clock.iso })
      // The first sale takes the ids at indexes 7001 to 7003, the next one those from 7002. An
      // item without a batch loses no stock but still gets its journal line.
      for (const id of ids.slice(7_000 + number, 7_003 + number)) {
        const [batch] = items.P[id]?.b ?? []
        if (batch) batch.q--
        journal.log('sale', id, -1, `INV-${number}`)
      }
    },
    /** Answers how long each step took that the page's idle time was used for. */
    idle(time: number) {
      const times: number[] = []
      const end = ticks() + time
      for (;;) {
        // Sorted anew for each step, because a task that runs may add others. Tasks due at the
        // same time keep the order in which they were added.
        const next = tasks.toSorted((one, other) => one.at - other.at)[0]
        if (!next || next.at > end) break
        tasks = tasks.filter((task) => task !== next)
        // A task that is overdue adds nothing here, so the clock never goes back.
        skipped += Math.max(0, next.at - ticks())
        const from = spent()
        next.run()
        times.push(spent() - from)
      }
      // The clock moves on to the end even when no task was left, so each call takes at least the
      // time it was given.
      skipped += Math.max(0, end - ticks())
      return times
    },
  }
}
