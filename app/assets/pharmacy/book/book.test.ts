/*
 * Runs the cash book together with the modules that write to it and read from it, on a clock fixed
 * at 20:30 of one day. Tests that need a book get a fresh one from openBook, post entries, and
 * compare balances, ids, statements or missing rows with figures worked out by hand. What goes
 * through money needs bookSeed first, and a drawer statement also needs markShift. The last test
 * passes records between two windows, each with a book of its own.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import fc from 'fast-check'
import { play } from '../../cloud/live/play.fixture.ts'
import type { DrawerMove } from '../branches/branch-record.rules.ts'
import { closedShift } from '../tills/shift-figures.rules.ts'
import type { ShiftMarker } from '../tills/till-state.rules.ts'
import type { Invoice, SoldRecord } from '../tills/tills.rules.ts'
import { createBook } from './book.rules.ts'
import { type EntryKind, KIND, type NewEntry } from './entry.rules.ts'
import { saleGaps } from './gaps.rules.ts'
import { missRows, missWhere } from './missing.rules.ts'
import { createMoney, shiftOf } from './money.rules.ts'
import { saleRows } from './sale-rows.rules.ts'
import { createTillMoves } from './till-move.rules.ts'
import { bookUnits } from './units.rules.ts'

const tills = [
  { id: 'D1', unit: 'main', name: ['كاشير 1', 'Till 1 — door'] as const },
  { id: 'D2', unit: 'main', name: ['كاشير 2', 'Till 2'] as const },
]
const me = ['نور', 'Noor'] as const

/**
 * Gives a book and the money layer over it. With real set, the book starts in 2000 and asks
 * shiftOf for the shift of each unseeded entry that names none. The tag becomes part of the ids
 * that the book makes.
 */
function openBook({ real = false, tag = '' } = {}) {
  const now = { time: '20:30', ms: 0 }
  const clock = { real, iso: '2026-11-09', hm: () => now.time, ms: () => ++now.ms }
  // One object for both sides: money gets it, and the book reads it through shiftOf, so a copy for
  // either would part the shift of an entry from the shift of its statement.
  const markers: Record<string, ShiftMarker> = {}
  const book = createBook({
    clock,
    names: { till: (id) => tills.find((till) => till.id === id), branch: () => undefined },
    meName: () => me,
    branches: () => ['main'],
    tillsOf: () => tills,
    shiftOf: (entry) => shiftOf(markers, entry),
    liveTag: () => tag,
  })
  // Collects the reasons that money hands over when it turns an entry down, in the order in which
  // they come.
  const refused: string[] = []
  const money = createMoney({
    ...{ clock, book, markers, language: () => 'en', meName: () => me, hasDays: () => true, ses() {}, failed() {} },
    tillName: (id) => tills.find((till) => till.id === id)?.name ?? [id, id],
    refused: (_amount, _note, reason) => refused.push(reason),
  })
  return { book, money, markers, now, refused }
}

test('a refused entry says why and changes nothing', () => {
  // Each case changes one or two fields of a good entry of 500 from bank to owner. The first is
  // wrong twice and shows that the amount is judged before the kind. The name toString exists on
  // every plain object, so a bare lookup in KIND would let it through. The last is the largest
  // amount that passes; one more is refused.
  const cases: [entry: NewEntry, reason: string][] = [
    [{ amt: 0, kind: 'nonsense' as EntryKind }, 'invalid amount: 0 nonsense'],
    [{ amt: 1.5 }, 'invalid amount: 1.5 xfer'],
    [{ amt: 100_000_000_000 }, 'invalid amount: 100000000000 xfer'],
    [{ to: 'bank' }, 'from/to bank → bank'],
    [{ to: '' }, 'from/to bank → '],
    [{ kind: 'toString' as EntryKind }, 'unknown kind toString'],
    [{ d: '9/11/2026' }, 'date 9/11/2026'],
    [{ amt: 99_999_999_999 }, ''],
  ]
  const { book } = openBook()
  for (const [entry, reason] of cases) {
    const whole: NewEntry = { amt: 500, from: 'bank', to: 'owner', ...entry }
    assert.equal(book.valid(whole), reason)
    if (reason) assert.throws(() => book.post(whole), { message: `book: ${reason}` })
  }
  // The version counts as well as the number of entries: it rises only with a change, and a
  // refusal comes before anything is stored.
  assert.deepEqual([book.n, book.ver], [0, 0])
})

test('balances are sums, whatever was posted or refused', () => {
  // So few accounts make entries meet on the same ones, and often give one account on both sides,
  // which the book refuses. Amounts from -2 to 9 bring in further refusals.
  const account = fc.constantFrom('drawer:D1', 'drawer:D2', 'safe:main', 'bank', 'cust', 'owner')
  const entry = fc.record({
    amt: fc.integer({ min: -2, max: 9 }),
    from: account,
    to: account,
    kind: fc.constantFrom(...(Object.keys(KIND) as EntryKind[])),
    d: fc.constantFrom('2026-11-07', '2026-11-08', '2026-11-09'),
    t: fc.constantFrom(null, '09:00', '12:00'),
  })
  fc.assert(
    fc.property(fc.array(entry), (entries) => {
      // The property runs many times, so each run needs an empty book of its own.
      const { book } = openBook()
      const expected = new Map<string, number>()
      for (const one of entries) {
        // Asking for the balance here also stores the answer in the book. If a post failed to drop
        // stored answers, the same question after the loop would get an old sum.
        const before = [book.n, book.ver, book.bal(one.from)]
        if (book.valid(one)) {
          assert.throws(() => book.post(one))
          assert.deepEqual([book.n, book.ver, book.bal(one.from)], before)
          continue
        }
        book.post(one)
        // A plain tally beside the book: 5 from bank to owner makes bank 5 less and owner 5 more,
        // so all sums together stay at zero.
        expected.set(one.from, (expected.get(one.from) ?? 0) - one.amt)
        expected.set(one.to, (expected.get(one.to) ?? 0) + one.amt)
      }
      for (const [name, sum] of expected) {
        assert.equal(book.bal(name), sum)
        // The opening is the balance at the end of the 7th. No entry is later than the 9th, so the
        // close must equal the sum of everything.
        const { open, close } = book.flow(name, '2026-11-08', '2026-11-09')
        assert.deepEqual([open, close], [book.bal(name, '2026-11-07'), sum])
      }
      // An entry without a time counts as 00:00, in the book's order and here. Both put the newest
      // first.
      const moments = book.rows().map(({ d, t }) => `${d} ${t ?? '00:00'}`)
      assert.deepEqual(moments, moments.toSorted().reverse())
    }),
  )
})

test('entries of several PCs keep their own ids, and a fixed one exists once', () => {
  const { book } = openBook({ real: true, tag: 'k3' })
  const entry: NewEntry = { amt: 500, from: 'cust', to: 'drawer:D1', kind: 'sale' }
  // The entry names no time, branch or signer; post fills them in on a copy, so the same object
  // can be posted again below.
  const first = book.post(entry)
  assert.deepEqual([first.id, first.t, first.br, first.by], ['Bk3-1', '20:30', 'main', me])
  // Only the digits after the last dash count, so this id stands for 41 and not 941. The counter
  // goes from 1 to 41, and the next own id ends in 42.
  book.add({ ...first, id: 'Bz9-41' })
  assert.equal(book.post(entry).id, 'Bk3-42')

  const id = book.fixId('INV-1~<D1>', 'back2')
  assert.equal(id, 'BX-INV-1~D1-back')
  const fixed = book.post({ ...entry, id })
  // A fixed id that is already held gives back the stored entry, and the amount of 900 is ignored.
  assert.equal(book.post({ ...entry, id, amt: 900 }), fixed)
  book.add({ ...fixed, by: ['سنان', 'Sinan'] }) // another PC added it too
  book.post({ ...entry, seed: 1 })
  // Five entries of 500 count: the first, the one added from elsewhere, number 42, the fixed one
  // once, and the seed.
  assert.equal(book.bal('drawer:D1'), 2500)
  // Takes out the seed entry and the stored answers with it; otherwise the balance would still
  // read 2500.
  book.clearSeed()
  assert.deepEqual([book.n, book.bal('drawer:D1')], [4, 2000])
})

test('an opening against a known history moves only the difference', () => {
  const { book } = openBook()
  book.post({ amt: 120_000, from: 'cust', to: 'drawer:D1', kind: 'sale', d: '2026-11-08' })
  // Switched on after the sale, which is now the history. Without it an opening is stored whole,
  // on top of what the drawer already holds.
  book.HIST.on = true
  const open = (amt: number) => book.post({ amt, from: 'open', to: 'drawer:D1', kind: 'open' })
  // The drawer holds 120,000 and should open with 100,000, so 20,000 goes to the safe as a deposit
  // and no entry of kind open is stored.
  const { kind, amt, to } = open(100_000)
  assert.deepEqual([kind, amt, to], ['deposit', 20_000, 'safe:main'])
  // The deposit is of 20:30, an opening without a time of the start of its day.
  const same = book.post({ amt: 100_000, from: 'open', to: 'drawer:D1', kind: 'open', t: '20:30' })
  assert.deepEqual([same.id, book.n], ['B0', 2])
  assert.deepEqual(book.check(), [])
  // The safe has the 20,000 of the deposit, so this takes one more than it holds. The drawer plays
  // no part in this check.
  book.post({ amt: 20_001, from: 'safe:main', to: 'bank' })
  assert.deepEqual(book.check(), ['book: safe:main below zero on 2026-11-09 (-1)'])
})

test('each way to pay makes its rows, and a gap is what they lack', () => {
  const credit = { pay: 'credit', total: 8000 } as const
  const cases: [sale: Omit<Parameters<typeof saleRows>[0], 'no'>, rows: [kind: string, to: string, amt: number][]][] = [
    [{ pay: 'cash', total: 8000, cashIn: 8000 }, [['sale', 'drawer:D1', 8000]]],
    [{ pay: 'card', total: 8000, cashIn: 0 }, [['card', 'clear:card', 8000]]],
    [
      { pay: 'mixed', total: 10_000, cashIn: 4000 },
      [
        ['sale', 'drawer:D1', 4000],
        ['card', 'clear:card', 6000],
      ],
    ],
    [{ ...credit, cashIn: 0 }, [['credit', 'ar:cust', 8000]]],
    [{ ...credit, cashIn: 0, org: 'o1' }, [['credit', 'org:o1', 8000]]],
    [
      { ...credit, cashIn: 3000, emp: 'e1' },
      [
        ['sale', 'drawer:D1', 3000],
        ['credit', 'staff:e1', 5000],
      ],
    ],
  ]
  for (const [sale, expected] of cases) {
    const { book, money } = openBook()
    // Without this, bookRow would refuse the row as not ready.
    money.bookSeed()
    const rows = saleRows({ no: 'INV-1', ...sale }, 'drawer:D1')
    assert.deepEqual(
      rows.map(({ kind, to, amt }) => [kind, to, amt]),
      expected,
    )
    const invoice = { no: 'INV-1', items: 1, dev: 'D1', ...sale, sold: sale as unknown as SoldRecord } as Invoice
    // Asked anew each time, because book.all is a copy made at that moment.
    const missing = () => missRows([invoice], book.all).map(({ row }) => row)
    assert.deepEqual(missing(), rows)
    // With only the first row booked, a sale in two rows still lacks its second, while a sale in
    // one row lacks nothing.
    money.bookRow(rows[0] as NewEntry)
    assert.deepEqual(missing(), rows.slice(1))
    // Two invoices of one number yield no rows at all, even against an empty book.
    assert.deepEqual(missRows([invoice, invoice], []), [])
  }
})

test('the missing cash of an earlier shift goes back to whoever made up for it', () => {
  const { book } = openBook()
  // The current shift began at 15:00, so a sale of that minute is not an earlier one and gets no
  // answer.
  const marker = { d: '2026-11-09', t: '15:00', n: 0 }
  const where = (t: string) => missWhere({ d: '2026-11-09', t }, 'drawer:D1', marker, book.all)
  assert.deepEqual([where('15:00'), where('10:00')], [undefined, 'safe'])
  book.post({ amt: 500, from: 'owner', to: 'drawer:D1', kind: 'contrib', t: '14:00' })
  // The owner's money of 14:00 can make up for a loss of 10:00, but not for one of 14:30, which
  // falls to the safe.
  assert.deepEqual([where('10:00'), where('14:30')], ['owner', 'safe'])

  const sold = { cashIn: 800, dev: 'D1' } as SoldRecord
  const invoice: Invoice = { no: 'INV-1', time: '10:00', items: 1, pay: 'cash', total: 800, dv: 'Dabcde1', sold }
  const gaps = (...invoices: Invoice[]) =>
    saleGaps({
      ...{ clock: { iso: '2026-11-09' }, book, markers: { D1: marker }, invoices, device: 'Dabcde', till: 'D1' },
      ...{ isOpen: () => true, sellerOf: () => me },
    })
  // One of another PC, and one of the shift that is still open.
  assert.deepEqual(gaps({ ...invoice, dv: 'Dzzzzz1' }, { ...invoice, no: 'INV-2', time: '16:00' }), [])
  const [gap] = gaps(invoice)
  // The sale puts 800 into the drawer and the second row takes it out again, since the cash of
  // that shift has been settled.
  assert.deepEqual([gap?.what[1], gap?.rows.map(({ kind }) => kind)], ['Cash sale INV-1', ['sale', 'wd']])
  for (const row of gap?.rows ?? []) book.post(row)
  // The drawer keeps just the 500 of the owner, and the booked rows close the gap, so a second
  // pass finds nothing.
  assert.deepEqual([gaps(invoice), book.bal('drawer:D1')], [[], 500])
})

test('a book that has not started refuses aloud', () => {
  const { book, money, refused } = openBook()
  const entry: NewEntry = { amt: 500, from: 'cust', to: 'drawer:D1', kind: 'sale' }
  // Asking why only answers; the list of refusals below holds nothing from it, just one reason for
  // each failed bookRow.
  assert.equal(money.bookWhy(entry), 'not ready')
  assert.equal(money.bookRow(entry), null)
  money.bookSeed()
  assert.equal(money.bookWhy(entry), '')
  assert.equal(money.bookRow({ ...entry, amt: 0 }), null)
  assert.deepEqual(refused, ['not ready', 'book: invalid amount: 0 sale'])
  // The refused tries used up no number, as an id is made only after an entry has passed.
  assert.equal(money.bookRow(entry)?.id, 'B1')
  assert.equal(book.n, 1)
})

test('a drawer statement has the entries of its shift', () => {
  // Both ways to tell the entries of a shift must give the same statement: by the shift id that
  // they carry, or by minute and place of arrival.
  for (const real of [false, true]) {
    const { money } = openBook({ real })
    money.bookSeed()
    const post = (from: string, to: string, kind: EntryKind, amt: number, more: NewEntry = {}) =>
      money.bookRow({ from, to, kind, amt, ...more })
    post('cust', 'drawer:D1', 'sale', 70_000, { ref: 'INV-1' })
    // No shift has been marked yet, so there is no statement.
    assert.equal(money.drawerLines('D1'), null)
    money.markShift('D1')
    // In the same minute as the entry before the shift.
    post('drawer:D1', 'drawer:D2', 'float', 20_000)
    post('drawer:D1', 'drawer:D9', 'float', 30_000)
    post('cust', 'drawer:D1', 'sale', 5000, { ref: 'INV-2' })
    post('sup:1', 'drawer:D1', 'receipt', 1000)
    // An entry with zc is in neither the lines nor the sums: the end is 70,000 + 6000 - 50,000 =
    // 26,000, without these 300.
    post('diff', 'drawer:D1', 'diff', 300, { zc: 1 })
    const { open, lines, inSum, outSum, end } = money.drawerLines('D1') ?? assert.fail()
    assert.deepEqual([open, inSum, outSum, end], [70_000, 6000, 50_000, 26_000])
    // A receipt has no label of its own in the statement, so it stands first under the name of its
    // kind. The two floats share a line, and D9, which is no known till, shows its id.
    assert.deepEqual(
      lines.map(({ label, amt, n, inv }) => [label, amt, n, inv]),
      [
        ['Receipt', 1000, 1, 0],
        ['Cash sales', 5000, 1, 1],
        ['Float to Till 2, D9', 50_000, 2, 0],
      ],
    )
  }
})

test('a movement of the drawer reaches the book, the shift and the list together', () => {
  const { book } = openBook()
  const shift = closedShift()
  const moves: DrawerMove[] = []
  const { till } = createTillMoves({ book, till: () => 'D1', meName: () => me, shift, moves })
  // An amount of zero is refused by the book, and neither the shift nor the list may show a trace
  // of it.
  assert.throws(() => till({ amt: 0, dir: 'out', kind: 'expense', other: 'exp:other', note: 'Tea' }))
  assert.deepEqual([shift, moves], [closedShift(), []])

  const { mv, row } = till({ amt: 500, dir: 'out', kind: 'expense', other: 'exp:other', note: 'Tea' })
  till({ amt: 900, dir: 'in', kind: 'collect', other: 'ar:cust', note: 'Debt' })
  till({ amt: 700, dir: 'in', kind: 'xfer', other: 'safe:main', note: 'Change' })
  // Each way has its own figure in the shift: expenses, collected debts, and transfers with the
  // safe.
  assert.deepEqual([shift.out, shift.coll, shift.adj], [500, 900, 700])
  assert.deepEqual(
    moves.map(({ type, amt }) => [type, amt]),
    [
      ['in', 700],
      ['in', 900],
      ['exp', -500],
    ],
  )
  // The links run both ways and must be the same objects, not equal copies.
  assert.deepEqual([mv.book === row, row.mv === mv], [true, true])
  assert.equal(book.bal('drawer:D1'), 1100)
})

test('a movement and its entry find each other in another window and after a restart', () => {
  // Stands for one window: its own book, list of moves and tag, joined to others only by the
  // records it publishes and receives.
  function openWindow(tag: string) {
    const { book } = openBook({ real: true, tag })
    const moves: DrawerMove[] = []
    const units = bookUnits({ book, drawerMoves: moves, writers: { isMgrUid: () => true } })
    const { till } = createTillMoves({ book, till: () => 'D1', meName: () => me, shift: closedShift(), moves })
    return { book, moves, till, pc: play(units, { device: tag }) }
  }
  const here = openWindow('aaaaa')
  // The amounts differ so that each movement can be matched to its entry by amount further down.
  for (const amt of [500, 700]) here.till({ amt, dir: 'out', kind: 'xfer', other: 'safe:main', note: 'To the safe' })
  const records = here.pc.publish()

  const [entries, movements] = [records.filter(([unit]) => unit === 'book'), records.filter(([unit]) => unit === 'mv')]
  // Once all records together, then the movements before their entries: the link must come about
  // even when the entry arrives last.
  for (const batches of [[records], [movements, entries]]) {
    const there = openWindow('bbbbb')
    for (const batch of batches) there.pc.receive(batch, null, 'load')
    assert.equal(there.moves.length, 2)
    for (const move of there.moves) {
      assert.equal(
        there.book.list().find(({ amt }) => amt === -move.amt),
        move.book,
      )
      assert.equal(move.book?.mv, move)
    }
    // What came from another window must not count as a change of this one, or the two would send
    // the same records back and forth.
    assert.deepEqual(there.pc.publish(), [], 'nothing is sent again')
  }
})
