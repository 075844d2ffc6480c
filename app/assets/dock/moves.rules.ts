// Panels get new places, and places get their sizes.
import { GAP } from './geometry.rules.ts'
import { minimumOf, NOWHERE, type Panels, type PutBack, type Zone } from './panels.rules.ts'
import {
  copy,
  type Direction,
  holds,
  isStack,
  isWeight,
  keepWeight,
  MAIN,
  px,
  type Size,
  type Split,
  type Stack,
  splitsOf,
  stackOf,
  stacksOf,
  type Tree,
  tidy,
} from './tree.rules.ts'

export interface Move {
  id: string
  /** The panel that the zone is seen from; none for the whole tree. */
  anchor?: string
  zone: Zone
}

/** The tree after a move; nothing when there is no such move. */
export function moved(tree: Tree, { id, anchor, zone }: Move, panels: Panels, back?: PutBack): Tree | undefined {
  // A panel cannot be its own anchor, since it is taken out before the anchor is looked up.
  if (!Object.hasOwn(panels, id) || anchor === id) return
  if (zone === 'back') return back?.(id, copy(tree)) ?? undefined
  // Work goes on in a copy, so the caller's tree stays as it was if the move fails. The panel
  // leaves first, so that it never stands in two places and indexes are counted without it.
  const rest = without(copy(tree), id)
  if (!rest || (anchor && !holds(rest, anchor))) return
  const after = insertAt(rest, { id, anchor, zone }, panels)
  keepSizes(after, panels)
  return after
}

/**
 * Changes the tree it is given, so pass a copy if the old one is still needed. The result can be
 * nothing, which `moved` takes as no move.
 */
export function without(tree: Tree, id: string) {
  for (const stack of stacksOf(tree)) stack.p = stack.p.filter((each) => each !== id)
  return tidy(tree)
}

/** Puts a panel that is not in the tree into it, changing the tree. */
export function insertAt(tree: Tree, { id, anchor, zone }: Move, panels: Panels): Tree {
  // Callers must use the returned tree: when the root itself is paired with the new stack, a new
  // split becomes the root. Without an anchor, zone "c" falls through and acts like "end".
  const at = anchor ? stackOf(tree, anchor) : undefined
  if (zone === 'c' && at) {
    at.p.push(id)
    at.a = id
    return tree
  }
  const place: Place = {
    stack: { p: [id], a: id },
    direction: zone === 'top' || zone === 'bottom' ? 'col' : 'row',
    isFirst: zone === 'top' || zone === 'start',
  }
  if (!at) {
    if (isStack(tree) || tree.d !== place.direction) return pair(place, tree, panels)
    putInto(tree, place, place.isFirst ? 0 : tree.k.length, panels)
    return tree
  }
  const parent = splitsOf(tree).find(({ k }) => k.includes(at))
  if (!parent) return pair(place, at, panels)
  const index = parent.k.indexOf(at)
  // In a row [A, B] with anchor B, "start" inserts at 1 and gives [A, new, B], while "end" inserts
  // at 2. With "top" the direction differs, so a column [new, B] takes B's slot and the size that
  // B had in the row.
  if (parent.d === place.direction) putInto(parent, place, place.isFirst ? index : index + 1, panels)
  else parent.k[index] = pair(place, at, panels)
  return tree
}

interface Place {
  stack: Stack
  direction: Direction
  isFirst: boolean
}

function putInto(split: Split, { stack }: Place, index: number, panels: Panels) {
  // Sizes and children are parallel lists, so both get the same index. The new size is worked out
  // before the insertion, from the old neighbours alone.
  split.s.splice(index, 0, newSize(stack.a, split.d, panels, split))
  split.k.splice(index, 0, stack)
  keepWeight(split)
}

/** A new split of the new stack and what was there. */
function pair({ stack, direction, isFirst }: Place, other: Tree, panels: Panels): Split {
  const size = newSize(stack.a, direction, panels)
  // A new stack in pixels leaves the other side a weight of 1. If the new one has a weight, as the
  // main panel does, the other side may start at its preferred pixels instead.
  const otherSize = isWeight(size) ? resetSize(other, direction, panels) : 1
  const split: Split = isFirst
    ? { d: direction, k: [stack, other], s: [size, otherSize] }
    : { d: direction, k: [other, stack], s: [otherSize, size] }
  keepWeight(split)
  return split
}

function newSize(id: string, direction: Direction, panels: Panels, split?: Split): Size {
  const preferred = preferredOf(panels, id, direction)
  if (preferred && id !== MAIN) return px(preferred)
  const weights = split?.s.filter(isWeight) ?? []
  // The average gives a newcomer an equal share of the weight: beside weights 1 and 3 it gets 2, a
  // third of the total of 6.
  return weights.length ? weights.reduce((sum, weight) => sum + weight) / weights.length : 1
}

/** The size that a place starts with. */
export function resetSize(node: Tree, direction: Direction, panels: Panels): Size {
  if (!isStack(node) || holds(node, MAIN)) return 1
  // The first tab decides for the whole stack, whichever tab is active.
  const preferred = preferredOf(panels, node.p[0], direction)
  return preferred ? px(preferred) : 1
}

const preferredOf = (panels: Panels, id: string | undefined, direction: Direction) =>
  (id !== undefined && panels[id]?.pref?.[side(direction)]) || 0

const side = (direction: Direction) => (direction === 'row' ? 'w' : 'h')

/** Around the main panel everything keeps its size, so that a move never squeezes what lies elsewhere. */
function keepSizes(tree: Tree, panels: Panels) {
  for (const split of splitsOf(tree)) {
    // Only splits on the way from the root down to the main panel have such a child; the others
    // keep their sizes as they are.
    const main = split.k.findIndex((child) => holds(child, MAIN))
    if (main < 0) continue
    split.s = split.s.map((size, at) => {
      if (at === main) return isWeight(size) ? size : 1
      return isWeight(size) ? px(naturalExtent(split.k[at] as Tree, split.d, panels)) : size
    })
  }
}

function naturalExtent(node: Tree, direction: Direction, panels: Panels): number {
  if (isStack(node)) {
    const extent = (id: string) => preferredOf(panels, id, direction) || minimumOf(panels, id, NOWHERE)[side(direction)]
    return Math.max(...node.p.map(extent))
  }
  const extents = node.k.map((child) => naturalExtent(child, direction, panels))
  // Across the split's direction the largest child counts; along it they add up with the gaps
  // between. A row of 200 and 300 is 500 plus one GAP wide.
  if (node.d !== direction) return Math.max(...extents)
  return extents.reduce((sum, extent) => sum + extent) + GAP * (extents.length - 1)
}
