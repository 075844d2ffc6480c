/*
 * Drives a signed-in pharmacy page in a browser under a faked clock, to show that midnight reloads
 * the page, but not before its open dialog has closed.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { signIn } from '../../../../journeys/account.ts'
import { address, browser } from '../../../../journeys/web.ts'
import type {} from '../../../pages/pharmacy.ts'

test('a page left open over midnight goes on with the new day, once its dialog is closed', async () => {
  const page = await (await browser.newContext({ timezoneId: 'Asia/Baghdad' })).newPage()
  await page.clock.install({ time: new Date('2026-11-09T23:59:00+03:00') })
  await page.goto(`${address}index.html`)
  await signIn(page, { kind: 'pharmacy', owner: true })
  await page.locator('.top [data-open-shift]').click()
  await page.clock.runFor(100_000)
  assert.equal(await page.evaluate(() => PHNOW.iso), '2026-11-09')
  const loaded = page.waitForEvent('load')
  await page.locator('#dlg-open [data-close]').first().click()
  // While a dialog is open the reload is tried again every 4 seconds, so 5 seconds are sure to
  // include one try.
  await page.clock.runFor(5_000)
  await loaded
  assert.equal(await page.evaluate(() => PHNOW.iso), '2026-11-10')
})
