/*
 * Serves the built application, opens the pharmacy's cash screen in Chromium and prints how long
 * four actions on it take. fillYear and timeScreen run inside the page, so they can use its
 * globals but no variable or import of this module. The year has to be filled in before anything
 * is timed, and that needs the page's `ph:ready` entry first.
 */
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import type {} from '../app/pages/pharmacy.ts'
import { findChromium } from '../runtime/chromium.ts'
import { serveWeb } from '../tools/web.ts'
import { print } from './measure.ts'

/** The cash screen laid out, with a year of closed shifts and a drawer that was never counted in it: a frame or two. */
export async function measure() {
  const end = new AbortController()
  const address = await serveWeb(join(import.meta.dirname, '../build/app'), 0, end.signal)
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage({ viewport: { width: 1366, height: 768 } })
  await page.goto(`${address}pharmacy.html#cash`)
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0)
  await page.evaluate(fillYear)
  for (const [name, time] of Object.entries(await page.evaluate(timeScreen)))
    print(`cash screen, a year: ${name}`, time)
  await browser.close()
  end.abort()
}

/**
 * Makes 730 closed shifts, 36,500 sales and 3,650 transfers out of the drawer.
 */
function fillYear() {
  const drawer = `drawer:${PH.MYTILL}`
  const branch = PH.bd(PH.HERE)
  branch.zNew ??= []
  for (let day = 0; day < 365; day++) {
    for (const hrs of ['08:00 – 15:00', '15:00 – 23:00']) {
      // On every fifth day, from day 0 on, the count is 250 over what was expected: 90,250 against
      // 90,000. On the others the two agree.
      const [exp, cnt] = [90_000, 90_000 + (day % 5 ? 0 : 250)]
      const name = [`يوم ${day}`, `Day ${day}`] as const
      branch.zNew.unshift({ day: name, hrs, by: ['رفل', 'Rafal'], sales: 100_000, exp, cnt, dev: PH.MYTILL })
    }
    for (let sale = 0; sale < 100; sale++) PH.bookRow({ amt: 5000, from: 'cust', to: drawer, kind: 'sale' })
    for (let move = 0; move < 10; move++) {
      PH.book.till({ amt: 1000, dir: 'out', kind: 'xfer', other: 'safe:main', note: `${day}/${move}` })
    }
  }
}

async function timeScreen() {
  async function median(act: (round: number) => void) {
    const times: number[] = []
    for (let round = 0; round < 15; round++) {
      const from = performance.now()
      act(round)
      // Asking for a measure forces the layout, so its cost falls within the time.
      document.body.getBoundingClientRect()
      times.push(performance.now() - from)
      await new Promise((resolve) => setTimeout(resolve, 50))
    }
    // The eighth of 15 sorted times is the middle one, which a few slow rounds don't move.
    return times.sort((a, b) => a - b)[7] ?? 0
  }
  const type = (field: string) => (round: number) => {
    const search = PH.$<HTMLInputElement>(field) as HTMLInputElement
    search.value = String(round % 10)
    // Setting `value` from a script fires no event, so the page would not notice the key without
    // this.
    search.dispatchEvent(new InputEvent('input', { bubbles: true }))
  }
  // The entries are awaited one after the other, and their order matters: the rounds for the
  // closed shifts end with round 14, which is even and so leaves `hist` open for the search that
  // follows.
  return {
    'after a sale': await median((round) => {
      PH.bookRow({ amt: 250 + round, from: 'cust', to: `drawer:${PH.MYTILL}`, kind: 'sale' })
      PH.renderAll()
    }),
    'a key in the movements’ search': await median(type('#movesQ')),
    'the closed shifts': await median((round) => PH.setTab('cash', round % 2 ? 'now' : 'hist')),
    'a key in the closed shifts’ search': await median(type('#histQ')),
  }
}
