// Lists of names in one line under a figure.

export const textOfLines = (lines: string[]) => lines.join(' · ') || '—'

/** The names of the first three, and how many more there are. */
export function firstThree<Row>(rows: readonly Row[], nameOf: (row: Row) => string) {
  const more = rows.length - 3
  return textOfLines([...rows.slice(0, 3).map(nameOf), ...(more > 0 ? [`\u200e+${PH.num(more)}`] : [])])
}

/** Tells the branches after a name where several are in view. */
export function withBranches(name: string, branches: string[]) {
  if (PH.scope !== 'all') return name
  return `${name} (${branches.map((branch) => PH.brShort(branch)).join(TAV.t('، ', ', '))})`
}
