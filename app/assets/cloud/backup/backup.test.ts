import assert from 'node:assert/strict'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { suite, test } from 'node:test'
import type { Page } from 'playwright-core'
import { openLocalPharmacy } from '../../../../journeys/account.ts'
import { newData, startApplication } from '../../../../journeys/app.ts'
import type {} from '../../../pages/pharmacy.ts'

suite('the settings tab of the copies', { concurrency: 2 }, () => {
  test('by keyboard: a password, a copy on a stick; and the password opens the account without its PIN', async (t) => {
    const data = newData()
    const stick = join(data, 'stick')
    mkdirSync(stick)
    const dialogs = join(data, 'dialogs.json')
    writeFileSync(dialogs, JSON.stringify([{ filePaths: [stick] }, { response: 1 }]))
    const app = startApplication(t, { data, env: { DORVANI_DIALOGS: dialogs } })
    const page = await openBackups(await openLocalPharmacy(app))
    const press = (name: string) => page.locator('#tavBk').getByRole('button', { name, exact: true }).press('Enter')
    const toast = (text: string) => page.locator('.toast').getByText(text).waitFor()

    await page.getByText('حدّد كلمة الاسترداد أولاً').waitFor()
    await press('تحديد')
    await page.keyboard.type('123456789')
    await page.keyboard.press('Enter')
    await page.locator('#tavBk').getByText('10 أحرف على الأقل').waitFor()
    await press('اقترح كلمة')
    await page.waitForFunction(() => /^(\w{4}-){5}\w{4}$/.test(String(getSelection())))
    const password = await page.getByLabel('كلمة الاسترداد الجديدة').inputValue()
    // A copy that the shell makes meanwhile is shown, and takes nothing of what stands in the field.
    await page.evaluate(() => tavrelDesktop?.backup.now())
    await page.getByText('آخر نسخة مفحوصة').waitFor()
    await page.keyboard.press('Enter')
    await toast('حُفظت كلمة الاسترداد — احتفظ بها خارج هذا الحاسوب')

    await press('اختيار مجلد')
    await page.getByText(/^آخر نسخة \d\d\//).waitFor()
    await page.evaluate(() => TAV.setLang('en'))
    await press('Back up now')
    await toast('Backup made')
    const restore = page.getByRole('button', { name: /^Restore \d\d\/\d\d/ })
    await restore.nth(1).waitFor()
    await restore.first().press('Enter')
    await page.waitForFunction(() => !document.querySelector('#tavBk [aria-busy="true"]'))
    assert.match(readFileSync(`${dialogs}.log`, 'utf8'), /Restore this backup\?/)

    await page.evaluate(() => TAVLOCAL?.lock())
    await page.goto(new URL('start.html', page.url()).href)
    await page.getByRole('button', { name: 'Forgot the PIN?' }).press('Enter')
    await page.getByRole('textbox', { name: 'Recovery password' }).fill(password.replaceAll('-', '').toLowerCase())
    await page.getByLabel('New PIN (6 digits)').fill('111222')
    await page.keyboard.press('Enter')
    await page.waitForURL('**/pharmacy.html*')
  })
})

async function openBackups(page: Page) {
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0, undefined, { polling: 20 })
  await page.locator('.nav-item[data-go="settings"]').press('Enter')
  await page.locator('.tab[data-tab="bk"]').press('Enter')
  return page
}
