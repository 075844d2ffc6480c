/*
 * Drives the pharmacy page in a browser and checks the drawer sum, work by keyboard alone, tabs
 * and branch scopes, and folding filters. The tests go through the local open, which returns only
 * once the sales figure has text, so that figures can be read at once. Two of them put their own
 * markup into the page and then call its PH and TAV globals to see which parts stay visible.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'

import type {} from '../app/pages/pharmacy.ts'
import { openPage } from './web.ts'

test('the pharmacy opens, its drawer adds up, and it turns to English', async () => {
  const page = await open('#cash')
  await page.getByRole('button', { name: 'الوردية الحالية' }).waitFor()
  assert.match(await page.locator('#shiftChip').innerText(), /كاشير 1 · سلمى/)
  await page.locator('.side-tools [data-lang]').click()
  await page.getByRole('button', { name: 'Current shift' }).waitFor()

  // A minus sign or an empty text fails the match here. Without it, stripping non-digits would
  // turn -500 into 500, and an empty text into 0.
  const figure = async (name: string) => {
    const text = await page.locator(`.view.active [data-b="${name}"]`).innerText()
    assert.match(text, /^[\d,]+$/)
    return Number(text.replace(/\D/g, ''))
  }
  // The results keep the order of the names, whichever text is read first, so the four variables
  // match them.
  const [opening, cash, out, expected] = await Promise.all(['dvOpening', 'dvCash', 'dvOut', 'dvDrawer'].map(figure))
  assert.equal(expected, Number(opening) + Number(cash) - Number(out))
  assert.equal(await page.locator('[data-b="salesN"]').innerText(), '763,750')
})

test('the keyboard alone leads to another screen and changes the user', async () => {
  const page = await open('?lang=en')
  await page.locator('.nav-item[data-go="debts"]').focus()
  await page.keyboard.press('Enter')
  await page.getByRole('heading', { name: 'Debt book' }).waitFor()
  await page.locator('#userBtn').focus()
  await page.keyboard.press('Enter')
  await page.getByRole('menuitem', { name: 'Change user' }).press('Enter')
  await page.getByRole('button', { name: /Nabaa Tamimi/ }).press('Enter')
  // The digits go to whatever has the focus, so typing waits until the dialog is open.
  await page.locator('#dlg-pin[open]').waitFor()
  await page.keyboard.type('2936')
  // Detached means that nothing matches the selector any longer; the dialog may stay in the page
  // without its open attribute.
  await page.locator('#dlg-pin[open]').waitFor({ state: 'detached' })
})

test('tabs, routes and what the branches in view allow', async () => {
  // Another screen than cash is opened first, so that the steps can tell a tab that is merely set
  // from one whose screen is shown.
  const page = await open('#inventory')
  const seen = await page.evaluate(() => {
    PH.$('#v-cash')?.insertAdjacentHTML(
      'beforeend',
      `<div class="tabs" data-tabs="t"><button class="tab" data-tab="a"></button></div>
       <div data-panel="t:a"></div><div data-panel="t:b"></div>
       <i id="here" data-here></i><i id="own" data-own></i><i id="both" data-tabonly="t:a"></i><i id="why" data-nothere></i>`,
    )
    PH.BRANCHES = [
      { id: 'main', on: true, name: ['أ', 'A'], short: ['أ', 'A'] },
      { id: 'karvesh', on: true, name: ['ب', 'B'], short: ['ب', 'B'] },
      { id: 'closed', on: false, name: ['ج', 'C'], short: ['ج', 'C'] },
    ]
    // The alias leads to a tab and also brings up its screen: after setTab('old', 'a') cash is
    // shown, which setTab('t', 'b') alone did not do.
    PH.TAB_ALIAS['old:a'] = ['t:a']
    PH.ROUTES.pay = ['cash', 't:b']
    const told: string[] = []
    document.addEventListener('scopechange', ({ detail }) => told.push(detail))
    const hidden = () => ['here', 'own', 'both', 'why'].filter((id) => PH.$(`#${id}`)?.hidden).join()

    const steps: unknown[] = []
    PH.setTab('t', 'b')
    steps.push([PH.shown('cash'), PH.tabOn('t:b'), hidden()])
    PH.setTab('old', 'a')
    steps.push([PH.shown('cash'), PH.tabOn('t:a'), hidden()])
    // The entries run in order, so the last one sees the tab that the route pay has set. The name
    // constructor exists on plain objects by inheritance and must not pass for a route.
    steps.push([TAV.go('nowhere'), TAV.go('constructor'), TAV.go('pay'), PH.tabOn('t:b')])
    // Tab t:b stays on throughout, which keeps "both" hidden. The closed branch is refused: the
    // scope remains karvesh and no event is told, hence three events for four calls.
    for (const scope of ['all', 'karvesh', 'closed', 'main']) {
      PH.setScope(scope)
      steps.push([PH.scope, hidden()])
    }
    return { steps, told }
  })
  assert.deepEqual(seen, {
    steps: [
      [false, true, 'both,why'],
      [true, true, 'why'],
      [false, false, true, true],
      ['all', 'here,both'],
      ['karvesh', 'here,own,both'],
      ['karvesh', 'here,own,both'],
      ['main', 'both,why'],
    ],
    told: ['all', 'karvesh', 'main'],
  })
})

test('filters fold where they have no room, and the button counts those in force', async () => {
  const page = await open('?lang=en#debts')
  await page.evaluate(() => {
    const select = '<select class="in" style="inline-size: 14rem"><option>All</option><option>Cash</option></select>'
    PH.$('#v-debts')?.insertAdjacentHTML(
      'beforeend',
      `<div class="card"><div class="fbar" id="bar"><label class="in search"><input type="search"></label>${select.repeat(3)}</div></div>`,
    )
    // The bar was added after the page had drawn itself, so the page is told to look at its
    // filters again.
    PH.fbEval()
  })
  const button = page.locator('#bar > .fb-tg')
  await page.setViewportSize({ width: 800, height: 768 })
  await button.waitFor()
  assert.equal(await button.innerText(), 'Filters')
  assert.equal(await page.locator('#bar select:visible').count(), 0)
  await button.press('Enter')
  // Only the second of three selects leaves its first option, so the count becomes 1.
  await page.locator('#bar select').nth(1).selectOption('Cash')
  await page.getByRole('button', { name: 'Filters (1)' }).waitFor()
  await page.setViewportSize({ width: 1600, height: 768 })
  await button.press('Enter')
  await button.waitFor({ state: 'hidden' })
})

async function open(path: string): Promise<Page> {
  const page = await openPage(`pharmacy.html${path}`)
  await page.locator('[data-b="salesN"]:not(:empty)').waitFor()
  return page
}
