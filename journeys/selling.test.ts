import assert from 'node:assert/strict'
import { suite, test } from 'node:test'
import type { Page } from 'playwright-core'
import type {} from '../app/pages/pharmacy.ts'
import { signIn, staff } from './account.ts'
import { type Application, newData, startApplication } from './app.ts'

suite('an account’s pharmacy keeps what it sells', { concurrency: 2 }, () => {
  test('after the plug is pulled: stock, invoice, drawer and cash book are as they were', async (t) => {
    const data = newData()
    const app = startApplication(t, { data })
    const page = await openPharmacy(app)
    await page.evaluate(addItem)
    await openShift(page, 50_000)
    await sell(page, 2)
    const before = await page.evaluate(state)
    assert.deepEqual(
      [before.packs, before.drawer, before.book, before.invoices.length, before.contributions],
      [8, 56_000, 56_000, 1, [50_000]],
    )
    app.process.kill('SIGKILL')
    await app.ended

    const again = startApplication(t, { data })
    const next = await openPharmacy(again)
    assert.deepEqual(await next.evaluate(state), before)
    assert.deepEqual(await next.evaluate(() => [PH.live.bad?.(), PH.live.check?.()]), [[], []])
  })
})

async function openPharmacy(app: Application) {
  const page = await app.page()
  page.on('pageerror', (reason) => console.error(reason))
  if (!page.url().includes('pharmacy.html')) await signIn(page, staff.owner)
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0)
  return page
}

/** As the item form will: ten packs of one medicine. */
function addItem() {
  const id = PH.DB.drugs[0]?.id ?? ''
  PH.P[id] = {
    ...{ bar: '', price: 3000, cost: 2000, strips: 1, min: 0, loc: '—', cat: 'pain', quick: 1, rate: 0, sup: -1 },
    ...{ onOrder: 0, bc: '', b: [{ no: 'A1', exp: '2099-01', q: 10 }] },
  }
  PH.renderAll(true)
  PH.live.fast?.()
}

async function openShift(page: Page, float: number) {
  await page.locator('.top [data-open-shift]').click()
  await page.locator('#openFloat').fill(String(float))
  await page.locator('#openFloat').press('Enter')
  await page.waitForFunction(() => PH.shift.open)
}

async function sell(page: Page, packs: number) {
  await page.evaluate((packs) => {
    const id = PH.items()[0]?.id ?? ''
    for (let pack = 0; pack < packs; pack++) PH.add(id)
    PH.renderPOS()
    PH.$('#payOk')?.click()
  }, packs)
  // Without a drug database nothing can be checked.
  await page.locator('#sfOk').click()
}

function state() {
  const id = PH.items()[0]?.id ?? ''
  return {
    packs: PH.packs(id),
    drawer: PH.drawer(),
    book: PH.book.bal('drawer:D1'),
    entries: PH.book.all.map(({ id, amt, from, to, kind }) => [id, amt, from, to, kind]),
    invoices: PH.INVOICES.map(({ no, total, time }) => [no, total, time]),
    contributions: PH.CONTRIB.map(({ amt, book }) => book?.amt ?? amt),
    day: [PH.day.sales, PH.day.n],
    checks: PH.devCheck(),
  }
}
