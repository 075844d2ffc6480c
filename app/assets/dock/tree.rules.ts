// How the panels of a dock lie: a split sets its children side by side or one above another, and the leaves are stacks
// that show one panel at a time.
export type Tree = Stack | Split

export interface Stack {
  /** Panel ids in the order of their tabs. No id stands twice in a tree. */
  p: string[]
  /** The panel that shows. */
  a: string
}

export interface Split {
  /** Children of a row share its width, children of a column its height. */
  d: Direction
  k: Tree[]
  /** One size for each child. A split always holds at least one weight. */
  s: Size[]
}

export type Direction = 'row' | 'col'

/** Pixels that stay, or a weight: a share of what the fixed sizes leave. */
export type Size = number | `${number}px`

/** The layout as it is stored. */
export interface Layout {
  t: Tree
}

/** The panel that the others stand around. Its side of every split is the flexible one. */
export const MAIN = 'sale'

export const isStack = (node: unknown): node is Stack => Array.isArray((node as Partial<Stack> | null)?.p)
const isSplit = (node: unknown): node is Split => Array.isArray((node as Partial<Split> | null)?.k)

/**
 * Makes whatever was stored or edited a sound tree, in place, and answers nothing when no panel is left.
 * A split with one child gives way to that child.
 */
export function tidy(node: unknown): Tree | undefined {
  if (isStack(node)) return tidyStack(node)
  if (isSplit(node)) return tidySplit(node)
}

function tidyStack(stack: Stack) {
  stack.p = [...new Set(stack.p)].filter((id) => typeof id === 'string')
  const [first] = stack.p
  if (first === undefined) return
  if (!stack.p.includes(stack.a)) stack.a = first
  return stack
}

function tidySplit(split: Split) {
  const children: Tree[] = []
  const sizes: Size[] = []
  split.k.forEach((child, at) => {
    const kept = tidy(child)
    if (!kept) return
    children.push(kept)
    sizes.push(tidySize(split.s?.[at]))
  })
  if (children.length < 2) return children[0]
  split.d = split.d === 'col' ? 'col' : 'row'
  split.k = children
  split.s = sizes
  keepWeight(split)
  return split
}

function tidySize(size: unknown): Size {
  const pixels = typeof size === 'string' && size.endsWith('px') ? Number.parseFloat(size) : Number.NaN
  if (Number.isFinite(pixels)) return px(pixels)
  const weight = Number(size)
  return Number.isFinite(weight) && weight > 0 ? weight : 1
}

/** Something must give way when the window changes. */
export function keepWeight(split: Split) {
  if (split.s.some(isWeight)) return
  const main = split.k.findIndex((child) => holds(child, MAIN))
  split.s[main < 0 ? split.k.length - 1 : main] = 1
}

export const isWeight = (size: Size | undefined): size is number => typeof size === 'number'

export const px = (length: number): Size => `${Math.round(length)}px`

export function stacksOf(tree: Tree): Stack[] {
  return isStack(tree) ? [tree] : tree.k.flatMap(stacksOf)
}

export function splitsOf(tree: Tree): Split[] {
  return isStack(tree) ? [] : [tree, ...tree.k.flatMap(splitsOf)]
}

/** Every panel of the tree, in its order. */
export const ids = (tree: Tree) => stacksOf(tree).flatMap(({ p }) => p)

export const holds = (tree: Tree, id: string): boolean =>
  isStack(tree) ? tree.p.includes(id) : tree.k.some((child) => holds(child, id))

export const stackOf = (tree: Tree, id: string) => stacksOf(tree).find(({ p }) => p.includes(id))

/** Two layouts are the same when their texts are: the fields always come in this order. */
export const textOf = (layout: Layout) => JSON.stringify(layout, ['t', 'p', 'a', 'd', 'k', 's'])

export const copy = (tree: Tree) => (JSON.parse(textOf({ t: tree })) as Layout).t
