/*
 * Tests the rules for the tree itself: repair, tidying, moving, resizing and the sharing of
 * lengths. Two properties feed random edits and random stored values through them and hand each
 * result to checkSound, which states what a sound tree is. The tables and examples after them fix
 * exact results, which the properties leave open.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import fc from 'fast-check'
import { byDefault, col, panels, row, stack } from './dock.fixture.ts'
import { lay, showing } from './geometry.rules.ts'
import { moved } from './moves.rules.ts'
import type { Zone } from './panels.rules.ts'
import { sanitize } from './repair.rules.ts'
import { resetAt, resizeTo } from './resize.rules.ts'
import { share } from './sizes.rules.ts'
import { copy, ids, isWeight, type Size, splitsOf, stacksOf, type Tree, tidy } from './tree.rules.ts'

const repaired = (value: unknown) => sanitize(value, panels, byDefault).t

const panel = fc.constantFrom(...Object.keys(panels))
const zone = fc.constantFrom<Zone>('c', 'top', 'bottom', 'start', 'end')
/**
 * Values go beyond what is valid on purpose: a gutter number may have no gutter, a length may be
 * negative or wider than the host, and an anchor may be absent or the moved panel itself.
 */
const steps = fc.array(
  fc.oneof(
    fc.record({ kind: fc.constant('move' as const), id: panel, anchor: fc.option(panel, { nil: undefined }), zone }),
    fc.record({ kind: fc.constant('resize' as const), at: fc.nat(9), length: fc.integer({ min: -200, max: 3000 }) }),
    fc.record({ kind: fc.constant('reset' as const), at: fc.nat(9) }),
  ),
  { maxLength: 25 },
)
/**
 * The smallest hosts are narrower than the minimums of the default layout, so the case where
 * everybody gets less is covered too.
 */
const host = fc.record({
  x: fc.constant(0),
  y: fc.constant(0),
  w: fc.integer({ min: 200, max: 2600 }),
  h: fc.integer({ min: 200, max: 1500 }),
})

test('any sequence of moves and resizes keeps the tree sound, and the panels fill the host', () => {
  fc.assert(
    fc.property(steps, host, fc.boolean(), fc.boolean(), (all, area, strips, rtl) => {
      let tree: Tree = byDefault()
      for (const step of all) {
        const { gutters } = layout(tree, area)
        // A move that can't be made answers undefined, and the tree stays as it was. Gutters are
        // laid out anew at each step, because they belong to the tree of that moment; resizeTo
        // changes that tree in place, while resetAt answers the tree to go on with.
        if (step.kind === 'move') tree = repaired({ t: moved(tree, step, panels) ?? tree })
        else {
          const gutter = gutters[step.at]
          if (!gutter) continue
          if (step.kind === 'resize') resizeTo(gutter, step.length)
          else tree = resetAt(gutter, tree, panels)
        }
        checkSound(tree)
        // Repair must leave a sound tree alone, or a layout would change merely by being saved and
        // read again.
        assert.deepEqual(repaired({ t: tree }), tree, 'there is nothing to repair')
      }

      const { stacks, gutters } = layout(tree, area, strips, rtl)
      const covered = [...stacks, ...gutters].reduce((sum, { rect }) => sum + rect.w * rect.h, 0)
      // Allows a strip one pixel wide along the longer side of the host for each split: with 3
      // splits in 1000 by 600, that is 3000 square pixels.
      const tolerance = splitsOf(tree).length * Math.max(area.w, area.h)
      assert.ok(Math.abs(covered - area.w * area.h) <= tolerance, 'no hole and no overlap')
      // The sum of areas doesn't tell where a rectangle lies, so each stack is also held inside
      // the host, give or take a pixel.
      for (const { rect } of stacks) {
        assert.ok(rect.x >= -1 && rect.y >= -1 && rect.x + rect.w <= area.w + 1 && rect.y + rect.h <= area.h + 1)
      }
    }),
  )
})

const layout = (tree: Tree, area: Parameters<typeof lay>[1], strips = false, rtl = false) => {
  const view = showing(tree, () => true)
  assert.ok(view)
  return lay(view, area, { panels, strips, rtl })
}

test('whatever was stored becomes a sound tree', () => {
  // Mixes real panels with ids that are unknown or no strings. 'toString' is there because every
  // plain object inherits that name, so a lookup that doesn't ask for own keys would take it for a
  // panel. The list of sizes is drawn apart from the children and may be shorter, longer or null.
  const { node } = fc.letrec((tie) => ({
    node: fc.oneof(
      { maxDepth: 5 },
      fc.record({ p: fc.array(fc.oneof(panel, fc.constantFrom('gone', 'toString', 5, null))), a: fc.anything() }),
      fc.record({
        d: fc.constantFrom('row', 'col', 'x', null),
        k: fc.array(tie('node'), { maxLength: 4 }),
        s: fc.oneof(fc.array(fc.constantFrom(1, 0, -1, '2', '355.6px', 'px', '', null, {})), fc.constant(null)),
      }),
      fc.jsonValue({ maxDepth: 1 }),
    ),
  }))
  const hidden = fc.array(fc.oneof(panel, fc.constantFrom(7, 'gone')))
  // The trip through JSON turns the random values into what a store could hold: undefined fields
  // vanish and NaN becomes null.
  fc.assert(fc.property(node, fc.option(hidden), (t, h) => checkSound(repaired(JSON.parse(JSON.stringify({ t, h }))))))
})

/**
 * The rules that each layout must keep: known panels, none twice, and none missing unless it has
 * spill. A stack shows one of its own panels, and is shared only by panels that allow it and hold
 * no others. A split has at least two children, one size for each and at least one weight; weights
 * are positive and bounded, pixels whole and without a sign.
 */
function checkSound(tree: Tree) {
  const all = ids(tree)
  assert.equal(new Set(all).size, all.length, 'every panel stands once')
  for (const id of all) assert.ok(Object.hasOwn(panels, id))
  for (const [id, { spill }] of Object.entries(panels)) assert.ok(spill || all.includes(id), `${id} always shows`)
  for (const { p, a } of stacksOf(tree)) {
    assert.ok(p.includes(a))
    if (p.length > 1) assert.ok(p.every((id) => panels[id]?.stack && !panels[id]?.holds))
  }
  for (const { k, s } of splitsOf(tree)) {
    assert.ok(k.length > 1 && s.length === k.length)
    assert.ok(s.some(isWeight), 'something gives way')
    for (const size of s) assert.ok(isWeight(size) ? size > 0 && size < 1e9 : /^\d+px$/.test(size))
  }
}

test('what tidying makes of sizes and of what is left alone', () => {
  const sizes = (...s: unknown[]) => {
    const tree = tidy(
      row(
        s.map((_, at) => stack(`p${at}`)),
        s as Size[],
      ),
    )
    return tree && 's' in tree ? tree.s : undefined
  }
  // '355.6px' is rounded and '2' becomes a number. -1 and 0 are no usable weights, and 'wide px'
  // ends in px but holds no number, so all three become 1.
  assert.deepEqual(sizes('355.6px', '2', -1, 0, 'wide px'), ['356px', 2, 1, 1, 1])
  // With pixels alone, one size must turn into a weight: the last child's here, as no child holds
  // the sale, and the sale's own in the next case.
  assert.deepEqual(sizes('100px', '100px'), ['100px', 1])
  assert.deepEqual(
    tidy(row([stack('pay'), stack('sale')], ['9px', '9px'])),
    row([stack('pay'), stack('sale')], ['9px', 1]),
  )
  // The doubled id is kept once and the empty stacks go. That leaves the column with one child,
  // which takes its place, and then the row likewise.
  assert.deepEqual(tidy(row([col([stack('a', 'a'), { p: [], a: '' }], [1, 1]), { p: [], a: '' }], [1, 1])), stack('a'))
})

const defaultTree = byDefault()
/**
 * In the last case the stored list h names safety and ix as hidden. Safety returns between its
 * neighbours at 320px, while ix stays out of the tree.
 */
const repairs: Record<string, [stored: unknown, tree: Tree]> = {
  nothing: [undefined, defaultTree],
  'an empty object': [{}, defaultTree],
  'only panels that are gone': [{ t: stack('x', 'y') }, defaultTree],
  'two who may not share': [{ t: stack('sale', 'pay') }, row([stack('sale'), stack('pay')], [1, '356px'])],
  'a holder keeps its stack, and holds the others': [
    { t: row([stack('sale'), stack('ix', 'safety', 'who'), stack('pay')], [1, '300px', '300px']) },
    row([stack('sale'), stack('safety'), stack('pay')], [1, '300px', '300px']),
  ],
  'a panel that was hidden comes home': [
    { t: row([stack('sale'), stack('pay')], [1, '300px']), h: ['safety', 'ix'] },
    row([stack('sale'), stack('safety'), stack('pay')], [1, '320px', '300px']),
  ],
}
for (const [name, [stored, tree]] of Object.entries(repairs)) {
  test(`repair: ${name}`, () => assert.deepEqual(repaired(stored), tree))
}

// The new column takes over the sale's weight of 1 and pay gets 200px inside it, so safety keeps
// its 356px. A panel can't be anchored to itself, nor to one that isn't in the tree.
test('a move keeps the sizes around the sale, and leaves the tree that it starts from', () => {
  const tree = byDefault()
  const before = copy(tree)
  const after = moved(tree, { id: 'pay', anchor: 'sale', zone: 'bottom' }, panels)
  assert.deepEqual(after, row([col([stack('sale'), stack('pay')], [1, '200px']), stack('safety')], [1, '356px']))
  assert.deepEqual(tree, before)
  assert.equal(moved(tree, { id: 'pay', anchor: 'pay', zone: 'top' }, panels), undefined)
  assert.equal(moved(tree, { id: 'pay', anchor: 'ix', zone: 'top' }, panels), undefined)
})

/**
 * A maximum of 0 means no limit. With a minimum of 500, three equal weights first get 300 each;
 * the first is raised to 500 and the others share 400 anew. Where fixed sizes give way, the
 * lengths start at 400, 300 and 300 for 800: the last drops to its minimum of 200, and the middle
 * one gives the remaining 100. Minimums of 600 and 200 in 400 are both halved.
 */
const shares: Record<
  string,
  [sizes: Size[], minimums: number[], available: number, maximums: number[], lengths: number[]]
> = {
  'weights share what fixed sizes leave': [[1, '300px', 2], [0, 0, 0], 900, [0, 0, 0], [200, 300, 400]],
  'a minimum takes from the others': [[1, 1, 1], [500, 0, 0], 900, [0, 0, 0], [500, 200, 200]],
  'a maximum gives to the others': [[1, 1], [0, 0], 900, [300, 0], [300, 600]],
  'fixed sizes give way from the last on': [[1, '300px', '300px'], [400, 100, 200], 800, [0, 0, 0], [400, 200, 200]],
  'minimums give way together': [[1, '300px'], [600, 200], 400, [0, 0], [300, 100]],
  'without a weight the last one fills': [['100px', '100px'], [50, 50], 500, [0, 0], [100, 400]],
}
for (const [name, [sizes, minimums, available, maximums, lengths]] of Object.entries(shares)) {
  test(`sizes: ${name}`, () => assert.deepEqual(share(sizes, minimums, available, maximums), lengths))
}
