import { execFile } from 'node:child_process'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { promisify } from 'node:util'
import type { PrinterInfo, PrintToPDFOptions, WebContentsPrintOptions } from 'electron'
import type { Protocol } from './cdp.ts'
import type { WebContents } from './contents.ts'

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
  const { pageSize = 'Letter', margins = {}, generateTaggedPDF = false, ...same } = options
  const [paperWidth, paperHeight] =
    typeof pageSize === 'string' ? (PAPER[pageSize] ?? []) : [pageSize.width, pageSize.height]
  const { top, bottom, left, right } = margins
  return {
    ...same,
    generateTaggedPDF,
    paperWidth,
    paperHeight,
    marginTop: top,
    marginBottom: bottom,
    marginLeft: left,
    marginRight: right,
  }
}

/** Prints as the system would: false when the person gives up in its dialog. Raises what went wrong. */
export async function printPage(contents: WebContents, options: WebContentsPrintOptions) {
  // The dialog is a window with a page of its own, and so can't be loaded before these.
  const { choosePrinter } = await import('./dialog/print.ts')
  const job: PrintJob | undefined = options.silent ? options : await choosePrinter(contents, options)
  if (!job) return false
  const paper = job.usePrinterDefaultPageSize ? await defaultPaper(job.deviceName) : (job.pageSize ?? 'A4')
  const pdf = await contents.printToPDF(paperOptions(job, paper))
  if (job.file) await writeFile(job.file, pdf)
  else await printFile(pdf, contents.getTitle(), job, paper)
  return true
}

export interface PrintJob extends WebContentsPrintOptions {
  /** Takes the print as a PDF file, in place of a printer. */
  file?: string
}

type Paper = NonNullable<WebContentsPrintOptions['pageSize']>

/** Sizes for printers are in microns, those for PDF files in inches. */
function paperOptions({ landscape, printBackground, scaleFactor, margins }: PrintJob, paper: Paper): PrintToPDFOptions {
  return {
    pageSize:
      typeof paper === 'object'
        ? { width: paper.width / MICRONS_PER_INCH, height: paper.height / MICRONS_PER_INCH }
        : paper,
    landscape,
    printBackground,
    scale: scaleFactor === undefined ? undefined : scaleFactor / 100,
    margins: margins?.marginType === 'none' ? { top: 0, bottom: 0, left: 0, right: 0 } : undefined,
  }
}

/** Hands a PDF file to the system's printing service. */
async function printFile(pdf: Buffer, title: string, { deviceName, copies = 1 }: PrintJob, paper: Paper) {
  const media = typeof paper === 'object' ? `Custom.${paper.width / 1000}x${paper.height / 1000}mm` : paper
  const folder = await mkdtemp(join(tmpdir(), 'dorvani-print-'))
  const file = join(folder, 'page.pdf')
  try {
    await writeFile(file, pdf)
    const printer = deviceName ? ['-d', deviceName] : []
    const settings = ['-n', String(copies), '-o', `media=${media}`, '-o', 'print-scaling=none']
    await run('lp', [...printer, '-t', title, ...settings, file])
  } finally {
    await rm(folder, { recursive: true, force: true })
  }
}

/** None where the system has no printing service that can be asked. */
export async function listPrinters(): Promise<PrinterInfo[]> {
  const names = (await ask('lpstat', '-e')).split('\n').filter(Boolean)
  if (!names.length) return []
  // "printer Till is idle.", and below it, indented, "Description: Receipts at the till"
  const details = await ask('lpstat', '-l', '-p')
  const labels = new Map(details.split(/^printer /m).map((text) => [text.split(' ', 1)[0], readLabel(text)]))
  return names.map((name) => ({ name, displayName: labels.get(name) || name, description: '', options: {} }))
}

const readLabel = (details: string) => /^\s+Description: (.*)$/m.exec(details)?.[1]

/** The name of the printer that prints when none is chosen; empty when there is none. */
export async function defaultPrinter() {
  return /destination: (.+)/.exec(await ask('lpstat', '-d'))?.[1] ?? ''
}

/** A4 when the printer's own paper can't be told, as in Electron. */
async function defaultPaper(deviceName?: string) {
  const options = await ask('lpoptions', ...(deviceName ? ['-p', deviceName] : []), '-l')
  const name = /^PageSize\/.*\*(\w+)/m.exec(options)?.[1] ?? ''
  return (name in PAPER ? name : 'A4') as Paper
}

/** What a command of the printing service says, in English; nothing when it fails. */
async function ask(command: string, ...args: string[]) {
  const { stdout } = await run(command, args, { env: { ...process.env, LC_ALL: 'C.UTF-8' } }).catch(() => NOTHING)
  return stdout
}

const NOTHING = { stdout: '' }
