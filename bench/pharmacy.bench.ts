/*
 * Loads the pharmacy page nine times for each size and prints the middle time of its first step,
 * its way to ready and a redraw. The page of the last load then stays open for the choices in the
 * branch menu, each timed nine times from click to drawn frame.
 */
import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'
import type {} from '../app/pages/pharmacy.ts'
import { findChromium } from '../runtime/chromium.ts'
import { serveWeb } from '../tools/web.ts'
import { print } from './measure.ts'

const SIZES = [0, 15_000]
const LOADS = 9
/** From the menu of the branch chip to the stock screen drawn anew. */
const CHOICES = [
  ['another branch', '[data-og="scope"][data-id="u:karvesh"]'],
  ['all branches', '[data-og="scope"][data-id="org"]'],
  ['a cashier’s view', '[data-og="as"][data-id="semra"]'],
] as const

/** From the pharmacy's first step to its first full drawing, and what each change of its data then costs. */
export async function measure(root = join(import.meta.dirname, '../build/app')) {
  const address = await serveWeb(root, 0)
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage({ viewport: { width: 1366, height: 768 } })
  for (const size of SIZES) {
    const name = size ? `with ${size.toLocaleString('en')} items` : 'with the sample'
    const loads: Awaited<ReturnType<typeof load>>[] = []
    for (let round = 0; round < LOADS; round++) loads.push(await load(page, `${address}pharmacy.html?sample=${size}`))
    // Sorts the array in place and takes index 4 of 9. The callers pass fresh arrays, so the loads
    // keep their order.
    const middle = (times: number[]) => times.sort((a, b) => a - b)[Math.floor(LOADS / 2)] ?? 0
    print(`pharmacy ${name}, from its call to the first step`, middle(loads.map(({ boot }) => boot)))
    print(`pharmacy ${name}, from there to ready`, middle(loads.map(({ ready }) => ready)))
    print(`pharmacy ${name}, one redraw after a change`, middle(loads.map(({ redraw }) => redraw)))
    for (const [choice, control] of CHOICES) {
      const times: number[] = []
      for (let round = 0; round < LOADS; round++) times.push(await choose(page, control))
      print(`pharmacy ${name}, from a click to ${choice}`, middle(times))
    }
  }
  await browser.close()
}

async function load(page: Page, address: string) {
  await page.goto(address)
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0)
  return page.evaluate(() => {
    // Marks count from the start of the navigation, so ready is given as a difference: boot at 120
    // and ready at 400 make 280 ms.
    const at = (mark: string) => performance.getEntriesByName(mark)[0]?.startTime ?? 0
    PH.renderAll() // the last one that learns
    const from = performance.now()
    // One redraw has already run uncounted; the figure is the mean of these ten.
    for (let change = 0; change < 10; change++) PH.renderAll()
    const redraw = (performance.now() - from) / 10
    return { boot: at('ph:boot'), ready: at('ph:ready') - at('ph:boot'), redraw }
  })
}

async function choose(page: Page, control: string) {
  return page.evaluate(async (control) => {
    // A frame callback runs before the browser paints, so the timeout inside it lets that frame go
    // out first.
    const drawn = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
    // Puts the view and the branch back, so that each round starts from the same state whatever
    // the last one chose.
    ORG?.viewAs()
    ORG?.setScope('u:main')
    TAV.go('inventory')
    PH.$('#branchChip')?.click()
    // The cashier's entry sits in a second menu, which has to be open before its control can be
    // clicked.
    if (control.includes('"as"')) PH.$('[data-og="asmenu"]')?.click()
    await drawn()
    const from = performance.now()
    PH.$(control)?.click()
    await drawn()
    return performance.now() - from
  }, control)
}
