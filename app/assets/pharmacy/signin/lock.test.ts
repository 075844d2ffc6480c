/*
 * Drives the real page in a browser to see the lock from the keyboard's side. The first test locks
 * the till over an open dialog, sends shortcuts, a barcode and digits at it, and compares the sale
 * before and after. The second opens two windows of one browser context and watches the idle time
 * of the first while the other is used.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openPage } from '../../../../journeys/web.ts'
import type {} from '../../../pages/pharmacy.ts'
import { SCAN_REST } from '../../lock/pin-pace.rules.ts'

test('below the lock neither a key nor a barcode reaches the sale, and whoever locked it is back with a PIN', async () => {
  const page = await openPage('pharmacy.html?lang=en')
  const lock = page.getByRole('dialog', { name: 'Till 1 — locked' })
  // Left open on purpose: after the lock, `tillLock` has to be the only open dialog.
  await page.evaluate(() => PH.openDlg('keys'))
  const sale = () => page.evaluate(() => JSON.stringify([PH.sale(), PH.SOLD.length, document.body.dataset.view]))
  const before = await sale()

  await page.evaluate(() => PH.lock())
  await lock.getByText('Locked by Dr. Salma Rawi').waitFor()
  assert.deepEqual(await page.evaluate(() => PH.$$('dialog[open]').map(({ id }) => id)), ['tillLock'])
  for (const key of ['F9', 'F2', 'Delete', 'Escape', 'Alt+2', 'Control+p']) await page.keyboard.press(key)
  // Five milliseconds between digits is the pace of a scanner, not of a hand.
  await page.keyboard.type('6281000000017', { delay: 5 })
  await page.keyboard.press('Enter')
  await lock.getByText('That was a barcode, not a PIN').waitFor()
  assert.equal(await sale(), before)

  // Another name changes whom the pad asks.
  await lock.getByRole('button', { name: /Nabaa Tamimi/ }).click()
  await lock.locator('#pinWho').getByText('Nabaa Tamimi').waitFor()
  await lock.getByRole('button', { name: /Salma Rawi/ }).click()
  // Digits right after a barcode would still belong to it.
  await page.waitForTimeout(SCAN_REST)
  // Escape has to drop this 7, or the PIN typed next would begin with it.
  await page.keyboard.press('7')
  await page.keyboard.press('Escape')
  await page.keyboard.type((await page.evaluate(() => PH.PINS.fenra)) ?? '')
  await lock.waitFor({ state: 'hidden' })
  assert.equal(await sale(), before)
  assert.deepEqual(await page.evaluate(() => [PH.session().who, PH.session().log.at(-1)?.back]), ['fenra', 1])
  assert.equal(await page.evaluate(() => PH.$('dialog[open]')), null)
})

test('who uses one window keeps the others from locking', async () => {
  const page = await openPage('pharmacy.html')
  const other = await page.context().newPage()
  await other.goto(page.url())
  // Below zero once it has heard of the other's use.
  await page.evaluate(() => PH.idleFor() >= 0 || Promise.reject(new Error('It was not idle')))
  await other.keyboard.press('Shift')
  // Hearing of the other's use sets `usedAt` two seconds ahead, so the idle time is negative only
  // that long; hence the quick polling.
  await page.waitForFunction(() => PH.idleFor() < 0, undefined, { polling: 20 })
})
