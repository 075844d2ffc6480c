/*
 * Sets up the panels and trees of a sample counter, with short builders for stacks, rows and
 * columns.
 */
import type { Panels } from './panels.rules.ts'
import type { Split, Stack, Tree } from './tree.rules.ts'

/**
 * When room runs short, `tierOf` leaves out panels with `spill`; sale and pay lack it, so they
 * must still fit.
 */
const tab = { stack: true, spill: true, min: { w: 260, h: 170 }, pref: { w: 320, h: 260 } }

/** A counter: the sale and the payment always show, and the safety panel holds the tabs. */
export const panels: Panels = {
  sale: { size: ({ room }) => ({ w: room ? 520 : 360, h: 380 }) },
  pay: { min: { w: 272, h: 300, maxW: 520 }, pref: { w: 356, h: 200 } },
  safety: { ...tab, holds: true, home: () => ({ to: 'sale', zone: 'end' }) },
  ix: tab,
  who: tab,
  food: tab,
  edu: tab,
  stock: tab,
}

/**
 * The first panel comes to the front, so pass at least one.
 */
export const stack = (...p: string[]): Stack => ({ p, a: p[0] as string })

export const row = (k: Tree[], s: Split['s']): Split => ({ d: 'row', k, s })
export const col = (k: Tree[], s: Split['s']): Split => ({ d: 'col', k, s })

export const byDefault = () => row([stack('sale'), stack('safety'), stack('pay')], [1, '356px', '356px'])
