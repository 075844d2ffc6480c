/*
 * Drives the application through the whole life of a backup, pressing buttons with Enter instead
 * of the mouse. The steps build on one another: the suggested password later resets the PIN, and
 * the copies made early on are what is restored at the end. The answers to the shell's dialogs are
 * written to a file before the start, so their order must match the order in which the journey
 * raises them.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { openLocalPharmacy } from '../../../../journeys/account.ts'
import { newData, startApplication } from '../../../../journeys/app.ts'
import type {} from '../../../pages/pharmacy.ts'

/**
 * The position of the button pressed in a dialog.
 */
const YES = { response: 0 }
const NO = { response: 1 }

test('by keyboard: a password, a copy on a stick, a new PIN by the password, starting over and back again', async (t) => {
  const data = newData()
  const stick = join(data, 'stick')
  mkdirSync(stick)
  const dialogs = join(data, 'dialogs.json')
  // The first entry answers the choice of a folder. NO then declines the first restore, so the
  // journey goes on with the present data; the questions after that get YES.
  writeFileSync(dialogs, JSON.stringify([{ filePaths: [stick] }, NO, YES, YES, YES, YES]))
  const app = startApplication(t, { data, env: { DORVANI_DIALOGS: dialogs } })
  let page = await openLocalPharmacy(app)
  await page.evaluate(() => tavrelDesktop?.backup.now())
  await openBackups(page)
  await page.getByText('آخر نسخة مفحوصة').waitFor()
  const press = (name: string) => page.getByRole('button', { name, exact: true }).press('Enter')
  const toast = (text: string) => page.locator('.toast').getByText(text).waitFor()

  await page.getByText('حدّد كلمة الاسترداد أولاً').waitFor()
  await press('تحديد')
  // Nine characters, one fewer than the tab accepts.
  await page.keyboard.type('123456789')
  await page.keyboard.press('Enter')
  await page.locator('#tavBk').getByText('10 أحرف على الأقل').waitFor()
  await press('اقترح كلمة')
  // Selected, so that it can be copied.
  await page.waitForFunction(() => /^(\w{4}-){5}\w{4}$/.test(String(getSelection())))
  const password = await page.getByLabel('كلمة الاسترداد الجديدة').inputValue()
  // A copy that is made meanwhile shows, and takes nothing of what stands in the field.
  await page.evaluate(() => tavrelDesktop?.backup.now())
  // The second row proves that the tab was drawn again while the form was open. Enter then saves
  // the suggestion still in the field.
  await page.locator('[data-bk-copy]').nth(1).waitFor()
  await page.keyboard.press('Enter')
  await toast('حُفظت كلمة الاسترداد — احتفظ بها خارج هذا الحاسوب')

  await press('اختيار مجلد')
  await page.getByText(/^آخر نسخة \d\d\//).waitFor()
  await page.evaluate(() => TAV.setLang('en'))
  await press('Back up now')
  await toast('Backup made')
  const restore = page.getByRole('button', { name: /^Restore \d\d\// })
  await restore.nth(1).waitFor()
  await restore.first().press('Enter')
  // Declining shows no message on the page, so the log of the dialogs is watched for the question
  // instead.
  while (!readFileSync(`${dialogs}.log`, 'utf8').includes('Restore this backup?')) await page.waitForTimeout(20)

  await page.evaluate(() => TAVLOCAL?.lock())
  await page.goto(new URL('start.html', page.url()).href)
  await press('Forgot the PIN?')
  // Typed without dashes and in lower case, as somebody might copy it from paper; it has to be
  // accepted all the same.
  await page.getByRole('textbox', { name: 'Recovery password' }).fill(password.replaceAll('-', '').toLowerCase())
  await page.getByLabel('New PIN (6 digits)').fill('111222')
  await page.keyboard.press('Enter')
  await page.waitForURL('**/pharmacy.html*')

  await page.goto(new URL('start.html?switch=1', page.url()).href)
  await press('Leave the workplace on this PC')
  await app.restarted()
  page = await app.page('start')
  // Either language will do, as the wording after the restart is not what is tested.
  await page.getByRole('button', { name: /^(Restore from a backup|استعادة من نسخة احتياطية)$/ }).press('Enter')
  await page.locator('[data-restore-id]').first().press('Enter')
  await app.restarted()
  page = await app.page('start')
  await page.locator('#luSecret').fill('111222')
  await page.keyboard.press('Enter')
  await page.waitForURL('**/pharmacy.html*')
})

async function openBackups(page: Page) {
  // The page sets this mark itself; before it appears, a key press could come too early to be
  // handled.
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0, undefined, { polling: 20 })
  await page.locator('.nav-item[data-go="settings"]').press('Enter')
  await page.locator('.tab[data-tab="bk"]').press('Enter')
  return page
}
