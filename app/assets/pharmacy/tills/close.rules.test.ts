/*
 * Shifts are opened, filled with sales and closed against a working cash book, and the resulting
 * record, entries and balances are compared. `openShop` holds the whole setting: its `open`,
 * `sell` and `close` act on one shift and one clock, so their order in a test is the order of the
 * day. After a close, `problems` runs the book check on the same data. Splitting the count and the
 * usual floats are tested alone, without a shop.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createPharmacyBook } from '../book/pharmacy-book.rules.ts'
import { type Closing, closedWords, closeShift, splitCount } from './close.rules.ts'
import { checkCloses } from './close-check.rules.ts'
import { createFloats } from './float.rules.ts'
import { openWith } from './open-shift.rules.ts'
import { openPharmacy } from './shifts.fixture.ts'
import type { ShiftMarker } from './till-state.rules.ts'
import { HERE } from './tills.rules.ts'

/** An account's pharmacy whose drawer should hold 250,000: a float of 100,000 and a sale. */
function openShop() {
  // Minutes since midnight, so 600 is 10:00. Kept in an object because `close` moves it on while
  // the pharmacy reads it.
  const time = { minutes: 600 }
  const pharmacy = openPharmacy({ real: true, time: () => time.minutes })
  const { clock, tills, session, branches, moves, views } = pharmacy
  const markers: Record<string, ShiftMarker> = {}
  const money = createPharmacyBook({
    ...{ ...pharmacy, markers, places: undefined, drawerMoves: [], language: () => 'en', history: () => ({}) as never },
    ...{ tell() {}, failed: (...reason) => assert.fail(String(reason)) },
  })
  money.bookSeed()
  const till = { id: 'D1', name: ['كاشير 1', 'Till 1'] as const, shift: tills.shift }
  const { book } = money
  const open = (float: number) =>
    openWith(float, {
      ...{ clock, till, branch: HERE, money, moves, elsewhere: 0, balance: book.bal, contributed() {} },
    })
  // The entry alone moves only the book. The shift's own cash is raised beside it, because a close
  // holds the count against the shift's figures.
  function sell(amt: number) {
    money.bookRow({ amt, from: 'cust', to: 'drawer:D1', kind: 'sale', ref: `INV-${amt}` })
    tills.shift.cash += amt
  }
  // An hour passes before each close, so it ends later than it began and its entries do not share
  // a minute with those of the sale.
  function close(cnt: number, more: Partial<Closing> = {}) {
    time.minutes += 60
    return closeShift(
      {
        ...{ shift: views.devShift(), cnt, float: 100_000, cardCnt: null, person: 'noor', name: ['نور', 'Noor'] },
        ...more,
      },
      { clock, session, money, book, branch: branches.MAIN, holder: 'fenra', here: HERE, till, isEvening: false },
    )
  }
  open(100_000)
  sell(150_000)
  return {
    ...{ pharmacy, book, open, sell, close, shift: tills.shift },
    // The newest close comes first in `zNew`, so this is the latest one also after a second shift.
    record() {
      const [record] = branches.MAIN.zNew ?? []
      return record
    },
    problems: () => checkCloses({ clock, branches, book }, [HERE]),
  }
}

test('what stays in the drawer, and what goes to the safe in whole notes', () => {
  // Of 250,100 with a float of 100,000, 150,100 is left over; whole steps of 250 make 150,000 and
  // the odd 100 stays. 100,249 leaves 249, less than a step, so nothing goes. A count below the
  // float stays in the drawer entirely.
  const cases: [cnt: number, float: number, keep: number, dep: number][] = [
    [611_250, 150_000, 150_000, 461_250],
    [250_100, 100_000, 100_100, 150_000],
    [100_249, 100_000, 100_249, 0],
    [100_250, 100_000, 100_000, 250],
    [90_000, 100_000, 90_000, 0],
    [0, 100_000, 0, 0],
  ]
  for (const [cnt, float, keep, dep] of cases) assert.deepEqual(splitCount(cnt, float), { keep, dep }, `${cnt}`)
})

test('a close brings the drawer to its float by the book, whatever was counted', () => {
  // The difference is booked before the deposit. With 249,000 counted, 1,000 leaves the drawer of
  // 250,000 as a shortage, then 149,000 goes to the safe and 100,000 remains. With 80,000 the
  // shortage is 170,000 and there is no deposit.
  const cases: [cnt: number, difference: unknown[], words: string][] = [
    [250_000, [], '150,000 deposited in the safe (now 150,000), 100,000 stays in the drawer'],
    [
      249_000,
      [[1000, 'drawer:D1', 'diff']],
      'short by 1,000 — 149,000 deposited in the safe (now 149,000), 100,000 stays in the drawer',
    ],
    [
      250_100,
      [[100, 'diff', 'drawer:D1']],
      'over by 100 — 150,000 deposited in the safe (now 150,000), 100,100 stays in the drawer',
    ],
    [80_000, [[170_000, 'drawer:D1', 'diff']], 'short by 170,000 — 80,000 stays in the drawer'],
  ]
  for (const [cnt, difference, words] of cases) {
    const { book, close, shift, problems } = openShop()
    const closed = close(cnt)
    if ('refused' in closed) throw new Error(closed.refused)
    const { record } = closed
    assert.equal(closedWords(record)[1], `Shift closed and the closing report saved — ${words}`)
    assert.deepEqual(
      book.rows({ kind: 'diff' }).map(({ amt, from, to }) => [amt, from, to]),
      difference,
    )
    // `safeAfter` and `bookN` are worked out before any entry is written, so this shows that the
    // forecast came true.
    assert.deepEqual(
      [shift.open, book.bal('drawer:D1'), book.bal('safe:main'), book.n],
      [false, record.keep, record.safeAfter, record.bookN],
    )
    assert.deepEqual(problems(), [])
    // Spoils the record on purpose: it now disagrees with the drawer's balance and also with the
    // count, which makes two problems.
    record.keep += 250
    assert.equal(problems().length, 2)
  }
})

test('the next opening finds the float, and a shift of yesterday says when it began', () => {
  const { book, close, open, record, sell, shift } = openShop()
  // An opening day before the clock's own; only then does the record put the date before the
  // hours.
  shift.od = '2026-11-08'
  close(250_000)
  assert.equal(record()?.hrs, '08/11 10:00 – 11:00')
  // `who` is the holder of the session and `op` the person who counted. When both are the same, as
  // in the second close, `op` is left out.
  assert.deepEqual([record()?.who, record()?.op], ['fenra', 'noor'])
  // The close left exactly 100,000 in the drawer, so opening with that float has no difference to
  // book and the number of entries stays.
  const rows = book.n
  open(100_000)
  assert.equal(book.n, rows)
  sell(5000)
  close(105_000, { person: 'fenra' })
  assert.deepEqual([record()?.exp, record()?.hrs, record()?.op], [105_000, '11:00 – 12:00', undefined])
})

test('a refusal of the book leaves the shift open and writes nothing', () => {
  const { book, close, record, shift } = openShop()
  const rows = book.n
  // The count is 100,000,000,000 over the expected 250,000, an amount the book does not take.
  // Since `closeShift` ends the shift only after the entries are accepted, it stays open, with no
  // record and no entry left behind.
  assert.match(JSON.stringify(close(100_000_250_000)), /refused.*invalid amount/)
  assert.deepEqual([shift.open, record(), book.n], [true, undefined, rows])
})

test('the usual float of a till, and the payment that needs a PIN', () => {
  const settings: Record<string, unknown> = {}
  const { floatKeep, supPinMin } = createFloats({
    setting: (path) => settings[path],
    neighbours: () => [{ id: 'D1' }, { id: 'D2' }],
  })
  // Nothing is set yet, so these are the usual values, and they differ between the two tills.
  assert.deepEqual([floatKeep('D1'), floatKeep('D2'), supPinMin()], [150_000, 100_000, 10_000_000])
  // Zero is a valid choice for both settings. A negative float is not, and D2 falls back to its
  // 100,000.
  Object.assign(settings, { 'g.floatKeep': { D1: 0, D2: -5 }, 'g.supPinMin': 0 })
  assert.deepEqual([floatKeep('D1'), floatKeep('D2'), supPinMin()], [0, 100_000, 0])
})
