/*
 * Checks the pure rules behind dragging, menus, the picker, folding rows and placing pop-ups,
 * without a browser. Boxes and states are plain objects, so each expected number can be worked out
 * by hand. The drag tests share one made-up window from ground, in both reading directions; the
 * others bring their own data. Several tests are tables of cases, where a new rule needs just one
 * more row.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import {
  dropBox,
  type Ground,
  isDrag,
  markerAt,
  positionAt,
  type Target,
  targetOfEntry,
  targetOfTab,
} from './drag.rules.ts'
import { type MenuKind, type MenuState, menuItems } from './menu.rules.ts'
import { foldRow } from './overflow.rules.ts'
import { findScreens, nextOption } from './picker.rules.ts'
import { type Box, placeBesideRail, placeMenu, placeOverflow, placePicker, placeSyncDetails } from './places.rules.ts'

const box = (left: number, top: number, width: number, height: number): Box => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
})

/** A window of 1200 by 800: side bar of 200, bar of 50, content below it; three tabs of 100 in reading order. */
function ground(rtl: boolean, change: Partial<Ground> = {}) {
  // Mirrored, the side bar is on the right, so the bar and the content reach from 0 to 1000
  // instead of from 200 to 1200.
  const start = rtl ? 0 : 200
  // Left edges are 200, 304 and 408, or mirrored 900, 796 and 692, which leaves gaps of 4.
  const tabs = [0, 1, 2].map((i) => box(rtl ? 900 - i * 104 : 200 + i * 104, 8, 100, 32))
  return {
    tabs,
    ground: { rtl, wide: true, bar: box(start, 0, 1000, 50), content: box(start, 50, 1000, 750), ...change },
  }
}

test('what a dragged side-bar entry would do', () => {
  // The first pane ends at 900 and the second starts at 912. The middle of the content is at 700,
  // so x 850 tells the real panes from mere halves.
  const panes = [box(200, 80, 700, 700), box(912, 80, 288, 700)] as const
  // Position 1 is the lowest an entry gets, even in front of the pinned tab. The bar ends at y 50,
  // yet 60 and 64 still count as the bar, so a slightly low drop is no drop into the content.
  const cases: [what: string, x: number, y: number, rtl: boolean, change: Partial<Ground>, target: Target][] = [
    ['between the second and the third tab', 400, 20, false, {}, { position: 2 }],
    ['before the pinned tab', 210, 20, false, {}, { position: 1 }],
    ['behind the last tab', 900, 60, false, {}, { position: 3 }],
    ['mirrored: between the second and the third tab', 800, 20, true, {}, { position: 2 }],
    ['mirrored: behind the last tab', 100, 20, true, {}, { position: 3 }],
    ['left half', 300, 400, false, {}, { pane: 0 }],
    ['right half', 900, 400, false, {}, { pane: 1 }],
    ['mirrored: left half', 100, 400, true, {}, { pane: 1 }],
    ['split: the first pane is wider than half', 850, 400, false, { panes }, { pane: 0 }],
    ['split: the gap belongs to the second pane', 905, 400, false, { panes }, { pane: 1 }],
    ['narrow window', 300, 400, false, { wide: false }, 'here'],
    ['over the side bar', 100, 400, false, {}, null],
    ['just above the content of a narrow window', 300, 64, false, { wide: false }, { position: 1 }],
  ]
  for (const [what, x, y, rtl, change, target] of cases) {
    const { tabs, ground: place } = ground(rtl, change)
    assert.deepEqual(targetOfEntry({ x, y }, place, tabs), target, what)
  }
})

test('a tab moves along the bar or into a pane; the pinned one only into a pane', () => {
  const { ground: wide } = ground(false)
  const narrow = { ...wide, wide: false }
  assert.deepEqual(targetOfTab({ x: 900, y: 400 }, wide, true), { pane: 1 })
  assert.equal(targetOfTab({ x: 900, y: 20 }, wide, true), null)
  assert.equal(targetOfTab({ x: 900, y: 20 }, wide, false), 'bar')
  assert.equal(targetOfTab({ x: 100, y: 20 }, wide, false), 'bar', 'beside the bar')
  // Where an entry would open 'here', a tab has no target: a narrow window has no panes to choose
  // from.
  assert.equal(targetOfTab({ x: 900, y: 400 }, narrow, false), null)
  // Each axis counts on its own: 5 across and 5 up is about 7 in a straight line and still no
  // drag, while 6 along one axis is.
  assert.deepEqual([isDrag({ x: 0, y: 0 }, { x: 5, y: -5 }), isDrag({ x: 0, y: 0 }, { x: 0, y: -6 })], [false, true])
})

test('the marker and the shadow show the drop in both directions', () => {
  // The marker stands in the gap behind a tab. The first gap is 300 to 304, or mirrored 896 to
  // 900, which gives 301 and 897.
  for (const [rtl, lefts] of [
    [false, [301, 405, 509]],
    [true, [897, 793, 689]],
  ] as const) {
    const { tabs } = ground(rtl)
    const strip = rtl ? box(0, 8, 1000, 32) : box(200, 8, 1000, 32)
    const found = [1, 2, 3].map((position) => markerAt(position, tabs, strip, rtl))
    // The tabs reach from 8 to 40; the marker is 2 shorter at either end, so 10 to 38.
    assert.deepEqual(
      found,
      lefts.map((left) => ({ left, top: 10, height: 28 })),
    )
    // The way back: a pointer on the marker of position 2 must give position 2 again.
    assert.equal(positionAt(found[1]?.left ?? 0, tabs, rtl), 2)
  }
  const first = (rtl: boolean) => dropBox(0, ground(rtl).ground)
  // Without panes the drop box is half of the content, 500 wide; the first pane is the right half
  // when mirrored.
  assert.deepEqual([first(false).left, first(false).right, first(true).left, first(true).right], [200, 700, 500, 1000])
})

test('menus offer what is possible', () => {
  const state: MenuState = { tabs: ['pos', 'stock'], panes: ['pos', null], pin: 'pos', wide: true }
  const three = { ...state, tabs: ['pos', 'stock', 'fees'] }
  const split = { ...three, panes: ['pos', 'stock'] }
  // The items are written as their actions in order, with disabled ones in round brackets. Items
  // that are left out don't appear at all.
  const cases: [kind: MenuKind, screen: string, state: MenuState, items: string][] = [
    ['entry', 'fees', state, 'new side line go'],
    ['entry', 'stock', { ...state, wide: false }, '(new) line go'],
    ['entry', 'stock', split, '(new) (side) line go'],
    ['tab', 'pos', state, 'side line (close) others'],
    ['tab', 'pos', { ...state, tabs: ['pos'] }, 'side line (close) (others)'],
    ['tab', 'stock', state, 'side line close (others)'],
    ['tab', 'stock', three, 'side line close others'],
    ['tab', 'fees', split, 'side swap unsplit line close others'],
    ['tab', 'stock', { ...three, wide: false }, 'close others'],
  ]
  for (const [kind, screen, each, items] of cases) {
    const found = menuItems(kind, screen, each).map((item) =>
      item === 'line' ? item : item.disabled ? `(${item.action})` : item.action,
    )
    assert.equal(found.join(' '), items, `${kind} ${screen}`)
  }
})

test('the picker finds names of both languages, and its arrows lead through them', () => {
  const screens = [
    { name: ['قائمة اليوم', 'Day list'] },
    { name: ['المرضى', 'Patients'] },
    { name: ['الأجور', 'Fees'] },
  ] as const
  for (const [query, found] of [
    ['', 'Day list,Patients,Fees'],
    ['  PAT ', 'Patients'],
    ['يوم', 'Day list'],
    ['x', ''],
  ] as const) {
    // String joins the names with commas. The cases show that case and outer spaces don't matter,
    // and that a match may start inside a word.
    assert.equal(String(findScreens(screens, query).map(({ name }) => name[1])), found, query)
  }
  // The arguments are the key, the present option and the number of options; -1 stands for no
  // option. Down goes from the last to the first, and stays at -1 in an empty list.
  assert.deepEqual(
    [nextOption('ArrowDown', -1, 2), nextOption('ArrowDown', 1, 2), nextOption('ArrowDown', -1, 0)],
    [0, 0, -1],
  )
  // Up from the first option leaves the list, and does not go round to the last.
  assert.deepEqual(
    [nextOption('ArrowUp', 1, 2), nextOption('ArrowUp', 0, 2), nextOption('ArrowUp', -1, 2)],
    [0, -1, -1],
  )
})

test('a row folds from its end and keeps its active item as long as it can', () => {
  // A row of four items, each one place wide; the "More" button takes a place too once it is
  // shown. The result names the folded items.
  const fold = (width: number, active: string, mayFoldActive = false) => {
    const shown = new Set(['a', 'b', 'c', 'd'])
    let more = 0
    return foldRow({
      items: [...shown],
      active,
      mayFoldActive,
      isTight: () => shown.size + more > width,
      fold: (item) => shown.delete(item),
      showMore: () => {
        more = 1
      },
    }).join('')
  }
  // With three places and "a" active, the button takes one, so c and d go. With "d" active, b and
  // c go instead. With one place, b stays although it doesn't fit beside the button, unless it may
  // fold as well.
  assert.deepEqual(
    [fold(4, 'a'), fold(3, 'a'), fold(3, 'd'), fold(1, 'b'), fold(1, 'b', true), fold(2, 'b', true)],
    ['', 'cd', 'bc', 'acd', 'abcd', 'acd'],
  )
})

test('pop-ups stand at their start side and stay on the page', () => {
  const page = { width: 1000, height: 600 }
  const menu = { width: 200, height: 100 }
  const button = box(500, 100, 40, 30)
  const rail = { ltr: box(0, 0, 60, 600), rtl: box(940, 0, 60, 600) }
  assert.deepEqual(placeMenu({ x: 500, y: 100 }, menu, page, false), { left: 500, top: 100 })
  assert.deepEqual(placeMenu({ x: 500, y: 100 }, menu, page, true), { left: 300, top: 100 })
  // Kept 8 from the edges: 1000 - 200 - 8 = 792 and 600 - 100 - 8 = 492.
  assert.deepEqual(placeMenu({ x: 990, y: 590 }, menu, page, false), { left: 792, top: 492 })
  assert.deepEqual(placePicker(button, menu, page, false), { left: 500, top: 136 })
  // Mirrored, the right edges meet: 540 - 200 = 340. The top is 6 below the button.
  assert.deepEqual(placePicker(button, menu, page, true), { left: 340, top: 136 })
  assert.deepEqual(placeOverflow(button, menu, page, false), { left: 340, top: 134 })
  // Below the button it would end at 684, past the page, so it goes above: 550 - 4 - 100 = 446.
  assert.deepEqual(placeOverflow(box(500, 550, 40, 30), menu, page, true), { left: 500, top: 446 })
  // The tip is 6 from the rail and centred on its entry: 100 + (36 - 26) / 2 = 105.
  assert.deepEqual(placeBesideRail('tip', box(0, 100, 60, 36), rail.ltr, { width: 90, height: 26 }, page, false), {
    left: 66,
    top: 105,
  })
  // Left of the mirrored rail: 940 - 6 - 200 = 734. The top is held at 600 - 100 - 6 = 494.
  assert.deepEqual(placeBesideRail('flyout', box(940, 560, 60, 15), rail.rtl, menu, page, true), {
    left: 734,
    top: 494,
  })
  assert.deepEqual(placeSyncDetails(box(940, 560, 60, 38), rail.rtl, menu, page, true), { left: 734, top: 494 })
})
