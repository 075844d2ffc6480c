/*
 * Opens a till with a counted float against a stubbed cash book and checks what gets booked, what
 * the drawer then holds and what happens when the book refuses. The helper open collects the rows,
 * failures and owner's contributions of a single opening, so the checks share no state.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { NewEntry } from '../book/entry.rules.ts'
import { createSampleClock } from '../core/clock.ts'
import { openWith } from './open-shift.rules.ts'
import { closedShift, drw, shvOf } from './shift-figures.rules.ts'

/** Opens a till that sold 50,000 in cash this morning, by a book that holds these amounts. */
function open(float: number, held: { drawer: number; safe: number }, { real = true, refusal = '', posts = true } = {}) {
  // A closed shift that already carries figures of the day, so that the tests can tell rebasing
  // the drawer from wiping the sales.
  const shift = { ...closedShift(), opening: 10_000, cash: 50_000, card: 7_000, out: 5_000, coll: 2_000 }
  const posted: NewEntry[] = []
  const failed: string[] = []
  const contributed: number[] = []
  const isOpen = openWith(float, {
    clock: { ...createSampleClock(), real },
    till: { id: 'D1', name: ['كاشير 1', 'Till 1'], shift },
    branch: 'main',
    money: {
      bookWhy: () => refusal,
      // Push answers the new length, which is at least 1, so an entry is handed back whenever
      // posts is true. With posts false nothing is kept and null stands for a booking that failed.
      bookRow: (entry) => (posts && posted.push(entry) ? (entry as never) : null),
      bookFail: (_, reason) => failed.push(reason),
      markShift: () => {},
    },
    balance: (account) => (account === 'safe:main' ? held.safe : held.drawer),
    elsewhere: 0,
    moves: {},
    contributed: ({ amt }) => contributed.push(amt),
  })
  return { isOpen, shift, failed, contributed, rows: posted.map(({ amt, from, to, kind }) => [amt, from, to, kind]) }
}

test('The cash book agrees with the counted float', () => {
  // The float is 100,000 throughout. With 120,000 in the book the surplus 20,000 goes to the safe;
  // with 80,000 the missing 20,000 comes from the safe if it holds that much. At 19,000 the safe
  // isn't drawn on in part: the owner contributes the whole 20,000.
  const cases: [drawer: number, safe: number, row: unknown[][]][] = [
    [120_000, 0, [[20_000, 'drawer:D1', 'safe:main', 'deposit']]],
    [100_000, 0, []],
    [80_000, 20_000, [[20_000, 'safe:main', 'drawer:D1', 'xfer']]],
    [80_000, 19_000, [[20_000, 'owner', 'drawer:D1', 'contrib']]],
  ]
  for (const [drawer, safe, rows] of cases) {
    const opened = open(100_000, { drawer, safe })
    assert.deepEqual(opened.rows, rows)
    // Only the row from the owner is reported as a contribution, with its full amount.
    assert.deepEqual(opened.contributed, rows[0]?.[1] === 'owner' ? [20_000] : [])
  }
})

test('The drawer holds the float while the day’s figures run on', () => {
  const { isOpen, shift } = open(100_000, { drawer: 100_000, safe: 0 })
  assert.deepEqual([isOpen, shift.open, drw(shift), shift.cash, shift.card], [true, true, 100_000, 50_000, 7_000])
  // The day keeps its 50,000 in cash and 7,000 by card, while the view of the shift starts from
  // zero over the same drawer.
  const view = shvOf(shift)
  assert.deepEqual([drw(view), view.cash, view.card], [100_000, 0, 0])
})

test('A refusal of the book leaves the shift closed', () => {
  const refused = open(100_000, { drawer: 120_000, safe: 0 }, { refusal: 'not ready' })
  assert.deepEqual(
    [refused.isOpen, refused.shift.open, refused.failed, refused.rows],
    [false, false, ['not ready'], []],
  )
  // Here the book gives no reason beforehand but the booking itself comes back empty, and the
  // shift must stay closed just the same.
  const lost = open(100_000, { drawer: 120_000, safe: 0 }, { posts: false })
  assert.deepEqual([lost.isOpen, lost.shift.open], [false, false])
})
