/*
 * Opens a page with a long price list at two window widths and prints three medians for each:
 * nothing, one row or every row replaced. `timeRedraws` runs in the page and answers the medians
 * in the order of its `redraws`, on which the destructuring in `measure` relies.
 */
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { findChromium } from '../runtime/chromium.ts'
import { serveWeb } from '../tools/web.ts'
import { print } from './measure.ts'

/** What the tables cost after a screen has drawn a list of 2,000 rows, until it could be painted. A frame has 16.7 ms. */
export async function measure() {
  const end = new AbortController()
  const address = await serveWeb(join(import.meta.dirname, '../build/app'), 0, end.signal)
  const browser = await chromium.launch({ executablePath: findChromium() })
  for (const [shape, width] of [
    ['a table', 1366],
    ['cards', 800],
  ] as const) {
    const page = await browser.newPage({ viewport: { width, height: 768 } })
    await page.goto(`${address}dev/workplace.html?long#prices`)
    // Row 2,000, counted from 0. It only has to be in the document, not visible.
    await page.locator('#pricesRows > tr').nth(1999).waitFor({ state: 'attached' })
    const [nothing = 0, one = 0, all = 0] = await page.evaluate(timeRedraws)
    print(`2,000 rows as ${shape}: nothing changed`, nothing)
    print(`2,000 rows as ${shape}: one row changed`, one)
    print(`2,000 rows as ${shape}: every row is new`, all)
  }
  await browser.close()
  end.abort()
}

async function timeRedraws() {
  const body = document.querySelector('#pricesRows') as HTMLTableSectionElement
  // The first entry does nothing and gives the base cost. The others put equal copies in place of
  // rows, so the nodes are new while the content stays the same; round 0 replaces row 20, round 14
  // row 34.
  const redraws = [
    () => {},
    (round: number) => body.rows[round + 20]?.replaceWith(body.rows[round + 20]?.cloneNode(true) as Node),
    () => body.replaceChildren(...Array.from(body.rows, (row) => row.cloneNode(true))),
  ]
  const medians: number[] = []
  for (const redraw of redraws) {
    const times: number[] = []
    for (let round = 0; round < 15; round++) {
      // Waits for a frame and 20 ms more, so that work left from the previous round does not fall
      // into this one.
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done, 20)))
      redraw(round)
      // The clock starts after the redraw, so making and inserting the copies is not counted.
      const from = performance.now()
      ;(globalThis as unknown as { PH: { ui: { sweep(): void } } }).PH.ui.sweep()
      // Reading the height forces the browser to finish the layout now; otherwise that cost would
      // come after the clock has stopped.
      void document.querySelector<HTMLElement>('#v-prices .tbl-wrap')?.scrollHeight
      times.push(performance.now() - from)
    }
    medians.push(times.sort((a, b) => a - b)[7] ?? 0)
  }
  return medians
}
