// Where pop-ups stand, in px of the window. Everything is mirrored in right-to-left pages.

/** The edges of something on the page; a `DOMRect` is one. */
export interface Box {
  left: number
  top: number
  right: number
  bottom: number
}

export interface Size {
  width: number
  height: number
}

export interface Point {
  x: number
  y: number
}

/** The left top corner. */
export interface Place {
  left: number
  top: number
}

/** Between the rail and what it opens. */
const RAIL_GAP = 6

/** A menu whose start corner is at the point, moved so that all of it shows. */
export function placeMenu({ x, y }: Point, menu: Size, page: Size, rtl: boolean): Place {
  return {
    left: within(rtl ? x - menu.width : x, menu.width, page.width, 8),
    top: within(y, menu.height, page.height, 8),
  }
}

/** Below its button, with both start sides in line. */
export function placePicker(button: Box, picker: Size, page: Size, rtl: boolean): Place {
  return {
    left: within(rtl ? button.right - picker.width : button.left, picker.width, page.width, 8),
    top: button.bottom + 6,
  }
}

/** Below the last button of a row, or above it where there is no room, with both end sides in line. */
export function placeOverflow(button: Box, menu: Size, page: Size, rtl: boolean): Place {
  const below = button.bottom + 4
  const fits = below + menu.height <= page.height - 6
  return rounded({
    left: within(rtl ? button.left : button.right - menu.width, menu.width, page.width, 6),
    top: fits ? below : Math.max(6, button.top - 4 - menu.height),
  })
}

/** Beside the rail: a tip at the middle of its element, a fly-out with its first line level with it. */
export function placeBesideRail(
  kind: 'tip' | 'flyout',
  element: Box,
  rail: Box,
  popup: Size,
  page: Size,
  rtl: boolean,
): Place {
  const top = kind === 'tip' ? (element.top + element.bottom - popup.height) / 2 : element.top - 8
  return rounded({ left: besideRail(rail, popup, rtl), top: within(top, popup.height, page.height, 6) })
}

/** The details of the sync box, which stands at the foot of the rail: both end at the same height. */
export function placeSyncDetails(box: Box, rail: Box, details: Size, page: Size, rtl: boolean): Place {
  return rounded({
    left: besideRail(rail, details, rtl),
    top: Math.min(box.bottom, page.height - 6) - details.height,
  })
}

const besideRail = (rail: Box, { width }: Size, rtl: boolean) =>
  rtl ? rail.left - RAIL_GAP - width : rail.right + RAIL_GAP

/** What is too large for the page begins at its edge. */
const within = (start: number, size: number, page: number, free: number) =>
  Math.max(free, Math.min(start, page - size - free))

const rounded = ({ left, top }: Place): Place => ({ left: Math.round(left), top: Math.round(top) })
