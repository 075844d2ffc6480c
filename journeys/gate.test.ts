/*
 * Opens page addresses in a running application and checks where each one ends up, first without
 * an account and then with one of each kind and role. Faults are collected from before the first
 * navigation and compared with an empty list at the end, so a redirect that arrives but logs an
 * error still fails. The last test changes the workplace under an open page and checks what that
 * page may still write, where it goes and what it leaves behind.
 */
import assert from 'node:assert/strict'
import { suite, test } from 'node:test'
import type { Page } from 'playwright-core'
import type {} from '../app/assets/cloud/boot.ts'
import type {} from '../app/assets/cloud/release.ts'
import type {} from '../app/assets/cloud/stores.ts'
import { type AccountWish, signIn } from './account.ts'
import { startApplication } from './app.ts'

suite('opening a workplace', { concurrency: 4 }, () => {
  test('without an account every page leads to the start page', async (t) => {
    const app = startApplication(t)
    const page = await app.page('start')
    const errors = errorsOf(page)
    for (const name of ['pharmacy', 'lab', 'clinic-doctor', 'index']) {
      await page.goto(new URL(`${name}.html`, page.url()).href)
      await page.waitForURL('**/start.html')
    }
    for (const query of ['db', 'local', 'soon', 'switch']) {
      await page.goto(new URL(`start.html?${query}=1`, page.url()).href)
      // The language control has to appear, so a start page that loads but draws nothing does not
      // pass.
      await page.locator('[data-lang]').waitFor()
    }
    assert.deepEqual(errors, [])
  })

  test('an account opens the page of its kind and role, from whichever page', async (t) => {
    const app = startApplication(t)
    const page = await app.page('start')
    const errors = errorsOf(page)
    // The star leaves the pharmacy's hash open, while the other rows fix both the user and the
    // hash.
    const wishes: [AccountWish, string][] = [
      [{ kind: 'pharmacy' }, 'pharmacy.html#*'],
      [{ kind: 'lab' }, 'lab.html?user=namyr#desk'],
      [{ kind: 'lab', manager: true }, 'lab.html?user=velk#desk'],
      [{ kind: 'clinic' }, 'clinic-doctor.html?user=drolvek#queue'],
      [{ kind: 'clinic', role: 'secretary' }, 'clinic-doctor.html?user=pexa#desk'],
    ]
    for (const [wish, address] of wishes) {
      // From the second round on an account is already signed in, so the start page is opened with
      // the query that offers a switch.
      await page.goto(new URL('start.html?switch=1', page.url()).href)
      const { place } = await signIn(page, { ...wish, account: { pin: '4860' } })
      // The page opened is of the wrong kind on purpose: pharmacy for a lab, lab for everything
      // else. Only a redirect can reach the expected address.
      await page.goto(new URL(wish.kind === 'lab' ? 'pharmacy.html' : 'lab.html', page.url()).href)
      await page.waitForURL(`**/${address}`)
      // The stored PIN must be a hash that the typed PIN matches, not the PIN itself.
      const found = await page.evaluate(() => {
        const { pin } = JSON.parse(localStorage.getItem('tavrel.account') ?? '')
        return [TAVBOOT.on, TAVBOOT.status(), TAVACCOUNT?.place.id, TAVPIN.isHash(pin) && TAVPIN.is('4860', pin)]
      })
      assert.deepEqual(found, [true, 'off', place.id, true])
    }
    assert.deepEqual(errors, [])
  })
  test('a page whose workplace another window has switched writes nothing more and leaves', async (t) => {
    const app = startApplication(t)
    const page = await app.page('start')
    const { account, place } = await signIn(page, { kind: 'pharmacy' })
    await page.waitForFunction(() => TAVBOOT.leader)
    const written = await page.evaluate(() => {
      const sale = (key: string) => TAVSTORE.put('tavrel.ph.live', [['sales', key, '{}']])
      const before = sale('before')
      TAVBOOT.push('sales', 'before', '{}')
      // The frame shares the page's origin and therefore its storage, but writes through its own
      // window, as another window would. All of this runs in one go, so no storage event can be
      // handled between the switch and the two writes after it: both have to be refused at the
      // moment of writing.
      const other = document.body.appendChild(document.createElement('iframe')).contentWindow
      other?.localStorage.setItem('tavrel.cloud.epoch', 'later')
      localStorage.setItem('tavrel.ph.note', 'after')
      return [before, sale('after'), localStorage.getItem('tavrel.ph.note')]
    })
    assert.deepEqual(written, [true, false, null])
    await page.waitForURL('**/start.html?switch=1')
    // Leaving must lose nothing from before the switch: the sale is still stored, and its unsent
    // record is in the journal under this workplace and user.
    const kept = await page.evaluate(
      ([wp, who]) => ({
        sales: Object.keys(TAVSTORE.read('tavrel.ph.live')?.c.sales ?? {}),
        unsent: tavrelDesktop?.journal.get(`tavrel.cloud.out.${wp}.${who}`)?.includes('before'),
      }),
      [place.id, account.uid],
    )
    assert.deepEqual(kept, { sales: ['before'], unsent: true })
  })
})

/**
 * The list returned is live and goes on filling, so it has to be fetched before the navigation it
 * watches and read after it.
 */
function errorsOf(page: Page) {
  const errors: string[] = []
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()))
  page.on('pageerror', (error) => errors.push(String(error)))
  return errors
}
