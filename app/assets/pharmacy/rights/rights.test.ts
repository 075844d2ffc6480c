/*
 * Opens the pharmacy page in a browser and checks what a person with fewer rights can see, open
 * and carry out. The viewer changes in several ways: by the address, by `viewAs`, by a real change
 * of user, by signing in, or by new rights for the same role. Most tests first open or draw what
 * is about to close, then change the rights and look at what is left. They steer the page through
 * its globals `PH`, `TAV` and `ORG`, which are there once `open` has waited for the page to be
 * ready.
 */
import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { test } from 'node:test'
import { signIn, staff } from '../../../../journeys/account.ts'
import { cashierTakesOver } from '../../../../journeys/take-over.ts'
import { address, emptyPage, openPage } from '../../../../journeys/web.ts'
import type {} from './rights.ts'

/**
 * `search` is appended to an address that already has a query, so it begins with `&` or `#`.
 */
async function open(search: string, language = 'en') {
  const page = await openPage(`pharmacy.html?lang=${language}${search}`)
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length)
  return page
}

type Page = Awaited<ReturnType<typeof open>>

/**
 * Hidden entries give an empty array, which `flatMap` drops, so the visible screens are left in
 * the order of the navigation.
 */
const screens = (page: Page) =>
  page.evaluate(() => PH.$$('.nav-item').flatMap((item) => (item.checkVisibility() ? item.dataset.go : [])))

const toast = (page: Page, text: string) => page.locator('.toast').getByText(text).waitFor()

test('every action of the sample pharmacy needs a right', async () => {
  const page = await open('#inventory')
  assert.deepEqual(await page.evaluate(() => PH.capAudit({ quiet: true })), [])
  assert.deepEqual(
    await page.evaluate(() => {
      // The same button goes in twice, once bare and once under a `data-cap`. Only the bare one
      // may be found, which shows both that the audit sees it and that a mark around it counts.
      const save = '<button class="btn" data-new>Save</button>'
      PH.$('#v-inventory')?.insertAdjacentHTML('beforeend', `${save}<div data-cap="stock">${save}</div>`)
      return PH.capAudit({ quiet: true }).map(({ view, tab, text, sel }) => [view, tab, text, sel])
    }),
    [['inventory', '', 'Save', '#v-inventory > button[data-new]']],
  )
  assert.equal(await page.evaluate(() => document.body.dataset.view), 'inventory')
})

for (const [language, other, closed] of [
  ['en', 'This screen is outside this role’s access', 'This action is outside this role’s access'],
  ['ar', 'هذه الشاشة ليست ضمن صلاحيات هذا الدور', 'هذا الإجراء ليس ضمن صلاحيات هذا الدور'],
] as const) {
  test(`a cashier takes over: cash, settings and costs are gone, and nothing brings them back (${language})`, async () => {
    const page = await open('#cash', language)
    await page.evaluate(() => {
      // Settings in a background tab and the open drawer give the take-over something to close.
      PH.ws?.openBg('settings')
      PH.ui.open('cash')
    })
    await page.evaluate(() => PH.changeUser())
    await cashierTakesOver(page)
    assert.deepEqual(await screens(page), ['pos', 'inventory', 'debts'])
    assert.deepEqual(await page.evaluate(() => PH.ws?.state.tabs.includes('cash')), false)
    assert.equal(await page.locator('#cuDrawer').isVisible(), false)

    await page.evaluate(() => TAV.go('cash'))
    await toast(page, other)
    await page.evaluate(() => PH.setTab('set', 'ui'))
    await page.evaluate(() => PH.ui.open())
    await toast(page, closed)
    assert.equal(await page.locator('#cuDrawer').isVisible(), false)

    await page.evaluate(() => TAV.go('inventory'))
    assert.equal(await page.locator('[data-b="stockVal"]').isVisible(), false)
    // This figure stays, so the other one is hidden by its right and not because the screen failed
    // to open.
    assert.equal(await page.locator('[data-b="lowN"]').isVisible(), true)
  })
}

test('neither the address nor a stored tab opens what is closed', async () => {
  // The address asks for closed things by every parameter at once: stored tabs, a settings tab,
  // the drawer, arranging and editing keys. Of the three tabs in `ws` only `debts` is left.
  const page = await open('&user=semra&ws=cash,settings,debts&tab=set:ui&cu=pos&arrange=1&keys=edit&dlg=keys#cash')
  const seen = await page.evaluate(() => [
    PH.ws?.state.tabs,
    document.body.matches('.cu-open'),
    PH.posDock?.editing(),
    PH.$('#dlg-keys [data-key-of]') !== null,
  ])
  assert.deepEqual(seen, [['pos', 'debts'], false, false, false])
})

test('a key on a control that has just closed does nothing, and half a dialog is not carried out', async () => {
  const page = await open('#pos')
  await page.evaluate(() => {
    PH.$('#v-pos .cu-btn')?.focus()
    // The next key is there before the page is drawn.
    ORG?.viewAs('semra')
    // `click()` fires even on an element that no longer shows, so the capturing listener of
    // `guardControls` has to stop it.
    PH.$('#v-pos .cu-btn')?.click()
  })
  await toast(page, 'This action is outside this role’s access')
  assert.equal(await page.locator('#cuDrawer').isVisible(), false)

  await page.evaluate(() => ORG?.viewAs())
  await page.locator('#posMore').click()
  await page.getByRole('menuitem', { name: 'Note on the sale' }).click()
  await page.keyboard.type('half')
  await page.evaluate(() => ORG?.viewAs('semra'))
  // The change of viewer closes the dialog, and the typed "half" must not end up in the sale's
  // note.
  assert.deepEqual(await page.evaluate(() => [PH.$('dialog[open]'), PH.sale().note ?? '']), [null, ''])
})

test('who loses a right at work is left with a page that goes on', async () => {
  const page = await open('&user=semra#pos')
  // Changes the role's row in place and announces it, as a change of the roles during work would.
  // The viewer stays the same, so what closes does so for the lost right alone.
  const grant = (sales: 0 | 1, custom: 0 | 1) =>
    page.evaluate(
      (row) => {
        Object.assign(ORG?.perm.cash ?? {}, row)
        ORG?.emit('change', 'roles')
      },
      { sales, custom },
    )
  await grant(1, 1)
  await page.evaluate(() => {
    PH.ui.open('pos')
    PH.posDock?.edit(true)
  })
  await grant(1, 0)
  assert.deepEqual(await page.evaluate(() => [PH.$('.cu-open'), PH.posDock?.editing()]), [null, false])

  // The number of lines in each sale, compared at the end to show that losing and regaining the
  // right left the sales as they were.
  const items = () => page.evaluate(() => PH.sales.map(({ lines }) => lines.length))
  const before = await items()
  await page.evaluate(() => PH.openDlg('cust'))
  await grant(0, 0)
  await page.locator('.nav-item[data-go="inventory"]').click() // an open dialog would be in the way
  // Getting the right back must not bring the closed dialog with it.
  await grant(1, 0)
  assert.deepEqual([await page.locator('dialog[open]').count(), await items()], [0, before])
})

test('neither another name of a screen nor an address goes round a closed tab or opener', async () => {
  const page = await emptyPage()
  await page.addInitScript(() => {
    document.addEventListener('DOMContentLoaded', () => {
      // The mark is on an opener and not on the dialog, and the address must still respect it. The
      // script is added before the page loads, so that the button is there when the address is
      // read.
      document.body.insertAdjacentHTML('beforeend', '<button data-dlg="chuser" data-cap="cost"></button>')
    })
  })
  await page.goto(`${address}pharmacy.html?lang=en&user=semra&dlg=chuser#inventory`)
  await toast(page, 'This action is outside this role’s access')
  assert.equal(await page.locator('dialog[open]').count(), 0)

  const shown = await page.evaluate(() => {
    const tabs =
      '<div data-panel="x:a" class="panel active"></div><div data-panel="x:b" class="panel" data-cap="cost"></div>'
    PH.$('#v-inventory')?.insertAdjacentHTML('beforeend', tabs)
    // A second name for the inventory screen that leads to the closed tab. `showTab` skips that
    // tab, so `x:a` stays on and the screen isn't left empty.
    PH.ROUTES.costs = ['inventory', 'x:b']
    TAV.go('costs')
    return [PH.tabOn('x:a'), PH.tabOn('x:b')]
  })
  assert.deepEqual(shown, [true, false])
})

test('a column of costs is gone from the table, its cards, its menu and its file', async () => {
  const page = await open('#inventory')
  await page.evaluate(() => {
    // Builds the head and the body row alike. The mark is on the third cell of each, as a column
    // has to be marked in all its rows.
    const row = (cell: string, [name, stock, cost, price]: string[]) =>
      `<tr><${cell}>${name}</${cell}><${cell}>${stock}</${cell}><${cell} data-cap="cost">${cost}</${cell}><${cell}>${price}</${cell}></tr>`
    const head = row('th', ['Item', 'Stock', 'Cost', 'Price'])
    const table = `<table class="tbl"><thead>${head}</thead><tbody>${row('td', ['Calzemira', '5', '777', '900'])}</tbody></table>`
    PH.$('#v-inventory')?.insertAdjacentHTML(
      'beforeend',
      `<div class="card" id="t"><div class="tbl-wrap">${table}</div></div>`,
    )
    PH.ui.set('g.tblmode', 'cards')
  })
  const card = page.locator('#t .cd-card')
  // Waits until the cost has been drawn. Otherwise the wait for its disappearance could succeed
  // before the cards exist.
  await card.getByText('777').waitFor()
  await page.evaluate(() => ORG?.viewAs('semra'))
  await card.getByText(/Cost|777/).waitFor({ state: 'detached' })
  assert.match(await card.innerText(), /Calzemira.*900/s)

  const download = page.waitForEvent('download')
  await page.evaluate(() => TAV.exportTables(PH.$('#t') as HTMLElement, 'stock'))
  const file = readFileSync(await (await download).path(), 'utf8')
  // The byte order mark at the start is taken off before comparing.
  assert.equal(file.replace('\ufeff', ''), '"Item","Stock","Price"\r\n"Calzemira","5","900"')
  await page.locator('#t [title="Columns"]:visible').click()
  assert.doesNotMatch(await page.locator('.cu-pop').innerText(), /Cost/)
})

test('a check that fails refuses', async () => {
  const page = await open('#inventory')
  await page.evaluate(() => {
    // Replaces the check with one that throws. The answer has to be the usual refusal, with the
    // screen unchanged.
    Object.assign(ORG as object, {
      can() {
        throw new Error('broken')
      },
    })
    TAV.go('cash')
  })
  await toast(page, 'This screen is outside this role’s access')
  assert.equal(await page.evaluate(() => document.body.dataset.view), 'inventory')
})

test('the staff of an account’s pharmacy', async () => {
  const page = await open('')
  const all = ['pos', 'inventory', 'cash', 'debts', 'settings']
  // Whoever has the account sets up its PC.
  const few = ['pos', 'inventory', 'debts', 'settings']
  const seen: Record<string, unknown> = {}
  for (const [role, wish] of Object.entries(staff)) {
    await signIn(page, wish)
    await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length)
    // Everyone is brought to the inventory, so that whether the stock's value shows depends on the
    // right and not on the screen.
    await page.evaluate(() => TAV.go('inventory'))
    seen[role] = [await screens(page), await page.locator('[data-b="stockVal"]').isVisible()]
  }
  assert.deepEqual(seen, { owner: [all, true], manager: [all, true], pharmacist: [few, false], cashier: [few, false] })
})
