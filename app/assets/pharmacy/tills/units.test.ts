/*
 * Plays PCs against each other to check what a till accepts from elsewhere and what it looks like
 * afterwards. openPc joins real tills to their units, and play delivers single records to them or,
 * through meet, lets two PCs exchange what they hold. The first test calls the counter unit
 * directly, and the last one plays the drawer settings instead of the tills. Dates are fixed, so
 * day changes come from the records and not from the machine's clock.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { meet, play } from '../../cloud/live/play.fixture.ts'
import { createDrawerSetting } from './drawer-setting.rules.ts'
import type { TillMove } from './till-devices.rules.ts'
import type { ShiftMarker } from './till-state.rules.ts'
import { createTills } from './tills.rules.ts'
import { tillUnits } from './units.rules.ts'

/**
 * With the default `own`, tills.shift is the shared till D1 itself. With an id such as Daaaaa it
 * is that PC's own till, and D1 becomes a separate object.
 */
function openPc(own = 'D1', { multi = true, device = 'aaaaa' } = {}) {
  // A real clock is needed for separate drawers, for the day in counter names and for rolling a
  // till to a new day.
  const clock = { real: true, iso: '2026-11-09' }
  const tills = createTills({ clock, drawers: { multi, own } })
  const markers: Record<string, ShiftMarker> = {}
  const moves: Record<string, TillMove> = {}
  const floats: Record<string, number> = {}
  const units = tillUnits({ clock, tills, markers, moves, floats, currentUser: () => 'noor', moneyMoved() {} })
  return { tills, markers, moves, floats, pc: play(units, { device }) }
}

test('totals from other PCs are taken, dropped or kept waiting', () => {
  // Both tills count under 2026-11-09 here. Yesterday's total is dropped for the shared till but
  // waits for an own till, whose row may still bring that day. An own till's total also waits
  // while drawers are not separate. Names that hold no figure count as taken, so they are not
  // kept.
  const cases: [multi: boolean, counter: string, isTaken: boolean, cash: [shared: number, own: number]][] = [
    [false, 'sh.cash|2026-11-09', true, [500, 0]],
    [false, 'sh.cash|2026-11-08', true, [0, 0]],
    [false, 'Dabcde/sh.cash|2026-11-09', false, [0, 0]],
    [true, 'Dabcde/sh.cash|2026-11-09', true, [0, 500]],
    [true, 'Dabcde/sh.cash|2026-11-08', false, [0, 0]],
    [true, 'sh.open', true, [0, 0]],
    [true, 'nonsense', true, [0, 0]],
  ]
  for (const [multi, counter, isTaken, cash] of cases) {
    const clock = { real: true, iso: '2026-11-09' }
    // New tills for each case, so that no 500 is left over from the one before.
    const tills = createTills({ clock, drawers: { multi, own: 'D1' } })
    const idle = { markers: {}, moves: {}, floats: {}, currentUser: () => '', moneyMoved() {} }
    const { till } = tillUnits({ clock, tills, ...idle })
    assert.equal(till.put(counter, 500, true), isTaken, counter)
    assert.deepEqual([tills.objOf('D1').cash, tills.objOf('Dabcde').cash], cash, counter)
    assert.equal(tills.objOf('D1').open, false)
  }
})

test('a new day starts closed tills anew and leaves open shifts running', () => {
  const { tills, pc } = openPc()
  const baseline = { open: 1, cash: 0, card: 0, credit: 0, out: 0, ret: 0, adj: 0 }
  // The cash of 999 must not land: figures travel as counters, and setState filters them out of a
  // state. The open shift keeps its day and only gets today as x.
  pc.arrive('shift', '0', { open: true, since: '09:00', d: '2026-11-08', re: baseline, cash: 999 })
  const { d, x, since, cash } = tills.shift
  assert.deepEqual([d, x, since, cash], ['2026-11-08', '2026-11-09', '09:00', 0])
  // This state has no x, so setState deletes the old one before rollDay looks. Had x still been
  // today, the closed till would have stayed on 2026-11-08.
  pc.arrive('shift', '0', { open: false, since: '09:00', d: '2026-11-08', re: baseline })
  assert.deepEqual(
    [tills.shift.d, tills.shift.x, tills.shift.since, tills.shift.re],
    ['2026-11-09', undefined, '', undefined],
  )
  assert.equal(pc.arrive('tsh', 'D1', { id: 'D1', s: {} }), 'not a till')
})

test('two PCs with drawers of their own see both, and share one till between them', () => {
  const [here, there] = [openPc('Daaaaa'), openPc('Dbbbbb', { device: 'bbbbb' })]
  Object.assign(here.tills.shift, { open: true, since: '09:00', cash: 5000, d: '2026-11-09' })
  here.markers.Daaaaa = { d: '2026-11-09', t: '09:00', n: 3 }
  // Each PC adds its share to the shared till: 1000 + 250 gives 1250 on both.
  here.tills.objOf('D1').cash += 1000
  there.tills.objOf('D1').cash += 250
  here.moves.D2 = { who: 'noor' }
  here.floats.D2 = 50_000
  there.markers.Dbbbbb = { d: '2026-11-09', t: '10:00', n: 4 }
  meet(here.pc, there.pc)
  const { open, cash, since } = there.tills.objOf('Daaaaa')
  // The cash arrives as a counter, while open, since and the person come with the till's row.
  assert.deepEqual([open, cash, since, there.tills.lastUsers.get('Daaaaa')], [true, 5000, '09:00', 'noor'])
  assert.deepEqual([here.tills.objOf('D1').cash, there.tills.objOf('D1').cash], [1250, 1250])
  assert.deepEqual(there.markers, { ...here.markers })
  // Equal markers alone would also pass if both PCs had lost them.
  assert.equal(Object.keys(there.markers).length, 2)
})

test('a drawer setting stays on, and a till is listed by its own PC', () => {
  const { TCFG, TLIST, units } = createDrawerSetting()
  const pc = play(units, { managers: ['boss'] })
  // The cases run in order on one PC: turning the setting off is refused because the case before
  // turned it on. The key for PC x1 is Dx1000, its id filled up with zeros to five characters, so
  // Dx1 is refused.
  const cases: [unit: string, key: string, record: object, writer: string, outcome: string][] = [
    ['tcfg', 'on', { on: 1 }, 'clerk', 'written by an account that is not a manager'],
    ['tcfg', 'on', { on: 1 }, 'boss', 'applied'],
    ['tcfg', 'on', { on: 0 }, 'boss', 'it is not turned off again'],
    ['tlist', 'Dx1000', { n: 'Door', dev: 'x1' }, 'clerk', 'applied'],
    ['tlist', 'Dx1', { n: 'Door', dev: 'x1' }, 'clerk', 'not this PC’s till'],
    ['dvs', 'x1', { b: 3 }, 'clerk', 'applied'],
    ['dvs', 'X 1', { b: 3 }, 'clerk', 'not a PC'],
  ]
  for (const [unit, key, record, writer, outcome] of cases) {
    assert.equal(pc.arrive(unit, key, record, writer), outcome, `${unit} ${key}`)
  }
  assert.deepEqual([TCFG.on?.on, Object.keys(TLIST)], [1, ['Dx1000']])
})
