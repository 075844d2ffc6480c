/*
 * Leads the chooser from the list of places to the page behind a choice, once by clicks in Arabic
 * and once by keys in English. Both tests pass the PIN pad through typePin and then judge by the
 * address, the text shown and the browser's storage.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { address, openPage } from './web.ts'

test('the doctor opens the clinic, and only the manager moves the device', async () => {
  const page = await openPage('index.html')
  await page.getByRole('button', { name: 'عيادة ميرال' }).click()
  assert.equal(await page.locator('#choices > button').count(), 4)

  await page.getByRole('button', { name: 'د. أوس المرسومي' }).click()
  await typePin(page, '1111')
  await page.getByText('الرمز غير صحيح').waitFor()
  // The same PIN as the 4860 below, in Arabic digits; the pad takes both, and stays open after a
  // wrong one.
  await typePin(page, '٤٨٦٠')
  await page.waitForURL('**/clinic-doctor.html?user=drolvek#queue')
  await page.getByText('هذه صفحة طبيب العيادة').waitFor()
  assert.equal(await page.evaluate(() => sessionStorage.getItem('tavrel.signed')), 'drolvek')

  await page.goto(`${address}index.html`)
  await page.getByRole('button', { name: 'تغيير' }).click()
  await page.getByText('تغيير مكان هذا الجهاز').waitFor()
  await typePin(page, '4860')
  await page.getByRole('heading', { name: 'أين هذا الجهاز؟' }).waitFor()
  // The device's place is forgotten once the PIN was right, and the page asks for it again.
  assert.equal(await page.evaluate(() => localStorage.getItem('tavrel.device')), null)
})

test('the keyboard alone leads to the front desk; who came last stands first', async () => {
  const page = await openPage('index.html?lang=en')
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key)
  }
  await press('ArrowDown', 'ArrowUp', 'Enter', 'ArrowDown', 'ArrowDown', 'Enter')
  await typePin(page, '6719')
  await page.waitForURL('**/clinic-doctor.html?user=quor#desk')
  await page.getByText('This is the page of the clinic’s front desk').waitFor()

  await page.goto(`${address}index.html`)
  assert.match(await page.locator('#choices > button').first().innerText(), /^R\s+Rafal Kinani/)
  // End goes to the last choice, the waiting-room display, which opens without a PIN.
  await press('End', 'Enter')
  await page.waitForURL('**/clinic-doctor.html?display=c-olvek')
  await page.getByText('This is the clinic’s waiting-room display').waitFor()
})

/** The field takes the focus a moment after the pad shows. */
async function typePin(page: Page, digits: string) {
  await page.locator('.mpin .mlock-pin:focus').waitFor()
  // Puts all digits in at once without key presses, so Arabic ones work too. No Enter follows, as
  // the pad checks a full PIN by itself.
  await page.keyboard.insertText(digits)
}
