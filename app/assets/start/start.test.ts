/*
 * Drives the start page in a real browser, mainly by keyboard, and reads its state through the
 * page's globals. Each test starts its own application, then waits for a step by the attribute on
 * #st before pressing anything, since keys sent too early would reach the wrong step.
 */
import assert from 'node:assert/strict'
import { suite, test } from 'node:test'
import type { Page } from 'playwright-core'
import { startApplication } from '../../../journeys/app.ts'
import type {} from '../cloud/boot.ts'
import type {} from '../cloud/client/client.ts'
import type {} from '../cloud/local-account.ts'
import type {} from './start.ts'
import type { StepName } from './state.ts'

suite('the start page', { concurrency: 4 }, () => {
  test('keys move as the page is read, and what cannot be taken tells why and stays', async (t) => {
    const page = await startApplication(t).page('start')
    await at(page, 'welcome')
    const panel = () => page.evaluate(() => TAVSTART.state.pan)
    const press = async (...keys: string[]) => {
      for (const key of keys) await page.keyboard.press(key)
    }
    // The page begins in Arabic, read from right to left, so the arrows swap their parts; the same
    // check follows in English.
    await press('ArrowRight', 'ArrowLeft')
    assert.equal(await panel(), 1)
    await page.locator('[data-set-lang="en"]').press('Enter')
    await press('ArrowRight', 'ArrowRight', 'ArrowLeft')
    assert.equal(await panel(), 1)

    await page.getByRole('button', { name: 'Get started' }).press('Enter')
    await at(page, 'accountType')
    await press('ArrowUp')
    const online = page.getByRole('button', { name: 'The app is not connected to its server yet' })
    // The tile that can't be chosen still takes the focus, so its reason can be read. Enter on it
    // must change nothing, or the next two keys would not reach 'localCreate'.
    assert.ok(await online.evaluate((tile) => tile === document.activeElement))
    await press('Enter', 'ArrowDown', 'Enter')
    await at(page, 'localCreate')
    // More presses than steps gone forward: "Back" must stop at 'welcome'.
    await press('Escape', 'Escape', 'Escape')
    await at(page, 'welcome')
  })

  test("a pharmacy that was left locked opens with its PIN alone, or with the account's", async (t) => {
    const page = await startApplication(t).page('start')
    // Prepares an offline account with one PIN and its pharmacy with another, then marks the
    // pharmacy as left locked.
    await page.evaluate(async () => {
      TAVLOCAL?.call('create', { name: 'سلمى الراوي', pin: '482915' })
      TAVLOCAL?.restore()
      await TAVCLOUD?.createWorkplace({ kind: 'pharmacy', name: 'صيدلية نارفين', city: 'بغداد' })
      await TAVCLOUD?.setPin('4860')
      localStorage.setItem('tavrel.lockd', TAVCLOUD?.cached()?.uid ?? '')
    })
    await page.goto(new URL('start.html', page.url()).href)
    const pad = page.getByRole('dialog', { name: 'الجهاز مقفل — أدخل الرمز' })
    await pad.waitFor()
    // Closing the pad opens nothing: the list stays, and choosing the workplace asks again.
    await page.keyboard.press('Escape')
    await at(page, 'account')
    await page.keyboard.press('Enter')
    await pad.waitFor()
    // The same PIN in Arabic-Indic digits, which must count like the Latin ones; no Enter follows.
    await page.keyboard.type('٤٨٦٠')
    await page.waitForURL('**/pharmacy.html*')
    assert.equal(await page.evaluate(() => localStorage.getItem('tavrel.lockd')), null)

    // Now both locks are set. The account's PIN must be enough, without the pharmacy's being asked
    // after it.
    await page.evaluate(() => {
      localStorage.setItem('tavrel.lockd', TAVACCOUNT?.uid ?? '')
      TAVLOCAL?.lock()
    })
    await page.goto(new URL('start.html', page.url()).href)
    await at(page, 'localUnlock')
    await page.keyboard.type('482915')
    await page.keyboard.press('Enter')
    await page.waitForURL('**/pharmacy.html*')
  })

  test('a workplace that cannot be opened says so, and can be tried again', async (t) => {
    const page = await startApplication(t).page('start')
    await at(page, 'welcome')
    await page.evaluate(() => TAVSTART.api.openPlace('gone'))
    const again = page.getByRole('button', { name: 'إعادة المحاولة' })
    await again.waitFor()
    assert.ok(await again.evaluate((button) => button === document.activeElement))
    assert.equal(await page.getByRole('alert').filter({ visible: true }).count(), 1)
    // A flag left up would keep "Back" blocked after the failure.
    assert.equal(await page.evaluate(() => TAVSTART.state.busy), false)
  })
})

const at = (page: Page, step: StepName) => page.locator(`#st[data-step="${step}"]`).waitFor()
