/*
 * Finds out what to print where and returns the caller's options with that added. It collects the
 * printers, lets the page ask through `askPrint`, and follows up with a save dialog when a file
 * was picked. Giving up at either dialog gives undefined. When `isAlone` holds, a prepared answer
 * takes the place of both dialogs.
 */
import type { WebContentsPrintOptions } from 'electron'
import type { WebContents } from '../contents.ts'
import { dialog } from '../dialog.ts'
import { defaultPrinter, listPrinters, type PrintJob } from '../printing.ts'
import { BrowserWindow } from '../window.ts'
import { answerAlone, isAlone } from './answers.ts'
import { askPrint } from './print-page.ts'
import { openDialog } from './window.ts'

/**
 * The system's print dialog: answers what to print where, or nothing when the person gives up.
 * A prepared answer names what it changes, such as `{ "deviceName": "Till" }` or `{ "file": "/tmp/page.pdf" }`.
 */
export async function choosePrinter(
  contents: WebContents,
  options: WebContentsPrintOptions,
): Promise<PrintJob | undefined> {
  if (isAlone()) {
    const { canceled, ...chosen } = answerAlone('print', { title: contents.getTitle(), ...options }, { canceled: true })
    // The answer is spread last, so it wins over the options of the same name.
    return canceled ? undefined : { ...options, ...chosen }
  }
  const parent = BrowserWindow.fromWebContents(contents)
  if (!parent) return undefined
  // The dialog speaks the language of the printed page: “ar” and “ar-EG” both count as Arabic.
  const arabic = /^ar/.test(await contents.executeJavaScript('document.documentElement.lang'))
  const printers = (await listPrinters()).map(({ name, displayName }) => ({ name, label: displayName }))
  const wanted = options.deviceName || (await defaultPrinter())
  // If the wanted printer is not listed, the first one is taken. With no printers the name is
  // empty, which selects the PDF file in the page.
  const printer = (printers.find(({ name }) => name === wanted) ?? printers[0])?.name ?? ''
  const view = { printers, printer, copies: options.copies ?? 1, paper: describePaper(options, arabic) }
  const title = arabic ? 'طباعة' : 'Print'
  const chosen = await openDialog({ parent, title, arabic, width: 440 }, (ask) => ask(askPrint, view))
  if (!chosen) return undefined
  if (chosen.printer) return { ...options, deviceName: chosen.printer, copies: chosen.copies }

  // An empty printer means a file. Characters that file names can't hold become a space, so
  // “Q1/Q2” is offered as “Q1 Q2.pdf”.
  const { filePath } = await dialog.showSaveDialog(parent, {
    title: arabic ? 'حفظ كملف PDF' : 'Save as PDF',
    defaultPath: `${contents.getTitle().replace(/[\\/:*?"<>|]+/g, ' ')}.pdf`,
    filters: [{ name: 'PDF', extensions: ['pdf'] }],
  })
  return filePath ? { ...options, file: filePath } : undefined
}

function describePaper({ pageSize, usePrinterDefaultPageSize }: WebContentsPrintOptions, arabic: boolean) {
  if (usePrinterDefaultPageSize) return arabic ? 'ورق الطابعة المعتاد' : 'The printer’s usual paper'
  if (typeof pageSize !== 'object') return pageSize ?? 'A4'
  // Electron gives custom sizes in microns: 210000 becomes 210 mm.
  const [width, height] = [pageSize.width / 1000, pageSize.height / 1000]
  // Isolated, so that the width stays before the height.
  return arabic ? `\u2066${width} × ${height}\u2069 مم` : `${width} × ${height} mm`
}
