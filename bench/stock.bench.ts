/*
 * Serves the built pages, opens the stock list with sample data in a headless browser and prints
 * three median pauses: for typing, sorting and filtering. `timePauses` does its work inside the
 * page, where `pauseAfter` performs one act and watches how long the main thread stays busy. The
 * server and the browser live until all figures are printed.
 */
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import type {} from '../app/pages/pharmacy.ts'
import { findChromium } from '../runtime/chromium.ts'
import { serveWeb } from '../tools/web.ts'
import { print } from './measure.ts'

/** The longest pause that a key or a choice in the stock list causes, with 15,000 items: a frame has 16.7 ms. */
export async function measure() {
  const end = new AbortController()
  const address = await serveWeb(join(import.meta.dirname, '../build/app'), 0, end.signal)
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage({ viewport: { width: 1366, height: 768 } })
  await page.goto(`${address}pharmacy.html?sample=15000#inventory`)
  await page.locator('#invRows > tr').nth(20).waitFor()
  // Lets the work of opening settle, which would otherwise count as a pause of the first key.
  await page.waitForTimeout(2000)
  for (const [name, pause] of Object.entries(await page.evaluate(timePauses)))
    print(`stock list, 15,000 items: ${name}`, pause)
  await browser.close()
  end.abort()
}

/**
 * Playwright sends this function to the page as text, so it can use nothing from the module around
 * it; its helpers must stay inside.
 */
async function timePauses() {
  const search = PH.$<HTMLInputElement>('#invQ') as HTMLInputElement
  const type = (typed: string) => () => {
    search.value = typed
    search.dispatchEvent(new InputEvent('input', { bubbles: true }))
  }
  const press = (button: string) => () => PH.$(button)?.click()

  // Two ports keep a chain of messages going for 250 ms, and the gap between two messages is time
  // in which the thread was busy. `last` is taken before the act, so its synchronous part counts:
  // an act of 40 ms followed by a gap of 12 ms answers 40.
  async function pauseAfter(act: () => void) {
    const { port1, port2 } = new MessageChannel()
    const until = performance.now() + 250
    let last = performance.now()
    let longest = 0
    act()
    await new Promise<void>((done) => {
      port2.onmessage = () => {
        const now = performance.now()
        longest = Math.max(longest, now - last)
        last = now
        if (now < until) port1.postMessage(0)
        else done()
      }
      port1.postMessage(0)
    })
    return longest
  }

  // One act after the other, each with its full 250 ms, so that their pauses do not mix.
  async function median(acts: (() => void)[]) {
    const pauses: number[] = []
    for (const act of acts) pauses.push(await pauseAfter(act))
    return pauses.sort((a, b) => a - b)[Math.floor(pauses.length / 2)] ?? 0
  }

  const words = ['b', 'ba', 'bar', 'am', 'aml', 'amlo', 'z', 'zi', 'do', 'م', 'مي', 'بار', 'dol', 'ra', 'nov']
  const key = await median(words.map(type))
  // Empties the search without counting it, so that the orders and filters are not timed on the
  // matches of the last word.
  await pauseAfter(type(''))
  const sorts = ['name', 'expiry', 'stock', 'price', 'name'].map((sort) => press(`#invCols [data-sort="${sort}"]`))
  const filters = ['low', 'soon', 'expired', 'all', 'low'].map((quick) => press(`[data-inv-quick="${quick}"]`))
  return { 'a key in the search': key, 'another order': await median(sorts), 'another filter': await median(filters) }
}
