// The sizes and layouts of the counter's panels, in px.
import type { Extent, LayoutContext, MinimumSize } from '../../dock/panels.rules.ts'
import type { Size, Stack, Tree } from '../../dock/tree.rules.ts'

/** The sale needs room for its fixed parts, the safety line and three rows. `fixed`: the height of those parts. */
export function saleSize({ col, w, room }: LayoutContext, fixed: number): MinimumSize {
  return { w: room ? 520 : 360, h: col ? saleHeight(fixed, w) : 380 }
}

function saleHeight(fixed: number, w = 1100) {
  const row = w >= 920 ? 62 : w >= 740 ? 90 : w > 540 ? 81 : 117
  const safetyLine = w >= 1200 ? 46 : w >= 900 ? 57 : w >= 700 ? 77 : 115
  return fixed + safetyLine + 10 + 3 * row
}

/** In a wide column the payment lies flat: its blocks stand side by side, four of them or three. */
const FLAT = 700
const FOUR = 960

export const payForm = ({ w }: Extent) => (w >= FOUR ? 'wide4' : w >= FLAT ? 'wide3' : undefined)

const flatHeight = (w: number) => (w >= FOUR ? 172 : 236)

export function paySize({ col, w, room }: LayoutContext): MinimumSize {
  if (!col) return { w: room ? 290 : 272, h: 520, maxW: 520 }
  if (!w) return { w: 272, h: 172 }
  return w >= FLAT ? { w: FLAT, h: flatHeight(w) } : { w: 272, h: 520 }
}

export function payFits({ w, h }: Extent, { col, room }: LayoutContext) {
  if (col && w >= FLAT && h >= flatHeight(w)) return true
  return w >= (room && !col ? 290 : 272) && h >= 520
}

export type PaySide = 'start' | 'end'

const PAY = panel('pay')
const SALE = panel('sale')
const SAFETY = panel('safety')

export function usualLayout(side: PaySide): Tree {
  return side === 'start'
    ? split('row', [PAY, '356px'], [SAFETY, '356px'], [SALE, 1])
    : split('row', [SALE, 1], [SAFETY, '356px'], [PAY, '356px'])
}

function panel(id: string): Stack {
  return { p: [id], a: id }
}

function split(d: 'row' | 'col', ...children: [child: Tree, size: Size][]): Tree {
  return { d, k: children.map(([child]) => child), s: children.map(([, size]) => size) }
}
