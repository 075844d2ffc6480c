/*
 * Drives the real pharmacy page in a browser and checks the drawer count from the first typed
 * digit to the closed shift. Each test opens its own page through the shared starter, types or
 * clicks as a cashier would, then reads both the visible text and the page's `PH` state. Changes
 * from another window are imitated by altering that state while the dialog is open. The expected
 * amounts all build on the sample's 601,500, so new sample data would shift them.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { openPage } from '../../../../journeys/web.ts'
import type {} from '../../../pages/pharmacy.ts'

/** The sample's drawer should hold 601,500. */
async function startCount(mode: 'close' | 'handover' = 'close', view = '#cash') {
  const page = await openPage(`pharmacy.html?lang=en${view}`)
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0)
  await page.evaluate((mode) => {
    PH.zPrint = async () => true
    // The mode is set before the dialog opens, because opening draws the title, the button and the
    // fields from it.
    PH.zForm.setMode(mode)
    PH.openDlg('shiftClose')
  }, mode)
  return page
}

const inDrawer = (page: Page) => page.locator('[data-b="dvDrawer"]').innerText()
const focused = (page: Page) => page.evaluate(() => document.activeElement?.id)

test('the drawer is counted by keyboard, and only the check tells what should be in it', async () => {
  const page = await startCount()
  const [outcome, confirm] = [page.locator('#zRes'), page.locator('#zOk')]
  // While somebody counts, the page below shows a dash for each figure that would give the
  // expected amount away.
  assert.equal(await inDrawer(page), '—')
  await page.locator('#zNote50000').fill('12')
  // An Arabic digit counts like a Latin one: 12 × 50,000 + 4 × 500 = 602,000.
  await page.locator('#zNote500').fill('٤')
  assert.equal(await page.locator('#zCount').inputValue(), '602,000')
  assert.deepEqual([await outcome.isVisible(), await confirm.isEnabled()], [false, false])

  // The second press falls within the half second in which the key that showed the outcome doesn't
  // confirm it.
  await page.keyboard.press('F9')
  await page.keyboard.press('F9')
  assert.match(await outcome.innerText(), /Expected in the drawer\s+601,500\s+Drawer surplus\s+IQD 500/)
  assert.match(await inDrawer(page), /601,500/)
  assert.equal(await focused(page), 'zKeep')
  assert.ok(await page.evaluate(() => PH.shift.open), 'the key that checks does not close too')

  await page.locator('#zKeep').fill('0.5')
  // Emptying the count hides the outcome and also drops the refused 0.5, which nobody could
  // correct once its field is hidden.
  await page.locator('#zCount').fill('')
  assert.deepEqual([await outcome.isVisible(), await confirm.isEnabled()], [false, false])
  await page.keyboard.type('90000')
  for (const next of ['zCard', 'zKeep', 'zOk']) {
    await page.keyboard.press('Enter')
    assert.equal(await focused(page), next)
  }
  // Nobody has typed a float since the count was emptied, so it is the usual one, capped at the
  // 90,000 counted.
  assert.equal(await page.locator('#zKeep').inputValue(), '90,000')
  await page.locator('#zKeep').fill('50000.5')
  await confirm.click()
  assert.deepEqual([await focused(page), await page.evaluate(() => PH.shift.open)], ['zKeep', true])
  await page.locator('#zKeep').fill('50000')
  // Not awaited yet: the listener must be in place before the click that closes the shift.
  const closed = page.evaluate(
    () => new Promise((resolve) => document.addEventListener('ph:shiftclose', ({ detail }) => resolve(detail))),
  )
  await confirm.click()
  assert.deepEqual(await closed, { dev: 'D1', who: 'fenra' })
  const state = () => [PH.shift.open, PH.book.bal('drawer:D1'), PH.dlg('shiftClose')?.open]
  assert.deepEqual(await page.evaluate(state), [false, 50_000, false])
  assert.equal(await inDrawer(page), '50,000', 'what the count left in it')
  assert.match(await page.locator('#movesRows').innerText(), /Opening balance/, 'the closed shift can be looked at')
})

test('money that moved since the check is looked at before it counts', async () => {
  const page = await startCount()
  await page.locator('#zCount').fill('601500')
  await page.locator('#zMatch').click()
  await page.getByText('The drawer matches exactly').waitFor()
  // As a sale arrives from another window of the same till.
  await page.evaluate(() => {
    PH.bookRow({ amt: 7000, from: 'cust', to: 'drawer:D1', kind: 'sale', ref: 'INV-1' })
    PH.shift.cash += 7000
  })
  // The first click finds 608,500 expected where 601,500 was seen, so it only shows the new
  // difference. The second comes while that is going on or within the half second after it.
  await page.locator('#zOk').dblclick()
  assert.match(
    await page.locator('#zRes').innerText(),
    /608,500.*has changed since the check.*Drawer shortage\s+IQD 7,000/s,
  )
  assert.ok(await page.evaluate(() => PH.shift.open), 'a double click confirms nothing unseen')
  await page.waitForTimeout(500)
  await page.locator('#zOk').click()
  await page.waitForFunction(() => !PH.shift.open)
  assert.deepEqual(await page.evaluate(() => PH.book.rows({ kind: 'diff' })[0]?.amt), 7000)
})

test('a slip in the count, a scan into the notes and a second press of the key that closes change nothing', async () => {
  // The count lies over the counter here, which would take a stray F9 for a payment.
  const page = await startCount('close', '#pos')
  await page.keyboard.type('60150')
  await page.keyboard.press('Enter')
  await page.locator('#zCount').fill('601500')
  await page.locator('#zNote25000').focus()
  await page.waitForTimeout(500)
  await page.keyboard.type('6281001234567')
  await page.keyboard.press('Enter')
  assert.equal(await page.locator('#zCount').inputValue(), '601,500')
  await page.keyboard.press('F9')
  await page.keyboard.press('F9')
  await page.waitForFunction(() => !PH.shift.open)
  // The float follows the mended count, not the slip of 60,150: 601,500 less the usual 150,000
  // leaves 451,500.
  assert.match(await page.locator('.toast').innerText(), /Shift closed.*451,500 deposited in the safe/)
})

test('a count left open does not end the shift that follows', async () => {
  const page = await startCount()
  await page.locator('#zCount').fill('601500')
  await page.locator('#zMatch').click()
  // As another window closes the shift and opens the next.
  await page.evaluate(() => {
    PH.bookRow({ amt: 1500, from: 'drawer:D1', to: 'safe:main', kind: 'deposit' })
    PH.markShift('D1')
  })
  await page.waitForTimeout(500)
  await page.locator('#zOk').click()
  await page.getByText('This shift was ended in another window').waitFor()
  // The shift still open is the next one; only the stale count was closed.
  assert.deepEqual(await page.evaluate(() => [PH.shift.open, PH.dlg('shiftClose')?.open]), [true, false])
})
