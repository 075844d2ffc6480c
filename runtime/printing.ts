import { execFile } from 'node:child_process'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import type { PrinterInfo, PrintToPDFOptions, WebContentsPrintOptions } from 'electron'
import type { Protocol } from './cdp.ts'

const run = promisify(execFile)

const MICRONS_PER_INCH = 25_400

/** Width and height in inches. */
const PAPER: Record<string, [number, number]> = {
  A0: [33.1, 46.8],
  A1: [23.4, 33.1],
  A2: [16.54, 23.4],
  A3: [11.7, 16.54],
  A4: [8.27, 11.7],
  A5: [5.83, 8.27],
  A6: [4.13, 5.83],
  Legal: [8.5, 14],
  Letter: [8.5, 11],
  Tabloid: [11, 17],
  Ledger: [17, 11],
}

export function pdfParameters(options: PrintToPDFOptions): Protocol.Page.printToPDFParameters {
  const { pageSize = 'Letter', margins = {}, ...same } = options
  const [paperWidth, paperHeight] =
    typeof pageSize === 'string' ? (PAPER[pageSize] ?? []) : [pageSize.width, pageSize.height]
  const { top, bottom, left, right } = margins
  return {
    ...same,
    paperWidth,
    paperHeight,
    marginTop: top,
    marginBottom: bottom,
    marginLeft: left,
    marginRight: right,
  }
}

/** The same page on paper. Sizes for printers are in microns, those for PDF files in inches. */
export function paperOptions({ pageSize, landscape, printBackground, scaleFactor }: WebContentsPrintOptions) {
  const size =
    typeof pageSize === 'object'
      ? { width: pageSize.width / MICRONS_PER_INCH, height: pageSize.height / MICRONS_PER_INCH }
      : pageSize
  const scale = scaleFactor === undefined ? undefined : scaleFactor / 100
  return { pageSize: size, landscape, printBackground, scale, preferCSSPageSize: !pageSize } satisfies PrintToPDFOptions
}

/** Hands a PDF file to the system's printing service. Raises what that says when it refuses. */
export async function printFile(pdf: Buffer, { deviceName, copies = 1 }: WebContentsPrintOptions) {
  const folder = await mkdtemp(join(tmpdir(), 'dorvani-print-'))
  const file = join(folder, 'page.pdf')
  try {
    await writeFile(file, pdf)
    await run('lp', [...(deviceName ? ['-d', deviceName] : []), '-n', String(copies), file])
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

/** None where the system has no printing service that can be asked. */
export async function listPrinters(): Promise<PrinterInfo[]> {
  try {
    const { stdout } = await run('lpstat', ['-e'])
    return stdout
      .split('\n')
      .filter(Boolean)
      .map((name) => ({ name, displayName: name, description: '', options: {} }))
  } catch {
    return []
  }
}
