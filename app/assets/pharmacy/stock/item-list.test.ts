/*
 * Runs createItemList over five made-up items and checks which ids come out, and in which order.
 * `find` builds a fresh list at each call from stubs, takes up the branch in view, then searches
 * with the given filters laid over noFilters(). The result is one string of ids joined by spaces,
 * so a case compares content and order at once. Days until expiry come from a fixed table, which
 * keeps the outcome independent of today's date.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createItemList, type ItemFilters, inForce, noFilters } from './item-list.rules.ts'

const [GONE, SOON, LATER, FAR] = ['2026-10', '2026-12', '2027-01', '2027-12'] as const
const DAYS: Record<string, number> = { [GONE]: -9, [SOON]: 25, [LATER]: 80, [FAR]: 400 }

/** Items by name: expiries of their batches, packs, price and cost. */
const stock: Record<string, [expiries: string[], packs: number, price: number, cost: number]> = {
  aspirin: [[FAR], 120, 2250, 1600],
  insulin: [[GONE], 0, 28_500, 26_250],
  gift: [[], 0, 500, 0],
  calcium: [[LATER, GONE], 9, 7500, 5500],
  syrup: [[SOON, FAR], 30, 2000, 1400],
}

function find(filters: Partial<ItemFilters>, branch = 'main') {
  const P = Object.fromEntries(
    Object.entries(stock).map(([id, [expiries, , price, cost]]) => {
      // A batch holds 1 whatever the packs column says, so insulin, with 0 packs, is found as
      // expired and not as an item without batches.
      const b = expiries.map((exp) => ({ no: exp, exp, q: 1 }))
      return [id, { price, cost, b, cat: 'pain', loc: `${id[0]}-01` }]
    }),
  )
  const packs = (id: string) => stock[id]?.[1] ?? 0
  const list = createItemList({
    items: {
      P,
      bname: ({ id }: { id: string }) => id,
      daysLeft: (exp: string) => DAYS[exp],
      margin: ({ price, cost }: { price: number; cost: number }) => ((price - cost) / cost) * 100,
      isCtl: (id: string) => id === 'syrup',
    } as never,
    branches: {
      qtyOf: packs,
      lowBrs: (id) => (packs(id) < 10 ? ['main'] : []),
      scIds: () => [branch],
      scBatches: () => [{ d: { id: 'aspirin' }, b: { no: '1', exp: GONE, q: 1 }, dl: -9, br: branch }] as never,
    },
  })
  // Has to come before find: it decides whether batches are read from the item itself or from
  // scBatches.
  list.look()
  const rows = Object.keys(stock).map((id) => ({ id }) as never)
  return list
    .find(rows, { ...noFilters(), ...filters }, new Intl.Collator('en'))
    .map(({ row }) => row.id)
    .join(' ')
}

test('filters meet, and what has no value is sorted last both ways', () => {
  // In the margin cases insulin comes to 8.6, calcium 36.4, aspirin 40.6 and syrup 42.9. Gift has
  // no cost and so no margin.
  const cases: [filters: Partial<ItemFilters>, found: string][] = [
    [{}, 'aspirin insulin gift calcium syrup'],
    [{ stock: 'low', price: [1000, 10_000] }, 'calcium'],
    [{ stock: 'out' }, 'insulin gift'],
    [{ expiry: 'expired' }, 'insulin calcium'],
    [{ expiry: '30' }, 'syrup'],
    [{ expiry: '90' }, 'calcium syrup'],
    [{ expiry: 'none' }, 'gift'],
    [{ type: 'controlled' }, 'syrup'],
    [{ shelf: ' A-0 ' }, 'aspirin'],
    [{ margin: [0] }, 'aspirin insulin calcium syrup'],
    [{ sort: 'margin' }, 'insulin calcium aspirin syrup gift'],
    [{ sort: 'margin', isDown: true }, 'syrup aspirin calcium insulin gift'],
    [{ sort: 'expiry' }, 'insulin syrup calcium aspirin gift'],
    [{ sort: 'expiry', isDown: true }, 'aspirin calcium syrup insulin gift'],
    [{ sort: 'name', isDown: true }, 'syrup insulin gift calcium aspirin'],
  ]
  for (const [filters, found] of cases) assert.equal(find(filters), found, JSON.stringify(filters))
  assert.equal(find({ expiry: 'expired' }, 'karvesh'), 'aspirin', 'of the branch in view')
  // Stock and price count, the sort doesn't.
  assert.equal(inForce({ ...noFilters(), stock: 'low', price: [1000], sort: 'name' }), 2)
})
