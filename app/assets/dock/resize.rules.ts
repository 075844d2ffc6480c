import type { Gutter } from './geometry.rules.ts'
import { resetSize } from './moves.rules.ts'
import type { Panels } from './panels.rules.ts'
import { copy, holds, isWeight, keepWeight, MAIN, px, type Split, splitsOf, type Tree } from './tree.rules.ts'

/** Gives the first neighbour a length, as far as both can take it, and the second the rest. Changes the tree. */
export function resizeTo({ split, sides: [first, second] }: Gutter, wanted: number) {
  const total = first.length + second.length
  if (first.min + second.min > total) return // squeezed already
  const least = Math.max(first.min, second.max ? total - second.max : 0)
  const most = Math.min(total - second.min, first.max || total)
  const length = Math.max(least, Math.min(most, wanted))
  const [a, b] = [split.s[first.at], split.s[second.at]]
  if (isWeight(a) && isWeight(b)) {
    const weight = fourDecimals(((a + b) * length) / total)
    split.s[first.at] = weight
    split.s[second.at] = fourDecimals(a + b - weight)
  } else {
    if (!isWeight(a)) split.s[first.at] = px(length)
    if (!isWeight(b)) split.s[second.at] = px(total - length)
  }
}

const fourDecimals = (weight: number) => Number(weight.toFixed(4))

/** A copy of the tree in which both neighbours have the sizes that they started with. */
export function resetAt({ split, sides }: Gutter, tree: Tree, panels: Panels) {
  const after = copy(tree)
  const same = splitsOf(after)[splitsOf(tree).indexOf(split)] as Split
  for (const { at } of sides) same.s[at] = resetSize(same.k[at] as Tree, same.d, panels)
  if (!same.s.some(isWeight) && !holds(same, MAIN)) same.s[sides[1].at] = 1
  keepWeight(same)
  return after
}
