import type { Pair } from '../wording/pair.rules.ts'

/** The screens whose Arabic or English name holds the query, in their order; all of them for an empty query. */
export function findScreens<S extends { name: Pair }>(screens: readonly S[], query: string): S[] {
  const wanted = query.trim().toLowerCase()
  return screens.filter(({ name }) => name.join(' ').toLowerCase().includes(wanted))
}

/**
 * Where an arrow key takes the focus: the place of an option, or -1 for the search field.
 * ArrowDown goes around the options, ArrowUp ends in the field.
 */
export function nextOption(key: 'ArrowDown' | 'ArrowUp', at: number, options: number) {
  if (key === 'ArrowUp') return Math.max(-1, at - 1)
  return at + 1 < options ? at + 1 : Math.min(0, options - 1)
}
