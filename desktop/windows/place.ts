// Where windows open, and where the main one was last time.
import { readFileSync } from 'node:fs'
import type { BrowserWindow, Display, Rectangle } from 'electron'
import { replaceFile } from '../files.ts'

/** The main window's place. Without x and y the system chooses the position. */
export interface WindowState {
  x?: number
  y?: number
  w: number
  h: number
  max: boolean
}

type Area = Pick<Display, 'bounds' | 'workArea'>

const SAVE_AFTER = 400

export function readState(file: string, displays: readonly Area[], primary: Area): WindowState {
  const { x, y, w, h, max } = readFields(file)
  if (!isSize(w) || !isSize(h)) {
    const { width, height } = primary.workArea
    return { w: Math.min(1440, width), h: Math.min(900, height), max: true }
  }
  const state = { w, h, max: max === true }
  const seen = isPosition(x) && isPosition(y) && displays.some(({ bounds }) => holdsCorner(bounds, x, y))
  return seen ? { x, y, ...state } : state
}

/** Writes the window's place down whenever the person changed it. */
export function keepState(window: BrowserWindow, file: string) {
  let timer: NodeJS.Timeout | undefined
  const later = () => {
    clearTimeout(timer)
    timer = setTimeout(save, SAVE_AFTER)
  }
  window.on('resize', later)
  window.on('move', later)
  window.on('maximize', later)
  window.on('unmaximize', later)

  function save() {
    // Minimised or in full screen, a maximised window no longer says that it is one.
    if (window.isDestroyed() || window.isMinimized() || window.isFullScreen()) return
    const { x, y, width, height } = window.getNormalBounds()
    const state: WindowState = { x, y, w: width, h: height, max: window.isMaximized() }
    try {
      replaceFile(file, JSON.stringify(state))
    } catch {
      // A read-only profile must not disturb the window.
    }
  }
}

/** Where a page opens that asked for a window of its own. */
export function placeOpened(
  displays: readonly Display[],
  current: Display,
  wish: { otherDisplay: boolean; fullscreen: boolean },
): Rectangle & { fullscreen?: true } {
  const other = wish.otherDisplay ? displays.find(({ id }) => id !== current.id) : undefined
  const { x, y, width, height } = (other ?? current).bounds
  return {
    x: x + 40,
    y: y + 40,
    width: Math.min(1280, width - 80),
    height: Math.min(800, height - 80),
    ...(other && wish.fullscreen && { fullscreen: true }),
  }
}

/** With room for a corner that lies a little outside, as that of a window pushed against an edge does. */
function holdsCorner({ x: left, y: top, width, height }: Rectangle, x: number, y: number) {
  return x >= left - 50 && x < left + width - 100 && y >= top - 50 && y < top + height - 100
}

function readFields(file: string): Partial<Record<keyof WindowState, unknown>> {
  try {
    return Object(JSON.parse(readFileSync(file, 'utf8')))
  } catch {
    return {}
  }
}

const isPosition = (value: unknown): value is number => Number.isInteger(value)
const isSize = (value: unknown): value is number => isPosition(value) && value > 0
