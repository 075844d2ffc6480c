/*
 * Drives the workspace page in a real browser with mouse and keyboard, to check that dragging, the
 * picker, the rail's flyout and folded segments work together. Each test opens its own page, with
 * the starting tabs in the address. Most results are compared as one string from opened, such as
 * "queue patients fees: patients|fees": the tabs in order, then the screens in the panes.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Locator, Page } from 'playwright-core'
import { openPage } from '../../../journeys/web.ts'
import type {} from './workspace.ts'

test('tabs and side-bar entries are dragged where they point, in Arabic', async () => {
  const page = await open('?ws=queue,patients,fees')
  const tab = (screen: string) => page.locator(`.ws-tab[data-ws="${screen}"]`)
  const entry = (screen: string) => page.locator(`.side .nav-item[data-go="${screen}"]`)

  await drag(tab('fees'), { x: 200, y: 400 })
  assert.equal(await opened(page), 'queue patients fees: patients|fees', 'the left half is the second')

  // Measured once and used again below: it stands for the second place in the bar, whichever tab
  // is there by then. Near its right edge means before it in Arabic.
  const second = await boxOf(tab('patients'))
  await drag(entry('schedule'), { x: second.x + second.width - 5, y: 24 })
  assert.equal(await opened(page), 'queue schedule patients fees: patients|schedule')

  // Escape comes after the tab has already moved, so fees is second although nothing was dropped.
  await drag(tab('fees'), { x: second.x + second.width - 5, y: 24 }, 'Escape')
  assert.equal(await opened(page), 'queue fees schedule patients: patients|schedule', 'Escape keeps the order')

  await drag(entry('reports'), { x: 200, y: 400 }, 'Escape')
  // The click must work again after the abandoned drag, whose own click was swallowed.
  await tab('queue').click()
  assert.equal(await opened(page), 'queue fees schedule patients: patients|queue', 'a press without a way is a click')
})

test('the keyboard alone finds a screen by its name in either language', async () => {
  const page = await open('?ws=queue,patients,fees')
  for (const [name, shown] of [
    ['REPORT', 'queue patients fees reports: reports'],
    ['مواعيد', 'queue patients fees reports schedule: schedule'],
  ] as const) {
    await page.locator('#wsAdd').focus()
    await page.keyboard.press('Enter')
    await page.keyboard.type(name)
    // With a single match, Enter opens it without an arrow key.
    assert.equal(await page.getByRole('option').count(), 1)
    await page.keyboard.press('Enter')
    assert.equal(await opened(page), shown)
  }
  await page.locator('#wsAdd').click()
  await page.keyboard.type('zzz')
  await page.getByText('لا شاشة بهذا الاسم').waitFor()
  await page.keyboard.press('Escape')
  assert.ok(await page.locator('#wsAdd').evaluate((button) => button === document.activeElement))
})

test('a group opens beside the rail, by pointer and by keyboard', async () => {
  const page = await open('?mini=1&ws=queue,patients')
  const group = page.locator('.nav-group').first()
  const flyout = page.getByRole('menu', { name: 'المال' })
  await group.hover()
  const [rail, menu] = [await boxOf(page.locator('.side')), await boxOf(flyout)]
  // In Arabic the rail is on the right, so the flyout's right edge lies 6 left of it. Rounded, as
  // boxes may have fractions.
  assert.equal(Math.round(menu.x + menu.width), Math.round(rail.x) - 6)
  // With Ctrl the screen gets a tab, but the pane keeps showing patients.
  await flyout.getByRole('menuitem', { name: 'الأجور' }).click({ modifiers: ['Control'] })
  assert.equal(await opened(page), 'queue patients fees: patients')

  await group.focus()
  await page.keyboard.press('ArrowDown')
  // The flyout lies to the left, so the right arrow leads back to the rail.
  await page.keyboard.press('ArrowRight')
  await flyout.waitFor({ state: 'hidden' })
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  assert.equal(await opened(page), 'queue patients fees: fees')
})

test('segments without room are chosen from a menu', async () => {
  // Split at this width, the filter has too little room for all its segments.
  const page = await open('?lang=en&split=queue,fees', 1100)
  const filter = page.locator('#queueFilter')
  const more = filter.locator('.ws-more')
  await more.focus()
  await page.keyboard.press('Enter')
  const choice = page.locator('#wsOvMenu').getByRole('menuitem').last()
  // The first span holds the name without the count.
  const name = (await choice.locator('span').first().innerText()).trim()
  await page.keyboard.press('End')
  await page.keyboard.press('Enter')
  // Attached, not visible: the chosen segment may still be folded. Focus is then on the "More"
  // button, so the next check asks only for focus inside the row.
  await filter.locator('.active', { hasText: name }).waitFor({ state: 'attached' })
  assert.ok(await filter.evaluate((row) => row.contains(document.activeElement)))

  await page.setViewportSize({ width: 1900, height: 768 })
  await more.waitFor({ state: 'hidden' })
})

const open = (query: string, width?: number) => openPage(`dev/workplace.html${query}`, { width })

/** The tabs, then what the panes show. */
function opened(page: Page) {
  return page.evaluate(() => {
    const { tabs = [], panes = [] } = PH.ws?.state ?? {}
    return `${tabs.join(' ')}: ${panes.filter(Boolean).join('|')}`
  })
}

async function drag(from: Locator, to: { x: number; y: number }, key?: string) {
  const { mouse, keyboard } = from.page()
  await from.hover()
  await mouse.down()
  // Several steps, so that the page sees moves on the way and not just the last point.
  await mouse.move(to.x, to.y, { steps: 4 })
  if (key) await keyboard.press(key)
  await from.page().evaluate(() => new Promise((done) => setTimeout(done))) // a person is never that fast
  await mouse.up()
}

async function boxOf(element: Locator) {
  const box = await element.boundingBox()
  // An element that isn't visible has no box; this fails at once instead of giving wrong
  // coordinates.
  assert.ok(box)
  return box
}
