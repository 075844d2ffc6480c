import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'
import { signIn } from '../journeys/account.ts'
import { startApplication } from '../journeys/app.ts'
import { findChromium } from '../runtime/chromium.ts'
import { serveWeb } from '../tools/web.ts'
import { bench, print } from './measure.ts'

const PAGES = [
  'index.html',
  'pharmacy.html',
  'clinic-doctor.html?user=drolvek',
  'clinic-doctor.html?display=1',
  'lab.html',
]

/** From the call of a page to its first paint: in an ordinary browser, and in the application with an account. */
export async function measure() {
  const address = await serveWeb(join(import.meta.dirname, '../build/app'), 0)
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage()
  for (const path of PAGES) print(`${path} to its first paint, in a browser`, await firstPaint(page, address + path))
  await browser.close()

  const app = startApplication(bench)
  const window = await app.page()
  for (const kind of ['pharmacy', 'clinic', 'lab'] as const) {
    await signIn(window, { kind })
    print(`${kind} to its first paint, in the application`, await firstPaint(window, window.url().replace(/#.*/, '')))
    const start = new URL('start.html', window.url()).href
    print(`${kind} to its first paint, through the start page`, await firstPaint(window, start))
  }
  await app.stop()
}

/** The median of some loads, counted from the call, so that a page on the way counts as well. */
async function firstPaint(page: Page, address: string) {
  const times: number[] = []
  for (let load = 0; load < 15; load++) {
    const from = Date.now()
    await page.goto(address)
    times.push((await paintedAt(page)) - from)
  }
  return times.sort((a, b) => a - b)[7] ?? 0
}

function paintedAt(page: Page) {
  return page.evaluate(async () => {
    for (;;) {
      const paint = performance.getEntriesByName('first-contentful-paint')[0]
      if (paint) return performance.timeOrigin + paint.startTime
      await new Promise((resolve) => setTimeout(resolve, 2))
    }
  })
}
