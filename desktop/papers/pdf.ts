// Turns a document that carries everything inside itself into an A4 PDF.
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { readdir, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { BrowserWindow, session } from 'electron'
import { contract } from '../bridge/contract.ts'
import type { ShellBridge } from '../bridge/shell.ts'

export type PdfAnswer = { ok: true; base64: string } | { ok: false; error: 'size' | 'busy' | 'pdf' }

export interface PdfOptions {
  /** The system's temporary folder. */
  folder: string
  note: (line: string) => void
  /** Milliseconds for loading and printing together. */
  limit?: number
}

/** Characters of markup. */
const LONGEST = 4_000_000
/** Bytes from which a PDF is too large to be sent on. */
const TOO_LARGE = 3_000_000
/** Age in ms from which a document was left behind by a run that has ended. */
const LEFT_BEHIND = 10 * 60_000

export function answerPdf(bridge: Pick<ShellBridge, 'answer'>, options: PdfOptions) {
  const makePdf = createPdfMaker(options)
  bridge.answer(contract.pdf, (_page, document) => makePdf(Object(document).html))
  removeLeftDocuments(options.folder).catch((reason) => options.note(`left PDF documents: ${reason}`))
}

/** Makes one PDF at a time. */
export function createPdfMaker({ folder, note, limit = 20_000 }: PdfOptions) {
  let busy = false

  return async function makePdf(html: unknown): Promise<PdfAnswer> {
    if (typeof html !== 'string' || html === '' || html.length > LONGEST) return { ok: false, error: 'size' }
    if (busy) return { ok: false, error: 'busy' }
    busy = true
    const file = join(folder, `tavrel-pdf-${process.pid}-${randomBytes(8).toString('hex')}.html`)
    try {
      // A file has no header that names its encoding, and the document may not name it either: the mark does.
      await writeFile(file, `\ufeff${html}`, { flag: 'wx', mode: 0o600 })
      const pdf = await print(pathToFileURL(file), limit)
      return pdf.length < TOO_LARGE ? { ok: true, base64: pdf.toString('base64') } : { ok: false, error: 'size' }
    } catch (reason) {
      note(`pdf: ${reason}`)
      return { ok: false, error: 'pdf' }
    } finally {
      await rm(file, { force: true }).catch((reason) => note(`pdf: ${reason}`))
      busy = false
    }
  }
}

async function print(address: URL, limit: number) {
  const window = openSealedWindow(address)
  const over = new AbortController()
  try {
    return await Promise.race([
      window.loadURL(address.href).then(() =>
        window.webContents.printToPDF({
          pageSize: 'A4',
          printBackground: true,
          margins: { top: 0, bottom: 0, left: 0, right: 0 },
        }),
      ),
      once(window, 'closed', over).then(() => Promise.reject(new Error('the window has closed'))),
      sleep(limit, undefined, over).then(() => Promise.reject(new Error(`not done after ${limit} ms`))),
    ])
  } finally {
    over.abort()
    window.destroy()
  }
}

/** A hidden window that runs no script, goes nowhere and reads nothing but this one file. */
function openSealedWindow(address: URL) {
  const partition = 'tavrel-pdf'
  // The file's random name tells it apart; a browser may write the folders before it in its own way.
  const name = address.pathname.slice(address.pathname.lastIndexOf('/'))
  session.fromPartition(partition).webRequest.onBeforeRequest(({ url }, answer) => {
    const isOwn = url.startsWith('data:') || (url.startsWith('file:///') && url.endsWith(name))
    answer({ cancel: !isOwn })
  })
  const window = new BrowserWindow({
    show: false,
    width: 800,
    height: 1130,
    webPreferences: {
      partition,
      javascript: false,
      sandbox: true,
      contextIsolation: true,
      nodeIntegration: false,
      spellcheck: false,
    },
  })
  window.webContents.setWindowOpenHandler(() => ({ action: 'deny' }))
  window.webContents.on('will-navigate', (event) => event.preventDefault())
  return window
}

/** Removes the documents that earlier runs could not remove themselves. */
export async function removeLeftDocuments(folder: string, now = Date.now()) {
  for (const name of await readdir(folder)) {
    if (!/^tavrel-pdf-\d+-[0-9a-f]{16}\.html$/.test(name)) continue
    const file = join(folder, name)
    try {
      const { mtimeMs } = await stat(file)
      if (now - mtimeMs > LEFT_BEHIND) await rm(file)
    } catch {
      // Another user's, or gone already.
    }
  }
}
