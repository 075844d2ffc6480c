/*
 * Checks where windows open, with two made-up displays side by side. The first test writes a saved
 * state to a temporary file and reads it back through the real code; the second asks for the place
 * of a newly opened page and needs no file.
 */
import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import type { Display } from 'electron'
import { placeOpened, readState } from './place.ts'

const folder = mkdtempSync(join(tmpdir(), 'place-'))
after(() => rmSync(folder, { recursive: true }))

/**
 * The second display begins where the first ends, at x 1366.
 */
const small = display(1, { x: 0, y: 0, width: 1366, height: 768 })
const right = display(2, { x: 1366, y: 0, width: 1920, height: 1080 })

test('the main window opens where it was, as long as its corner can be seen', () => {
  const file = join(folder, 'window.json')
  // What comes out when no usable size was saved: 1440 by 900, cut to the work area of 1366 by
  // 728.
  const first = { w: 1366, h: 728, max: true }
  const size = { w: 1000, h: 700, max: false }
  const kept = (x: number, y: number) => ({ x, y, ...size })
  // The corner may lie up to 50 outside at the left and top, and must keep more than 100 from the
  // right and bottom. On the small display x therefore runs from -50 to 1265 and y to 667. Outside
  // that the position is dropped but the size stays.
  const cases: [saved: unknown, displays: Display[], expected: object][] = [
    [undefined, [small], first],
    ['{ half a fi', [small], first],
    [null, [small], first],
    [{ x: 5, y: 5, w: 0, h: 700 }, [small], first],
    [{ x: 5, y: 5, w: '900', h: 700 }, [small], first],
    [kept(1500, 100), [small, right], kept(1500, 100)],
    [kept(1500, 100), [small], size],
    [kept(-50, -50), [small], kept(-50, -50)],
    [kept(-51, 0), [small], size],
    [kept(1266, 0), [small], size],
    [kept(0, 668), [small], size],
    [{ ...size, max: true }, [small], { ...size, max: true }],
  ]
  for (const [saved, displays, expected] of cases) {
    // Each case starts without a file, and undefined leaves it so. A string is written as it is,
    // which allows for broken JSON.
    rmSync(file, { force: true })
    if (saved !== undefined) writeFileSync(file, typeof saved === 'string' ? saved : JSON.stringify(saved))
    assert.deepEqual(readState(file, displays, small), expected, JSON.stringify(saved))
  }
})

test('a page goes to the other display only where there is one', () => {
  const wish = { otherDisplay: true, fullscreen: true }
  // 40 in from the corner and at most 1280 by 800: the height is 768 - 80 = 688 here, while the
  // larger display has room for the full 800.
  const onSmall = { x: 40, y: 40, width: 1280, height: 688 }
  const onRight = { x: 1406, y: 40, width: 1280, height: 800 }
  assert.deepEqual(placeOpened([small, right], small, wish), { ...onRight, fullscreen: true })
  assert.deepEqual(placeOpened([small, right], right, wish), { ...onSmall, fullscreen: true })
  // Without another display the wish for full screen is dropped too, so that the page doesn't
  // cover the window that asked for it.
  assert.deepEqual(placeOpened([small], small, wish), onSmall)
  assert.deepEqual(placeOpened([small, right], small, { otherDisplay: false, fullscreen: true }), onSmall)
  assert.deepEqual(placeOpened([small, right], small, { otherDisplay: true, fullscreen: false }), onRight)
})

/**
 * The work area is 40 lower than the display, as if a taskbar lay at the bottom.
 */
function display(id: number, bounds: Display['bounds']) {
  return { id, bounds, workArea: { ...bounds, height: bounds.height - 40 } } as Display
}
