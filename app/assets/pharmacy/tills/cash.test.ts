/*
 * Both tests drive the built page in a browser through Playwright and wait for its ready mark
 * before they touch it. The first goes through a cash movement and a closed shift's report, almost
 * wholly by keyboard; the second signs in as the owner and approves a cashier's shortage. Data
 * that the screen cannot easily produce is placed in the page through `evaluate`.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { signIn, staff } from '../../../../journeys/account.ts'
import { openPage } from '../../../../journeys/web.ts'
import type {} from '../../../pages/pharmacy.ts'

/**
 * The page leaves this performance entry when it has started; a key pressed earlier could find no
 * handler.
 */
const ready = (page: Page) => page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0)

test('by keyboard cash goes to the safe, and the latest shift leads to its report', async () => {
  const page = await openPage('pharmacy.html?lang=en#cash')
  await ready(page)
  const rows = page.locator('#movesRows > tr')
  const before = await rows.count()
  await page.getByRole('button', { name: 'Cash in / out' }).press('Enter')
  // Typing goes to whatever has the focus, so the amount field must have it first.
  await page.locator('#mAmt:focus').waitFor()
  // Typed while 'Put cash in' is still chosen. The warning comes only with the switch to taking
  // out: 601,500 − 700,000 = −98,500.
  await page.keyboard.type('700000')
  await page.getByLabel('Take cash out').check()
  await page.getByText('Warning: negative expected drawer balance').waitFor()
  // A smaller amount leaves 601,500 − 200,000 = 401,500, the figure checked below.
  await page.locator('#mAmt').fill('200000')
  await page.keyboard.press('Enter')
  await page.locator('#dlg-move').waitFor({ state: 'hidden' })
  assert.equal(await rows.count(), before + 1)
  assert.match(await rows.first().innerText(), /Cash out\s+Cash taken out — to the safe\s+Dr\. Salma Rawi\s+−200,000/)
  assert.equal(await page.locator('[data-b="dvDrawer"]').innerText(), '401,500')

  // Replaces printing, which a test cannot follow, and leaves the counted amount on the body where
  // it can be read.
  await page.evaluate(() => {
    PH.zPrint = async ({ cnt }) => {
      document.body.dataset.printed = String(cnt)
      return true
    }
  })
  await page.getByRole('button', { name: /Sun 8 Nov · evening/ }).press('Enter')
  // Opening a close from the side list moves the focus to its row; one Tab from there reaches the
  // control that prints.
  await page.locator('#histBody > tr:focus', { hasText: 'Short −500' }).waitFor()
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  assert.equal(await page.getAttribute('body', 'data-printed'), '540750')
  await page.getByRole('button', { name: 'Over 1' }).click()
  assert.equal(await page.locator('#histBody > tr').count(), 1)
})

test('a manager approves the difference of a cashier’s close, which then says so', async () => {
  const page = await openPage('start.html')
  await signIn(page, staff.owner)
  await ready(page)
  // A close counted at 89,000 against 90,000 expected, hence the −1,000. It is put straight into
  // the branch's data, so the screen has to be drawn again by hand.
  await page.evaluate(() => {
    TAV.setLang('en')
    PH.bd(PH.HERE).zNew?.unshift({
      ...{ day: ['الأحد', 'Sunday'], hrs: '08:00 – 15:00', by: ['رفل', 'Rafal'], who: 'rafal', mg: 0 },
      ...{ sales: 100_000, exp: 90_000, cnt: 89_000, d: PH.CLK.iso, dev: PH.MYTILL },
    })
    TAV.go('cash')
    PH.setTab('cash', 'hist')
    PH.renderAll()
  })
  const row = page.locator('#histBody > tr')
  assert.match(await row.innerText(), /Short\s+−1,000\s+Needs a manager’s approval/)
  await row.getByRole('button', { name: 'Approve' }).click()
  await row.getByText('Approved by زينب كريم · Today').waitFor()
  assert.equal(await page.evaluate(() => PH.zPending().length), 0)
})
