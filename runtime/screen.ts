/*
 * Keeps one list of displays and answers from it which one a window or point belongs to. The list
 * starts from the setting or a built-in default, and readDisplays may replace it with what the
 * browser reports. Both lookups rate every display through highest, by shared area or by negated
 * distance.
 */
import type { Display, Point, Rectangle } from 'electron'

type ScreenDisplay = Pick<Display, 'id' | 'bounds' | 'workArea' | 'size' | 'scaleFactor'>
type Displays = [ScreenDisplay, ...ScreenDisplay[]]

/** The primary display stands first. DORVANI_DISPLAYS names them for tests: 1366x768+0+0,1920x1080+1366+0 */
let displays = readSetting(process.env.DORVANI_DISPLAYS || '1366x768+0+0')

export const screen = {
  getAllDisplays: (): ScreenDisplay[] => displays,

  getPrimaryDisplay: () => displays[0],

  /** The display that shows most of a rectangle, or the nearest one when none shows any of it. */
  getDisplayMatching(rect: Rectangle) {
    // A window at x 1000, 800 wide, shares 366 columns with a display ending at 1366 and 434 with
    // the next, so the second wins.
    const best = highest(({ bounds }) => overlap(bounds, rect))
    if (overlap(best.bounds, rect) > 0) return best
    // With no shared area all displays rate 0, so the centre of the rectangle decides.
    return screen.getDisplayNearestPoint({ x: rect.x + rect.width / 2, y: rect.y + rect.height / 2 })
  },

  getDisplayNearestPoint: (point: Point) => highest(({ bounds }) => -distance(bounds, point)),
}

/** The switch by which a headless browser simulates the same displays. */
export function screenSwitch() {
  return `--screen-info=${displays.map(({ bounds: { x, y, width, height } }) => `{${x},${y} ${width}x${height}}`).join('')}`
}

/** Reads the real displays from the browser, once, before the app is ready. */
export async function readDisplays(browser: { send(method: string): Promise<unknown> }) {
  // A setting wins over the real displays, so tests get the same list on any machine.
  if (process.env.DORVANI_DISPLAYS) return
  // Older browsers don't know the question.
  const answer = await browser.send('Emulation.getScreenInfos').catch(() => undefined)
  const { screenInfos = [] } = (answer ?? {}) as { screenInfos?: ScreenInfo[] }
  // The primary display rates 1 and the others 0, which puts it first, where getPrimaryDisplay
  // looks; the others keep their order.
  const [first, ...rest] = screenInfos.toSorted((a, b) => Number(b.isPrimary) - Number(a.isPrimary)).map(readInfo)
  // Without any answer the earlier list stays, so the list is never empty.
  if (first) displays = [first, ...rest]
}

interface ScreenInfo {
  id: string
  left: number
  top: number
  width: number
  height: number
  availLeft: number
  availTop: number
  availWidth: number
  availHeight: number
  devicePixelRatio: number
  isPrimary: boolean
}

function readInfo(info: ScreenInfo): ScreenDisplay {
  return {
    id: Number(info.id),
    bounds: { x: info.left, y: info.top, width: info.width, height: info.height },
    workArea: { x: info.availLeft, y: info.availTop, width: info.availWidth, height: info.availHeight },
    size: { width: info.width, height: info.height },
    scaleFactor: info.devicePixelRatio,
  }
}

function readSetting(text: string) {
  return text.split(',').map((part, index): ScreenDisplay => {
    // Offsets may be negative, for displays left of or above the origin; sizes may not.
    const numbers = /^(\d+)x(\d+)\+(-?\d+)\+(-?\d+)$/.exec(part.trim())?.slice(1).map(Number)
    if (!numbers) throw new Error(`DORVANI_DISPLAYS says "${part}"; a display is written 1366x768+0+0.`)
    const [width = 0, height = 0, x = 0, y = 0] = numbers
    const bounds = { x, y, width, height }
    return { id: index + 1, bounds, workArea: bounds, size: { width, height }, scaleFactor: 1 }
  }) as Displays
}

function highest(rate: (display: ScreenDisplay) => number) {
  // Only a strictly higher rate replaces the best, so on a tie the earlier display wins.
  return displays.reduce((best, next) => (rate(next) > rate(best) ? next : best))
}

function overlap(a: Rectangle, b: Rectangle) {
  const width = Math.min(a.x + a.width, b.x + b.width) - Math.max(a.x, b.x)
  const height = Math.min(a.y + a.height, b.y + b.height) - Math.max(a.y, b.y)
  // A gap gives a negative side. Each side is cut off at 0 separately, as two negative ones would
  // multiply to a positive area.
  return Math.max(0, width) * Math.max(0, height)
}

function distance({ x, y, width, height }: Rectangle, point: Point) {
  // Each axis counts 0 within the display's span. Point (1400, -50) is 50 from a 1920x1080 display
  // at 1366,0, but about 60 from a 1366x768 one at 0,0.
  return Math.hypot(Math.max(x - point.x, 0, point.x - x - width), Math.max(y - point.y, 0, point.y - y - height))
}
