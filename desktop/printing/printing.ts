// Printing: a page's print goes to the printer that this PC remembers for its kind of paper.
import { setTimeout } from 'node:timers/promises'
import type { BrowserWindow, BrowserWindowConstructorOptions } from 'electron'
import { contract } from '../bridge/contract.ts'
import type { ShellBridge } from '../bridge/shell.ts'
import type { Language } from '../wording.ts'
import { print } from './print.ts'
import { rememberPrinters } from './remembered.ts'
import { createTestPage } from './test-page.ts'

export interface PrintingOptions {
  /** The profile folder. */
  profile: string
  open: (options: BrowserWindowConstructorOptions) => BrowserWindow
  language: () => Language
  note: (line: string) => void
  now?: () => Date
  /**
   * Must settle after the given time; the test page uses it as its time limit.
   */
  sleep?: (milliseconds: number) => Promise<unknown>
}

/**
 * Call this once the module has loaded: the default `wait` is a const set further down.
 */
export function answerPrinting(
  bridge: Pick<ShellBridge, 'answer'>,
  { profile, open, language, note, now = () => new Date(), sleep = wait }: PrintingOptions,
) {
  // One store serves printing, the settings calls and the test page. It reads the file on each
  // `get`, so a new choice counts from the next print.
  const remembered = rememberPrinters(profile, note)
  // Created once, so its busy flag holds across all pages that ask.
  const test = createTestPage({ remembered, open, language, now, sleep, note })
  const { printers } = contract

  bridge.answer(contract.print, (page, options) => print(page, options, remembered, note))
  bridge.answer(printers.list, async (page) => {
    const found = await page.getPrintersAsync()
    // The label is only for showing. The choice must hold `name`, because `isThere` compares that
    // with the system's list.
    return { ok: true, printers: found.map(({ name, displayName }) => ({ name, label: displayName || name })) }
  })
  bridge.answer(printers.get, () => ({ ok: true, kinds: remembered.get() }))
  // Both values come unchecked from a page; `set` checks them and answers false for what it
  // refuses.
  bridge.answer(printers.set, (_page, kind, choice) => ({ ok: remembered.set(kind, choice) }))
  bridge.answer(printers.test, (_page, kind) => test(kind))
}

/** Keeps no ending program waiting. */
const wait = (milliseconds: number) => setTimeout(milliseconds, undefined, { ref: false })
