import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { saleRows } from '../app/assets/pharmacy/book/sale-rows.rules.ts'
import { generateDays, generatePharmacy } from '../app/assets/pharmacy/core/generate.ts'
import type {} from '../app/pages/pharmacy.ts'
import type { StoreRow } from '../desktop/bridge/calls/storage.ts'
import { type AccountWish, signIn, staff } from '../journeys/account.ts'
import { startApplication } from '../journeys/app.ts'
import { bench, openDatabase, press, print } from './measure.ts'

export const STORE = 'tavrel.ph.live'
/** The run of a page that wrote the year. */
const RUN = 'benchrun'
/** A busy machine makes the figures worse, but must not keep them from being printed. */
const PATIENCE = 120_000

/**
 * An account's pharmacy with 15,000 items and a year of sales: from opening the page to a usable counter, 2 s at most;
 * from pressing Complete to the next empty basket with everything on the disk, 50 ms at most.
 */
export async function measure() {
  const { app, page } = await openYear()
  const openings: number[] = []
  const starts: number[] = []
  for (let round = 0; round < 5; round++) {
    await page.reload()
    openings.push(await ready(page))
    starts.push(await page.evaluate(() => PH.live.boot?.ms ?? 0))
  }
  print('an account’s counter usable, with 15,000 items and a year of sales', middle(openings))
  print('of that, its records brought onto the page', middle(starts))
  await page.evaluate(openShift)
  await page.waitForTimeout(3000)
  const sales: number[] = []
  for (let round = 0; round < 25; round++) {
    sales.push(await sell(page))
    await page.waitForTimeout(150)
  }
  print('sale completed and on the disk, with the same', middle(sales))
  await app.stop()
}

interface YearOptions {
  wish?: AccountWish
  hasSales?: boolean
  /** Puts further records into the database of the folder. */
  more?: (folder: string) => void
}

/** An account's pharmacy with 15,000 items and a year of sales, open at its counter. */
export async function openYear({ wish = staff.owner, hasSales = true, more }: YearOptions = {}) {
  const first = startApplication(bench)
  await first.page()
  await first.stop({ keep: true })
  const folder = join(first.profile, 'db')
  fill(folder, !hasSales)
  more?.(folder)

  const app = startApplication(bench, { data: first.data })
  const page = await app.page()
  page.setDefaultTimeout(PATIENCE)
  await signIn(page, wish)
  await ready(page)
  return { app, page }
}

export const middle = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1] ?? 0

/** Milliseconds from the call of the page to its first full drawing. */
export async function ready(page: Page) {
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0)
  return page.evaluate(() => performance.getEntriesByName('ph:ready')[0]?.startTime ?? 0)
}

export function openShift() {
  PH.shift.open = true
  PH.markShift(PH.MYTILL)
  PH.renderAll(true)
}

/** Eight items. Answers the milliseconds. */
export async function sell(page: Page) {
  const sold = await page.evaluate(() => {
    const shelf = PH.items().filter(({ id }) => PH.sellable(id).length > 0 && PH.packs(id) > 1)
    for (const { id } of shelf.slice(-8)) PH.add(id)
    const sale = PH.sale()
    sale.unck = { why: 'down', ids: [] }
    PH.renderPOS()
    PH.$('#payOk')?.click()
    return PH.INVOICES.length
  })
  const time = await press(page, '#sfOk')
  const isSold = await page.evaluate((sold) => PH.INVOICES.length > sold && !PH.sale().lines.length, sold)
  if (!isSold) throw new Error('The sale was not completed')
  return time
}

type Row = [unit: string, key: string, record: unknown]

/** A pharmacy with 15,000 items, and a year of sales unless it is new. */
export function fill(folder: string, isNew = false) {
  const database = openDatabase(folder)
  const put = (rows: Row[]) =>
    database.apply(STORE, {
      put: rows.map(([unit, key, record]): StoreRow => [unit, key, JSON.stringify(record), null, null]),
    })
  const pharmacy = generatePharmacy(15_000)
  const { drugs, stock, customers } = pharmacy
  put(drugs.map((drug) => ['drug', drug.id, drug]))
  put(
    Object.entries(stock).map(([id, { b, ...item }]) => [
      'item',
      id,
      { ...item, b: b.map(({ q: _q, ...batch }) => batch) },
    ]),
  )
  const quantities = Object.entries(stock).flatMap(([id, { b }]) => b.map(({ no, q }) => [`${id}|${no}`, q]))
  put([['qty', RUN, Object.fromEntries(quantities)]])
  put(Object.entries(customers).map(([id, { debt: _debt, points: _points, ...customer }]) => ['pat', id, customer]))

  let entry = 0
  for (const { iso, invoices } of isNew ? [] : generateDays(pharmacy, { before: new Date() })) {
    put(invoices.map((invoice) => ['inv', `${invoice.no}~${RUN}`, { ...invoice, dv: RUN }]))
    put(
      invoices.flatMap(({ no, pay, total, time, sold }) =>
        saleRows({ no, pay, total, cashIn: sold?.cashIn ?? 0 }, 'drawer:D1').map((row): Row => {
          const id = `B${RUN}-${++entry}`
          const by = ['زينب كريم', 'زينب كريم']
          return ['book', id, { ...row, id, d: iso, t: time, by, br: 'main', note: [no, no], dev: 'D1' }]
        }),
      ),
    )
    put(
      invoices.flatMap(({ no, time, sold }) =>
        (sold?.lines ?? []).map(({ id, u }): Row => {
          const event = { type: 'sale', id, packs: -u, ref: no, d: iso, t: time, by: ['زينب', 'زينب'], dv: RUN }
          return ['ev', ['sale', id, no, -u, RUN].join('|'), event]
        }),
      ),
    )
  }
  database.sync()
  database.close()
}
