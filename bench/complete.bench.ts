import { join } from 'node:path'
import { chromium, type Page } from 'playwright-core'
import { saleRows } from '../app/assets/pharmacy/book/sale-rows.rules.ts'
import { generateDays, generatePharmacy } from '../app/assets/pharmacy/core/generate.ts'
import type {} from '../app/pages/pharmacy.ts'
import { findChromium } from '../runtime/chromium.ts'
import { serveWeb } from '../tools/web.ts'
import { median, print } from './measure.ts'

/** From pressing Complete to the next empty basket, with 15,000 items and a year behind the counter: 50 ms at most. */
export async function measure(root = join(import.meta.dirname, '../build/app')) {
  const address = await serveWeb(root, 0)
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage({ viewport: { width: 1366, height: 768 } })
  await page.goto(`${address}pharmacy.html?sample=15000&cart=empty`)
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0)
  await median(() => sell(page), 3) // the redraws that learn
  print('sale completed, with 15,000 items', await middleOf(page))
  await addYear(page)
  print('sale completed, with a year of invoices and cash book besides', await middleOf(page))
  print('the tills checked against that cash book', await page.evaluate(checkTills))
  await browser.close()
}

async function middleOf(page: Page) {
  const times: number[] = []
  for (let round = 0; round < 25; round++) times.push(await sell(page))
  return times.sort((a, b) => a - b)[12] ?? 0
}

/** Answers the milliseconds from the press to the drawn empty basket. */
const sell = (page: Page) =>
  page.evaluate(() => {
    const shelf = PH.items().filter(({ id }) => PH.packs(id) > 1)
    for (const { id } of shelf.slice(-8)) PH.add(id)
    PH.sale().ack = true
    PH.renderPOS()
    const sold = PH.SOLD.length
    const from = performance.now()
    PH.$('#payOk')?.click()
    document.body.getBoundingClientRect() // lays out what was drawn
    const time = performance.now() - from
    if (PH.SOLD.length === sold || PH.sale().lines.length) throw new Error('The sale was not completed')
    return time
  })

function checkTills() {
  const from = performance.now()
  PH.devCheck()
  return performance.now() - from
}

/** All invoices go into today's list, which is more than a pharmacy ever has there. */
async function addYear(page: Page) {
  for (const { iso, invoices } of generateDays(generatePharmacy(15_000), { before: new Date(2026, 10, 9) })) {
    const rows = invoices.flatMap(({ no, pay, total, time, sold }) =>
      saleRows({ no, pay, total, cashIn: sold?.cashIn ?? 0 }, 'drawer:D1').map((row) => ({ ...row, d: iso, t: time })),
    )
    await page.evaluate(
      ([invoices, rows]) => {
        PH.INVOICES.push(...invoices)
        for (const row of rows) if (!PH.bookRow(row)) throw new Error('The cash book refused an entry')
      },
      [invoices, rows] as const,
    )
  }
}
