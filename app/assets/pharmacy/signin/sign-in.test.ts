/*
 * Opens the pharmacy page in a browser and signs people in as a user would, by key presses and
 * clicks, while PH supplies the calls that open the dialogs. The digits come from PH.PINS, so no
 * right PIN is written into the tests.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openPage } from '../../../../journeys/web.ts'
import type {} from './sign-in.ts'

test('somebody signs in by keyboard alone, with Arabic digits', async () => {
  const page = await openPage('pharmacy.html?lang=ar')
  const pad = page.getByRole('dialog', { name: 'رمز الدخول' })
  const list = page.getByRole('dialog', { name: 'تبديل المستخدم — كاشير 1' })

  await page.evaluate(() => PH.changeUser())
  const person = list.locator('[data-ch-p]:enabled').first()
  const name = await person.locator('b').first().innerText()
  const id = await person.getAttribute('data-ch-p')
  await person.press('Enter')
  await page.keyboard.type('0000')
  await page.keyboard.press('Enter')
  await pad.getByText('رمز غير صحيح — المحاولة 1 من 3').waitFor()
  assert.equal(await pad.locator('.pin-dots > .on').count(), 0, 'Enter types no digit')

  // An Arabic keyboard, which the browser's driver doesn't have.
  await page.evaluate((id) => {
    // U+0660 is the Arabic zero and the other nine digits follow it in order, so 7 becomes U+0667,
    // ٧.
    for (const digit of PH.PINS[id ?? ''] ?? '') {
      const key = String.fromCharCode(0x0660 + Number(digit))
      document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }))
    }
  }, id)
  // No Enter comes before this: the last digit alone makes the pad check the PIN.
  await list.getByText('الرمز صحيح').waitFor()
  await page.keyboard.press('Enter')
  await page.locator('#userBtn').getByText(name).waitFor()
  assert.equal(await page.locator('dialog[open]').count(), 0)
})

test('closing the pad answers nobody, and the next question opens at once', async () => {
  const page = await openPage('pharmacy.html?lang=en')
  const answers = await page.evaluate(async () => {
    const first = PH.askPin({ who: 'fenra' })
    PH.closeDlg('pin')
    const closed = await first
    const second = PH.askPin({ who: 'fenra' })
    const third = PH.askPin({ need: 'manager' })
    const replaced = await second
    // One timer turn lets whatever the replaced question queued run first; the pad has to be open
    // even after that.
    await new Promise((resolve) => setTimeout(resolve))
    const isOpen = PH.dlg('pin')?.open
    // Answers the third question, which names nobody: its result is the id of the manager whose
    // PIN was clicked.
    for (const digit of PH.PINS.fenra ?? '') document.querySelector<HTMLElement>(`[data-pin="${digit}"]`)?.click()
    return [closed, replaced, isOpen, await third]
  })
  assert.deepEqual(answers, [null, null, true, 'fenra'])
})
