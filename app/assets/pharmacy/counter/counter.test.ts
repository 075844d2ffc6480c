/*
 * Tests the joined rules of the counter through the same functions that the screen calls: open
 * sales, undo, batches, payment types, stored sales, basket keys, invoice numbers and search. Most
 * tests open a counter on sample data, change it and compare the state that is left. Refusals come
 * back as a pair of Arabic and English, so the checks read the second entry. Many steps build on
 * the ones before them, so their order within a test matters.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { line, openCounter, saleOf } from './counter.fixture.ts'
import { noDesc } from './numbers.rules.ts'
import { cartKey } from './sale.rules.ts'

test('Up to four sales stand open, and only an empty one closes', () => {
  const { sales, sale, cur, park, add, closeSale, canClose, openSale } = openCounter()
  assert.deepEqual([sales.length, sale().pid], [2, 'anas'])
  // The new sale gets index 2 and becomes the current one. It is still empty, which is why the
  // next call is refused.
  assert.equal(park(), undefined)
  assert.match(park()?.[1] ?? '', /empty/)
  add('aspirin')
  park()
  add('aspirin')
  assert.match(park()?.[1] ?? '', /Up to 4/)
  // Four sales stand open now, at 0 to 3, and the one at 3 holds aspirin: closing it does nothing.
  closeSale(3)
  assert.equal(sales.length, 4, 'a sale with lines stays')
  sale().lines = []
  closeSale(3)
  // With the last sale gone, the one at 2 is current. It can't close, since it still holds the
  // first aspirin.
  assert.deepEqual([sales.length, cur(), canClose(sale())], [3, 2, false])
  openSale(0)
  assert.equal(sale().pid, 'anas')
  // The sale at 1 is emptied behind the counter's back. The next park goes to it instead of
  // opening a fourth.
  Object.assign(sales[1] ?? {}, { lines: [] })
  park()
  assert.deepEqual([sales.length, cur()], [3, 1], 'an empty sale stands open already')
})

test('Undo goes back thirty changes and takes approvals with it', () => {
  const { sale, add, changeQty, undo } = openCounter({ sample: [saleOf({})] })
  add('aspirin')
  // The add and these thirty make 31 changes, one more than the history keeps. So undoing stops at
  // one pack, not at an empty basket.
  for (let change = 0; change < 30; change++) changeQty('aspirin', 1)
  assert.equal(sale().lines[0]?.q, 31)
  // These belong to the basket as it stands: the acknowledgement, the approved discount and the
  // money received must not outlive a change of it.
  Object.assign(sale(), { ack: true, discOk: { by: 'semra', amt: 1, any: false }, pay: { type: 'cash', rec: 500 } })
  for (let change = 0; change < 30; change++) assert.equal(undo(), undefined)
  const { lines, ack, discOk, pay } = sale()
  assert.deepEqual([lines[0]?.q, ack, discOk, pay.rec], [1, false, null, null])
  assert.match(undo()?.[1] ?? '', /Nothing to undo/)
})

test('A line goes to the first batch that holds all of it, and takes no more than its batch holds', () => {
  // With three strips to a pack, the early batch has 2 strips and no whole pack; the late one has
  // 7 strips, which is two packs and a strip over.
  const batches = [
    { no: 'early', exp: '2026-12', q: 2 },
    { no: 'late', exp: '2027-12', q: 7 },
  ]
  const { sale, add, changeQty, pickBatch, setUnit, removeLine, batchOf, items } = openCounter({
    sample: [saleOf({})],
    stock: { warfarin: { strips: 3, b: batches }, aspirin: { b: [] } },
  })
  assert.match(add('aspirin').refusal?.[1] ?? '', /^Out of stock/)
  // A refused add leaves neither a line nor a step to undo.
  assert.deepEqual([sale().lines, sale().hist], [[], []])

  // Reads each line as quantity, unit and the batch it would be sold from at this moment.
  const sold = () => sale().lines.map((one) => [one.q, one.u, batchOf(one)?.no])
  assert.deepEqual([add('warfarin'), sold()], [{}, [[1, 'pack', 'late']]], 'the first batch has no whole pack')
  add('warfarin')
  assert.match(add('warfarin').refusal?.[1] ?? '', /^Only 2 available/)
  assert.deepEqual([sold(), sale().hist.length], [[[2, 'pack', 'late']], 2], 'no batch holds three packs')
  setUnit('warfarin', 'strip')
  // Two strips fit into the early batch, so the change of unit moves the line back to it.
  assert.deepEqual(sold(), [[2, 'strip', 'early']])
  // Three strips no longer fit there. The line moves on to the late batch, and the add succeeds
  // but tells about it.
  assert.match(add('warfarin').told?.[1] ?? '', /one strip/)
  assert.deepEqual(sold(), [[3, 'strip', 'late']])

  // Picking the early batch for three strips takes effect, but cuts the line to the two that it
  // holds. After that the line doesn't move by itself: one more strip is refused, though the late
  // batch has room.
  assert.match(pickBatch('warfarin', 'early')?.[1] ?? '', /^Only 2 available/)
  assert.match(add('warfarin').refusal?.[1] ?? '', /^Only 2 available/)
  assert.deepEqual(sold(), [[2, 'strip', 'early']], 'a picked batch stays')
  // Once the picked batch is empty the choice lapses, and the line falls back on the late one.
  Object.assign(items.P.warfarin?.b[0] ?? {}, { q: 0 })
  assert.deepEqual(sold(), [[2, 'strip', 'late']], 'the picked batch was sold out')
  assert.match(changeQty('warfarin', 20)?.[1] ?? '', /^Only 7 available/)
  removeLine('warfarin')
  assert.equal(sale().lines.length, 0)
})

test('What can no longer be sold leaves every basket, and a held sale says so once it is opened', () => {
  const { sales, items, openSale, dropUnsellable } = openCounter()
  Object.assign(items.P.calcium ?? {}, { b: [] })
  // Nothing is told yet, because the line went from a sale that isn't the current one. The message
  // waits until that sale is opened, and comes once.
  assert.equal(dropUnsellable(), undefined)
  assert.deepEqual(
    sales[1]?.lines.map(({ id }) => id),
    ['cetirizine'],
  )
  openSale(1)
  assert.match(dropUnsellable()?.[1] ?? '', /^Removed from the cart — no sellable batch: \w+$/)
  assert.equal(dropUnsellable(), undefined)
})

test('Payment types that are switched off are passed over', () => {
  const { payOn, defPay, newSale, nextPay, sale } = openCounter({
    isPayOn: (type) => type !== 'card',
    preferredPay: () => 'card',
  })
  // The preferred type is switched off, so a new sale starts with cash instead.
  assert.deepEqual([payOn(), defPay(), newSale().pay.type], [['cash', 'mixed', 'credit'], 'cash', 'cash'])
  const types = [1, 2, 3].map(() => {
    nextPay()
    return sale().pay.type
  })
  // Card would come somewhere in this round, and after credit it starts again at cash.
  assert.deepEqual(types, ['mixed', 'credit', 'cash'])
})

test('Stored sales come back without what this pharmacy lacks', () => {
  const { sales, sale, restore } = openCounter()
  // None of these holds a usable sale: one lacks its lines, another names an unknown customer. The
  // two open sales stay as they were.
  for (const broken of [null, {}, { sales: [null, { pid: 'anas' }, { pid: 'nobody', lines: [] }] }]) restore(broken)
  assert.equal(sales.length, 2)
  // The unknown item is dropped and the missing fields are filled in. A current index of 7 with
  // one sale still leads to that sale.
  restore({ sales: [{ pid: 'hala', lines: [line('warfarin'), line('unknown')] }], cur: 7 })
  assert.deepEqual([sales.length, sale().pid, sale().lines, sale().disc.v], [1, 'hala', [line('warfarin')], 0])
})

test('Equal baskets have equal keys', () => {
  const one = saleOf({ lines: [line('warfarin', { bn: 'W1', sig: 'x' })], org: null })
  // Neither the order of the fields, nor a note, nor an org of null instead of none makes a
  // difference. The money received does, as the last check shows.
  const same = saleOf({ lines: [{ sig: 'x', bn: 'W1', u: 'pack', q: 1, id: 'warfarin' }], note: 'other' })
  assert.equal(cartKey(one), cartKey(same))
  assert.notEqual(cartKey(one), cartKey({ ...same, pay: { type: 'cash', rec: 250 } }))
})

test('Invoice numbers run on, skip those taken, and sort newest first', () => {
  const { numbers } = openCounter({ invoices: [{ no: 'INV-2611-0660' }] })
  // 0660 is taken by the given invoice, so the first free number is the one after it.
  assert.equal(numbers.nextNo(), 'INV-2611-0661')
  numbers.seq = 9_999
  assert.deepEqual([numbers.nextNo(), numbers.nextNo()], ['INV-2611-9999', 'INV-2611-10000'])
  // Compared as plain text, 10000 would come below 9999, since "1" is less than "9". The order has
  // to read the last part as a number.
  const sorted = ['INV-2612-0002', 'INV-2611-10000', 'INV-2611-9999', 'INV-2611-0001']
  // The reversed copy is sorted, so the expected list stays untouched.
  assert.deepEqual(sorted.toReversed().sort(noDesc), sorted)
})

test('The search knows every name of an item, and its barcode', () => {
  // The override adds a name and doesn't hide the item's own ones. The aspirin is deleted and has
  // no batch, so it must not turn up.
  const { searchItems, items } = openCounter({
    stock: { warfarin: { nameOverride: 'Bolmarine' }, aspirin: { deleted: true, b: [] } },
  })
  const found = (typed: string) => searchItems(typed).map(({ item }) => item.id)
  for (const typed of ['bolmarine', 'وارمزرا', 'Warfarin', items.P.warfarin?.bc ?? '']) {
    assert.equal(found(typed)[0], 'warfarin', typed)
  }
  assert.deepEqual([found('aspirin'), found('12345')], [[], []])
})
