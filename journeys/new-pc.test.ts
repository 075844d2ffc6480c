import assert from 'node:assert/strict'
import { suite, test } from 'node:test'
import type { Page } from 'playwright-core'
import type {} from '../app/assets/cloud/boot.ts'
import type { StepName } from '../app/assets/start/state.ts'
import { type Application, startApplication } from './app.ts'

suite('a new PC without internet', { concurrency: 4 }, () => {
  test('by keyboard alone from the first start to the counter, and from then on straight there', async (t) => {
    let app = startApplication(t)
    let page = await app.page('start')
    await on(page, 'welcome', 'Enter')
    await on(page, 'accountType', 'Enter')
    await on(page, 'localCreate', 'Enter')
    // Every fault shows at once, and the focus is on the first.
    await page.locator('[data-step="localCreate"] .st-e:visible').nth(2).waitFor()
    await type(page, 'سلمى الراوي', 'Tab', '٤٨٢٩١٥', 'Tab', ' ', 'Enter')
    await on(page, 'localWorkplace')

    app = await killed(t, app)
    page = await app.page('start')
    await on(page, 'localWorkplace', 'Enter')
    await on(page, 'who', 'Enter')
    await on(page, 'place')
    await type(page, 'صيدلية نارفين', 'Tab', 'بغ', 'ArrowDown', 'Enter', 'Enter')
    await atCounter(page)

    app = await killed(t, app)
    const place = await atCounter(await app.page('pharmacy'))
    assert.deepEqual([place?.name, place?.city], ['صيدلية نارفين', 'بغداد'])
  })

  test('a locked account asks for its PIN at every start', async (t) => {
    let app = startApplication(t)
    let page = await app.page('start')
    await createPharmacy(page)
    await page.goto(new URL('start.html?switch=1', page.url()).href)
    await on(page, 'account')
    await page.getByRole('button', { name: 'قفل الحساب' }).press('Enter')
    await on(page, 'localUnlock')

    // Nothing can bring a PIN back yet: the page says so, and asks for no code that would work nowhere.
    await page.getByRole('button', { name: 'نسيت الرمز؟' }).press('Enter')
    await page.getByText('هذه النسخة لا تدعم استعادة الرمز').waitFor()
    const left = page.locator('#fLocalForgot').locator('input, button').filter({ visible: true })
    assert.deepEqual(await left.allTextContents(), ['البدء من جديد على هذا الحاسوب'])
    await page.keyboard.press('Escape')
    await on(page, 'localUnlock')

    // Started again it still asks, and the PIN in Arabic digits is the same one.
    app = await killed(t, app)
    page = await app.page('start')
    await on(page, 'localUnlock', '111111', 'Enter')
    const says = page.locator('#fLocalUnlock .st-e')
    await says.filter({ hasText: 'الرمز السري غير صحيح' }).waitFor()
    await type(page, 'Enter') // one too many
    await on(page, 'localUnlock')
    assert.equal(await says.textContent(), 'الرمز السري غير صحيح')
    await page.waitForTimeout(3000) // a wrong one makes wait
    await type(page, '٤٨٢٩١٥', 'Enter')
    await atCounter(page)
  })
})

/** Waits for a step of the start page and presses the keys there. */
async function on(page: Page, step: StepName, ...keys: string[]) {
  await page.locator(`#st[data-step="${step}"]:not(.is-busy)`).waitFor()
  await type(page, ...keys)
}

/** Names of keys are pressed, everything else is typed. */
async function type(page: Page, ...keys: string[]) {
  for (const key of keys) {
    if (/^(Enter|Tab|ArrowDown)$/.test(key)) await page.keyboard.press(key)
    else await page.keyboard.type(key)
  }
}

async function createPharmacy(page: Page) {
  await page.evaluate(async () => {
    TAVLOCAL?.call('create', { name: 'سلمى الراوي', pin: '482915' })
    TAVLOCAL?.restore()
    await TAVCLOUD?.createWorkplace({ kind: 'pharmacy', name: 'صيدلية نارفين', city: 'بغداد' })
  })
}

async function killed(test: Parameters<typeof startApplication>[0], app: Application) {
  app.process.kill('SIGKILL')
  await app.ended
  return startApplication(test, { data: app.data })
}

/** Answers the workplace whose counter it is. */
async function atCounter(page: Page) {
  await page.waitForURL('**/pharmacy.html#pos')
  await page.locator('#v-pos').waitFor()
  return page.evaluate(() => TAVACCOUNT?.place)
}
