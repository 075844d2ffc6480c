// From a tree to rectangles.
import { type Extent, type LayoutContext, minimumOf, type Panels } from './panels.rules.ts'
import { share } from './sizes.rules.ts'
import { type Direction, isStack, type Size, type Split, type Tree } from './tree.rules.ts'

/** Between neighbours: there the edge is dragged. */
export const GAP = 12
/** The tabs above a stack. */
export const STRIP = 36

/** What of a tree shows. */
export type View = ViewStack | ViewSplit

export interface ViewStack {
  p: string[]
  a: string
}

export interface ViewSplit {
  split: Split
  k: View[]
  /** The place of each child among the children of the split. */
  at: number[]
}

export interface Rect extends Extent {
  x: number
  y: number
}

export interface LaidStack extends ViewStack {
  rect: Rect
  col: boolean
}

/** The gap between two neighbours. */
export interface Gutter {
  split: Split
  d: Direction
  rect: Rect
  /** The neighbours in reading order. */
  sides: [Side, Side]
}

export interface Side {
  /** Its place in the split. */
  at: number
  panels: string[]
  length: number
  min: number
  /** 0 for none. */
  max: number
}

export interface Laid {
  stacks: LaidStack[]
  gutters: Gutter[]
}

export interface Measures {
  panels: Panels
  /** Every stack shows its tabs, also the one of a single panel. */
  strips?: boolean
  rtl?: boolean
  room?: boolean
}

const isLeaf = (view: View): view is ViewStack => 'p' in view

/** Leaves out the panels that don't pass, and whatever has no panel left. */
export function showing(tree: Tree, passes: (id: string) => boolean): View | undefined {
  if (isStack(tree)) {
    const p = tree.p.filter(passes)
    const [first] = p
    return first === undefined ? undefined : { p, a: p.includes(tree.a) ? tree.a : first }
  }
  const k: View[] = []
  const at: number[] = []
  tree.k.forEach((child, index) => {
    const shown = showing(child, passes)
    if (!shown) return
    k.push(shown)
    at.push(index)
  })
  return k.length > 1 ? { split: tree, k, at } : k[0]
}

export const hasStrip = ({ p }: ViewStack, strips = false) => strips || p.length > 1

export function minimum(view: View, context: LayoutContext, measures: Measures): Extent {
  if (isLeaf(view)) {
    const least = view.p.map((id) => minimumOf(measures.panels, id, context))
    const strip = hasStrip(view, measures.strips) ? STRIP : 0
    return { w: Math.max(...least.map(({ w }) => w)), h: Math.max(...least.map(({ h }) => h)) + strip }
  }
  const { d } = view.split
  const inside = contextIn(d, context, context.w)
  const least = view.k.map((child) => minimum(child, inside, measures))
  const widths = least.map(({ w }) => w)
  const heights = least.map(({ h }) => h)
  return d === 'row' ? { w: joined(widths), h: Math.max(...heights) } : { w: Math.max(...widths), h: joined(heights) }
}

const joined = (lengths: number[]) => lengths.reduce((sum, length) => sum + GAP + length)

/** Children of a column know their width; those of a row still share theirs. */
const contextIn = (d: Direction, { col, room }: LayoutContext, w?: number): LayoutContext =>
  d === 'col' ? { col: true, w, room } : { col, room }

export function lay(view: View, rect: Rect, measures: Measures): Laid {
  const laid: Laid = { stacks: [], gutters: [] }
  layInto(laid, view, rect, false, measures)
  return laid
}

function layInto(laid: Laid, view: View, rect: Rect, col: boolean, measures: Measures) {
  if (isLeaf(view)) {
    laid.stacks.push({ ...view, rect, col })
    return
  }
  const { split, k, at } = view
  const isRow = split.d === 'row'
  const context = contextIn(split.d, { col, room: Boolean(measures.room) }, rect.w)
  const minimums = k.map((child) => minimum(child, context, measures)[isRow ? 'w' : 'h'])
  const maximums = k.map((child) => (isRow && !col ? maximum(child, context, measures.panels) : 0))
  const available = (isRow ? rect.w : rect.h) - GAP * (k.length - 1)
  const sizes = at.map((index) => split.s[index] as Size)
  const lengths = share(sizes, minimums, available, maximums)
  const sides = k.map((child, index) => ({
    at: at[index] as number,
    panels: panelsOf(child),
    length: lengths[index] as number,
    min: minimums[index] as number,
    max: maximums[index] as number,
  }))

  let from = 0
  k.forEach((child, index) => {
    const side = sides[index] as Side
    const next = sides[index + 1]
    layInto(laid, child, slice(rect, split.d, from, side.length, measures.rtl), context.col, measures)
    from += side.length
    if (!next) return
    laid.gutters.push({
      split,
      d: split.d,
      rect: slice(rect, split.d, from, GAP, measures.rtl),
      sides: [side, next],
    })
    from += GAP
  })
}

/** A part of a rectangle, from where reading starts. */
function slice({ x, y, w, h }: Rect, d: Direction, from: number, length: number, rtl = false): Rect {
  if (d === 'col') return { x, y: y + from, w, h: length }
  return { x: rtl ? x + w - from - length : x + from, y, w: length, h }
}

function maximum(view: View, context: LayoutContext, panels: Panels) {
  return isLeaf(view) ? Math.max(...view.p.map((id) => minimumOf(panels, id, context).maxW)) : 0
}

const panelsOf = (view: View): string[] => (isLeaf(view) ? view.p : view.k.flatMap(panelsOf))
