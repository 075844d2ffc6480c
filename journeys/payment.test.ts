/*
 * Takes sales through the payment panel in cash and on credit, and opens a shift with a smaller
 * float. Amounts are worked out from the total that the page itself reckons, then compared with
 * the texts shown and with the invoice, debt, drawer and safe. Most steps use the keyboard, so the
 * tests also depend on where the focus returns after a dialog.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type {} from '../app/assets/pharmacy/counter/counter.ts'
import { openPage } from './web.ts'

test('cash with change, once the pharmacist has answered for a severe interaction', async () => {
  const page = await open('?lang=en')
  const { keyboard } = page
  // The total as the screen shows it, kept because the price changes further down.
  const { total: told } = await page.evaluate(() => PH.calc())
  const sales = await page.evaluate(() => PH.INVOICES.length)

  await page.locator('#posSearch').focus()
  await keyboard.press('Enter')
  await keyboard.type('5000')
  assert.match(await page.locator('.due').innerText(), /Still due/)
  assert.ok(await page.locator('#payOk').isDisabled())
  // Exact fills in the total and the next button adds 10,000 to it, so the change is 10,000
  // whatever the cart costs.
  await page.getByRole('button', { name: 'Exact' }).click()
  await page.getByRole('button', { name: '10,000', exact: true }).click()
  assert.match(await page.locator('.due').innerText(), /Change\s+IQD 10,000/)

  const dialog = page.locator('#dlg-safety')
  const total = await page.evaluate(() => {
    if (PH.P.warfarin) PH.P.warfarin.price += 250 // another PC's change, which nothing has drawn
    return PH.calc().total
  })
  // The first press sells nothing: it tells of the new total and draws it. The second opens the
  // safety dialog, and the third must not confirm it.
  await keyboard.press('F9')
  await page.getByText(`The total changed from ${told.toLocaleString('en')}`).waitFor()
  assert.match(await page.locator('.grand').innerText(), new RegExp(total.toLocaleString('en')))
  await keyboard.press('F9')
  await keyboard.press('F9') // pressed twice out of impatience
  const confirm = dialog.getByRole('button', { name: 'Confirm and complete' })
  assert.ok(await confirm.isDisabled())
  await dialog.getByRole('button', { name: 'Back to the sale' }).click()
  assert.equal(await page.evaluate(() => PH.INVOICES.length), sales)

  await keyboard.press('F9')
  // Space answers for the interaction; without that the confirming button stays disabled.
  await keyboard.press('Space')
  await page.waitForTimeout(360) // the dialog is deaf to the press that opened it
  await keyboard.press('F9')
  await page.getByText(/^Sale INV-.* completed/).waitFor()
  const [invoice] = await page.evaluate(() => PH.INVOICES)
  // The newest invoice comes first. The cash received was set against the old total, so the price
  // rise of 250 leaves 10,000 - 250 = 9,750 as change.
  assert.deepEqual([invoice?.total, invoice?.rec, invoice?.pay], [total, told + 10_000, 'cash'])
  assert.match(await page.locator('#cartList').innerText(), /The cart is empty/)
  const change = page.getByText('Change of the last sale')
  assert.match(await page.locator('.due').innerText(), /Change of the last sale\s+IQD 9,750/)
  // The change of the last sale stays on view only until the next one begins.
  await page.locator('.quick-tile').first().click()
  await change.waitFor({ state: 'detached' })
})

test('credit over the limit: the difference is taken, or a manager approves', async () => {
  const page = await open('?lang=en')
  const { keyboard } = page
  const total = await page.evaluate(() => {
    PH.$('#saleTabs [data-sale="1"]')?.click()
    // A debt of 3,000 under a limit of 8,000 leaves room for 5,000.
    Object.assign(PH.PATIENTS.hala ?? {}, { debt: 3_000, limit: 8_000 })
    PH.renderPOS()
    return PH.calc().total
  })
  for (let i = 0; i < 3; i++) await keyboard.press('F7')
  await page.getByText('Credit needs a registered customer').waitFor()
  await page.getByRole('button', { name: 'Choose' }).click()
  await keyboard.type('hala')
  await keyboard.press('Enter')

  const amount = page.getByLabel('Paid now')
  await page.getByRole('button', { name: 'Take the difference' }).click()
  // All but 5,000 is paid now, which brings the debt to 3,000 + 5,000 = 8,000, exactly the limit.
  assert.equal(await amount.inputValue(), (total - 5_000).toLocaleString('en'))
  assert.match(await page.locator('.due').innerText(), /Debt after this sale\s+IQD 8,000/)
  await page.locator('#pRec:focus').waitFor()
  // With nothing paid now the whole total becomes debt, which goes over the limit and needs the
  // manager.
  await amount.fill('')
  await page.getByRole('button', { name: 'Manager approval' }).click()
  const pin = await page.evaluate(() => PH.PINS.fenra ?? '')
  await page.locator('#dlg-pin[open] [data-pin-who="fenra"]').click()
  await keyboard.type(pin)
  await page.getByText('exceeded with the manager’s approval').waitFor()
  // Enter completes the sale from this field, so the focus must be back from the PIN dialog first.
  await page.locator('#pRec:focus').waitFor()
  await keyboard.press('Enter')
  await page.getByText(/^Sale INV-.* completed/).waitFor()
  assert.equal(await page.evaluate(() => PH.PATIENTS.hala?.debt), 3_000 + total)
})

test('a shift that opens with less than the drawer held leaves the rest in the safe; the keyboard goes on', async () => {
  const page = await open('?lang=en&dlg=shiftOpen')
  const { keyboard } = page
  const held = () => page.evaluate(() => ['drawer', 'safe'].map((figure) => PH.B[figure]?.()))
  assert.deepEqual(await held(), ['IQD 601,500', 'IQD 4,250,000'])
  await page.locator('#openFloat').fill('100000')
  await keyboard.press('Enter')
  await page.locator('#dlg-open').waitFor({ state: 'hidden' })
  // The drawer held 601,500 and keeps 100,000; the other 501,500 raise the safe from 4,250,000 to
  // 4,751,500.
  assert.deepEqual(await held(), ['IQD 100,000', 'IQD 4,751,500'])
  await page.locator('#posSearch:focus').waitFor()
})

async function open(query: string): Promise<Page> {
  const page = await openPage(`pharmacy.html${query}#pos`)
  await page.locator('#payOk').waitFor()
  return page
}
