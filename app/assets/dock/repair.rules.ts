import { insertAt, without } from './moves.rules.ts'
import type { Panels, Zone } from './panels.rules.ts'
import { copy, holds, type Layout, type Stack, stacksOf, type Tree, tidy } from './tree.rules.ts'

/**
 * The layout that a stored value stands for, whatever it holds: every panel once, those that always show present,
 * and nobody in a stack who may not share it. Nothing stored stands for the default.
 */
export function sanitize(value: unknown, panels: Panels, byDefault: () => Tree): Layout {
  const stored = value as { t?: Tree; h?: unknown } | null | undefined
  const start = () => tidy(copy(byDefault())) as Tree
  let tree = known(stored?.t ? copy(stored.t) : copy(byDefault()), panels) ?? start()
  tree = unstack(tree, panels) ?? start()
  for (const [id, { spill }] of Object.entries(panels)) {
    if (!spill && !holds(tree, id)) tree = insertAt(tree, { id, zone: 'end' }, panels)
  }
  for (const id of Array.isArray(stored?.h) ? stored.h : []) tree = bringHome(tree, id, panels)
  return { t: tree }
}

/** Panels that exist, each at its first place. */
function known(tree: Tree, panels: Panels) {
  const seen = new Set<string>()
  for (const stack of everyStack(tree)) {
    stack.p = stack.p.filter((id) => typeof id === 'string' && Object.hasOwn(panels, id) && !seen.has(id))
    for (const id of stack.p) seen.add(id)
  }
  return tidy(tree)
}

/** Also of a tree that is not sound yet. */
function everyStack(node: unknown): Stack[] {
  const { p, k } = (node ?? {}) as { p?: unknown; k?: unknown }
  if (Array.isArray(p)) return [node as Stack]
  return Array.isArray(k) ? k.flatMap(everyStack) : []
}

/** Breaks up stacks of panels that may not share one. */
function unstack(tree: Tree, panels: Panels) {
  let repaired: Tree | undefined = tree
  for (let pass = 0; pass < 12 && repaired; pass++) {
    const stack = stacksOf(repaired).find(({ p }) => p.length > 1 && p.some((id) => !mayShare(id, panels)))
    if (!stack) break
    const loner = stack.p.find((id) => !panels[id]?.stack)
    const survivor = loner ?? (stack.p.find((id) => panels[id]?.holds) as string)
    for (const id of stack.p.filter((each) => each !== survivor)) {
      repaired = without(repaired, id) as Tree
      // What leaves a holder's stack shows inside the holder.
      if (loner) repaired = insertAt(repaired, { id, anchor: survivor, zone: 'end' }, panels)
    }
  }
  return repaired
}

export const mayShare = (id: string, panels: Panels) => Boolean(panels[id]?.stack) && !panels[id]?.holds

function bringHome(tree: Tree, id: unknown, panels: Panels): Tree {
  if (typeof id !== 'string' || !Object.hasOwn(panels, id) || holds(tree, id)) return tree
  const home: { to: string; zone: Zone } | undefined = panels[id]?.home?.()
  return home ? insertAt(tree, { id, anchor: home.to, zone: home.zone }, panels) : tree
}
