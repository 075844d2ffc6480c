// What a dragged tab or side-bar entry would do at the place of the pointer. Positions count all tabs of the bar; the
// pinned one is the first and never passed.
import type { Box, Place, Point } from './places.rules.ts'

export type Pane = 0 | 1

/** The boxes that a drag is measured against. */
export interface Ground {
  rtl: boolean
  /** Wide enough for two screens side by side. */
  wide: boolean
  bar: Box
  content: Box
  /** The boxes of both screens while the view is split. */
  panes?: readonly [first: Box, second: Box]
}

/** So far below the bar the pointer still counts as on it. */
const BAR_REACH = 14
/** A shorter way, in both directions, is a click. */
const THRESHOLD = 6

export const isDrag = (from: Point, to: Point) =>
  Math.abs(to.x - from.x) >= THRESHOLD || Math.abs(to.y - from.y) >= THRESHOLD

export type Target = { pane: Pane } | { position: number } | 'here' | null

/** Where a side-bar entry would open: in a pane, as a tab, or just in the page on a narrow window. */
export function targetOfEntry(pointer: Point, ground: Ground, tabs: readonly Box[]): Target {
  if (isInContent(pointer, ground)) return ground.wide ? { pane: paneAt(pointer, ground) } : 'here'
  return isOnBar(pointer, ground) ? { position: positionAt(pointer.x, tabs, ground.rtl) } : null
}

/** Where a tab would go: into a pane, or along the bar, wherever the pointer is beside or above it. */
export function targetOfTab(pointer: Point, ground: Ground, isPinned: boolean): { pane: Pane } | 'bar' | null {
  if (ground.wide && isInContent(pointer, ground)) return { pane: paneAt(pointer, ground) }
  return isPinned || isBelowBar(pointer, ground) ? null : 'bar'
}

/** Before the first tab whose middle lies after the pointer in reading order. */
export function positionAt(x: number, tabs: readonly Box[], rtl: boolean) {
  const found = tabs.findIndex(({ left, right }, i) => i > 0 && (rtl ? (left + right) / 2 < x : (left + right) / 2 > x))
  return found < 0 ? tabs.length : found
}

export function paneAt({ x, y }: Point, { rtl, content, panes }: Ground): Pane {
  if (panes) {
    const [{ left, right, top, bottom }] = panes
    return x >= left && x <= right && y >= top && y <= bottom ? 0 : 1
  }
  return x < middleOf(content) === rtl ? 1 : 0
}

/** What a drop into the pane would cover. */
export function dropBox(pane: Pane, { rtl, content, panes }: Ground): Box {
  if (panes) return panes[pane]
  const isLeft = (pane === 0) !== rtl
  return isLeft ? { ...edges(content), right: middleOf(content) } : { ...edges(content), left: middleOf(content) }
}

/** The upright line between two tabs, 2px wide. */
export function markerAt(position: number, tabs: readonly Box[], strip: Box, rtl: boolean): Place & { height: number } {
  const next = tabs[position]
  const beside = next ?? tabs[tabs.length - 1] ?? strip
  // Right of a tab it touches it, left of it there is the gap between two tabs.
  const left = Boolean(next) === rtl ? beside.right + 1 : beside.left - 3
  return {
    left: Math.max(strip.left, Math.min(left, strip.right - 2)),
    top: beside.top + 2,
    height: beside.bottom - beside.top - 4,
  }
}

const isBelowBar = ({ y }: Point, { bar }: Ground) => y > bar.bottom + BAR_REACH

const isBetweenSides = ({ x }: Point, { content }: Ground) => x > content.left && x < content.right

const isInContent = (pointer: Point, ground: Ground) =>
  isBelowBar(pointer, ground) && pointer.y < ground.content.bottom && isBetweenSides(pointer, ground)

const isOnBar = (pointer: Point, ground: Ground) =>
  !isBelowBar(pointer, ground) && pointer.y >= ground.bar.top && isBetweenSides(pointer, ground)

const middleOf = ({ left, right }: Box) => (left + right) / 2

const edges = ({ left, top, right, bottom }: Box): Box => ({ left, top, right, bottom })
