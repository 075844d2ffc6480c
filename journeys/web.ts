// The built pages in an ordinary browser, for the tests of the file that imports this: both start before them and end
// after them.
import { join } from 'node:path'
import { after, before } from 'node:test'
import { type Browser, chromium } from 'playwright-core'
import { findChromium } from '../runtime/chromium.ts'
import { serveWeb } from '../tools/web.ts'

export let browser: Browser
/** Ends with a slash. */
export let address: string

const end = new AbortController()
before(async () => {
  address = await serveWeb(join(import.meta.dirname, '../build/app'), 0, end.signal)
  browser = await chromium.launch({ executablePath: findChromium() })
})
after(async () => {
  await browser.close()
  end.abort()
})
