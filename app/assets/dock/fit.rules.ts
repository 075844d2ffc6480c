import { hasStrip, type LaidStack, lay, minimum, STRIP, showing } from './geometry.rules.ts'
import { type Extent, minimumOf, type Panels } from './panels.rules.ts'
import { TOLERANCE } from './sizes.rules.ts'
import type { Tree } from './tree.rules.ts'

export type Tier =
  /** Everything has room. */
  | 0
  /** The panels that may leave the layout have left it. */
  | 1
  /** Not even the others fit: the page shows them its own way. */
  | 2

export function tierOf(tree: Tree, area: Extent, panels: Panels): Tier {
  if (fits(tree, () => true, area, panels, true)) return 0
  return fits(tree, (id) => !panels[id]?.spill, area, panels, false) ? 1 : 2
}

/** Whether the panels that pass fit into the area, or with `room`, fit in comfort. */
function fits(tree: Tree, passes: (id: string) => boolean, area: Extent, panels: Panels, room: boolean) {
  const view = showing(tree, passes)
  if (!view) return true
  const measures = { panels, room }
  const least = minimum(view, { col: false, w: area.w, room }, measures)
  if (least.w > area.w + TOLERANCE || least.h > area.h + TOLERANCE) return false
  const { stacks } = lay(view, { x: 0, y: 0, ...area }, measures)
  return stacks.every((stack) => stack.p.every((id) => fitsIn(stack, id, panels, room)))
}

function fitsIn(stack: LaidStack, id: string, panels: Panels, room: boolean) {
  const context = { col: stack.col, w: stack.rect.w, room }
  const w = stack.rect.w + TOLERANCE
  const h = stack.rect.h - (hasStrip(stack) ? STRIP : 0) + TOLERANCE
  const panel = panels[id]
  if (panel?.fit) return panel.fit({ w, h }, context)
  const least = minimumOf(panels, id, context)
  return w >= least.w && h >= least.h
}
