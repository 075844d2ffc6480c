/*
 * Tests the rules of the open screens without a browser, in three ways: starts from a record or an
 * address, named sequences of steps, and random sequences checked against invariants. `start`
 * builds a model on a page made of plain functions, and `look` writes its tabs, panes and focus as
 * one string to compare. Each test makes its own model, so what a step changes doesn't reach the
 * next test.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import fc from 'fast-check'
import { type Beginning, createModel, recordOf } from './start.rules.ts'
import { focused, isSplit, MAX, type Model, type Side, type WorkspaceState } from './state.rules.ts'
import * as rules from './workspace.rules.ts'

/**
 * With "pos" and "dashboard" these make twelve screens, more than the eight tabs of a full bar.
 */
const letters = [...'abcdefghij']

interface Page {
  screens?: string[]
  calm?: boolean
  narrow?: boolean
  denied?: string[]
  stored?: Partial<Record<keyof WorkspaceState, unknown>> | string
  address?: Partial<Beginning['address']>
  wanted?: string
}

/** A page whose pinned screen is "pos". The name "old" leads to screen "a". */
function start({ screens, calm = false, narrow = false, denied = [], stored, address, wanted = '' }: Page = {}) {
  // The page's functions read this object at every call, so a step can deny a screen or narrow the
  // window midway. The clock stands at 1000, and stamps still rise by `lastStamp + 1`: 1000, 1001,
  // 1002.
  const page = { narrow, denied, time: 1000 }
  const model = createModel(
    {
      pin: 'pos',
      calm,
      screens: () => screens ?? ['pos', 'dashboard', ...letters],
      isDenied: (screen) => page.denied.includes(screen),
      isNarrow: () => page.narrow,
      now: () => page.time,
    },
    {
      record: stored === undefined ? null : typeof stored === 'string' ? stored : JSON.stringify(stored),
      address: { ws: null, split: null, ratio: null, ...address },
      wanted,
    },
    (name) => (name === 'old' ? 'a' : name),
  )
  return Object.assign(model, { page: Object.assign(model.page, { set: page }) })
}

/** Tabs, then what is shown, the focused screen in brackets: "pos a b: a|[b]". */
function look({ state }: Model) {
  const panes = state.panes.filter((screen) => screen !== null)
  return `${state.tabs.join(' ')}: ${panes.map((screen) => (screen === focused(state) ? `[${screen}]` : screen)).join('|')}`
}

const many = ['pos', ...'abcdefg']

/**
 * The third part names further fields of the state. In 'screens by address', `ws` gives b and c,
 * and `split` gives a (by its name "old") and b; pin, tabs and panes joined without repeats are
 * pos, b, c, a, and the stored f doesn't count.
 */
const starts: Record<string, [page: Page, shown: string, more?: Partial<WorkspaceState>]> = {
  'for the first time': [{}, 'pos dashboard: [dashboard]', { ratio: 50 }],
  'for the first time without a dashboard': [{ screens: ['pos', 'a'] }, 'pos: [pos]'],
  'a record that is no record': [{ stored: '{"tabs":' }, 'pos dashboard: [dashboard]'],
  'a record of nonsense': [
    { stored: { tabs: { a: 1 }, panes: 'x', focus: 'b', ratio: {}, seen: [3], imp: 5 } },
    'pos dashboard: [dashboard]',
    { ratio: 50 },
  ],
  'the pinned screen comes back, and no tab twice': [
    { stored: { tabs: ['a', 'a', 'gone', 'old', 'b'], panes: ['b', null], ratio: 90 } },
    'pos a b: [b]',
    { ratio: 50 },
  ],
  'nine tabs are cut to eight': [{ stored: { tabs: [...'abcdefgh', 'pos'], panes: ['h'] } }, 'pos a b c d e f g: [a]'],
  'the address names one more screen than fits': [
    { stored: { tabs: many, panes: ['a', 'g'], focus: 1 }, wanted: 'h' },
    'pos a b c d e g h: a|[h]',
  ],
  'the address names the other pane': [
    { stored: { tabs: ['pos', 'a', 'b'], panes: ['a', 'b'], focus: 1, ratio: 30 }, wanted: 'old' },
    'pos a b: [a]|b',
    { ratio: 30 },
  ],
  'split, on a window that has become narrow': [
    { stored: { tabs: ['pos', 'a', 'b'], panes: ['a', 'b'], focus: 1 }, narrow: true },
    'pos a b: [b]',
  ],
  'screens by address': [
    { stored: { tabs: ['pos', 'f'], panes: ['f'] }, address: { ws: 'b, c', split: 'old|b', ratio: '40' } },
    'pos b c a: [a]|b',
    { ratio: 40 },
  ],
  'what the viewer may not see stays away': [
    { stored: { tabs: ['pos', 'a', 'b'], panes: ['a', 'b'] }, wanted: 'c', denied: ['a', 'c'] },
    'pos b: [b]',
  ],
  'the pinned screen is denied too': [
    { stored: { tabs: ['pos'], panes: ['pos'] }, denied: ['pos', 'dashboard'] },
    'pos a: [a]',
  ],
  'the stored implicit tab': [
    { calm: true, stored: { tabs: ['pos', 'a', 'b'], panes: ['a'], imp: 'b' } },
    'pos a b: [a]',
    { imp: 'b' },
  ],
  'a single tab is implicit': [
    { calm: true, stored: { tabs: ['pos', 'a'], panes: ['pos'] } },
    'pos a: [pos]',
    { imp: 'a' },
  ],
}

for (const [name, [page, shown, more]] of Object.entries(starts)) {
  test(`starts: ${name}`, () => {
    const model = start(page)
    assert.equal(look(model), shown)
    // Laying the expected fields over the state and comparing with the state fails when one
    // differs. Without `more` this compares like with like, and the line above decides.
    assert.deepEqual({ ...model.state, ...more }, model.state)
  })
}

test('a stored state comes back as it was', () => {
  const model = start({ calm: true })
  // The plain `go` replaces dashboard, the implicit tab, giving pos, c, a, b. `place` then shows
  // c|a and clears `imp`, and `swap` turns that into a|c with a still focused.
  for (const screen of ['a', 'b']) rules.go(model, screen, { picked: true })
  rules.go(model, 'c')
  rules.place(model, 'a', 1)
  rules.swap(model)
  const again = start({ calm: true, stored: recordOf(model.state) })
  // Stamps are left out because a start stamps the focused screen anew: here 1004 becomes 1005.
  assert.deepEqual({ ...again.state, seen: {} }, { ...model.state, seen: {} })
})

type Step = (model: ReturnType<typeof start>) => unknown
const go =
  (...screens: string[]): Step =>
  (model) =>
    screens.map((screen) => rules.go(model, screen))

/**
 * A full bar with stamps from 10 for pos to 17 for g. The start stamps the shown a with 1000, and
 * pos is pinned, so b with 12 is the one that a ninth screen pushes out.
 */
const full = {
  stored: { tabs: many, panes: ['a'], seen: Object.fromEntries(many.map((screen, i) => [screen, 10 + i])) },
}
/**
 * Here a has the focus, as none is stored, and c stays in the background as a spare tab for
 * closing and placing.
 */
const split = { stored: { tabs: ['pos', 'a', 'b', 'c'], panes: ['a', 'b'], ratio: 30 } }

/**
 * Positions count before anything is removed: in 'a tab moves behind another', a goes from 1 to 3,
 * which is 2 once it has been taken out, so pos b a c. In 'a full bar makes room before the
 * position', b leaves place 2, and h lands at 3 instead of 4.
 */
const cases: Record<string, [page: Page, steps: Step[], shown: string]> = {
  'a ninth screen takes the place of the one used longest ago': [full, [go('h')], 'pos a c d e f g h: [h]'],
  'a tab that never had the focus goes first': [
    full,
    [(model) => rules.close(model, 'g'), (model) => rules.openBg(model, 'h'), go('i')],
    'pos a b c d e f i: [i]',
  ],
  'undo puts the tab back in the place of its cause, also in the pane': [
    full,
    [go('h'), rules.undoEviction],
    'pos a b c d e f g: [b]',
  ],
  'undo with room keeps the cause': [
    full,
    [go('h'), (model) => rules.close(model, 'g'), rules.undoEviction],
    'pos a b c d e f h: [h]',
  ],
  'undo does nothing when the screen is open again': [
    full,
    [go('h'), (model) => rules.close(model, 'g'), go('b'), rules.undoEviction],
    'pos a c d e f h b: [b]',
  ],
  'undo gives no denied screen back': [
    full,
    [go('h'), (model) => model.page.set.denied.push('b'), rules.undoEviction],
    'pos a c d e f g h: [h]',
  ],
  'closing shows the next tab': [split, [rules.unsplit, (model) => rules.close(model, 'a')], 'pos b c: [b]'],
  'closing the last tab shows the one before': [
    split,
    [rules.unsplit, go('c'), (model) => rules.close(model, 'c')],
    'pos a b: [b]',
  ],
  'closing skips what the viewer may not see': [
    split,
    [rules.unsplit, (model) => model.page.set.denied.push('b'), (model) => rules.close(model, 'a')],
    'pos b c: [c]',
  ],
  'closing one of two sides shows another tab there': [split, [(model) => rules.close(model, 'a')], 'pos b c: [c]|b'],
  'closing a side with no tab left ends the split': [
    { stored: { tabs: ['pos', 'a'], panes: ['pos', 'a'] } },
    [(model) => rules.close(model, 'a')],
    'pos: [pos]',
  ],
  'another viewer sees none of the denied screens': [
    split,
    [(model) => model.page.set.denied.push('pos', 'a', 'b'), rules.closeDenied],
    'pos c: [c]',
  ],
  'placing the other side exchanges both': [split, [(model) => rules.place(model, 'a', 1)], 'pos a b c: b|[a]'],
  'the shown screen goes beside the last used': [
    split,
    [rules.unsplit, go('c', 'a'), (model) => rules.sideBySide(model, 'a')],
    'pos a b c: a|[c]',
  ],
  'side by side while split takes the other pane': [
    split,
    [(model) => rules.sideBySide(model, 'c')],
    'pos a b c: a|[c]',
  ],
  'a tab moves behind another': [split, [(model) => rules.openAt(model, 'a', 3)], 'pos b a c: [a]|b'],
  'nothing passes the pinned tab': [
    split,
    [(model) => rules.openAt(model, 'd', 0), (model) => rules.openAt(model, 'pos', 4)],
    'pos d a b c: [pos]|b',
  ],
  'a full bar makes room before the position': [
    full,
    [(model) => rules.openAt(model, 'h', 4)],
    'pos a c h d e f g: [h]',
  ],
  'the other screens close': [split, [(model) => rules.closeOthers(model, 'b')], 'pos b: [b]'],
  'calm: plain navigation reuses one tab, picked screens keep theirs': [
    { calm: true, stored: { tabs: ['pos'] }, screens: ['pos', ...letters] },
    [go('a', 'b', 'c'), (model) => rules.go(model, 'd', { picked: true }), go('e')],
    'pos e d: [e]',
  ],
  'calm: the implicit tab of the other pane stays': [
    { calm: true, stored: { tabs: ['pos', 'a', 'b'], panes: ['a', 'b'], imp: 'b' } },
    [go('c')],
    'pos a b c: [c]|b',
  ],
}

for (const [name, [page, steps, shown]] of Object.entries(cases)) {
  test(name, () => {
    const model = start(page)
    for (const step of steps) step(model)
    assert.equal(look(model), shown)
  })
}

/**
 * "gone" is no screen of the page, so operations also meet a name that they have to refuse.
 */
const anyScreen = fc.constantFrom('pos', 'dashboard', 'gone', ...letters)
const anySide = fc.constantFrom<Side>(0, 1)
/**
 * An operation comes under the property below only through an entry here. Positions up to 9 reach
 * past the end of a full bar, where `splice` appends.
 */
const anyStep: fc.Arbitrary<Step> = fc.oneof(
  fc.tuple(anyScreen, fc.boolean()).map<Step>(
    ([screen, picked]) =>
      (model) =>
        rules.go(model, screen, { picked }),
  ),
  anyScreen.map<Step>((screen) => (model) => rules.openBg(model, screen)),
  fc.tuple(anyScreen, fc.integer({ min: 0, max: 9 })).map<Step>(
    ([screen, at]) =>
      (model) =>
        rules.openAt(model, screen, at),
  ),
  fc.tuple(anyScreen, anySide).map<Step>(
    ([screen, side]) =>
      (model) =>
        rules.place(model, screen, side),
  ),
  anyScreen.map<Step>((screen) => (model) => rules.sideBySide(model, screen)),
  anyScreen.map<Step>((screen) => (model) => rules.close(model, screen)),
  anyScreen.map<Step>((screen) => (model) => rules.closeOthers(model, screen)),
  fc.constantFrom<Step>(rules.swap, (model) => rules.unsplit(model), rules.undoEviction),
  fc.subarray(['pos', 'dashboard', ...letters], { maxLength: 4 }).map<Step>((denied) => (model) => {
    // At most four of twelve screens are denied, so there is one left to show; if all were,
    // `homeOf` would fall back on the pin, denied or not. A shown screen may be denied by now,
    // hence `closeDenied` before the checks.
    model.page.set.denied = denied
    rules.closeDenied(model)
  }),
  fc.boolean().map<Step>((narrow) => (model) => {
    model.page.set.narrow = narrow
    // Going to the screen in focus moves nothing by itself but runs `settle`, which ends a split
    // in a narrow window.
    rules.go(model, focused(model.state))
  }),
)

test('no sequence of operations breaks the state', () => {
  fc.assert(
    fc.property(fc.boolean(), fc.array(anyStep, { maxLength: 40 }), (calm, steps) => {
      const model = start({ calm })
      // Operations change this object in place and don't replace it, so one reference serves the
      // whole run.
      const { state } = model
      for (const step of steps) {
        const before = recordOf(state)
        const outcome = step(model)
        // A refusal must leave the recorded state untouched. Steps with a block body answer
        // undefined and pass this by.
        if ((outcome as rules.Outcome | undefined)?.done === false) assert.equal(recordOf(state), before)

        assert.equal(state.tabs[0], 'pos')
        assert.ok(state.tabs.length <= MAX)
        assert.equal(new Set(state.tabs).size, state.tabs.length)
        const panes = state.panes.filter((screen) => screen !== null)
        assert.equal(new Set(panes).size, panes.length)
        for (const screen of panes) {
          assert.ok(state.tabs.includes(screen) && !model.page.isDenied(screen), `${screen} in ${look(model)}`)
        }
        assert.ok(isSplit(state) || state.focus === 0)
        assert.ok(!isSplit(state) || !model.page.set.narrow)
        assert.ok(state.imp === null || (calm && state.tabs.includes(state.imp)))
        // A stamp that outlived its tab would count again when the screen came back in the
        // background, and `evict` would take it for a used one.
        assert.ok(Object.keys(state.seen).every((screen) => state.tabs.includes(screen)))
        // What is shown must survive a reload under the same denials and width. `look` leaves out
        // `imp` and `seen`, so they aren't compared here.
        assert.equal(look(start({ calm, stored: recordOf(state), ...model.page.set })), look(model))
      }
    }),
  )
})
