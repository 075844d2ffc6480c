/*
 * Drives the pharmacy page in a browser to check that the scope in view, the person looking and
 * the branches shown stay in step. Most tests load the sample with a query that picks the scope or
 * the person, then compare the state of `PH` and `ORG` or the sales figure on the page. The last
 * one signs in to an account instead, where no branch scopes are set up.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { signIn } from '../../../../journeys/account.ts'
import { cashierTakesOver } from '../../../../journeys/take-over.ts'
import { address, openPage } from '../../../../journeys/web.ts'
import type {} from '../../../pages/pharmacy.ts'

test('by keyboard the owner looks at a group, then at what another branch’s cashier sees', async () => {
  const page = await open('?lang=en#inventory')
  const chip = page.locator('#branchChip')
  // Waits for the focus to arrive, and fails by timeout if it never does.
  const focused = (selector: string) => page.locator(`${selector}:focus`).waitFor()
  const sales = () => page.locator('[data-b="salesN"]').innerText()

  // The second click has to close the menu that the first one opened.
  await chip.click()
  await chip.click()
  await page.locator('#ogMenu').waitFor({ state: 'hidden' })
  await chip.press('Enter')
  await page.keyboard.press('ArrowUp')
  await focused('[data-id="g:g3"]')
  await page.keyboard.press('Escape')
  await focused('#branchChip')

  await page.keyboard.press('Enter')
  await page.keyboard.type('rusafa')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await focused('#branchChip')
  // The group holds karvesh and tolvan: 521,500 + 378,250 = 899,750.
  assert.deepEqual([await chip.innerText(), await sales()], ['Rusafa pharmacies', '899,750'])

  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Preview another person’s access' }).press('Enter')
  await focused('#ogMenuQ')
  await page.keyboard.type('zubaidi')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  const banner = page.getByRole('status').filter({ hasText: 'Preview' })
  assert.match(await banner.innerText(), /^Preview: you see what Dima Zubaidi sees — Cashier · Adhamiya/)
  // The previewed cashier sees tolvan's sales alone.
  assert.equal(await sales(), '378,250')
  // Main is not among this cashier's scopes, so the request ends in a message and the view stays.
  await page.evaluate(() => PH.setScope('main'))
  await page.getByText('That scope is outside this role’s access').waitFor()

  await banner.getByRole('button', { name: 'Exit preview' }).press('Enter')
  await focused('#branchChip')
  // Leaving the preview brings back the group that was in view before it, not the owner's own
  // branch.
  assert.deepEqual([await banner.count(), await sales()], [0, '899,750'])
})

test('the till is handed over from every view: of all branches, and of another branch’s cashier', async () => {
  // The first address looks at all branches, the second previews a cashier. This `address` hides
  // the imported one inside the loop.
  for (const address of ['?lang=ar&sc=org#cash', '?lang=ar&as=havin#inventory']) {
    const page = await open(address)
    await page.locator('#userBtn').press('Enter')
    await page.locator('[data-shm="users"]').press('Enter')
    await cashierTakesOver(page)
    const seen = await page.evaluate(() => [ORG?.signedIn(), PH.scope, ORG?.previewing(), PH.can('finance')])
    // The new cashier is really signed in, on the till's own branch, with no preview left and
    // without access to finance.
    assert.deepEqual(seen, ['semra', 'main', false, false])
  }
})

test('a branch that is switched off leaves the view, and a reload the preview', async () => {
  const page = await open('?lang=en&as=orven&brmenu=1')
  await page.locator('#ogMenu').getByText('Mustafa Azzawi · Unit manager').waitFor()
  const inView = () => page.evaluate(() => [ORG?.viewer(), ORG?.scope(), PH.scope])
  assert.deepEqual(await inView(), ['orven', 'u:tolvan', 'tolvan'])
  // Changing `on` has no effect on the view by itself; `renderAll` notices the closed branch. The
  // previewed manager has no other branch, so the preview ends and the owner's view returns.
  await page.evaluate(() => {
    for (const place of PH.BRANCHES ?? []) if (place.id === 'tolvan') place.on = 0
    PH.renderAll()
  })
  assert.deepEqual(await inView(), ['fenra', 'u:main', 'main'])

  // This preview is started by a call and not by the address, so loading the page again has
  // nothing to restore it from.
  await page.evaluate(() => ORG?.viewAs('semra'))
  await page.goto(`${address}pharmacy.html?lang=en`)
  await page.locator('[data-b="salesN"]:not(:empty)').waitFor()
  assert.deepEqual(await inView(), ['fenra', 'u:main', 'main'])
  assert.equal(await page.locator('#ogAs').count(), 0)
})

test('an account’s pharmacy has one branch, and its organisation comes from the member list alone', async () => {
  const page = await openPage('index.html')
  await signIn(page, { kind: 'pharmacy', owner: true })
  await page.locator('[data-b="salesN"]:not(:empty)').waitFor()
  // Both calls are attempts that must change nothing: there is no group to widen to, and the
  // person is unknown.
  const seen = await page.evaluate(() => {
    PH.setScope('all')
    ORG?.signIn('nobody')
    const shared = PH.liveDefs.map(([name]) => name).filter((name) => name.startsWith('og.'))
    return [PH.scope, PH.scIds(), PH.BRANCHES, shared, PH.$('#branchChip')]
  })
  assert.deepEqual(seen, ['main', ['main'], undefined, [], null])
})

async function open(path: string): Promise<Page> {
  const page = await openPage(`pharmacy.html${path}`)
  // A filled sales figure shows that the page has drawn, so the tests can read `PH` and `ORG` from
  // here on.
  await page.locator('[data-b="salesN"]:not(:empty)').waitFor()
  return page
}
