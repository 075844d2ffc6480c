/*
 * Fills a fixture store through one live layer, then opens a second layer on the same store, which
 * has to bring the invoices back. The second one is timed for its start, for a sale published in
 * two ways and for a received record. Both come from the same helper, which joins the layer to the
 * store and registers stock as a map and invoices as an array.
 */
import { createLive } from '../app/assets/cloud/live/factory.rules.ts'
import type { LiveUnit } from '../app/assets/cloud/live/unit.rules.ts'
import { openPc } from '../app/assets/cloud/stores.fixture.ts'
import { generateDays, generatePharmacy } from '../app/assets/pharmacy/core/generate.ts'
import type { Invoice } from '../app/assets/pharmacy/counter/invoice.rules.ts'
import type { StockRecord } from '../app/assets/pharmacy/stock/stock-record.rules.ts'
import { median, print } from './measure.ts'

const STORE = 'tavrel.ph.live'

/** What a page with 15,000 items and 30,000 invoices pays for its live layer. */
export async function measure() {
  const ends: (() => void)[] = []
  // Collects the clean-up functions that the fixture hands over; they run after the last figure.
  const pc = openPc({ after: (end) => void ends.push(end as () => void) })
  const pharmacy = generatePharmacy(15_000)
  const days = [...generateDays(pharmacy, { before: new Date(2026, 10, 9), perDay: 83 })]
  const first = open(pc, pharmacy.stock, [])
  first.layer.start()
  // The layer was started with an empty array, so the publish below meets 30,000 invoices that it
  // has not seen.
  first.invoices.push(...days.flatMap(({ invoices }) => invoices).slice(0, 30_000))
  first.layer.publish()
  print('live: first publish of 30,000 invoices', first.layer.stat.last)

  // This layer gets its own copy of the stock and an empty array, so the invoices counted after
  // the start can only have come from the store.
  const { layer, stock, invoices } = open(pc, structuredClone(pharmacy.stock), [])
  layer.start()
  if (invoices.length !== 30_000) throw new Error(`${invoices.length} invoices came back`)
  print('live: start with 15,000 items and 30,000 invoices', layer.boot.ms ?? 0)
  const items = Object.keys(stock)
  let number = 0
  const sell = () => {
    number++
    const [sold] = invoices
    if (sold) invoices.unshift({ ...structuredClone(sold), no: `INV-${number}` })
    // Neighbouring sales overlap: the first raises the prices at indexes 1 to 3, the second those
    // at 2 to 4.
    for (const id of items.slice(number, number + 3)) if (stock[id]) stock[id].price += 250
  }
  const publish = async (step: () => unknown) => {
    const times: number[] = []
    await median(() => {
      sell()
      step()
      // Takes the layer's own figure, because the time around the whole step would include making
      // the sale.
      times.push(layer.stat.last)
    }, 10)
    return times.sort((one, other) => one - other)[5] ?? 0
  }
  print('live: a sale published quickly', await publish(layer.fast))
  print('live: a sale published by a look at everything', await publish(layer.publish))
  // The number and the first invoice are read when this runs, after the sales above, so it sends
  // the newest invoice. Turning it into JSON counts in the time.
  const received = () => layer.receive([['inv', `INV-${number}`, JSON.stringify(invoices[0])]], { src: 'tab' })
  print('live: a record received', await median(received, 10))
  for (const end of ends) end()
}

function open(pc: ReturnType<typeof openPc>, stock: Record<string, StockRecord>, invoices: Invoice[]) {
  const { stores } = pc.open()
  // The after timer below never runs what it is given, so nothing that the layer puts off happens
  // by itself here.
  const live = createLive({
    store: () => ({
      on: true,
      read: () => stores.read(STORE),
      rows: (names) => stores.rows(STORE, names),
      put: (records) => stores.put(STORE, records),
      del: (names) => stores.del(STORE, names),
      rest: (fields) => stores.rest(STORE, fields),
      kept: () => stores.kept(STORE),
    }),
    ...{ storage: undefined, boot: () => undefined, account: () => null, now: Date.now, random: Math.random },
    timers: { ticks: () => performance.now(), after: () => () => {} },
    connect: () => () => {},
    onStored() {},
    onHide() {},
    onSync() {},
    announce() {},
    warn: console.warn,
    error: console.error,
  })
  const layer = live.create({ key: STORE })
  layer.reg('item', { map: () => stock, cold: 0, dels: false } satisfies LiveUnit<StockRecord>)
  layer.reg('inv', {
    ...{ arr: () => invoices, key: ({ no }) => no, front: true, cold: 0, log: true, shape: { no: 's', total: 'n+' } },
  } satisfies LiveUnit<Invoice>)
  return { layer, stock, invoices }
}
