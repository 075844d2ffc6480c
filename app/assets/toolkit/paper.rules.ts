/** A size by its name, or width and height in whole mm. */
export type Paper = 'A4' | 'A5' | [width: number, height: number]

/** The size of the page rule. "auto" leaves it to the printer. */
export function pageSize(paper: unknown, landscape = false) {
  if (paper === 'A4' || paper === 'A5') return landscape ? `${paper} landscape` : paper
  if (!Array.isArray(paper) || paper.length !== 2 || !paper.every(isSide)) return 'auto'
  return paper.map((side) => `${side}mm`).join(' ')
}

const isSide = (side: unknown) => Number.isInteger(side) && Number(side) >= 10 && Number(side) <= 300
