/*
 * Two pharmacies run side by side in one process, change the same stock apart and are then joined,
 * to check that both end with the same amounts, expiries and price. `openPc` builds one device
 * around a single warfarin batch of 50, the tests change its items and batches, and `meet` lets
 * two devices exchange what they hold. The last test needs no second device: it hands records
 * straight to `pc.arrive` and looks at the answer and at what is kept for later.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { meet, play } from '../../cloud/live/play.fixture.ts'
import { createDrugList } from '../../drugs/drug-list.rules.ts'
import { createClock } from '../core/clock.ts'
import { createBatchRecords } from './batch-records.rules.ts'
import { createItems, type StockRecord } from './items.rules.ts'
import { stockUnits } from './units.rules.ts'

/**
 * Item id and batch number joined by a bar: corrections are made and arrive under this key, and a
 * bare 'A' is answered with 'not a batch'.
 */
const KEY = 'warfarin|A'

function openPc(device: string) {
  const day = new Date(2026, 10, 9)
  // An object, not a number, so that a test can move one device's clock on after it was built.
  const time = { ms: 1000 }
  const clock = createClock({ real: true, day, now: () => day, ms: () => time.ms, min: () => 0 })
  const items = createItems({
    ...{ db: createDrugList(() => 'en'), clock, language: () => 'en' },
    // `batches` is declared below and itself needs `items`. The arrow looks it up only when
    // called, so nothing may report a batch change before both exist.
    batchChanged: (id, batch) => batches.batchChanged(id, batch),
  })
  const batches = createBatchRecords({
    ...{ clock, items, runTag: () => `${device}run`, isShared: () => true, isManagerAccount: () => true },
  })
  const fields = { bar: '', price: 1500, cost: 1200, strips: 10, min: 2, loc: 'A-01', cat: 'cardio' } as const
  const item: StockRecord = {
    ...{ ...fields, quick: 0, rate: 1, sup: 0, onOrder: 0, bc: '1' },
    b: [{ no: 'A', exp: '2027-05', q: 50 }],
  }
  items.P.warfarin = item
  return { items, batches, item, time, pc: play(stockUnits({ items, batches }), { device }) }
}

const units = ({ items }: ReturnType<typeof openPc>) => items.P.warfarin?.b.map(({ no, q }) => [no, q])

test('sales and deliveries that two PCs made apart all count', () => {
  const [here, there] = [openPc('aaaaa'), openPc('bbbbb')]
  // The first meeting gives both a common start; what follows is then a change against the same
  // 50.
  meet(here.pc, there.pc)
  const sell = (pc: typeof here, sold: number) => {
    const [batch] = pc.items.P.warfarin?.b ?? []
    if (batch) batch.q -= sold
  }
  sell(here, 2)
  sell(there, 3)
  here.items.addBatch('warfarin', { no: 'B', exp: '2027-08', q: 20, cost: 900 })
  there.items.addBatch('warfarin', { no: 'B', exp: '2027-06', q: 5 })
  there.item.price = 1750
  meet(here.pc, there.pc)
  // Amounts travel as changes: 50 − 2 − 3 = 45 for A and 20 + 5 = 25 for B. If one side's total
  // replaced the other's, A would be 48 or 47.
  for (const pc of [here, there]) {
    assert.deepEqual(units(pc), [
      ['A', 45],
      ['B', 25],
    ])
    assert.equal(pc.items.batchFind('warfarin', 'B')?.exp, '2027-06', 'the earlier of two expiries')
    assert.deepEqual(
      pc.batches.severalExpiries().map(({ exs }) => exs),
      [['2027-06', '2027-08']],
    )
    assert.equal(pc.items.P.warfarin?.price, 1750)
  }
})

test('of two corrections the earlier one wins everywhere, until a further one', () => {
  const [here, there] = [openPc('aaaaa'), openPc('bbbbb')]
  meet(here.pc, there.pc)
  // `here` corrects at 1000 and `there` at 2000, so +10 stands and −5 is dropped: 60 on both, not
  // 55. The −1 that follows is made after they met and counts from 60, giving 59.
  there.time.ms = 2000
  here.batches.fix(KEY, 10)
  there.batches.fix(KEY, -5)
  meet(here.pc, there.pc)
  assert.deepEqual([units(here), units(there)], [[['A', 60]], [['A', 60]]])
  there.batches.fix(KEY, -1)
  meet(here.pc, there.pc)
  assert.deepEqual([units(here), units(there)], [[['A', 59]], [['A', 59]]])
})

test('what arrives of the stock is held against its item and its key', () => {
  const { pc, batches, items } = openPc('aaaaa')
  pc.publish()
  const batch = { id: 'new', no: 'N', exp: '2027-01' }
  const cases: [unit: string, key: string, record: object, outcome: string][] = [
    ['bat', 'new|N', batch, 'waits for its item'],
    ['bat', 'warfarin|N', { ...batch, id: 'warfarin', no: 'M' }, 'the batch is not under its own number'],
    ['bat', 'warfarin|N', { ...batch, id: 'warfarin', exp: '2027-13' }, '.exp: refused'],
    ['bfix', 'A', { d: 1, g: 1, at: 1 }, 'not a batch'],
    ['bfix', KEY, { d: 0.5, g: 1, at: 1 }, '.d: refused'],
    ['item', 'new', { price: 1, cost: 1, strips: 0, cat: 'gi' }, '.strips: refused'],
  ]
  for (const [unit, key, record, outcome] of cases) assert.equal(pc.arrive(unit, key, record), outcome, key)
  // Both amounts come before their batches. The 7 is held until item 'new' arrives and then shows
  // under N; no batch X turns up, so its 3 stays among the orphans.
  pc.arrive('qty', 'bbbbbrun', { 'new|N': 7, 'warfarin|X': 3 })
  // Two batches with the same number: the item lists P once, while `twice` keeps both records.
  const twice = [
    { no: 'P', exp: '2027-02' },
    { no: 'P', exp: '2027-03' },
  ]
  assert.equal(pc.arrive('item', 'new', { price: 1, cost: 1, strips: 1, cat: 'gi', b: twice }), 'applied')
  assert.deepEqual(
    items.P.new?.b.map(({ no, q }) => [no, q]),
    [
      ['P', 0],
      ['N', 7],
    ],
  )
  assert.deepEqual([batches.twice.get('new')?.length, [...batches.orphans]], [2, [['warfarin|X', 3]]])
})
