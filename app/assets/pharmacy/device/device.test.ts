/*
 * Drives the started application through its real windows to check the printer settings, the
 * approval PIN and locking. Each test starts its own application; the second also creates an
 * offline account and a pharmacy in it. Both wait for the page's ready mark before acting. Saved
 * state is read back through the desktop bridge or the page's own objects, besides what the screen
 * shows.
 */
import assert from 'node:assert/strict'
import { writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { suite, test } from 'node:test'
import type { Page } from 'playwright-core'
import { signIn, staff } from '../../../../journeys/account.ts'
import { type Application, newData, startApplication } from '../../../../journeys/app.ts'
import type {} from '../../../pages/pharmacy.ts'
import type {} from '../../cloud/client/client.ts'

/** Windows behind others draw no frames, so that looking at each would wait forever. */
const OFTEN = { polling: 20 }
const ready = (page: Page) =>
  page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0, undefined, OFTEN)

suite('the account of a pharmacy on its PC', { concurrency: 2 }, () => {
  test('whoever has the account chooses the printers, by keyboard', {
    skip: process.platform === 'win32',
  }, async (t) => {
    // This folder is the application's data and also comes first in PATH, so the lpstat script
    // written here is found before the system's. It is a shell script, which is why the test is
    // skipped on Windows.
    const data = newData()
    // The printing service's command.
    const list = (names: string) =>
      writeFileSync(join(data, 'lpstat'), `#!/bin/sh\n[ "$*" = -e ] && printf '${names}'\nexit 0\n`, { mode: 0o755 })
    // The doubled backslash leaves \n in the script, where printf turns it into a line end.
    // Calling list again replaces the printers that the next drawing finds.
    list('Till\\nOffice\\n')
    const app = startApplication(t, { data, env: { PATH: [data, process.env.PATH].join(delimiter) } })
    const page = await app.page()
    await signIn(page, staff.cashier)
    await ready(page)
    const remembered = () => page.evaluate(async () => (await tavrelDesktop?.printers.get())?.kinds)
    const receipts = page.getByRole('group', { name: 'الإيصالات' })

    await page.locator('.nav-item[data-go="settings"]').press('Enter')
    await receipts.getByText('تُفتح نافذة الطباعة').waitFor()
    // Without a chosen printer there is nothing to print on silently, so the box can't be ticked.
    assert.equal(await receipts.getByRole('checkbox').isDisabled(), true)
    await receipts.getByRole('combobox').selectOption('Office')
    // Asking for an enabled checkbox makes the step wait until the choice is saved and the row
    // drawn again.
    await receipts.getByRole('checkbox', { disabled: false }).press('Space')
    await receipts.getByText('تُطبع مباشرة').waitFor()
    assert.deepEqual(await remembered(), { receipt: { name: 'Office', silent: true, copies: 1 } })
    assert.equal(await receipts.getByRole('button', { name: 'تجربة' }).count(), 1)

    // Changing the language redraws the card, which reads the printer list anew and finds Office
    // gone.
    list('Till\\n')
    await page.locator('.side-tools [data-lang]').click()
    const after = page.getByRole('group', { name: 'Receipts' })
    await after.getByText('The saved printer is not connected').waitFor()
    // The missing printer stays selected, so the choice isn't lost while it is unplugged, but no
    // test page is offered.
    assert.deepEqual(
      [await after.getByRole('combobox').inputValue(), await after.getByRole('button').count()],
      ['Office', 0],
    )
    // The empty option stores null for this kind, which removes its entry instead of keeping one
    // without a name.
    await after.getByRole('combobox').selectOption('')
    await after.getByText('The print window opens').waitFor()
    assert.deepEqual(await remembered(), {})
  })

  test('the first approval chooses the PIN; “Lock account” closes every window and loses nothing', async (t) => {
    const app = startApplication(t)
    const page = await openOffline(app)
    const approve = () => page.evaluate(() => PH.askPin({ need: 'manager' }))
    // Not awaited yet: the promise settles only after the PIN has been typed twice into the dialog
    // it opens.
    const first = approve()
    await page.getByRole('dialog', { name: 'اختر رمز الدخول' }).waitFor()
    await page.keyboard.type('4826')
    await page.getByText('أعد إدخال الرمز').waitFor()
    await page.keyboard.type('4826')
    assert.equal(await first, 'fenra')

    await page.evaluate(() => tavrelDesktop?.openWindow({ page: 'pharmacy.html?second=1' }))
    const other = await app.page('second=1')
    await ready(other)
    // The note and the click share one call, so the lock comes right after the change, with no
    // pause in which it could be saved unnoticed.
    await page.evaluate(() => {
      PH.sale().note = 'typed last'
      PH.$('[data-lock-account]')?.click()
    })
    // Both windows must reach the start page, including the one where nobody clicked.
    await Promise.all([page, other].map((each) => each.waitForURL(/start\.html/, { waitUntil: 'commit' })))

    await page.waitForFunction(() => globalThis.TAVLOCAL)
    // Unlocking takes the account's PIN from openOffline, not the approval PIN chosen above.
    const unlocked = await page.evaluate(() => TAVLOCAL?.call('unlock', { pin: '482061' }))
    assert.equal(unlocked?.ok, true)
    await openPlace(page)
    assert.equal(await page.evaluate(() => PH.sale().note), 'typed last')
    // The PIN now exists, so another dialog opens and typing it once is enough.
    const next = approve()
    await page.getByRole('dialog', { name: 'موافقة مدير' }).waitFor()
    await page.keyboard.type('4826')
    assert.equal(await next, 'fenra')
  })
})

/** What the start page does for a new account, without its steps. */
async function openOffline(app: Application) {
  const page = await app.page('start')
  const answer = await page.evaluate(async () => {
    TAVLOCAL?.call('create', { name: 'زينب كريم', pin: '482061', lang: 'ar' })
    TAVLOCAL?.restore()
    return TAVCLOUD?.createWorkplace({ kind: 'pharmacy', name: 'صيدلية النور', city: 'بغداد' })
  })
  assert.ok(answer?.ok, JSON.stringify(answer))
  await openPlace(page)
  return page
}

/**
 * Opens the account's first place, as both a new account and an unlocked one need. The answer's
 * address is resolved against the current page, and a refusal fails with the whole answer as its
 * message.
 */
async function openPlace(page: Page) {
  await page.waitForFunction(() => globalThis.TAVCLOUD, undefined, OFTEN)
  const opened = await page.evaluate(async () => {
    const account = await TAVCLOUD?.account()
    return TAVCLOUD?.choose(account?.places[0]?.id ?? '')
  })
  assert.ok(opened?.ok, JSON.stringify(opened))
  await page.goto(new URL(opened.url, page.url()).href)
  await ready(page)
}
