import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openPage } from '../../../../journeys/web.ts'
import type {} from './hand-over.ts'

test('a colleague takes the drawer over with a count, by keyboard alone', async () => {
  const page = await openPage('pharmacy.html?lang=en')
  const chip = page.locator('#shiftChip')
  await chip.press('Enter')
  await page.locator('#shTills').getByText('Salma').waitFor()
  await page.keyboard.press('Escape')
  assert.equal(await chip.getAttribute('aria-expanded'), 'false')
  await page.keyboard.press('Enter')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')

  const count = page.getByRole('dialog', { name: 'Hand the device over' })
  await count.getByLabel('Counted in the drawer').fill('600000')
  await page.keyboard.press('Enter')
  await count.getByText('Drawer shortage').waitFor()
  await count.getByLabel('Who takes the device over').selectOption('liret')
  await count.getByRole('button', { name: 'Hand over' }).press('Enter')
  await page.getByRole('dialog', { name: 'Receiver’s PIN' }).waitFor()
  await page.keyboard.type('2936')
  await page.getByText('Nabaa Tamimi took the device over on IQD 600,000 — short by 1,500').waitFor()
  assert.match(await chip.innerText(), /Till 1 · Nabaa/)
  assert.equal(await page.locator('dialog[open]').count(), 0)
  assert.deepEqual(await page.evaluate(() => PH.devCheck()), [], 'the tills and the cash book agree')
})
