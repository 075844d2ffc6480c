// Where a dragged panel would go.
import { type LaidStack, type Rect, STRIP } from './geometry.rules.ts'
import type { Panels, Zone } from './panels.rules.ts'
import { mayShare } from './repair.rules.ts'

/** As the eye sees it: left is left in both languages. */
export type Side = 'c' | 'top' | 'bottom' | 'left' | 'right'

export interface Target {
  /** None for the top of the screen. */
  anchor?: string
  zone: Zone
  side: Side
  /** What the side is a side of: a stack, or the whole area. */
  rect: Rect
  /** The sides that the stack offers. */
  sides: Side[]
}

export interface Scene {
  /** The dragged panel. */
  id: string
  /** Whether it has a place of its own already. */
  isDocked: boolean
  area: Rect
  stacks: LaidStack[]
  panels: Panels
  rtl: boolean
  isAllowed(anchor: string | undefined, zone: Zone): boolean
}

export interface Point {
  x: number
  y: number
}

/** From the centre of the compass to each of its points, and from a point to its edge. */
export const ARM = 40
export const REACH = 17

const SIDES: Side[] = ['c', 'top', 'bottom', 'left', 'right']

export function targetAt(point: Point, scene: Scene): Target | undefined {
  const { area, stacks } = scene
  if (point.x < area.x || point.x > area.x + area.w || point.y > area.y + area.h) return
  if (point.y < area.y) return topOfScreen(scene)
  const stack = stacks.find(({ rect }) => isInside(point, rect))
  const offer = stack && offerOf(stack, scene)
  if (!offer) return
  const sides = SIDES.filter((side) => offer.zones[side])
  const side = sideAt(point, stack.rect, sides)
  return side && targetOn(side, stack, offer)
}

/** All places that the panel may go to, for the keyboard. */
export function allTargets(scene: Scene): Target[] {
  const top = topOfScreen(scene)
  const onStacks = scene.stacks.flatMap((stack) => {
    const offer = offerOf(stack, scene)
    return offer ? SIDES.flatMap((side) => (offer.zones[side] ? [targetOn(side, stack, offer)] : [])) : []
  })
  return top ? [top, ...onStacks] : onStacks
}

function topOfScreen({ area, isAllowed }: Scene): Target | undefined {
  return isAllowed(undefined, 'top') ? { zone: 'top', side: 'top', rect: area, sides: [] } : undefined
}

interface Offer {
  anchor: string
  /** What each allowed side stands for. */
  zones: Partial<Record<Side, Zone>>
}

function offerOf(stack: LaidStack, scene: Scene): Offer | undefined {
  const anchor = stack.p.find((id) => id !== scene.id)
  if (anchor === undefined) return
  const beside: Record<Exclude<Side, 'c'>, Zone> = {
    top: 'top',
    bottom: 'bottom',
    left: scene.rtl ? 'end' : 'start',
    right: scene.rtl ? 'start' : 'end',
  }
  const zones = Object.entries(beside).filter(([, zone]) => scene.isAllowed(anchor, zone))
  return { anchor, zones: { ...Object.fromEntries(zones), c: centreOf(stack, anchor, scene) } }
}

/** The centre makes a tab, or over its holder, puts the panel back. */
function centreOf(stack: LaidStack, anchor: string, { id, panels, isDocked, isAllowed }: Scene): Zone | undefined {
  if (!mayShare(id, panels) || !stack.p.every((each) => panels[each]?.stack)) return
  const zone = stack.p.some((each) => panels[each]?.holds) ? 'back' : 'c'
  return (zone === 'c' || isDocked) && isAllowed(anchor, zone) ? zone : undefined
}

const targetOn = (side: Side, { rect }: LaidStack, { anchor, zones }: Offer): Target => ({
  anchor,
  zone: zones[side] as Zone,
  side,
  rect,
  sides: SIDES.filter((each) => zones[each]),
})

function sideAt({ x, y }: Point, rect: Rect, sides: Side[]): Side | undefined {
  const fromMiddle = { x: x - rect.x - rect.w / 2, y: y - rect.y - rect.h / 2 }
  const onCompass = sides.find((side) => {
    const point = compassPoint(side)
    return Math.abs(fromMiddle.x - point.x) <= REACH && Math.abs(fromMiddle.y - point.y) <= REACH
  })
  if (onCompass) return onCompass

  const hasCentre = sides.includes('c')
  if (y < rect.y + STRIP) {
    if (hasCentre && Math.abs(fromMiddle.x) < rect.w * 0.2) return 'c'
    const half = fromMiddle.x < 0 ? 'left' : 'right'
    if (sides.includes(half)) return half
  }

  const edges: [side: Side, distance: number][] = [
    ['left', (x - rect.x) / rect.w],
    ['right', (rect.x + rect.w - x) / rect.w],
    ['top', (y - rect.y) / rect.h],
    ['bottom', (rect.y + rect.h - y) / rect.h],
  ]
  edges.sort(([, a], [, b]) => a - b)
  if (hasCentre && (edges[0]?.[1] ?? 0) > 0.3) return 'c'
  return edges.find(([side]) => sides.includes(side))?.[0]
}

/** Seen from the centre of the compass. */
export function compassPoint(side: Side): Point {
  return {
    x: side === 'left' ? -ARM : side === 'right' ? ARM : 0,
    y: side === 'top' ? -ARM : side === 'bottom' ? ARM : 0,
  }
}

const INSET = 3

/** What the panel would cover, about. */
export function previewOf({ side, rect, anchor }: Target): Rect {
  const { x, y, w, h } = rect
  const part = anchor === undefined ? 0.28 : 0.5
  const isRow = side === 'left' || side === 'right'
  const width = isRow ? w * part : w
  const height = side === 'top' || side === 'bottom' ? h * part : h
  return {
    x: (side === 'right' ? x + w - width : x) + INSET,
    y: (side === 'bottom' ? y + h - height : y) + INSET,
    w: width - 2 * INSET,
    h: height - 2 * INSET,
  }
}

/** The nearest place in the direction of an arrow key, seen from a point. */
export function nextTarget(targets: Target[], from: Point, direction: Exclude<Side, 'c'>) {
  let nearest: Target | undefined
  let least = Number.POSITIVE_INFINITY
  const towards = compassPoint(direction)
  for (const target of targets) {
    const to = middleOf(previewOf(target))
    const away = { x: to.x - from.x, y: to.y - from.y }
    const ahead = (away.x * towards.x + away.y * towards.y) / ARM
    const aside = Math.abs(towards.x ? away.y : away.x)
    // What lies straight ahead comes before what is near but off to the side.
    if (ahead > 1 && ahead + 2 * aside < least) {
      least = ahead + 2 * aside
      nearest = target
    }
  }
  return nearest
}

export const middleOf = ({ x, y, w, h }: Rect): Point => ({ x: x + w / 2, y: y + h / 2 })

const isInside = ({ x, y }: Point, rect: Rect) =>
  x >= rect.x && x <= rect.x + rect.w && y >= rect.y && y <= rect.y + rect.h
