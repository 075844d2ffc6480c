// Whether a table shows as a table or as cards.

export const MODES = ['auto', 'table', 'cards'] as const
export type Mode = (typeof MODES)[number]

/** A pane narrower than this shows cards, in px. */
const NARROW = 760
/** Columns may be this much wider than their wrapper, in px, before cards take over. */
const TOLERANCE = 16

export const asMode = (value: unknown) => MODES.find((mode) => mode === value)

/** The first that is set, the nearest first. */
export const modeFrom = (...values: unknown[]): Mode => values.map(asMode).find(Boolean) ?? 'auto'

export interface Room {
  pane: number
  wrapper: number
}

/** `widths` are asked only where they decide: of the table as it is laid out, and of its columns without wrapping. */
export function showsCards(
  mode: Mode,
  isLedger: () => boolean,
  room: Room,
  widths: () => { table: number; need: number },
) {
  if (mode !== 'auto') return mode === 'cards'
  if (isLedger()) return false
  if (room.pane < NARROW) return true
  const { table, need } = widths()
  return table > room.wrapper + 1 || need > room.wrapper + TOLERANCE
}
