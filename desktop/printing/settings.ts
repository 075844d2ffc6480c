// What may be remembered for a kind of paper, and what the system's printing is told.
import type { WebContentsPrintOptions } from 'electron'
import type { PaperKind, PrinterChoice } from '../bridge/calls/paper.ts'

export const PAPER_KINDS = ['receipt', 'label', 'a4', 'a5', 'other'] as const satisfies PaperKind[]

const LONGEST_NAME = 260
const MOST_COPIES = 3
const MICRONS_PER_MM = 1000

export const isPaperKind = (value: unknown): value is PaperKind => PAPER_KINDS.some((kind) => kind === value)

/** Nothing without a usable name; the rest is put right. */
export function readChoice(value: unknown): PrinterChoice | undefined {
  const { name, silent, copies } = fieldsOf(value)
  if (typeof name !== 'string' || !name || name.length > LONGEST_NAME) return undefined
  return { name, silent: silent === true, copies: isCopies(copies) ? copies : 1 }
}

/** Without a remembered printer the system's dialog chooses one. */
export function printSettings(options: unknown, choice?: PrinterChoice): WebContentsPrintOptions {
  const { paper, landscape, copies: asked } = fieldsOf(options)
  const copies = isCopies(asked) ? asked : (choice?.copies ?? 1)
  const pageSize = readPaper(paper)
  return {
    ...(pageSize ? { pageSize } : { usePrinterDefaultPageSize: true }),
    ...(copies > 1 && { copies }),
    ...(choice && { deviceName: choice.name }),
    silent: choice?.silent ?? false,
    landscape: landscape === true,
    margins: { marginType: 'none' },
    printBackground: true,
  }
}

/** The named fields of what a page or a file holds there; none when it is no object. */
export function fieldsOf(value: unknown): Partial<Record<string, unknown>> {
  return typeof value === 'object' && value !== null ? { ...value } : {}
}

function readPaper(paper: unknown): WebContentsPrintOptions['pageSize'] {
  if (paper === 'A4' || paper === 'A5') return paper
  if (!Array.isArray(paper) || paper.length !== 2 || !paper.every(isMillimetres)) return undefined
  const [width, height] = paper
  return { width: width * MICRONS_PER_MM, height: height * MICRONS_PER_MM }
}

const isMillimetres = (value: unknown) => isWhole(value, 10, 300)
const isCopies = (value: unknown): value is number => isWhole(value, 1, MOST_COPIES)

function isWhole(value: unknown, least: number, most: number) {
  return typeof value === 'number' && Number.isInteger(value) && value >= least && value <= most
}
