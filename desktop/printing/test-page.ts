/*
 * Prints a small page on the printer remembered for a kind of paper, so that a person can see
 * whether it works. `createTestPage` returns a function that finds the choice, opens a hidden
 * window and lets `printOn` race against a time limit. `printOn` loads the HTML, checks that the
 * printer is there and prints silently. Failures come back as answers with an error code, and the
 * window is destroyed either way.
 */
import type { BrowserWindow, BrowserWindowConstructorOptions } from 'electron'
import type { PaperKind, PrinterChoice, PrinterTest, PrintOptions } from '../bridge/calls/paper.ts'
import { type Language, say } from '../wording.ts'
import { isThere, printPage } from './print.ts'
import type { RememberedPrinters } from './remembered.ts'
import { isPaperKind, printSettings } from './settings.ts'

export interface TestPageOptions {
  remembered: RememberedPrinters
  open: (options: BrowserWindowConstructorOptions) => BrowserWindow
  language: () => Language
  now: () => Date
  sleep: (milliseconds: number) => Promise<unknown>
  note: (line: string) => void
}

/** Milliseconds for loading and printing together. */
const PATIENCE = 20_000

/**
 * Pairs are width and height in millimetres. They pass through `printSettings`, which takes whole
 * numbers from 10 to 300, so [72, 60] becomes 72_000 by 60_000 microns; other values would give
 * the printer's default size.
 */
const PAPER: Record<PaperKind, PrintOptions['paper']> = {
  receipt: [72, 60],
  label: [50, 30],
  a4: 'A4',
  a5: 'A5',
  other: 'A5',
}

/** Prints a page of the shell's own on a remembered printer, one at a time. */
export function createTestPage({ remembered, open, language, now, sleep, note }: TestPageOptions) {
  let busy = false

  return async (kind: unknown): Promise<PrinterTest> => {
    const choice = isPaperKind(kind) ? remembered.get()[kind] : undefined
    if (!isPaperKind(kind) || !choice) return { ok: false, error: 'none' }
    if (busy) return { ok: false, error: 'busy' }
    // Set before the first await, so a second call can't slip in between the check and this line.
    busy = true
    let window: BrowserWindow | undefined
    try {
      window = open({
        show: false,
        webPreferences: {
          javascript: false,
          sandbox: true,
          contextIsolation: true,
          nodeIntegration: false,
          partition: 'dorvani-print-test',
        },
      })
      // The timer isn't cancelled when the print finishes first. Its later rejection does no harm,
      // because the race has already handled it.
      const late = sleep(PATIENCE).then(() => Promise.reject(new Error('it took too long')))
      // Losing the race doesn't stop `printOn`; destroying the window below ends what it was
      // using.
      const answer = await Promise.race([printOn(window, kind, choice, testPage(kind, language(), now())), late])
      // Only a failed print carries a reason. A missing printer is answered without a note.
      if ('reason' in answer) note(`printers: test: ${answer.reason}`)
      return answer
    } catch (reason) {
      note(`printers: test: ${reason instanceof Error ? reason.message : reason}`)
      return { ok: false, error: 'print' }
    } finally {
      // Runs after a return and after a throw alike; otherwise one failure would leave later tests
      // 'busy'. The window is still undefined if `open` itself threw.
      busy = false
      window?.destroy()
    }
  }
}

async function printOn(
  window: BrowserWindow,
  kind: PaperKind,
  choice: PrinterChoice,
  html: string,
): Promise<PrinterTest> {
  // Encoding keeps characters such as "#" in the styles from cutting the URL short.
  await window.loadURL(`data:text/html;charset=utf-8,${encodeURIComponent(html)}`)
  const page = window.webContents
  if (!(await isThere(page, choice.name))) return { ok: false, error: 'gone' }
  // A choice of silent: false with 3 copies still prints one copy without a dialog: the spread
  // overrides `silent`, and the asked count beats the remembered one.
  const settings = printSettings({ paper: PAPER[kind], copies: 1 }, { ...choice, silent: true })
  const { ok, reason = '' } = await printPage(page, settings)
  return ok ? { ok, printer: choice.name } : { ok, error: 'print', reason }
}

/** Holds nothing from any page or record. */
function testPage(kind: PaperKind, language: Language, now: Date) {
  // 2027-01-02T03:04:05.000Z is cut after 16 characters and becomes "2027-01-02 03:04".
  const time = now.toISOString().slice(0, 16).replace('T', ' ')
  return `<!doctype html>
<html dir="rtl">
<meta charset="utf-8">
<style>body { margin: 2mm; font: 12px Tahoma, sans-serif }</style>
<b>${say(language, 'دورفاني: صفحة تجربة', 'Dorvani: test page')}</b>
<div>${kind}</div>
<div dir="ltr">${time}</div>
</html>`
}
