/*
 * Checks where a dragged panel would land, by pointer and by arrow keys. Each scene gets its
 * rectangles from lay, so the coordinates in the table depend on the real layout rules. The
 * pointer cases compare an anchor and a zone; the keyboard test walks from place to place with
 * nextTarget and compares what it reached with allTargets.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { byDefault, col, panels, row, stack } from './dock.fixture.ts'
import { lay, showing, type View } from './geometry.rules.ts'
import type { Zone } from './panels.rules.ts'
import { allTargets, nextTarget, type Scene, targetAt } from './target.rules.ts'
import { ids, type Tree } from './tree.rules.ts'

// Sale 0 to 388, safety 400 to 788, both from 50 to 650; below them the tabs, at 662.
const tree = col([row([stack('sale'), stack('safety')], [1, 1]), stack('ix', 'who')], [1, '212px'])
const area = { x: 0, y: 50, w: 788, h: 824 }

/**
 * A refused place is written as anchor, space, zone. The top of the screen has no anchor, so its
 * name begins with the space.
 */
function scene(id: string, { rtl = false, on = tree as Tree, refused = '' } = {}): Scene {
  const view = showing(on, () => true) as View
  const { stacks } = lay(view, area, { panels, rtl })
  const isAllowed = (anchor: string | undefined, zone: Zone) => `${anchor ?? ''} ${zone}` !== refused
  return { id, isDocked: ids(on).includes(id), area, stacks, panels, rtl, isAllowed }
}

/**
 * The middles across: 388 / 2, 400 + 388 / 2 and 788 / 2. The upper stacks have their middle at 50
 * + 600 / 2 = 350 down.
 */
const over = { sale: 194, safety: 594, tabs: 394 }
/**
 * At the exact middle of the sale all four edges are 0.5 away; without a centre to offer, the
 * stable sort leaves left in front, hence 'sale start'. In the head of the tabs the centre reaches
 * 0.2 * 788 = 157.6 to either side, so 60 makes a tab and 200 falls to the right half.
 */
const cases: Record<string, [scene: Scene, x: number, y: number, target: string | undefined]> = {
  'beside the area': [scene('pay'), 800, 300, undefined],
  'below the area': [scene('pay'), 100, 900, undefined],
  'the band above is the top of the screen': [scene('pay'), 100, 20, ' top'],
  'unless that place is refused': [scene('pay', { refused: ' top' }), 100, 20, undefined],
  'between two stacks': [scene('pay'), 394, 300, undefined],
  'its own place': [scene('sale'), over.sale, 350, undefined],
  'the compass wins over the nearest edge': [scene('pay'), over.sale, 350 + 40, 'sale bottom'],
  'left of the compass comes first in English': [scene('pay'), over.sale - 40, 350, 'sale start'],
  'and last in Arabic': [scene('pay', { rtl: true }), over.safety - 40, 350, 'sale end'],
  'no tab beside the sale': [scene('who'), over.sale, 350, 'sale start'],
  'a tab among tabs': [scene('food'), over.tabs, 768, 'ix c'],
  'a tab over the head of a stack': [scene('food'), over.tabs + 60, 670, 'ix c'],
  'beside the middle of the head': [scene('food'), over.tabs + 200, 670, 'ix end'],
  'back into the holder': [scene('who'), over.safety, 350, 'safety back'],
  'what the holder shows has nowhere to go back from': [scene('food'), over.safety, 350, 'safety start'],
  'the nearest edge': [scene('pay'), over.sale, 640, 'sale bottom'],
  'the next edge where the nearest is refused': [scene('pay', { refused: 'sale bottom' }), 150, 640, 'sale start'],
}
for (const [name, [where, x, y, target]] of Object.entries(cases)) {
  test(`drop target: ${name}`, () => {
    const found = targetAt({ x, y }, where)
    assert.equal(found && `${found.anchor ?? ''} ${found.zone}`, target)
  })
}

test('arrow keys reach every place that the pointer reaches', () => {
  const where = scene('food', { on: byDefault() })
  const places = allTargets(where)
  const seen = new Set<string>()
  const waiting = [{ x: 394, y: 456 }]
  // A walk over all places found so far: each new one is queued once, and names already seen are
  // skipped, or the loop would go round forever.
  for (let from = waiting.pop(); from; from = waiting.pop()) {
    for (const direction of ['left', 'right', 'top', 'bottom'] as const) {
      const next = nextTarget(places, from, direction)
      const name = next && `${next.anchor} ${next.side}`
      if (!next || !name || seen.has(name)) continue
      seen.add(name)
      const { x, y, w, h } = next.rect
      // The middle of what previewOf would draw, as fractions of the rectangle: half a stack has
      // its middle at a quarter, and the band of 0.28 at the top of the screen at 0.14. The inset
      // is equal on both sides and moves no middle.
      const part = {
        left: [0.25, 0.5],
        right: [0.75, 0.5],
        top: [0.5, next.anchor ? 0.25 : 0.14],
        bottom: [0.5, 0.75],
        c: [0.5, 0.5],
      }
      const [across = 0, down = 0] = part[next.side]
      waiting.push({ x: x + w * across, y: y + h * down })
    }
  }
  // Every name comes from a place in the list, so equal counts mean that none was left out.
  assert.equal(seen.size, places.length)
})
