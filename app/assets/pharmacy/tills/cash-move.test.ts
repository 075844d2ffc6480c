/*
 * Cash movements are run through a working book, till moves and movement list, with only the
 * clock, names and surroundings replaced. `openWindow` wires these together and returns shortcuts:
 * `move` asks for a movement, `state` takes a snapshot, `movements` reads the list as the screen
 * would. What the first window published is then loaded into a second one, which must show the
 * same list.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { play } from '../../cloud/live/play.fixture.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { createBook } from '../book/book.rules.ts'
import { createMoney, shiftOf } from '../book/money.rules.ts'
import { createTillMoves } from '../book/till-move.rules.ts'
import { bookUnits } from '../book/units.rules.ts'
import type { DrawerMove } from '../branches/branch-record.rules.ts'
import { type CashMove, moveCash } from './cash-move.rules.ts'
import { findMovements, groupsIn, movementsOf } from './movements.rules.ts'
import { closedShift } from './shift-figures.rules.ts'
import type { ShiftMarker } from './till-state.rules.ts'

const noor: Pair = ['نور', 'Noor']

/** A window of a pharmacy with an account. What its tills' records say comes from the caller. */
function openWindow(tag: string, markers: Record<string, ShiftMarker> = {}) {
  const clock = { real: true, iso: '2026-11-09', hm: () => '10:00', ms: () => 1 }
  const meName = () => noor
  // The book and the money model below get the same `markers` object, so both place an entry in
  // the same shift.
  const book = createBook({
    ...{ clock, meName, names: { till: () => null, branch: () => undefined }, branches: () => ['main'] },
    ...{ tillsOf: () => [], liveTag: () => tag, shiftOf: (entry) => shiftOf(markers, entry) },
  })
  const money = createMoney({
    ...{ clock, book, markers, meName, language: () => 'en', tillName: (id) => [id, id], hasDays: () => true },
    ...{ ses() {}, refused() {}, failed() {}, liveTag: () => tag },
  })
  money.bookSeed()
  // One array shared by two parties: `till` adds each movement to it, and the book's units read it
  // when publishing and fill it when loading.
  const moves: DrawerMove[] = []
  const shift = closedShift()
  const { till } = createTillMoves({ book, till: () => 'D1', meName, shift, moves })
  const published: unknown[] = []
  const pc = play(bookUnits({ book, drawerMoves: moves, writers: { isMgrUid: () => true } }), { device: tag })
  // In order: drawer, safe, the shift's net cash moved, number of movements, number of book
  // entries.
  const state = () => [book.bal('drawer:D1'), book.bal('safe:main'), shift.adj, moves.length, book.n]
  return {
    ...{ money, book, moves, markers, published, pc, state },
    // Unless told otherwise, asks for 1000 from the safe with an open shift. `till` is put on the
    // book object itself, because `moveCash` calls it there.
    move: (move: Partial<CashMove>, isOpen = true, failed = () => {}) =>
      moveCash(
        { way: 'in', amount: 1000, note: '', ...move },
        {
          book: Object.assign(book, { till }),
          branch: 'main',
          isOpen,
          failed,
          publish: () => published.push(pc.publish()),
        },
      ),
    movements() {
      const statement = money.drawerLines('D1')
      return statement ? movementsOf([[statement, { open: true, since: '08:00', openBy: noor, br: 'main' }]]) : []
    },
  }
}

test('cash between drawer and safe is one movement with its entry, also after a restart', () => {
  const before = openWindow('aaaaa')
  const { money, move, state, published } = before
  const deposit = { amt: 20_000, from: 'drawer:D1', to: 'safe:main', kind: 'deposit', d: '2026-11-08' } as const
  // A sale of the day before, built from the deposit's fields with other parties. It leaves 50,000
  // in the drawer and nothing in the safe, which is why the default 1000 is refused below.
  money.bookRow({ ...deposit, from: 'cust', to: 'drawer:D1', amt: 50_000, kind: 'sale' })
  const atFirst = state()
  // The three refusals come from different places: the shift check, the safe's balance, and the
  // book itself, which the 0.5 reaches because 'out' skips the safe check.
  const refused: [move: Partial<CashMove>, isOpen: boolean, why: string][] = [
    [{}, false, 'Open a shift first'],
    [{}, true, 'More than the Main safe holds'],
    [
      { way: 'out', amount: 0.5 },
      true,
      'The movement was not recorded — the book refused the entry: book: invalid amount: 0.5 xfer',
    ],
  ]
  for (const [asked, isOpen, why] of refused) assert.equal(move(asked, isOpen)?.refusal?.[1], why)
  assert.deepEqual([state(), published], [atFirst, []], 'nothing changed')

  money.bookRow(deposit)
  // Marked after yesterday's two entries, so they make up the opening balance: 50,000 − 20,000 =
  // 30,000.
  money.markShift('D1', '2026-11-09', '08:00')
  assert.equal(move({ amount: 20_000, note: ' Change ' }), undefined)
  assert.equal(move({ way: 'out', amount: 70_000 }), undefined, 'the drawer may go below zero')
  // Drawer 30,000 + 20,000 − 70,000 = −20,000; safe 20,000 − 20,000 + 70,000 = 70,000; net 20,000
  // − 70,000 = −50,000. The four entries are the sale, the deposit and the two movements.
  assert.deepEqual(state(), [-20_000, 70_000, -50_000, 2, 4])
  assert.equal(published.length, 2, 'each is published once')

  // Stands for the restart: a new window that gets nothing but the shift markers and the published
  // records.
  const after = openWindow('bbbbb', before.markers)
  after.pc.receive(published.flat() as never, null, 'load')
  for (const { movements, moves } of [before, after]) {
    assert.deepEqual(
      movements().map(({ type, note, amt }) => [type, note[1], amt]),
      [
        ['out', 'Cash taken out — to the safe', -70_000],
        ['in', 'Change — from the safe', 20_000],
        ['open', 'Opening balance', 30_000],
      ],
    )
    // Movement and entry point at each other as the same objects, not as copies, and loading has
    // to restore that link too.
    assert.ok(moves.every((one) => one.book?.mv === one))
  }

  const all = after.movements()
  assert.deepEqual(groupsIn(all), [{ group: 'cash', n: 2 }])
  // Case does not matter, and the Arabic name finds all three rows although the language is
  // English. An Arabic note does not: the last search finds nothing.
  const found = (typed: string, group?: 'cash') => findMovements(all, { typed, group, language: 'en' }).length
  assert.deepEqual([found('CHANGE'), found('نور'), found('', 'cash'), found('إلى الخزنة')], [1, 3, 2, 0])
})
