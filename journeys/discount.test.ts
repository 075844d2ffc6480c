/*
 * Works the discount, customer and unlisted-item fields of the counter and checks what they do to
 * the sale. The first test goes from a discount within the limit to an approved one, then to an
 * amount in dinars and back to none, each step starting from what the last one left. The second
 * does its part by keys alone. The helper total reads the sum on the screen, which is held against
 * the figures of PH.calc.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type {} from '../app/assets/pharmacy/counter/counter.ts'
import { openPage } from './web.ts'

test('a cashier gives a discount, and above the limit a manager approves it', async () => {
  const page = await open('?lang=en&user=semra')
  // The sum before any discount, and the most this cashier may take off without approval, both as
  // amounts of money.
  const { sub, cap } = await page.evaluate(() => PH.calc())

  await page.keyboard.press('F3')
  await page.keyboard.type('10')
  const within = await page.evaluate(() => PH.calc())
  // Ten per cent has to stay below the limit, or the next check would not show a discount that
  // needs no approval.
  assert.ok(within.disc > 0 && within.disc < cap)
  assert.equal(await total(page), sub - within.disc)
  assert.equal(await page.evaluate(() => PH.sale().hist.length), 1, 'all of the typing is one step')

  await page.locator('#dVal').fill('50')
  const approve = page.getByRole('button', { name: 'Manager approval' })
  await approve.waitFor()
  assert.equal(await total(page), sub - cap, 'the limit holds until somebody approves')
  await approve.click()
  const pin = await page.evaluate(() => PH.PINS.fenra ?? '')
  await page.locator('#dlg-pin[open] [data-pin-who="fenra"]').click()
  await page.keyboard.type(pin)
  await page.locator('#dlg-pin[open]').waitFor({ state: 'detached' })
  await page.getByText('approved by').waitFor()
  // Here want is the discount that was asked for; once approved it comes off in full and no longer
  // stops at the limit.
  assert.equal(await total(page), sub - (await page.evaluate(() => PH.calc().want)))

  await page.locator('#dVal').fill('60')
  await approve.waitFor() // an approval is for what was asked

  await page.locator('#dVal').fill('1000') // nobody means a thousand per cent
  // The unit changes from per cent to dinars by itself, the field shows the amount with its
  // separator, and exactly 1,000 comes off.
  assert.deepEqual(
    [await page.locator('#dUnit .active').innerText(), await page.locator('#dVal').inputValue(), await total(page)],
    ['IQD', '1,000', sub - 1_000],
  )
  // The unit is still dinars. An amount of 150 takes nothing off, and Enter then says so, empties
  // the field and goes back to the search.
  await page.locator('#dVal').fill('150')
  assert.equal(await total(page), sub)
  await page.locator('#dVal').press('Enter')
  await page.getByText('No discount was given').waitFor()
  assert.equal(await page.locator('#dVal').inputValue(), '')
  assert.equal(await page.evaluate(() => document.activeElement?.id), 'posSearch')
})

test('by keyboard alone: a customer is chosen, a new one is made, an unlisted item is sold', async () => {
  const page = await open('?lang=ar')
  const customer = () => page.evaluate(() => PH.PATIENTS[PH.sale().pid])
  await page.keyboard.press('F4')
  // A part of the phone number is enough to find the customer.
  await page.keyboard.type('0781902')
  await page.keyboard.press('Enter')
  assert.equal((await customer())?.en, 'Hala Mardan')
  assert.match(await page.locator('.pfs').innerText(), /هالة مردان/)

  await page.keyboard.press('F4')
  await page.keyboard.type('سهاد')
  await page.getByText('لا يوجد زبون بهذا الاسم أو الرقم').waitFor()
  await page.keyboard.press('Enter')
  assert.ok(await page.locator('#dlg-cust').evaluate((dialog: HTMLDialogElement) => dialog.open))
  await page.locator('#cNewBtn').press('Enter')
  await page.keyboard.type('0770 000 0001')
  await page.keyboard.press('Enter')
  // The name comes from the search that found nobody, the phone is kept as typed with its spaces,
  // and the page gives the file number.
  const { ar, phone, file } = (await customer()) ?? {}
  assert.deepEqual([ar, phone, file], ['سهاد', '0770 000 0001', 'P-10601'])

  await page.keyboard.press('F2')
  await page.keyboard.type('ضماد مرن')
  await page.getByRole('button', { name: 'بيع كصنف غير مدرج' }).press('Enter')
  const before = await total(page)
  await page.keyboard.type('1100')
  await page.getByText('يُقرَّب السعر إلى أقرب 250').waitFor()
  await page.keyboard.press('Enter')
  await page.locator('.cline', { hasText: 'ضماد مرن' }).waitFor()
  // The price is rounded to the nearest 250: 1,100 is 4.4 times 250, so the item costs 4 times
  // 250, which is 1,000.
  assert.equal(await total(page), before + 1_000)
  assert.equal(await page.locator('#posSearch').inputValue(), '')
})

/**
 * The query does not ask for an empty basket, since a discount needs a sum to be taken from.
 */
async function open(query: string) {
  const page = await openPage(`pharmacy.html${query}#pos`)
  await page.locator('#dVal').waitFor()
  return page
}

/**
 * Drops all but the digits 0 to 9, so 12,500 with its currency becomes 12500. Arabic digits would
 * be dropped too, so this relies on the page showing Western ones in both languages, and on whole
 * amounts.
 */
const total = async (page: Page) => Number((await page.locator('.grand output').innerText()).replace(/\D/g, ''))
