/*
 * Drives a real DockState against an in-memory store and host size. A table pins the exact pixel
 * at which tierOf changes its answer; the later tests build a state with start, change its store
 * or surroundings in mid-test, and read back the outcome, the shown tree and what was stored.
 * Steps back are kept only while arranging is set, so the undo test sets it first.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { byDefault, col, panels, row, stack } from './dock.fixture.ts'
import { tierOf } from './fit.rules.ts'
import { DockState } from './state.rules.ts'
import { type Layout, px, type Tree } from './tree.rules.ts'

const below = row([col([stack('sale'), stack('safety')], [1, '190px']), stack('pay')], [1, '356px'])
const wide = { w: 1366, h: 700 }

/**
 * Limits are written as sums, so that each pair of rows stands one pixel either side of a change.
 * The default fits whole at 520 + 260 + 272 + 24 = 1076 and is tier 1 at 1075; it stays tier 1
 * down to 360 + 272 + 12 = 644 and is tier 2 at 643.
 */
const tiers: Record<string, [tree: Tree, w: number, h: number, tier: number]> = {
  'everything has room': [byDefault(), 520 + 260 + 272 + 24, 380, 0],
  'one pixel less: the spare panels leave': [byDefault(), 520 + 260 + 272 + 23, 380, 1],
  'down to the panels that always show': [byDefault(), 360 + 272 + 12, 380, 1],
  'one pixel less: the dock is off': [byDefault(), 360 + 272 + 11, 380, 2],
  'too low': [byDefault(), 1366, 379, 2],
  'a column needs the sum': [below, 1366, 380 + 170 + 12, 0],
  'and else its spare panel leaves': [below, 1366, 380 + 170 + 11, 1],
}
for (const [name, [tree, w, h, tier]] of Object.entries(tiers)) {
  test(`tier: ${name}`, () => assert.equal(tierOf(tree, { w, h }, panels), tier))
}

/**
 * The returned store and surroundings are the very objects that the callbacks read at each call,
 * so a test can lock the layout, shrink the host or make the store refuse after the state is
 * built.
 */
function start({ stored = null as Layout | null, size = wide, isLocked = false } = {}) {
  const store = { value: stored, writes: 0, refuses: false }
  const surroundings = { size, isLocked }
  const state = new DockState({
    panels,
    def: byDefault,
    room: () => ({ now: surroundings.size, later: surroundings.size }),
    store: {
      get: () => store.value,
      set(layout) {
        if (store.refuses) return false
        store.value = layout
        store.writes++
        return true
      },
      isLocked: () => surroundings.isLocked,
    },
  })
  state.pick(surroundings.size)
  return { state, store, surroundings }
}

const withPayment = (width: number) => row([stack('sale'), stack('safety'), stack('pay')], [1, '356px', px(width)])

test('40 steps back, and no more', () => {
  const { state, store } = start()
  state.arranging = true
  // Widths run from 301 to 341. Each commit pushes the layout before it, the default first; the
  // 41st push drops that default, which leaves 301 to 340 to go back to.
  for (let step = 1; step <= 41; step++) assert.equal(state.commit(withPayment(300 + step)), 'saved')
  assert.equal(state.commit(withPayment(341)), 'same')
  assert.equal(state.earlier.length, 40)
  for (let step = 0; step < 40; step++) assert.equal(state.undo(), 'saved')
  assert.equal(state.undo(), undefined)
  assert.deepEqual(store.value, { t: withPayment(301) }, 'the oldest layout of 41 is gone')
})

test('the default is stored as nothing, so that it follows a later default', () => {
  const { state, store } = start({ stored: { t: below } })
  state.commit(byDefault())
  assert.equal(store.value, null)
  assert.equal(state.earlier.length, 0, 'no steps back outside the arrange mode')
})

test('what is locked, too large or refused is not saved', () => {
  const { state, store, surroundings } = start()
  surroundings.isLocked = true
  assert.equal(state.commit(below), 'locked')
  surroundings.isLocked = false
  surroundings.size = { w: 1366, h: 500 }
  const tall = row([col([stack('sale'), stack('pay')], [1, '300px']), stack('safety')], [1, '356px'])
  assert.equal(state.commit(tall), 'too large')
  store.refuses = true
  // Force skips the size check, so the commit gets as far as the store. After the refusal it loads
  // again from the stored null, which is why the default shows.
  assert.equal(state.commit(below, { force: true }), 'refused')
  assert.deepEqual(state.shown, byDefault())
  assert.equal(store.writes, 0)
})

test('a saved layout that needs a bigger window waits for it', () => {
  const tall = row([col([stack('sale'), stack('pay')], [1, '300px']), stack('safety')], [1, '356px'])
  const { state, store } = start({ stored: { t: tall } })
  const low = { w: 1366, h: 500 }
  assert.equal(state.pick(low), true, 'said once')
  assert.deepEqual(state.shown, byDefault())
  assert.equal(state.pick(low), false)
  assert.equal(state.pick(wide), false)
  assert.deepEqual(state.shown, tall)
  assert.equal(state.pick(low), false, 'and not again')
  assert.deepEqual(store.value, { t: tall })
  // Here the default doesn't fit either, so there is no fallback and the tier stays 2.
  assert.equal(state.pick({ w: 300, h: 300 }), false)
  assert.equal(state.tier, 2)
})
