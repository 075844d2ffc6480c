/*
 * Four windows, two on each of two PCs, make random edits to the same few records, with
 * publishing, passing time and deliveries mixed in at random. Each has page data of its own, so
 * they agree only if the layers carry the changes across. Once all is settled, the pages are
 * compared with each other and then with pages newly opened on each PC. One seeded generator
 * chooses the edits and is handed to the world too, so that a seed named in a failure can be run
 * again.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createWorld } from './layers.fixture.ts'
import type { LiveUnit } from './unit.rules.ts'

interface Customer {
  name: string
  tags?: string[]
}
interface Sale {
  no: string
  of: Customer | null
  lines: { id: number; q: number }[]
}

/** A page with each kind of data: a cold map, a hot list that refers to it, records that merge, counters, a setting. */
function createPage() {
  const customers: Record<string, Customer> = {}
  const sales: Sale[] = []
  const seen: { id: string; by: string[] }[] = []
  const setting = { currency: 'IQD', rate: 1 }
  // Equal on every page, because a counter publishes only its difference from this start: 1,040
  // here goes out as 40.
  const amounts = { cash: 1_000, card: 0 }
  const numbers = { inv: 0 }
  const units: Record<string, LiveUnit> = {
    sale: unit<Sale>({ arr: () => sales, key: ({ no }) => no, front: true, cold: 0, shape: { no: 's' } }),
    customer: unit<Customer>({ map: () => customers }),
    seen: unit<{ id: string; by: string[] }>({
      ...{ arr: () => seen, key: ({ id }) => id, dels: false, cold: 0 },
      // The union is sorted, so either order of arrival gives one text: p1, p3 with p2, p3 is p1,
      // p2, p3 both ways.
      merge: (current, received) => ({ ...received, by: [...new Set([...current.by, ...received.by])].sort() }),
      own: () => true,
    }),
    setting: unit<typeof setting>({ val: () => setting, set: (value) => Object.assign(setting, value) }),
    amounts: { sum: () => amounts, put: (name, value) => Object.assign(amounts, { [name]: value }), cold: 0 },
    numbers: { max: () => numbers, up: (name, value) => Object.assign(numbers, { [name]: value }) },
  }
  // The order of records is left out of the comparison. `refers` tests identity: a sale must hold
  // the very object in `customers`, which equal texts wouldn't prove.
  const shown = () => ({
    ...{ customers: sorted(Object.entries(customers)), seen: sorted(seen), setting, amounts, numbers },
    sales: sorted(sales),
    refers: sales.every(({ of }) => !of || Object.values(customers).includes(of)),
  })
  return { customers, sales, seen, setting, amounts, numbers, units, shown }
}

const unit = <R>(unit: LiveUnit<R>) => unit as LiveUnit
const sorted = (list: readonly object[]) => list.map((one) => JSON.stringify(one)).sort()

type Page = ReturnType<typeof createPage>

function edit(page: Page, below: (limit: number) => number) {
  const { customers, sales, seen, setting, amounts, numbers } = page
  // Six ids for four windows, so that edits often meet in one record.
  const id = `c${below(6)}`
  const edits = [
    () => {
      customers[id] ??= { name: '' }
      customers[id].name = `n${below(1000)}`
    },
    () => {
      // Before the deletion, or a sale would hold a customer that is no longer in the map and
      // `refers` would be false.
      for (const sale of sales) if (sale.of === customers[id]) sale.of = null
      delete customers[id]
    },
    () => {
      const no = `s${below(8)}`
      if (!sales.some((sale) => sale.no === no)) sales.unshift({ no, of: customers[id] ?? null, lines: [] })
      // Both rise even where the sale exists already. Cash adds up across windows, while `inv`
      // keeps the highest: two windows that go from 0 to 1 end at 1.
      amounts.cash += below(100)
      numbers.inv++
    },
    () => sales[below(8)]?.lines.unshift({ id: below(9), q: below(9) }),
    () => sales.splice(below(8), 1),
    () => {
      const record = seen.find((record) => record.id === id) ?? { id, by: [] }
      if (!seen.includes(record)) seen.push(record)
      record.by = [...new Set([...record.by, `p${below(9)}`])].sort()
    },
    () => {
      setting.rate = below(2000)
    },
    () => {
      amounts.card -= below(50)
    },
  ]
  edits[below(edits.length)]?.()
}

test('windows and PCs that change the same records at the same time end with the same data, on the page and stored', () => {
  for (let seed = 1; seed <= 60; seed++) {
    const random = createRandom(seed)
    const below = (limit: number) => Math.floor(random() * limit)
    const world = createWorld(random)
    const pcs = ['aaaaa', 'bbbbb'].map(world.addPc)
    const windows = [...pcs, ...pcs].map((pc) => {
      const page = createPage()
      const window = pc.open(page.units)
      window.layer.start()
      return { page, window }
    })
    for (let round = 0; round < 60; round++) {
      const { page, window } = windows[below(windows.length)] ?? assert.fail()
      edit(page, below)
      // Half of the rounds call `soon`, three eighths publish at once, and one eighth leaves the
      // edit for a later look.
      if (below(2)) window.layer.soon()
      else if (below(4)) window.layer.publish()
      if (!below(3)) world.pass(below(400))
      if (!below(4)) world.deliver()
    }
    // Edits that no round has published yet must go out before the world settles.
    for (const { window } of windows) window.layer.publish()
    world.settle()
    const [first, ...others] = windows.map(({ page }) => page.shown())
    for (const other of others) assert.deepEqual(other, first, `seed ${seed}`)
    for (const pc of pcs) {
      const page = createPage()
      const { layer, log } = pc.open(page.units)
      layer.start()
      assert.deepEqual(page.shown(), first, `seed ${seed}: the next start`)
      // What a start has applied must count as sent, or every start would send it all again.
      assert.equal(layer.publish(), 0, `seed ${seed}: what was stored is published again`)
      assert.deepEqual(log, [])
    }
    for (const { window } of windows) assert.deepEqual([window.log, window.layer.publish()], [[], 0])
  }
})

function createRandom(seed: number) {
  let state = seed * 2_654_435_769
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    // The unsigned shift keeps the result from 0 to below 1. A negative one would give `below`
    // negative places.
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4_294_967_296
  }
}
