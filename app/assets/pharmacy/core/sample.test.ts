/*
 * Proves that the sample data of the pharmacy holds together: takings against invoices, debts
 * against credit sales, stock against batches, purchases against returns. The first four tests
 * each wire up their own modules through openSample and compare figures that reach them by
 * different routes. The main branch often goes its own way, since its stock is read from the items
 * while the other branches read theirs from a sample table. The last test needs none of this and
 * checks the generator of larger pharmacies instead.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createDrugList } from '../../drugs/drug-list.rules.ts'
import { people, pharmacyNames } from '../../sample/people.ts'
import { createBranchBatches } from '../branches/branch-batches.rules.ts'
import type { BranchOrder, BranchPurchase, BranchSupplierReturn } from '../branches/branch-records.ts'
import { createBranches } from '../branches/branches.rules.ts'
import { sampleBranches } from '../branches/sample.ts'
import { sampleBranchStock, samplePlaces } from '../branches/sample-places.ts'
import { createCustomers } from '../customers/customers.rules.ts'
import { sampleCustomers } from '../customers/sample.ts'
import { sampleSuppliers } from '../purchasing/sample.ts'
import { createItems } from '../stock/items.rules.ts'
import { sampleStock } from '../stock/sample.ts'
import { sampleTills } from '../tills/sample.ts'
import { sampleMoves } from '../tills/sample-activity.ts'
import { drw } from '../tills/shift-figures.rules.ts'
import { createTills, type Invoice } from '../tills/tills.rules.ts'
import { createSampleClock } from './clock.ts'
import type { PaymentKind } from './constants.rules.ts'
import { generateDays, generatePharmacy } from './generate.ts'

/**
 * The main branch has to stay first, because slice(1) stands for the other branches in the tests
 * below.
 */
const BRANCHES = ['main', 'karvesh', 'tolvan']

function openSample() {
  const clock = createSampleClock(() => 0)
  const language = () => 'en' as const
  const items = createItems({ db: createDrugList(language), clock, language, sample: sampleStock() })
  const customers = createCustomers({ language, sample: sampleCustomers() })
  const tills = createTills({ clock, sample: sampleTills() })
  const places = samplePlaces()
  const stock = sampleBranchStock()
  const moves = sampleMoves()
  const branches = createBranches({
    ...{ clock, language, items, customers, tills, scope: () => 'all', sample: sampleBranches() },
    identity: { me: people.fenra.n, place: pharmacyNames },
    neighbours: {
      BRANCHES: () => places,
      // Main's packs are asked of the items at each call, so a batch added during a test counts at
      // once. An item that another branch doesn't list counts as 0.
      branchQty: (branch, item) => (branch === 'main' ? items.packs(item) : (stock[branch]?.[item] ?? 0)),
      // The wrapper is needed: brBatches is a const declared further down that itself needs
      // branches. Naming it directly here would throw, as would calling this neighbour before
      // openSample has reached that line.
      brBatches: (branch) => brBatches(branch),
      MOVES: () => moves,
    },
  })
  const brBatches = createBranchBatches({ items, bd: branches.bd, qtyIn: branches.qtyIn, places: () => places })
  return { items, customers, branches, places }
}

const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + amount, 0)

test('the sample day adds up at every branch', () => {
  const { branches, customers } = openSample()
  for (const id of BRANCHES) {
    const { day, shift, inv, moves, debts, hist, week } = branches.bd(id)
    // The day's invoices come in two lists, and only both together match the count and the sales
    // of the day.
    const invoices = [...inv, ...branches.olderInv(id)]
    const paid = (kind: PaymentKind) => sum(invoices.filter(({ pay }) => pay === kind).map(({ total }) => total))
    // What mixed invoices brought in, parted into cash and card. A branch without a split gets
    // zeros, and then must have no mixed takings either.
    const mixed = branches.splitOf(id) ?? { cash: 0, card: 0 }

    assert.equal(invoices.length, day.n, id)
    // A number that occurs twice, even once in each list, makes the set smaller than the day's
    // count.
    assert.equal(new Set(invoices.map(({ no }) => no)).size, day.n, id)
    assert.equal(sum(invoices.map(({ total }) => total)), day.sales, id)
    assert.equal(shift.cash + shift.card + shift.credit, day.sales, id)
    // The shift has no figure for mixed payment, so its parts are added to cash and card. A mixed
    // sale of 10,000 split into 6,000 and 4,000 raises cash by 6,000 and card by 4,000, and must
    // appear as 10,000 in the last place.
    assert.deepEqual(
      [paid('cash') + mixed.cash, paid('card') + mixed.card, paid('credit'), paid('mixed')],
      [shift.cash, shift.card, shift.credit, mixed.cash + mixed.card],
      id,
    )
    // A total of 1,250 passes; 0 and 1,100 don't.
    assert.ok(
      invoices.every(({ total }) => total > 0 && total % 250 === 0),
      id,
    )
    assert.equal(sum(moves.map(({ amt }) => amt)) + shift.cash, drw(shift), id)

    // The space before the 8 matters: without it, 18 Nov and 28 Nov would match too.
    const yesterday = hist.filter(({ day: [, en] }) => en.includes(' 8 Nov'))
    // The week's figures are in thousands, so a last entry of 1,250 has to meet sales of
    // 1,250,000.
    assert.equal(sum(yesterday.map(({ sales }) => sales)), (week.at(-1) ?? 0) * 1000, id)

    // Debts are keyed by the Arabic name, the same key that creditByCustomer uses.
    const owed = new Map(debts.map(({ name, debt }) => [name[0], debt]))
    // Only main also takes in the customers' own accounts, which replace a listed debt of the same
    // name.
    for (const customer of Object.values(customers.PATIENTS)) if (id === 'main') owed.set(customer.ar, customer.debt)
    // A debt may exceed the day's credit, but not fall below it. Somebody who owes nothing on
    // record fails with the first credit sale.
    for (const [name, credit] of creditByCustomer(invoices)) {
      // The care home has an account of its own.
      if (name !== 'دار رعاية السنديان')
        assert.ok(credit <= (owed.get(name) ?? 0), `${id}: ${name} bought for ${credit}`)
    }
  }

  function creditByCustomer(invoices: Invoice[]) {
    const credit = new Map<string, number>()
    for (const { pay, who, pid = '', total } of invoices) {
      // An invoice carries either a pair of names or the id of a customer. If neither leads to a
      // name, the credit is gathered under undefined, which fails above since no such debtor is
      // found.
      const name = Array.isArray(who) ? who[0] : customers.PATIENTS[pid]?.ar
      if (pay === 'credit') credit.set(name, (credit.get(name) ?? 0) + total)
    }
    return credit
  }
})

test('stock, prescriptions and returns agree', () => {
  const { branches, customers, items, places } = openSample()
  // An item without a barcode stays in the list, so that it fails the pattern below instead of
  // being passed over.
  const barcodes = Object.values(items.P).map((item) => item?.bc ?? '')
  assert.equal(items.items().length, 23)
  assert.equal(new Set(barcodes).size, 23)
  for (const barcode of barcodes) {
    assert.match(barcode, /^2\d{12}$/)
    // The check digit of an EAN-13 code: digits weigh 1 and 3 in turn from the left, and the sum
    // must end in 0. For 2000000000008 that is 2 + 8 = 10.
    assert.equal(sum([...barcode].map((digit, place) => Number(digit) * (place % 2 ? 3 : 1))) % 10, 0, barcode)
  }
  assert.deepEqual(
    branches.lowItems('main').map(({ id }) => id),
    ['amoxiclav', 'simvastatin', 'spironolactone', 'insulin', 'hydrocortisone'],
  )

  for (const { no, pat, st } of branches.RX) {
    const { pid, items: lines } = branches.rxDetails[no] ?? { pid: '', items: [] }
    const { ar, en } = customers.PATIENTS[pid] ?? {}
    assert.deepEqual([ar, en], [...pat], no)
    // Lines that ask for more packs than main has. Only a prescription in state "part" may have
    // one, and it must be the insulin.
    const missing = lines.filter(([id, packs]) => items.packs(id) < packs).map(([id]) => id)
    assert.deepEqual(missing, st === 'part' ? ['insulin'] : [], no)
  }

  for (const { v } of branches.scRows('ret')) {
    // Two packs at 3,000 must give a return of 6,000. An unknown item counts as 0 and so leaves
    // the sum short.
    assert.equal(sum(v.it.map(([id, packs]) => packs * (items.P[id]?.price ?? 0))), v.amt, v.no)
  }

  for (const { id, expired } of places.slice(1)) {
    const rows = branches.scBatches(id)
    const past = rows.filter(({ dl }) => dl < 0).map(({ d, b }) => [d.id, b.no])
    // Both sides are sorted because the order of the batches is not what is tested.
    assert.deepEqual(past.sort(), expired.sort(), id)
    for (const { id: item } of items.items()) {
      // A batch with dl 0 still counts as stock; only those below 0 were set aside above.
      const units = sum(rows.filter(({ d, dl }) => d.id === item && dl >= 0).map(({ b }) => b.q))
      // Batches count in strips, branches in packs: 25 strips at 10 to the pack must be listed as
      // 2.5. An item without strips counts one to one.
      assert.equal(units / (items.P[item]?.strips ?? 1), branches.qtyIn(id, item), `${id}: ${item}`)
    }
  }
})

test('the stock’s figures are counted from what is listed', () => {
  const { branches, items } = openSample()
  const packs = () => sum(items.items().map(({ id }) => items.packs(id)))
  // A function, not a value, so that the figures are counted afresh after the batch is added.
  const figures = () => [branches.bd('main').items, branches.bd('main').units, branches.stockValue()]
  const before = figures()
  assert.deepEqual(before.slice(0, 2), [23, packs()])
  items.addBatch('warfarin', { exp: '2028-01', q: 6, cost: 5000 })
  const [kinds, units, value = 0] = figures()
  // The item was known already, so the kinds stay at 23. The value grows by two packs at 5,000,
  // the six units being counted as three to a pack.
  assert.deepEqual([kinds, units, value - (before[2] ?? 0)], [23, packs(), 10_000])
  for (const id of BRANCHES.slice(1)) {
    assert.equal(branches.bd(id).units, sum(items.items().map((item) => branches.qtyIn(id, item.id))), id)
  }
})

test('purchases of the other branches agree', () => {
  const { branches, items } = openSample()
  for (const id of BRANCHES.slice(1)) {
    const record = branches.bd(id)
    const purchases = record.pinv as BranchPurchase[]
    for (const { no, sup, total, paid, ret } of purchases) {
      // With a total of 100,000 and 70,000 paid, at most 30,000 can have been returned.
      assert.ok(sampleSuppliers[sup] && paid + ret <= total, no)
    }
    for (const { no, it = [], total, n } of record.po as BranchOrder[]) {
      // An unknown item turns the sum into NaN, and the comparison below then fails. An order may
      // list just some of its lines, hence "at most" for both cost and count.
      const known = sum(it.map(([item, packs]) => packs * (items.P[item]?.cost ?? Number.NaN)))
      assert.ok(known <= total && it.length <= n, no)
    }
    for (const { no, inv, sup, st, qty, cost } of record.pret as BranchSupplierReturn[]) {
      const purchase = purchases.find((one) => one.no === inv)
      assert.equal(purchase?.sup, sup, no)
      // Goods sent back reduce the purchase only once the supplier has credited them; until then
      // its ret must be 0.
      assert.equal(purchase?.ret, st === 'credited' ? qty * cost : 0, no)
    }
  }
})

test('a generated pharmacy is the same each time and its invoices add up', () => {
  const pharmacy = generatePharmacy(1500)
  assert.deepEqual(generatePharmacy(1500), pharmacy)
  assert.equal(new Set(Object.values(pharmacy.stock).map(({ bc }) => bc)).size, 1500)
  // Months count from 0, so this is 9 November, and the one day before it is the 8th.
  const [day] = generateDays(pharmacy, { before: new Date(2026, 10, 9), days: 1 })
  assert.equal(day?.iso, '2026-11-08')
  for (const { no, total, sold } of day?.invoices ?? []) {
    // An invoice without lines adds up to 0 and fails unless its total is 0 as well.
    assert.equal(sum(sold?.lines.map(({ rev }) => rev) ?? []), total, no)
  }
})
