import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'
import type {} from '../app/pages/pharmacy.ts'
import { findChromium } from '../runtime/chromium.ts'
import { serveWeb } from '../tools/web.ts'
import { print } from './measure.ts'

const SIZES = [0, 15_000]
const LOADS = 9

/** From the pharmacy's first step to its first full drawing, and what each change of its data then costs. */
export async function measure(root = join(import.meta.dirname, '../build/app')) {
  const address = await serveWeb(root, 0)
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage({ viewport: { width: 1366, height: 768 } })
  for (const size of SIZES) {
    const name = size ? `with ${size.toLocaleString('en')} items` : 'with the sample'
    const loads: Awaited<ReturnType<typeof load>>[] = []
    for (let round = 0; round < LOADS; round++) loads.push(await load(page, `${address}pharmacy.html?sample=${size}`))
    const middle = (times: number[]) => times.sort((a, b) => a - b)[Math.floor(LOADS / 2)] ?? 0
    print(`pharmacy ${name}, from its call to the first step`, middle(loads.map(({ boot }) => boot)))
    print(`pharmacy ${name}, from there to ready`, middle(loads.map(({ ready }) => ready)))
    print(`pharmacy ${name}, one redraw after a change`, middle(loads.map(({ redraw }) => redraw)))
    print(`pharmacy ${name}, as somebody else sees it`, middle(loads.map(({ preview }) => preview)))
  }
  await browser.close()
}

async function load(page: Page, address: string) {
  await page.goto(address)
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0)
  return page.evaluate(async () => {
    const at = (mark: string) => performance.getEntriesByName(mark)[0]?.startTime ?? 0
    PH.renderAll() // the last one that learns
    const from = performance.now()
    for (let change = 0; change < 10; change++) PH.renderAll()
    const redraw = (performance.now() - from) / 10

    const others = ['semra', 'fenra', 'liret', 'fenra', 'semra']
    const previews: number[] = []
    for (const person of others) {
      const from = performance.now()
      ORG?.viewAs(person)
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)))
      previews.push(performance.now() - from)
    }
    const preview = previews.sort((a, b) => a - b)[2] ?? 0
    return { preview, boot: at('ph:boot'), ready: at('ph:ready') - at('ph:boot'), redraw }
  })
}
