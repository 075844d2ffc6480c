/*
 * Sells in a real application and compares the whole state of the pharmacy before and after a
 * kill, and between two windows. Each test prepares one medicine with ten packs and a drawer of
 * 50,000, sells through the page and reads the state there.
 */
import assert from 'node:assert/strict'
import { suite, test } from 'node:test'
import type {} from '../app/pages/pharmacy.ts'
import { newData, startApplication } from './app.ts'
import { OFTEN, openPharmacy, prepare, ready, sell, state, stopAfter } from './selling.ts'

suite('an account’s pharmacy keeps what it sells', { concurrency: 2 }, () => {
  test('after the plug is pulled: stock, invoice, drawer and cash book are as they were', async (t) => {
    const data = newData()
    const app = startApplication(t, { data })
    const page = await openPharmacy(app)
    await prepare(page)
    await sell(page, 2)
    const before = await page.evaluate(state)
    // Two of ten packs at 3000 are sold: 8 remain, and the drawer holds 50,000 + 6000 = 56,000.
    // The only contribution is the opening float.
    assert.deepEqual(
      [before.packs, before.drawer, before.book, before.invoices.length, before.contributions, before.checks],
      [8, 56_000, 56_000, 1, [50_000], []],
    )
    // SIGKILL cannot be caught, so nothing is saved on the way out; what is found later was
    // written before.
    app.process.kill('SIGKILL')
    await app.ended

    const next = await openPharmacy(startApplication(t, { data }))
    assert.deepEqual(await next.evaluate(state), before)
    assert.deepEqual(await next.evaluate(() => PH.live.check?.()), [])
  })

  test('killed between any two writes of a sale, it has sold or it hasn’t', async (t) => {
    const data = newData()
    let app = startApplication(t, { data })
    let page = await openPharmacy(app)
    await prepare(page)
    // Pairs of writes let through and packs expected afterwards. The first round must sell
    // nothing, so the second begins with ten packs again.
    for (const [writes, packs] of [
      [0, 10],
      [1, 9],
    ] as const) {
      // Listening starts before the sale, or the message could pass unheard.
      const stopped = page.waitForEvent('console', (message) => message.text() === 'stopped')
      await page.evaluate(stopAfter, writes)
      // The page stands still in the middle of the sale and is then killed, so this call may never
      // succeed and its failure is expected.
      void sell(page, 1).catch(() => {})
      await stopped
      app.process.kill('SIGKILL')
      await app.ended
      app = startApplication(t, { data })
      page = await openPharmacy(app)
      const found = await page.evaluate(state)
      // With 9 packs left, one sale is expected everywhere: 53,000 in drawer and book, one
      // invoice, and a day of 3000 from 1 sale.
      const sales = 10 - packs
      const expected = [packs, 50_000 + sales * 3000, 50_000 + sales * 3000, sales, [sales * 3000, sales], []]
      const { drawer, book, invoices, day, checks } = found
      assert.deepEqual([found.packs, drawer, book, invoices.length, day, checks], expected, `after ${writes} writes`)
    }
  })

  test('a second window shows the sale at once, and what one sells is gone in the other', async (t) => {
    const app = startApplication(t)
    const page = await openPharmacy(app)
    await prepare(page)
    await page.evaluate(() => tavrelDesktop?.openWindow({ page: 'pharmacy.html?second=1' }))
    const other = await app.page('second=1')
    await ready(other)
    assert.deepEqual(await other.evaluate(state), await page.evaluate(state))
    await sell(page, 9)
    await other.waitForFunction(() => PH.INVOICES.length === 1, undefined, { ...OFTEN, timeout: 1000 })
    assert.deepEqual(await other.evaluate(state), await page.evaluate(state))

    // Nine packs went in the first window, so this takes the last one and the first window must
    // refuse another.
    await sell(other, 1)
    await page.waitForFunction(() => PH.INVOICES.length === 2, undefined, OFTEN)
    assert.deepEqual(await page.evaluate(state), await other.evaluate(state))
    const refusal = await page.evaluate(() => PH.add(PH.items()[0]?.id ?? '').refusal?.[1])
    assert.match(refusal ?? '', /stock/)
  })
})
