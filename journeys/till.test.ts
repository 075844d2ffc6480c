/*
 * Plays whole shifts in the running application and checks the money after each step. The helpers
 * at the end work the screens as a cashier would; `till` reads the shift, the balances and the
 * last close from the page, and `till.after` builds what they should be. Steps within a test
 * depend on their order, since a shift starts from the drawer and safe that the one before left. A
 * restart uses the same data, so the checks after a kill show what had been stored by then.
 */
import assert from 'node:assert/strict'
import { suite, test } from 'node:test'
import type { Page } from 'playwright-core'
import type {} from '../app/pages/pharmacy.ts'
import { newData, startApplication } from './app.ts'
import { OFTEN, openPharmacy, prepare, sell, stopAfter } from './selling.ts'

suite('the days of a till', { concurrency: 2 }, () => {
  test('each shift ends with a count, and the next one finds the float', async (t) => {
    const data = newData()
    let app = startApplication(t, { data })
    let page = await openPharmacy(app)
    await prepare(page)
    await sell(page, 2)
    // Two sales of 3,000 bring the 50,000 to 56,000. Of the 56,100 counted, 6,000 goes to the safe
    // and 50,100 stays, which the next shift must open with.
    await count(page, 56_100, 50_000)
    assert.deepEqual(await page.evaluate(till), till.after({ exp: 56_000, cnt: 56_100, drawer: 50_100, safe: 6000 }))

    await open(page, 50_100)
    await sell(page, 1)
    await putIn(page, 5000)
    // Expected is 50,100 + 3,000 + 5,000 = 58,100. The safe gave 5,000 of its 6,000 and now gets
    // 8,000, which makes 9,000.
    await count(page, 58_000, 50_000)
    assert.deepEqual(await page.evaluate(till), till.after({ exp: 58_100, cnt: 58_000, drawer: 50_000, safe: 9000 }))

    await open(page, 50_000)
    // As a shift that nobody closed in the evening.
    const yesterday = await page.evaluate(() => {
      Object.assign(PH.shift, { od: PH.CLK.yiso, since: '16:00' })
      PH.live.fast?.()
      // Day and month as the report shows them: 2024-05-31 gives 31/05.
      return PH.CLK.yiso.split('-').reverse().slice(0, 2).join('/')
    })
    app.process.kill('SIGKILL')
    // The next run works on the same data, so this one must be gone first.
    await app.ended
    app = startApplication(t, { data })
    page = await openPharmacy(app)
    await count(page, 50_000, 50_000)
    assert.deepEqual(await page.evaluate(till), till.after({ exp: 50_000, cnt: 50_000, drawer: 50_000, safe: 9000 }))
    const hours = await page.evaluate(() => PH.bd(PH.HERE).zNew?.map(({ hrs }) => hrs) ?? [])
    assert.deepEqual([hours.length, hours[0]?.startsWith(`${yesterday} 16:00 – `)], [3, true])
  })

  test('killed between any two writes of a close, the shift is open or closed', async (t) => {
    const data = newData()
    let app = startApplication(t, { data })
    let page = await openPharmacy(app)
    await prepare(page)
    // 0 has to come first: it leaves the shift open with its 50,000, from which the second turn
    // starts.
    for (const writes of [0, 1]) {
      // Listens before the close begins, or the message could be missed.
      const stopped = page.waitForEvent('console', (message) => message.text() === 'stopped')
      await page.evaluate(stopAfter, writes)
      // Not awaited, because the kill cuts it short; the error that follows is dropped.
      void count(page, 49_000, 40_000).catch(() => {})
      await stopped
      app.process.kill('SIGKILL')
      await app.ended
      app = startApplication(t, { data })
      page = await openPharmacy(app)
      // One write carries the whole close: of 49,000 counted, 40,000 stays and 9,000 is in the
      // safe.
      const expected = writes
        ? till.after({ exp: 50_000, cnt: 49_000, drawer: 40_000, safe: 9000 })
        : { isOpen: true, drawer: 50_000, safe: 0, close: undefined, problems: [] }
      assert.deepEqual(await page.evaluate(till), expected, `after ${writes} writes`)
    }
    // The next opening: the owner adds to the drawer.
    for (const writes of [0, 1]) {
      const stopped = page.waitForEvent('console', (message) => message.text() === 'stopped')
      await page.evaluate(stopAfter, writes)
      void open(page, 60_000).catch(() => {})
      await stopped
      app.process.kill('SIGKILL')
      await app.ended
      app = startApplication(t, { data })
      page = await openPharmacy(app)
      const opening = () => [PH.shift.open, PH.book.bal('drawer:D1'), PH.CONTRIB.length, PH.devCheck()]
      // Without a write the drawer keeps the 40,000 of the last close and `PH.CONTRIB` its one
      // entry.
      const expected = writes ? [true, 60_000, 2, []] : [false, 40_000, 1, []]
      assert.deepEqual(await page.evaluate(opening), expected, `an opening, after ${writes} writes`)
    }
  })
})

async function open(page: Page, float: number) {
  await page.locator('.top [data-open-shift]').click()
  await page.locator('#openFloat').fill(String(float))
  await page.locator('#openFloat').press('Enter')
  await page.waitForFunction(() => PH.shift.open, undefined, OFTEN)
}

/** Change from the safe. */
async function putIn(page: Page, amount: number) {
  await page.evaluate(() => PH.openDlg('move'))
  await page.locator('#mAmt').fill(String(amount))
  await page.locator('#mAmt').press('Enter')
  await page.locator('#dlg-move').waitFor({ state: 'hidden' })
}

/** By keyboard: the amount, its check, what stays, and the close. */
async function count(page: Page, amount: number, float: number) {
  await page.locator('#shiftChip').press('Enter')
  await page.locator('[data-shm="shift"]').press('Enter')
  // Typed without naming a field, so it relies on where the page puts the focus.
  await page.keyboard.type(String(amount))
  await page.keyboard.press('F9')
  await page.keyboard.type(String(float))
  await page.waitForTimeout(500)
  await page.keyboard.press('F9')
  await page.waitForFunction(() => !PH.shift.open, undefined, OFTEN)
  // Not what the counter would say to the same key.
  await page.locator('.toast').getByText('أُغلقت الوردية').waitFor()
}

/** Runs in the page. */
function till() {
  // The newest close stands first; before any close, `close` is undefined.
  const [last] = PH.bd(PH.HERE).zNew ?? []
  return {
    isOpen: PH.shift.open,
    drawer: PH.book.bal('drawer:D1'),
    safe: PH.book.bal('safe:main'),
    close: last && { exp: last.exp, cnt: last.cnt },
    problems: PH.checks.flatMap((check) => check()),
  }
}

till.after = ({ exp, cnt, ...money }: { exp: number; cnt: number; drawer: number; safe: number }) => ({
  ...{ isOpen: false, close: { exp, cnt }, problems: [] },
  ...money,
})
