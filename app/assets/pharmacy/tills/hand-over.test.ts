/*
 * Drives the sample pharmacy page in a browser through two hand-overs in a row, using keys for
 * each step a user would take. The first goes from hand to hand; the second follows a lock and
 * needs a manager as witness. The second builds on the first, because its expected amount is what
 * the first one counted.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openPage } from '../../../../journeys/web.ts'
import type {} from './hand-over.ts'

test('by keyboard alone colleagues take the drawer over: from hand to hand, then before a witness', async () => {
  const page = await openPage('pharmacy.html?lang=en')
  const chip = page.locator('#shiftChip')
  await chip.press('Enter')
  await page.locator('#shTills').getByText('Salma').waitFor()
  // Escape must close the menu and leave the focus on the chip, since the next Enter goes to
  // whatever has the focus and has to open the menu again.
  await page.keyboard.press('Escape')
  assert.equal(await chip.getAttribute('aria-expanded'), 'false')
  await page.keyboard.press('Enter')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')

  const count = page.getByRole('dialog', { name: 'Hand the device over' })
  await count.getByLabel('Counted in the drawer').fill('600000')
  await page.keyboard.press('Enter')
  // The difference shows before a receiver is chosen. A count of 600,000 that is short by 1,500
  // means 601,500 was expected.
  await count.getByText('Drawer shortage').waitFor()
  await count.getByLabel('Who takes the device over').selectOption('liret')
  await count.getByRole('button', { name: 'Hand over' }).press('Enter')
  await page.getByRole('dialog', { name: 'Receiver’s PIN' }).waitFor()
  await page.keyboard.type('2936')
  await page.getByText('Nabaa Tamimi took the device over on IQD 600,000 — short by 1,500').waitFor()
  assert.match(await chip.innerText(), /Till 1 · Nabaa/)

  await chip.press('Enter')
  await page.getByRole('menuitem', { name: 'Lock the device' }).press('Enter')
  await page.getByRole('button', { name: /Riyam Okaili/ }).press('Enter')
  await page.keyboard.type('5148')
  await page.getByRole('radio', { name: 'Count the drawer and hand it over' }).press('Enter')
  const taking = page.getByRole('dialog', { name: 'Take the device over with a count' })
  // The drawer was rebased to the 600,000 counted before, so this is 250 over; the earlier
  // shortage isn't carried along.
  await taking.getByLabel('Counted in the drawer').fill('600250')
  await page.keyboard.press('Enter')
  await taking.getByText('Drawer surplus').waitFor()
  // Matches only if this choice has the focus already, so it also checks where Enter in the amount
  // field led. The arrow then moves on to the witness.
  await taking.getByRole('radio', { name: 'The holder confirms' }).and(page.locator(':focus')).press('ArrowDown')
  await page.keyboard.press('F9')
  const witness = page.getByRole('dialog', { name: 'Witness the count of Till 1' })
  await witness.getByRole('button', { name: /Haidar Qaisi/ }).press('Enter')
  await page.keyboard.type('5293')
  await page
    .getByText('Riyam Okaili took the device over on IQD 600,250 — over by 250 · witnessed by Dr. Haidar Qaisi')
    .waitFor()
  assert.match(await chip.innerText(), /Till 1 · Riyam/)
  // Neither the count nor a PIN dialog may stay open behind the finished hand-over.
  assert.equal(await page.locator('dialog[open]').count(), 0)
  assert.deepEqual(await page.evaluate(() => PH.devCheck()), [], 'the tills and the cash book agree')
})
