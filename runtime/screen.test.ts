/*
 * Checks the switch text, the choice of a display for a window and the nearest display to a point,
 * all on two displays side by side.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'

test('finds the display for a window and for a point', async () => {
  // Must be set before the import, because screen.ts reads it while loading.
  process.env.DORVANI_DISPLAYS = '1366x768+0+0,1920x1080+1366+0'
  const { screen, screenSwitch } = await import('./screen.ts')
  assert.equal(screenSwitch(), '--screen-info={0,0 1366x768}{1366,0 1920x1080}')

  const windows: [x: number, width: number, display: number][] = [
    [0, 800, 1],
    [1000, 800, 2],
    [900, 800, 1],
    [9000, 800, 2],
    [-9000, 800, 1],
  ]
  for (const [x, width, display] of windows) {
    assert.equal(screen.getDisplayMatching({ x, y: 100, width, height: 600 }).id, display, `window at ${x}`)
  }
  assert.equal(screen.getDisplayNearestPoint({ x: 1400, y: -50 }).id, 2)
})
