/*
 * Drives the shell in a browser through Playwright, on a development page and on real workplace
 * pages. Some tests call `PH` and `TAV` inside the page and compare what they return; the others
 * click and type as a user would and wait for what appears. Windows opened from one browser
 * context share their storage, which the tests of locks, theme and language rely on.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { accountKeys } from '../../../journeys/account.ts'
import { address, openPage } from '../../../journeys/web.ts'
import type {} from './shell.ts'
import type {} from './simple.ts'

test('routes, nested tabs and what shows only beside some tabs', async () => {
  const page = await openPage('dev/workplace.html?tab=fees:month')
  await page.locator('[data-panel="fees:month"].active').waitFor()
  const seen = await page.evaluate(() => {
    // A tab group inside a panel of another group, to see that opening the inner tab opens the
    // outer one as well.
    const inner =
      '<div class="tabs" data-tabs="in"><button class="tab" data-tab="b"></button></div><div class="panel" data-panel="in:b"></div>'
    PH.$('[data-panel="fees:debts"]')?.insertAdjacentHTML('beforeend', inner)
    // Expected hidden beside fees:today, and shown once in:b and fees:debts are both open.
    PH.$('#v-fees')?.insertAdjacentHTML('beforeend', '<i id="only" data-tabonly="in:b+fees:debts, fees:month"></i>')
    PH.ROUTES.bills = ['fees', 'fees:today']
    const state = () => [
      PH.shown('fees'),
      ...PH.$$('#v-fees .panel.active').map(({ dataset }) => dataset.panel),
      PH.$('#only')?.hidden ? 'hidden' : 'shown',
    ]
    // The entries run in order, so `state()` sees the page just after 'bills'. The name
    // 'constructor' exists on every plain object and must still be refused like an unknown one.
    const went = [TAV.go('bills'), state(), TAV.go('queue'), TAV.go('nowhere'), TAV.go('constructor')]
    // The page has gone to 'queue' by now, so this one call must bring back the fees view and its
    // debts tab, too.
    PH.setTab('in', 'b')
    return [...went, state()]
  })
  assert.deepEqual(seen, [
    true,
    [true, 'fees:today', 'hidden'],
    true,
    false,
    false,
    [true, 'fees:debts', 'in:b', 'shown'],
  ])
})

test('menus by keyboard; a filter stays open while it is used', async () => {
  const page = await openPage('dev/workplace.html?lang=en#patients')
  const filter = page.locator('#patientsFilter [data-dcs-more]')
  await filter.click()
  // Opening the pop-over has moved the focus to its first field, so Space acts on that and not on
  // the opener.
  await page.keyboard.press('Space')
  await page.getByText('3 patients').waitFor()
  const choice = page.getByLabel('Owes money')
  await choice.waitFor()
  // Checked after the list has changed: the focus must still be in the box, or a keyboard user
  // would have to start again from the opener.
  assert.equal(await choice.evaluate((box) => box === document.activeElement), true)
  await page.keyboard.press('Escape')
  await choice.waitFor({ state: 'hidden' })
  assert.equal(await filter.evaluate((button) => button === document.activeElement), true)

  await page.locator('#userBtn').click()
  // The focus is still on the opener, from where up leads to the last entry. Down then wraps round
  // to the first.
  await page.keyboard.press('ArrowUp')
  assert.equal(await focused(page), 'Switch account')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  // The entry just pressed must leave the menu open; the click on the heading, outside it, closes
  // it.
  await page.getByRole('menuitem', { name: 'English' }).waitFor()
  await page.locator('h1:visible').click()
  await page.locator('#userMenu').waitFor({ state: 'hidden' })
})

test('folds keep their state when their screen is drawn again', async () => {
  const page = await openPage('dev/workplace.html')
  const states = await page.evaluate(async () => {
    const content = PH.$('main.content') as HTMLElement
    const draw = async (isOpen: boolean) => {
      PH.$('#folds')?.remove()
      content.insertAdjacentHTML('beforeend', `<div id="folds">${PH.fold('a', 'A', isOpen)}<p></p></div>`)
      await null // the observer's turn
      return !PH.$('#folds > p')?.hidden
    }
    // The first drawing sets the fold open, and the second keeps that although it asks for closed.
    // After the click has closed it, asking for open changes nothing either.
    const drawn = [await draw(true), await draw(false)]
    PH.$('#folds > button')?.click()
    return [...drawn, await draw(true)]
  })
  assert.deepEqual(states, [true, true, false])
})

test('a check that fails allows nothing', async () => {
  const page = await openPage('dev/workplace.html')
  const answers = await page.evaluate(() => {
    // Asked before the test puts `ORG` in place: with nobody to ask, the right is granted.
    const without = PH.can('cost')
    globalThis.ORG = {
      atHome: () => true,
      viewer: () => 'a',
      scope: () => 'org',
      can(_person: string | undefined, capability: string) {
        // The error must become a plain no and not reach the caller.
        if (capability === 'broken') throw new Error('broken')
        return capability === 'cost'
      },
    } as Partial<typeof ORG> as typeof ORG
    return [without, PH.can('cost'), PH.can('returns'), PH.can('broken')]
  })
  assert.deepEqual(answers, [true, true, false, false])
})

test('the clinic asks for the PIN before it shows anything, and again after it was left locked', async () => {
  const page = await openPage('clinic-doctor.html?user=quor&lang=en')
  await page.getByText('Enter the PIN to sign in').waitFor()
  await page.keyboard.type('6719')
  await page.getByText('This is the page of the clinic’s front desk').waitFor()
  await page.locator('#userBtn').click()
  await page.getByRole('menuitem', { name: 'Lock' }).click()
  // The lock outlives the reload through its stored key, and then words its question differently
  // from the first sign-in.
  await page.reload()
  await page.getByText('Locked — enter the PIN').waitFor()
  await page.keyboard.type('6719')
  await page.locator('.mlock').waitFor({ state: 'detached' })
  // Signing in is remembered in sessionStorage, which survives a reload, so no PIN is asked for
  // this time.
  await page.reload()
  await page.getByText('This is the page of the clinic’s front desk').waitFor()
})

test('an account is never asked for a sample PIN', async () => {
  // The stored lock names a sample person and not the account's uid, so `resumeAccount` clears it
  // instead of asking.
  const stored = { ...accountKeys({ kind: 'clinic', account: { pin: '2580' } }), 'tavrel.lock.clinic': 'drolvek' }
  const page = await openPage('clinic-doctor.html?user=drolvek', { stored })
  await page.getByText('زينب كريم').first().waitFor()
  assert.equal(await page.locator('.mlock').count(), 0)
  const other = await page.context().newPage()
  await other.goto(page.url())
  await page.bringToFront()
  await page.locator('#userBtn').click()
  await page.getByRole('menuitem', { name: 'قفل الجهاز' }).click()
  // Nothing was clicked in this window: the storage event alone must lock it.
  await other.locator('.mlock').waitFor()
  await page.keyboard.type('4860')
  await page.getByText('الرمز غير صحيح').waitFor()
  // After a wrong PIN, a reload must bring the lock back.
  await page.reload()
  await page.locator('.mlock').waitFor()
  await page.keyboard.type('2580')
  await page.locator('.mlock').waitFor({ state: 'detached' })
})

test('two windows share theme and language', async () => {
  const one = await openPage('dev/workplace.html')
  const two = await one.context().newPage()
  await two.goto(`${address}lab.html?dev=1`)
  // The theme goes from the first window to the second and the language the other way, so both
  // directions are tested.
  await one.locator('.side-tools [data-theme-toggle]').click()
  await two.locator('html[data-theme="dark"]').waitFor()
  await two.locator('.side-tools [data-lang]').click()
  await one.locator('html[lang="en"]').waitFor()
})

const focused = (page: Page) => page.evaluate(() => document.activeElement?.textContent?.trim())
