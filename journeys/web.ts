// The built pages in an ordinary browser. Test files that run in one process share both; `npm test` ends them.
import assert from 'node:assert/strict'
import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'
import { findChromium } from '../runtime/chromium.ts'
import { serveWeb } from '../tools/web.ts'

const server = new AbortController()
/** Ends with a slash. */
export const address = await serveWeb(join(import.meta.dirname, '../build/app'), 0, server.signal)
export const browser = await chromium.launch({ executablePath: findChromium() })

export async function end() {
  await browser.close()
  server.abort()
}

interface PageOptions {
  width?: number
  height?: number
  /** What the page storage holds before the page loads. */
  stored?: Record<string, string>
}

/**
 * Opens a page for a test, in place of all that were opened before. Nothing that these stored is left.
 * A second window beside it: `page.context().newPage()`.
 */
export async function openPage(path: string, options?: PageOptions) {
  const page = await emptyPage(options)
  await page.goto(address + path)
  return page
}

/** The same before it loads anything, for what a test prepares. */
export async function emptyPage({ width = 1366, height = 768, stored = {} }: PageOptions = {}) {
  const opener = await readyOpener()
  const opened = opener.waitForEvent('popup')
  await opener.evaluate((values) => {
    localStorage.clear()
    for (const [key, value] of Object.entries(values)) localStorage.setItem(key, value)
    open('about:blank')
  }, stored)
  const page = await opened
  page.on('pageerror', (reason) => assert.fail(reason))
  await page.setViewportSize({ width, height })
  return page
}

let opener: Page | undefined

/** An empty page of ours. What it opens runs in its process, where fonts and scripts are warm: half the work. */
async function readyOpener() {
  const others = opener?.context().pages() ?? []
  for (const page of others) if (page !== opener) await page.close()
  // A test that held the clock has held it for the whole context.
  const isSound = await opener?.evaluate(() => String(setTimeout).includes('[native code]')).catch(() => false)
  if (opener && isSound) return opener
  await opener?.context().close()
  opener = await (await browser.newContext()).newPage()
  await opener.goto(`${address}nothing`)
  return opener
}
