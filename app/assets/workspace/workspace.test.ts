/*
 * Drives a real page in a browser and checks the tabs and panes of the workspace from outside, by
 * keys, clicks and the address. A test opens the page with a query that sets the starting tabs,
 * acts on it, and compares the text that `look` reads from the DOM. The steps inside a test build
 * on one another, so moving one changes what the later ones expect.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { address, openPage } from '../../../journeys/web.ts'
import type {} from '../toolkit/toolkit.ts'
import type {} from './workspace.ts'

test('two screens side by side, by keyboard in Arabic, also after a restart', async () => {
  const page = await open('?lang=ar&split=queue,patients&ws=fees')
  const divider = page.getByRole('separator', { name: 'الفاصل بين الشاشتين' })
  const [queue, patients] = [page.locator('#v-queue'), page.locator('#v-patients')]
  // In Arabic the page runs from right to left, so the first pane has the larger x.
  assert.ok((await left(queue)) > (await left(patients)), 'the first screen stands at the right')

  const width = await widthOf(queue)
  await divider.focus()
  await page.keyboard.press('ArrowLeft')
  await page.keyboard.press('Shift+ArrowLeft')
  assert.equal(await divider.getAttribute('aria-valuenow'), '62')
  assert.ok((await widthOf(queue)) > width, 'the divider went to the left')

  // `first()` is needed because a locator that matches several fields would make `focus` throw.
  // Focus inside a pane is enough to make it the focused one, and the address follows.
  await patients.getByRole('searchbox').or(patients.getByRole('textbox')).first().focus()
  assert.equal(new URL(page.url()).hash, '#patients')

  // This address has no query and no hash, so tabs, split, ratio and focus can only come from the
  // stored record.
  await page.goto(`${address}dev/workplace.html`)
  assert.equal(await look(page), 'queue fees patients: queue|[patients]')
  assert.equal(await divider.getAttribute('aria-valuenow'), '62')

  // 1000 is below the 1100 pixels of `narrow`, so only the focused screen stays shown. The change
  // arrives as an event, hence the wait before looking.
  await page.setViewportSize({ width: 1000, height: 768 })
  await queue.waitFor({ state: 'hidden' })
  assert.equal(await look(page), 'queue fees patients: [patients]')
})

test('keys move through the tabs the way they point', async () => {
  const page = await open('?lang=ar&ws=patients,fees#queue')
  // Left means onward in Arabic. Alt+5 finds no fifth tab and changes nothing, and stepping past
  // either end wraps round. Alt+w on the last tab shows its neighbour patients, not queue, which
  // was shown just before.
  const steps: [keys: string, shown: string][] = [
    ['Alt+Control+ArrowLeft', 'queue patients fees: [patients]'],
    ['Alt+3', 'queue patients fees: [fees]'],
    ['Alt+5', 'queue patients fees: [fees]'],
    ['Alt+Control+ArrowLeft', 'queue patients fees: [queue]'],
    ['Alt+Control+ArrowRight', 'queue patients fees: [fees]'],
    ['Alt+w', 'queue patients: [patients]'],
  ]
  for (const [keys, shown] of steps) {
    await page.keyboard.press(keys)
    assert.equal(await look(page), shown, keys)
  }

  await page.getByRole('tab', { name: 'ملفات المرضى' }).focus()
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Enter')
  assert.equal(await look(page), 'queue patients: [queue]')
  assert.equal(await page.locator(':focus').getAttribute('data-ws'), 'queue')
  await page.keyboard.press('Alt+w')
  await page.getByText('قائمة اليوم تبقى مفتوحة').waitFor()

  // Alt+2 would show patients here, so an unchanged queue proves that the key was ignored.
  await page.evaluate(() => document.documentElement.classList.add('mlocked'))
  await page.keyboard.press('Alt+2')
  assert.equal(await look(page), 'queue patients: [queue]', 'the keys rest under the lock')
})

test('names follow the language, and screens the viewer', async () => {
  const page = await open('?lang=ar&split=queue,patients&ws=fees')
  await page.evaluate(() => TAV.setLang('en'))
  await page.getByRole('tab', { name: 'Fees' }).click()
  await page.getByRole('button', { name: 'Close this side — Patients' }).click()
  assert.equal(await look(page), 'queue fees patients: [fees]')

  // The workspace calls `PH.navDenied` anew at each check, so replacing it works at once. The open
  // tab stays, as nothing calls `closeDenied`.
  await page.evaluate(() => {
    PH.navDenied = (screen) => screen === 'patients'
    TAV.go('patients')
  })
  await page.getByText('This screen is outside this role’s access').waitFor()
  assert.equal(await look(page), 'queue fees patients: [fees]')
})

const open = (query: string) => openPage(`dev/workplace.html${query}`)

/** Tabs, then what is shown, the focused screen in brackets. */
const look = (page: Page) =>
  page.evaluate(() => {
    const name = (view: Element) => view.id.slice(2)
    // Sorted by pane, because the order in the document need not be the order on the screen.
    const shown = [...document.querySelectorAll('.ws-p0, .ws-p1')].sort((a, b) =>
      a.matches('.ws-p0') ? -1 : b ? 1 : 0,
    )
    const tabs = [...document.querySelectorAll<HTMLElement>('.ws-tab')].map((tab) => tab.dataset.ws)
    return `${tabs.join(' ')}: ${shown.map((view) => (view.matches('.ws-foc') ? `[${name(view)}]` : name(view))).join('|')}`
  })

/**
 * A hidden element has no box and counts as 0.
 */
const left = async (element: ReturnType<Page['locator']>) => (await element.boundingBox())?.x ?? 0
const widthOf = async (element: ReturnType<Page['locator']>) => (await element.boundingBox())?.width ?? 0
