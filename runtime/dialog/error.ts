/*
 * Writes the message into an HTML page in a temporary folder and runs a separate browser on it,
 * blocking this process until that browser exits. Without a browser it returns at once.
 */
import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { sandboxSwitches } from '../browser.ts'
import { findChromium } from '../chromium.ts'
import { makeProfile } from '../profile.ts'
import { screen } from '../screen.ts'
import type { Message } from './message.ts'
import { dialogPage, literal } from './page.ts'

/** Shows a message in a browser of its own and waits until it was read: so it works at every moment of a run. */
export function showAndWait(title: string, arabic: boolean, message: Message) {
  const browser = findChromium()
  if (!browser) return
  const folder = mkdtempSync(join(tmpdir(), 'dorvani-message-'))
  const page = join(folder, 'message.html')
  // Closing the page after the answer is what lets the browser end. The new height is the text's
  // plus that of the window's frame.
  const start = `
    askMessage(${literal(message)}).then(() => close())
    resizeTo(outerWidth, textHeight() + outerHeight - innerHeight)`
  const { x, y, width, height } = screen.getPrimaryDisplay().workArea
  try {
    makeProfile(folder)
    writeFileSync(page, dialogPage(title, arabic, start))
    // A profile of its own keeps a running browser from taking over the page, which would end this
    // process, and the wait, at once.
    spawnSync(browser, [
      ...sandboxSwitches(),
      `--user-data-dir=${folder}`,
      '--no-first-run',
      '--window-size=440,220',
      `--window-position=${Math.round(x + (width - 440) / 2)},${Math.round(y + (height - 220) / 3)}`,
      `--app=${pathToFileURL(page)}`,
    ])
  } finally {
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}
