import type { Tree } from './tree.rules.ts'

/** What the layout needs to know of a panel. */
export interface PanelRules {
  min?: MinimumSize
  /** In place of `min`, where it depends on where the panel lies. */
  size?(context: LayoutContext): MinimumSize
  /** For the fixed size of a new place. */
  pref?: Partial<Extent>
  /** Leaves the layout when space is short. A panel without it is always there. */
  spill?: boolean
  /** May share a stack with others as a tab. */
  stack?: boolean
  /** Shows other panels inside itself, and so has a stack of its own. */
  holds?: boolean
  /** Whether the panel shows now; always when absent. */
  shown?(arranging: boolean): boolean
  /** Where a panel returns to that an older layout had hidden. */
  home?(): { to: string; zone: Zone }
  /** In place of the test against the minimum size. */
  fit?(extent: Extent, context: LayoutContext): boolean
}

export type Panels = Readonly<Record<string, PanelRules>>

/** In pixels, as everything here. */
export interface Extent {
  w: number
  h: number
}

export interface MinimumSize extends Partial<Extent> {
  /** The greatest useful width; 0 for none. */
  maxW?: number
}

export interface LayoutContext {
  /** Somewhere inside a column. */
  col: boolean
  /** The width that is there, where it is known. */
  w?: number
  /** Asks for the comfortable size: whether everything has room. */
  room: boolean
}

/** Where a panel goes, seen from another panel or, without one, from the whole tree. */
export type Zone =
  /** Into the same stack, as a tab. */
  | 'c'
  | 'top'
  | 'bottom'
  /** Before and after it in reading order. */
  | 'start'
  | 'end'
  /** Into the panel that holds it. */
  | 'back'

/** Answers the tree with a panel back in its holder. */
export type PutBack = (id: string, tree: Tree) => Tree | null | undefined

export function minimumOf(panels: Panels, id: string, context: LayoutContext) {
  const panel = panels[id]
  const minimum = panel?.size ? panel.size(context) : panel?.min
  return { w: minimum?.w || 120, h: minimum?.h || 100, maxW: minimum?.maxW || 0 }
}

/** A context that says nothing. */
export const NOWHERE: LayoutContext = { col: false, room: false }
