import type { WebContents, WebContentsPrintOptions } from 'electron'
import type { PrintAnswer } from '../bridge/calls/paper.ts'
import type { RememberedPrinters } from './remembered.ts'
import { fieldsOf, isPaperKind, printSettings } from './settings.ts'

/** Prints on the printer remembered for the kind of paper. Rather than lose the print, it asks the person for one. */
export async function print(
  page: WebContents,
  options: unknown,
  remembered: RememberedPrinters,
  note: (line: string) => void,
): Promise<PrintAnswer> {
  const { kind } = fieldsOf(options)
  const choice = isPaperKind(kind) ? remembered.get()[kind] : undefined
  if (!choice) return printPage(page, printSettings(options))

  if (await isThere(page, choice.name).catch(() => false)) {
    const answer = await printPage(page, printSettings(options, choice))
    if (answer.ok || answer.cancelled || !choice.silent) return { ...answer, printer: choice.name }
    note(`printers: silent print (${kind}) failed: ${answer.reason}`)
  } else {
    note(`printers: the remembered printer for ${kind} is not there`)
  }
  return { ...(await printPage(page, printSettings(options))), fallback: true }
}

export async function isThere(page: WebContents, name: string) {
  const printers = await page.getPrintersAsync()
  return printers.some((printer) => printer.name === name)
}

/** Comes back when the system has taken the print, or says why it has not. */
export function printPage(page: WebContents, settings: WebContentsPrintOptions) {
  return new Promise<PrintAnswer>((answer) => {
    const failed = (reason: string) =>
      answer({ ok: false, cancelled: /cancel/i.test(reason), ...(reason && { reason }) })
    try {
      page.print(settings, (ok, reason) => (ok ? answer({ ok, cancelled: false }) : failed(reason)))
    } catch (reason) {
      failed(reason instanceof Error ? reason.message : String(reason))
    }
  })
}
