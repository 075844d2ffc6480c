/*
 * Drives the counter in a real browser: changes a shortcut, hides parts of the screen, moves the
 * payment panel, then reloads and checks that all of it was kept. It is one long journey whose
 * steps build on each other, so a step can't be moved or left out without looking at the later
 * ones.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { openPage } from '../../../../journeys/web.ts'

test('the counter keeps the keys, columns and panels that a person has chosen', async () => {
  const page = await openPage('pharmacy.html?lang=en#pos')
  await page.locator('#v-pos .dk-on').waitFor()

  await page.keyboard.press('F1')
  const keys = page.getByRole('dialog', { name: 'Keyboard shortcuts' })
  await keys.getByRole('button', { name: 'Edit shortcuts' }).click()
  const search = keys.getByRole('button', { name: 'Change the key of: Search for a medicine' })
  await search.click()
  // A key in use is refused, yet the button goes on waiting for another, which is why Escape
  // follows.
  await page.keyboard.press('F3')
  await keys.getByText('F3 is already used for “Apply a discount”').waitFor()
  await page.keyboard.press('Escape')
  assert.equal(await search.innerText(), 'F2', 'Escape only ends the wait')
  // The wait was ended, so it has to be started again before the new key is pressed.
  await search.click()
  await page.keyboard.press('Control+k')
  assert.equal(await search.innerText(), 'Ctrl+K')
  await keys.getByRole('button', { name: 'Done' }).click()
  await page.keyboard.press('Escape')

  await page.locator('#v-pos').getByRole('button', { name: 'Customise' }).click()
  const drawer = page.getByRole('complementary', { name: 'Customise the screen' })
  await drawer.getByRole('switch', { name: 'Batch and expiry' }).click()
  await drawer.getByRole('switch', { name: 'Hold', exact: true }).click()
  await drawer.getByRole('switch', { name: 'Held sales' }).click()
  await drawer.getByRole('switch', { name: 'Sales and shortcuts row' }).click()
  const shownAbove = (what: string) => page.locator(`.pos-top ${what}:visible`).count()
  // The row was just switched off, but its two sale tabs and one button must remain visible while
  // a sale is held.
  assert.deepEqual(
    [await shownAbove('.sale-tab'), await shownAbove('[data-act]')],
    [2, 1],
    'a held sale stays in reach',
  )
  // The page is in English, so the end side is the right.
  assert.ok(await isPaymentAfterSale(page))
  await page.evaluate(() => PH.ui.set('pos.side', 'start'))
  assert.ok(!(await isPaymentAfterSale(page)))

  await page.reload()
  await page.locator('#v-pos .dk-on').waitFor()
  assert.ok(!(await isPaymentAfterSale(page)))
  const field = page.locator('#posSearch')
  // The field must not have the focus already, or the check that F2 has lost its effect would
  // prove nothing.
  await field.blur()
  await page.keyboard.press('F2')
  assert.ok(!(await field.evaluate((each) => each === document.activeElement)))
  await page.evaluate(() => document.documentElement.classList.add('mlocked'))
  await page.keyboard.press('Control+k')
  assert.ok(!(await field.evaluate((each) => each === document.activeElement)), 'keys rest below the lock')
  await page.evaluate(() => document.documentElement.classList.remove('mlocked'))
  await page.keyboard.press('Control+k')
  assert.ok(await field.evaluate((each) => each === document.activeElement))
  // With every sale emptied, nothing is held any more and the hidden row may vanish completely.
  await page.evaluate(() => {
    for (const sale of PH.sales) sale.lines = []
    PH.renderPOS()
  })
  assert.equal(await shownAbove('*'), 0)
  // Puts a line into the cart first; in an empty cart, the batch column would be missing anyway.
  await page.locator('.quick-tile').first().click()
  assert.ok(await page.locator('.cline').first().isVisible())
  assert.equal(await page.locator('.c-batch:visible').count(), 0)
  assert.equal(await page.locator('.pos-foot [data-act="park"]:visible').count(), 0)
})

async function isPaymentAfterSale(page: Page) {
  // The boxes come back in the order of the selectors. A panel that isn't drawn has no box and
  // counts as standing at 0.
  const [sale, pay] = await Promise.all(['.pos-main', '.pay'].map((panel) => page.locator(panel).boundingBox()))
  return (pay?.x ?? 0) > (sale?.x ?? 0)
}
