/*
 * Decides what a pressed key does in a window, from one table of keys for everybody, one for
 * development and one for zoom. Zoom is looked up first and needs Ctrl or the meta key; whatever
 * it doesn't take goes on to the other tables.
 */
import type { BrowserWindow, Input } from 'electron'

type Press = (window: BrowserWindow) => void

const KEYS: Record<string, Press> = {
  F11: (window) => window.setFullScreen(!window.isFullScreen()),
}
const DEVELOPMENT_KEYS: Record<string, Press> = {
  F5: (window) => window.webContents.reloadIgnoringCache(),
  F12: (window) => window.webContents.toggleDevTools(),
}

/**
 * In half steps, six presses lead from 0 to either end.
 */
const MOST_ZOOM = 3
/** With Ctrl. */
const ZOOM_KEYS: Record<string, (level: number) => number> = {
  '=': (level) => Math.min(level + 0.5, MOST_ZOOM),
  '+': (level) => Math.min(level + 0.5, MOST_ZOOM),
  '-': (level) => Math.max(level - 0.5, -MOST_ZOOM),
  '0': () => 0,
}

/** Does what a key means in every window. Answers whether the key was taken, so that the page doesn't see it. */
export function takeKey(window: BrowserWindow, input: Input, development: boolean) {
  const { type, key, control, meta, isAutoRepeat } = input
  if (type !== 'keyDown') return false

  const zoom = control || meta ? ZOOM_KEYS[key] : undefined
  if (zoom) {
    const contents = window.webContents
    contents.setZoomLevel(zoom(contents.getZoomLevel()))
    return true
  }
  const press = KEYS[key] ?? (development ? DEVELOPMENT_KEYS[key] : undefined)
  if (!press) return false
  // A held key is still taken but acts once; otherwise F11 would flip full screen back and forth.
  if (!isAutoRepeat) press(window)
  return true
}
