/*
 * Works the tables of a development page in the browser: choosing columns, turning into cards,
 * saving to a file and the pane beside a wide list. Each test opens one view through the local
 * open, which waits for its visible table. The width decides the form, with cards at 800 and the
 * side pane tried at 2000, so tests change or choose it to move between them.
 */
import assert from 'node:assert/strict'
import { readFileSync } from 'node:fs'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { openPage } from './web.ts'

test('the keyboard hides and moves columns, and they stay so', async () => {
  const page = await open('bills')
  // A function, since the headings are read again after each change; hidden columns are left out.
  const head = () => page.locator('#billsCols th:visible').allInnerTexts()
  const first = ['Date', 'Number', 'Patient', 'Payment', 'Cashier', 'Status', 'Amount (IQD)', '']
  assert.deepEqual(await head(), first)

  await page.getByRole('button', { name: 'Columns' }).press('Enter')
  const columns = page.getByRole('dialog', { name: 'Table columns' })
  // The date column cannot be hidden, so its box is locked.
  assert.ok(await columns.getByLabel('Date').isDisabled())
  await columns.getByLabel('Payment').press('Space')
  await page.waitForFunction(() => document.activeElement?.matches('[data-id="3"]'))
  const up = columns.locator('.cu-col', { hasText: 'Status' }).getByRole('button', { name: 'Up' })
  // The hidden Payment column still counts as a step. The first press takes Status above Cashier,
  // the second above Payment, so it ends up after Patient.
  await up.press('Enter')
  await up.press('Enter') // the focus has stayed on it
  // Closing has to give the focus back to the button that opened the dialog, or a keyboard user
  // would lose the place.
  await page.keyboard.press('Escape')
  await page.waitForFunction(() => document.activeElement?.matches('.cu-tgear'))
  const changed = ['Date', 'Number', 'Patient', 'Status', 'Cashier', 'Amount (IQD)', '']
  assert.deepEqual(await head(), changed)

  // Rows that the screen draws later, and the page after it is loaded again.
  await page.getByPlaceholder('Number or name').fill('INV-1839')
  const cells = page.locator('#salesBody > tr[data-key="INV-1839"] > td:visible')
  // The fourth and fifth visible cells must be status and cashier: cells follow the new order just
  // as the headings do.
  assert.deepEqual((await cells.allInnerTexts()).slice(3, 5), ['To settle', 'Rafal Kinani'])
  await page.reload()
  await page.locator('.cu-tgear:visible').waitFor()
  assert.deepEqual(await head(), changed)
})

test('a narrow window turns the table into cards and back; what is chosen and typed survives', async () => {
  const page = await open('prices')
  const row = page.locator('#pricesRows > tr').nth(1)
  await row.getByRole('checkbox').check()

  await page.setViewportSize({ width: 800, height: 768 })
  const card = page.locator('#v-prices .cd-card').nth(1)
  await card.waitFor()
  assert.ok(await page.locator('#pricesRows').isHidden())
  // The box was checked in the table row; its card must show the same choice, by the box and by
  // the class.
  assert.ok(await card.getByRole('checkbox').isChecked())
  assert.match((await card.getAttribute('class')) ?? '', /\bsel\b/)

  await card.getByRole('checkbox').uncheck()
  await page.locator('#v-prices .cd-card.sel').waitFor({ state: 'detached' })
  const price = card.getByLabel('Price')
  await price.fill('9,250')
  await price.press('Enter')
  // Entering a price may draw the cards again, and the focus must still be in a price field
  // afterwards.
  await page.waitForFunction(() => document.activeElement?.matches('.cd-card input[aria-label="Price"]'))
  await page.getByLabel('Sort by').selectOption('Stock')
  await page.getByRole('button', { name: 'Reverse the order' }).press('Enter')
  assert.match(await page.locator('#v-prices .cd-card').first().innerText(), /Stock\s+259/)

  await page.setViewportSize({ width: 1366, height: 768 })
  await page.locator('#pricesRows').waitFor()
  // Typed text is in the value property, not in the markup. The order has changed by now, so the
  // price is sought among all drawn rows and not at its old position.
  const prices = await page
    .locator('#pricesRows input[aria-label="Price"]')
    .evaluateAll((fields) => fields.map((field) => (field as HTMLInputElement).value))
  assert.equal(prices.filter((value) => value === '9,250').length > 0, true)
  assert.equal(await page.locator('#v-prices .cd-card').count(), 0)
})

test('a long list is saved whole, also what was never scrolled to', async () => {
  // Once as a table and once as cards: the saved file must be the same length in both forms.
  for (const width of [1366, 800]) {
    const page = await open('prices', width)
    // The wait begins before the export, or a quick download would be missed.
    const saved = page.waitForEvent('download')
    await page.evaluate("TAV.exportTables(document.querySelector('#v-prices'), 'prices')")
    const lines = readFileSync(await (await saved).path(), 'utf8')
      .trim()
      .split('\n')
    // 2000 lines are medicines, matched by name, strength and code; the other two are not.
    assert.equal(lines.length, 2002)
    assert.equal(lines.filter((line) => /^"","\w+ \d+ mg","M\d+"/.test(line)).length, 2000)
  }
})

test('beside a wide list stands the chosen record, which a press opens only there', async () => {
  const page = await open('bills', 2000)
  const pane = page.getByRole('complementary', { name: 'Details of the selected row' })
  assert.match(await pane.innerText(), /INV-1840/)
  await page.locator('[data-key="INV-1838"] b').first().click()
  assert.match(await pane.innerText(), /INV-1838[\s\S]*Um Kulthum Zaidi/)
  await page.keyboard.press('ArrowDown')
  // The arrow moves the choice one row down, from 1838 to 1837, and the pane follows.
  assert.match(await pane.innerText(), /INV-1837/)
  // Up to here choosing has only filled the pane; no record was opened.
  assert.equal(await page.getByText('Invoice INV').count(), 0)

  // The same record stays chosen where another takes its place in the list.
  await page.getByRole('button', { name: 'To settle 13' }).click()
  // The chosen 1837 is not in the filtered list, so the pane shows 1839 meanwhile. With all rows
  // back it returns to 1837 without another press.
  await page.waitForFunction(() => document.querySelector('.cd-side')?.textContent?.includes('INV-1839'))
  await page.getByRole('button', { name: 'All 40' }).click()
  await page.waitForFunction(() => document.querySelector('.cd-side')?.textContent?.includes('INV-1837'))
  await pane.getByRole('button', { name: 'Open the record' }).click()
  await page.getByText('Invoice INV-1837').waitFor()
})

async function open(view: string, width = 1366): Promise<Page> {
  const page = await openPage(`dev/workplace.html?lang=en&long#${view}`, { width })
  // The view's table is drawn after loading, and headings are read without waiting, so it has to
  // be visible first.
  await page.locator(`#v-${view} [data-cu-tbl]:visible`).waitFor()
  return page
}
