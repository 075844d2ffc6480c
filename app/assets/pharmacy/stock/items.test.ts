/*
 * Checks the stock rules of `createItems` on a pharmacy that sells one medicine, with a clock that
 * stands still. Each test builds its own pharmacy from a list of batches and then reads
 * quantities, values or names from it. Some change the records in between, because the answers
 * must follow `P` without any further call. The expected numbers all rest on the default item: 10
 * strips in a pack, bought at 1200 and sold at 1500.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createDrugList } from '../../drugs/drug-list.rules.ts'
import type { Language } from '../../wording/pair.rules.ts'
import { createClock } from '../core/clock.ts'
import { type Batch, createItems, type StockRecord } from './items.rules.ts'

/**
 * `fields` is spread last, so a test can replace any default, even the batches.
 */
const item = (b: Batch[], fields: Partial<StockRecord> = {}): StockRecord => ({
  ...{ bar: 'وارمزرا', price: 1500, cost: 1200, strips: 10, min: 2, loc: 'A-01', cat: 'cardio' },
  ...{ quick: 0, rate: 1, sup: 0, onOrder: 0, bc: '2000000000017', b, ...fields },
})

/**
 * Months of a `Date` count from 0, so the default day is 9 November 2026. The drug list is made
 * anew on each call, since `createItems` adds rows to it and sets its `label`.
 */
function pharmacy(b: Batch[], { day = new Date(2026, 10, 9), language = 'ar' as Language, real = false } = {}) {
  const clock = createClock({ real, day, now: () => day, ms: () => day.getTime(), min: () => 0 })
  const db = createDrugList(() => language)
  return createItems({ db, clock, language: () => language, sample: { warfarin: item(b) } })
}

test('A batch sells through the last day of its month', () => {
  // November ends 21 days after the 9th. The last case crosses a leap year: 31 days of January and
  // 29 of February make 60.
  const cases: [day: Date, exp: string, left: number, sells: boolean][] = [
    [new Date(2026, 10, 9), '2026-11', 21, true],
    [new Date(2026, 10, 9), '2026-10', -9, false],
    [new Date(2026, 10, 30), '2026-11', 0, true],
    [new Date(2026, 11, 1), '2026-11', -1, false],
    [new Date(2027, 11, 31), '2028-02', 60, true],
  ]
  // Each day needs a new pharmacy: the current month and the cached days are fixed for one.
  for (const [day, exp, left, sells] of cases) {
    const shop = pharmacy([{ no: 'A', exp, q: 10 }], { day })
    assert.deepEqual([shop.daysLeft(exp), shop.stock('warfarin')], [left, sells ? 10 : 0], `${day} ${exp}`)
  }
})

test('The earliest batch sells first, and covers what was sold beyond the records', () => {
  const late = { no: 'late', exp: '2027-03', q: 20 }
  const early = { no: 'early', exp: '2026-12', q: 10 }
  const gone = { no: 'gone', exp: '2026-01', q: -4 }
  const held = { no: 'held', exp: '2026-11', q: 50, hold: true } as const
  // The later batch stands first, so that the selling order can only come from the expiry dates.
  // Neither the held batch nor the expired one may count.
  const shop = pharmacy([late, early, gone, held, { no: 'old', exp: '2026-10', q: 50 }])
  const P = shop.P.warfarin as StockRecord
  // The pharmacy works on copies of the sample's batches, so changes must go through `P`. `effQ`
  // also finds a batch by identity, not by its number.
  const [sold, first, next] = [P.b[2], P.b[1], P.b[0]] as [Batch, Batch, Batch]
  const state = () => [
    shop.sellable('warfarin').map(({ no }) => no),
    shop.effQ(first, P),
    shop.effQ(next, P),
    shop.stock('warfarin'),
    shop.packs('warfarin'),
  ]
  // The 4 units sold beyond the records come off the earliest batch: 10 - 4 = 6. The stock is 10 +
  // 20 - 4 = 26 units, which is 2 whole packs. The negative batch counts although it has expired.
  assert.deepEqual(state(), [['early', 'late'], 6, 20, 26, 2])
  sold.q = -13
  // 13 missing units use up the early batch and take 3 from the late one, which leaves 17.
  assert.deepEqual(state(), [['late'], 0, 17, 17, 1])
  sold.q = -45
  // 45 missing against 30 on the shelf leave nothing to sell, but the stock shows the debt of 15.
  // Packs are cut towards zero: -1.5 becomes -1.
  assert.deepEqual(state(), [[], 0, 0, -15, -1])
})

test('Received units join the batch of their printed number and expiry, and get one of their own otherwise', () => {
  const shop = pharmacy([{ no: 'AB12', exp: '2027-03', q: 30 }])
  const receive = (no: string, exp: string, q: number, cost?: number) => shop.addBatch('warfarin', { no, exp, q, cost })
  // Case and spaces don't separate two numbers. The cost is averaged by units, and the old batch
  // counts at the item's cost: (30 × 1200 + 10 × 1000) / 40 = 1150.
  assert.deepEqual(receive('ab 12', '2027-03', 10, 1000), { no: 'AB12', exp: '2027-03', q: 40, cost: 1150 })
  // With another expiry the number is taken already, so the expiry is added to it and `lot` keeps
  // the printed one.
  assert.deepEqual(receive('ab 12', '2027-05', 5), { no: 'ab 12/2027-05', exp: '2027-05', q: 5, lot: 'ab 12' })
  assert.equal(receive('AB12', '2027-05', 5)?.q, 10)
  // Another medicine's printed number may look like a number that was made here.
  assert.equal(receive('ab 12/2027-05', '2027-05', 1)?.no, 'ab 12/2027-05/2027-05')
  assert.equal(receive('C|1:2 <b>', '2027-05', 1)?.no, 'C-1-2 b')
  // Both texts are cut to the same 40 characters, yet the two batches need different numbers; the
  // check for duplicates below covers them.
  const long = receive('L'.repeat(50), '2027-05', 1)
  const longToo = receive('L'.repeat(50), '2027-06', 1)
  assert.deepEqual([long?.no.length, longToo?.no.length, longToo?.lot], [40, 40, 'L'.repeat(40)])
  const made = [receive('', '2027-05', 1), receive(' ', '2027-05', 1)]
  assert.match(made[0]?.no ?? '', /^R-X-[0-9A-Z]+$/)
  const numbers = shop.P.warfarin?.b.map(({ no }) => no) ?? []
  assert.equal(new Set(numbers).size, numbers.length)
  assert.equal(receive('A', '2027-13', 1), undefined)
  assert.equal(shop.addBatch('unknown', { no: 'A', exp: '2027-01', q: 1 }), undefined)
})

test('Each batch is valued at its own cost', () => {
  const shop = pharmacy([
    { no: 'own', exp: '2027-03', q: 20, cost: 900 },
    { no: 'free', exp: '2027-03', q: 20, cost: 0 },
    { no: 'none', exp: '2027-03', q: 5 },
    { no: 'oversold', exp: '2027-03', q: -20 },
  ])
  // 20 units are 2 packs at 900. A cost of 0 stays 0 and isn't replaced by the item's. 5 units are
  // half a pack at 1200, and the oversold batch takes nothing off.
  assert.equal(shop.itemValue('warfarin'), 2 * 900 + 0 + 600)
})

test('The expected profit follows the prices and leaves out what has expired', () => {
  const shop = pharmacy([
    { no: 'own', exp: '2027-03', q: 20, cost: 900 },
    { no: 'none', exp: '2027-03', q: 5 },
    { no: 'expired', exp: '2020-03', q: 50 },
  ])
  const profit = (price: number) => {
    Object.assign(shop.P.warfarin ?? {}, { price })
    return shop.itemProfit('warfarin')
  }
  // At 2000 the packs bring 2 × (2000 - 900) and the half pack 800 / 2. At 1000 the half pack
  // loses 100, as it cost 1200 a pack.
  assert.deepEqual([profit(2000), profit(1000)], [2 * 1100 + 400, 2 * 100 - 100])
})

test('Items carry the name of the page language, and an own name in both', () => {
  for (const [language, name] of [
    ['ar', 'وارمزرا'],
    ['en', 'Warmezra'],
  ] as const) {
    const shop = pharmacy([], { language })
    const [row] = shop.items()
    assert.ok(row && shop.items().length === 1)
    // `createItems` puts its own naming on the drug list, so the list's label must agree with the
    // pharmacy's.
    assert.equal(shop.DB.label?.(row), name)
    Object.assign(shop.P.warfarin ?? {}, { nameOverride: 'A < B' })
    assert.match(String(shop.title(row)), /^A &lt; B /)
  }
})

test('A real pharmacy starts without sample stock and without sample directions', () => {
  const shop = pharmacy([{ no: 'A', exp: '2027-03', q: 1 }], { real: true })
  // The sample gives no stock here, but its trade names remain for the search.
  assert.deepEqual([Object.keys(shop.P), shop.ARN], [[], { warfarin: 'وارمزرا' }])
  assert.ok(shop.DB.drugs.length === 23 && shop.DB.drugs.every((row) => row.sig.ar + row.sig.en + row.dur.en === ''))
})
