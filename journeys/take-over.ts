import type { Page } from 'playwright-core'
import type {} from '../app/pages/pharmacy.ts'

/** The sample's cashier, who may not take a drawer uncounted, takes it over by keyboard. The change of user is open. */
export async function cashierTakesOver(page: Page) {
  await page.locator('[data-ch-p="semra"]').press('Enter')
  await page.keyboard.type('5148')
  await page.locator('[data-ch-mode="count"]:checked').press('Enter')
  await page.locator('#zCount').fill(String(await page.evaluate(() => PH.devShift().expected)))
  await page.locator('#zCount').press('Enter')
  await page.locator('#zOk:enabled').press('Enter')
  await page
    .locator('#userBtn')
    .getByText(/Riyam Okaili|ريام العكيلي/)
    .waitFor()
}
