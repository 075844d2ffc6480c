/*
 * Works the drawer and the Appearance page in a browser, mostly by focus and key presses, and
 * checks what a person would then see. The steps share one page and build on each other: the
 * reload has to bring back the tabs arranged just before it, and a link is locked before the role
 * is previewed.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Locator } from 'playwright-core'
import { address, openPage } from '../../../journeys/web.ts'

test('the keyboard hides and moves what a screen shows; locks hold while a role is previewed', async () => {
  const page = await openPage('dev/workplace.html?lang=en#fees')
  const fees = page.locator('#v-fees')
  const drawer = page.getByRole('complementary', { name: 'Customise the screen' })
  // Focuses the control first, because the key goes to whatever has the focus.
  const press = async (control: Locator, key: string) => {
    await control.focus()
    await page.keyboard.press(key)
  }
  const tabs = () => fees.locator('.tabs > .tab:visible').allInnerTexts()
  assert.deepEqual(await tabs(), ['Today', 'This month', 'Owed'])

  await press(fees.getByRole('button', { name: 'Customise' }), 'Enter')
  await press(drawer.getByRole('switch', { name: 'This month' }), 'Space')
  assert.deepEqual(await tabs(), ['Today', 'Owed'])
  await press(drawer.getByRole('button', { name: 'Up: Owed' }), 'Enter')
  // Pressed without focusing again, so the focus has to outlast the redraw. Two steps are needed
  // because the hidden tab keeps its place: Today, This month, Owed becomes Today, Owed, This
  // month, and then Owed comes first.
  await page.keyboard.press('Enter')
  assert.deepEqual(await tabs(), ['Owed', 'Today'])
  // At the top its button went out: the focus stays with the item.
  assert.equal(await page.evaluate(() => document.activeElement?.ariaLabel), 'Down: Owed')
  await page.keyboard.press('Escape')
  assert.equal(await page.evaluate(() => document.activeElement?.getAttribute('data-cu-open')), 'fees')
  await page.reload()
  assert.deepEqual(await tabs(), ['Owed', 'Today'])

  await page.goto(`${address}dev/workplace.html?lang=en#settings`)
  await press(page.getByRole('button', { name: 'Appearance' }), 'Enter')
  const links = page.locator('.cu-cards')
  await page.getByRole('combobox', { name: 'Role' }).selectOption('Secretary')
  await press(links.getByRole('button', { name: 'Lock for this role: Reports' }), 'Enter')
  await press(page.getByRole('switch', { name: 'Preview this role’s layout' }), 'Space')
  assert.equal(await links.getByRole('switch', { name: 'Reports' }).isDisabled(), true)
  // The lock has to hold for a direct call as well, not just for the disabled switch.
  assert.equal(await page.evaluate(`PH.ui.toggle('nav', 'items', 'reports')`), false)
  await page.getByText('The manager has locked this item for this role').waitFor()
  // An item without a lock can still be hidden in the preview, while the locked one stays in the
  // side bar.
  await press(links.getByRole('switch', { name: 'Patients' }), 'Space')
  const side = page.locator('.side-nav')
  await side.getByRole('link', { name: 'Patients' }).waitFor({ state: 'hidden' })
  await side.getByRole('link', { name: 'Reports' }).waitFor()
})
