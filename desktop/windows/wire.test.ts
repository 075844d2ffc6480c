/*
 * Checks what every window is given: where its page may go, and which keys the shell takes. Both
 * tests use plain objects in place of a window. The first captures the handler that wire sets and
 * emits navigation events; the second calls takeKey directly and notes what it does to the window.
 */
import assert from 'node:assert/strict'
import { EventEmitter } from 'node:events'
import { test } from 'node:test'
import type { BrowserWindow, Input, WindowOpenHandlerResponse } from 'electron'
import { takeKey } from './keys.ts'
import { wire } from './wire.ts'

test('a page stays on its origin; only web, mail and telephone links leave', () => {
  const left: string[] = []
  // Fails the test if it is called before wire has put its own handler here.
  let open: (details: { url: string }) => WindowOpenHandlerResponse = () => assert.fail()
  const contents = Object.assign(new EventEmitter(), {
    setWindowOpenHandler: (handler: typeof open) => {
      open = handler
    },
  })
  wire({ webContents: contents } as unknown as BrowserWindow, {
    settings: () => ({ title: 'Dorvani' }),
    development: false,
    openOutside: (url) => left.push(url),
    watchers: [],
  })

  // Each address is tried as a new window and as a navigation. The rows with two false values are
  // stopped and handed to nobody, among them plain http and another host under the application's
  // own scheme.
  for (const [url, stays, leaves] of [
    ['tavrel://app/lab.html?tab=1', true, false],
    ['https://example.org/a', false, true],
    ['MAILTO:a@example.org', false, true],
    ['tel:+9647700000000', false, true],
    ['http://example.org/', false, false],
    ['file:///C:/Windows/System32/calc.exe', false, false],
    ['tavrel://other/start.html', false, false],
    ['about:blank', false, false],
  ] as const) {
    left.length = 0
    assert.equal(open({ url }).action, stays ? 'allow' : 'deny', url)
    let stopped = false
    contents.emit('will-navigate', { url, preventDefault: () => (stopped = true) })
    assert.equal(stopped, !stays, url)
    // Twice, because the new window and the navigation each hand the address on.
    assert.deepEqual(left, leaves ? [url, url] : [], url)
  }
})

test('keys that work on every page', () => {
  // Kept between the rows below, so each starts from the level that the one before has left.
  let zoom = 0
  const done: string[] = []
  const window = {
    isFullScreen: () => false,
    setFullScreen: (on: boolean) => done.push(`full screen ${on}`),
    webContents: {
      getZoomLevel: () => zoom,
      setZoomLevel: (level: number) => {
        zoom = level
      },
      reloadIgnoringCache: () => done.push('reload'),
      toggleDevTools: () => done.push('tools'),
    },
  } as unknown as BrowserWindow
  const press = (key: string, input: Partial<Input> = {}, development = false) =>
    takeKey(window, { type: 'keyDown', key, ...input } as Input, development)
  const ctrl = { control: true }

  // Seven presses of half a step would reach 3.5, but the level stops at 3, and likewise at -3.
  // The row "=-" goes up to 0.5 and back to 0.
  for (const [keys, level] of [
    ['+++++++', 3],
    ['0', 0],
    ['=-', 0],
    ['-------', -3],
  ] as const) {
    for (const key of keys) assert.equal(press(key, ctrl), true)
    assert.equal(zoom, level, keys)
  }
  // False leaves the key to the page, so that a plus can be typed into a field.
  assert.equal(press('+'), false, 'typed, not zoomed')
  assert.equal(press('0', { ...ctrl, type: 'keyUp' }), false)

  // Both presses must answer false for this to hold: a true from F5 would already fail it.
  assert.equal(press('F5') || press('F12'), false, 'development only')
  for (const key of ['F11', 'F5', 'F12']) assert.equal(press(key, {}, true), true)
  // The repeat is taken, yet the list below holds full screen just once.
  assert.equal(press('F11', { isAutoRepeat: true }), true)
  assert.deepEqual(done, ['full screen true', 'reload', 'tools'])
})
