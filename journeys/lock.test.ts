/*
 * Follows the lock of a till through two windows and a killed process. The first window sets a PIN
 * and locks, the second opens both again, and a lock made just before the kill must still hold at
 * the next start. Each step waits for the lock to show or vanish, since the change reaches the
 * other window with a delay.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type {} from '../app/pages/pharmacy.ts'
import { openLocalPharmacy } from './account.ts'
import { startApplication } from './app.ts'
import { OFTEN, prepare, ready } from './selling.ts'

const PIN = '2580'
/**
 * Waits until the lock is in the wished state and fails by running out of time.
 */
const isLocked = (page: Page, locked: boolean) =>
  page.waitForFunction((locked) => (PH.$('#tillLock[open]') !== null) === locked, locked, OFTEN)

test('a till is locked and opened in all its windows at once, and stays locked after a kill', async (t) => {
  let app = startApplication(t)
  const page = await openLocalPharmacy(app)
  await ready(page)
  await prepare(page)
  await page.evaluate(() => tavrelDesktop?.openWindow({ page: 'pharmacy.html#cash' }))
  const other = await app.page('#cash')
  await ready(other)

  // An owner without a PIN could not come back: who locks by hand chooses one first.
  assert.deepEqual(await page.evaluate(() => [PH.lock(true), PH.dlg('pin')?.open, PH.lock()]), [false, false, false])
  // The PIN is typed twice, new and repeated, and the till stays open until both are in.
  for (const step of ['الرمز الجديد', 'أعد إدخال الرمز']) {
    await page.locator('#pinWho').getByText(step).waitFor()
    assert.equal(await page.evaluate(() => PH.$('#tillLock[open]')), null)
    await page.keyboard.type(PIN)
  }
  await isLocked(page, true)
  await isLocked(other, true)
  await other.keyboard.type(PIN)
  await isLocked(other, false)
  await isLocked(page, false)

  await page.evaluate(() => PH.lock())
  // The kill waits until the lock has reached the other window.
  await isLocked(other, true)
  app.process.kill('SIGKILL')
  await app.ended
  // Same data as before, hence the wait for the old process to end.
  app = startApplication(t, { data: app.data })
  const start = await app.page('start')
  await start.locator('.mlock-pin').waitFor()
  await start.keyboard.type(PIN)
  const again = await app.page('pharmacy')
  await ready(again)
  // The PIN given on the start page does not open the till, which asks for it again.
  await isLocked(again, true)
  await again.keyboard.type(PIN)
  await isLocked(again, false)
  assert.equal(await again.evaluate(() => PH.session().log.at(-1)?.back), 1)
})
