/*
 * Drives the delivery table in a real browser, with keys sent as a scanner or as a person would
 * send them. `scan` types a code at once and `type` leaves time between keys; `enter` walks
 * through the fields of a row with Enter. Results are read from the inputs by `shown`, from the
 * messages and from the stock that the page holds in `PH`.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { openPage } from '../../../../../journeys/web.ts'
import type {} from '../../../../pages/pharmacy.ts'

/**
 * A length of 0 is falsy, so this goes on waiting until the page has set its mark.
 */
const ready = (page: Page) => page.waitForFunction(() => performance.getEntriesByName('ph:ready').length)

async function open() {
  const page = await openPage('pharmacy.html?lang=en&live=1#inventory')
  page.on('pageerror', (reason) => assert.fail(reason))
  await ready(page)
  return page
}

/** Nobody's own Enter comes as soon after a barcode as the second one of some scanners. */
async function scan(page: Page, code: string) {
  // No delay between the keys, unlike `type` below; the pause after Enter lets the page deal with
  // the code before the next step.
  await page.keyboard.type(code)
  await page.keyboard.press('Enter')
  await page.waitForTimeout(200)
}

/**
 * Slow enough to pass for a person's typing.
 */
const type = (page: Page, text: string) => page.keyboard.type(text, { delay: 50 })

async function enter(page: Page, ...texts: string[]) {
  // An empty text is a bare Enter: the field keeps what it has and the focus moves on.
  for (const text of texts) {
    await type(page, text)
    await page.keyboard.press('Enter')
    await page.waitForTimeout(160)
  }
}

const barcodes = (page: Page) => page.evaluate(() => PH.items().map(({ id }) => PH.P[id]?.bc ?? ''))

/**
 * One string per row, top row first. An empty field still leaves its space, so "3  2,000 2,500 "
 * has neither bonus nor expiry.
 */
const shown = (page: Page) =>
  page
    .locator('#entRows > tr')
    .evaluateAll((rows) =>
      rows.map((row) =>
        ['q', 'bonus', 'cost', 'price', 'exp']
          .map((name) => row.querySelector<HTMLInputElement>(`[data-ent="${name}"]`)?.value)
          .join(' '),
      ),
    )

const focused = (page: Page, field: string) => page.locator(`#entRows [data-ent="${field}"]:focus`).waitFor()

test('a delivery is scanned pack by pack: no barcode becomes a quantity, a price or an expiry', async () => {
  const page = await open()
  const [first = '', second = '', third = '', fourth = ''] = await barcodes(page)
  const packs = () =>
    page.evaluate((code) => PH.packs(PH.items().find(({ id }) => PH.P[id]?.bc === code)?.id ?? ''), first)
  const before = await packs()
  await scan(page, first)
  await focused(page, 'q')
  // An Arabic digit, followed by a scan in the same field: the row must keep 5, without the digits
  // of the next barcode.
  await type(page, '٥')
  await page.waitForTimeout(200)
  await scan(page, second)
  await enter(page, '3', '', '2000')
  await focused(page, 'price')
  await scan(page, third)
  await enter(page, '', '2', '', '')
  await focused(page, 'exp')
  await type(page, '05/2027')
  await page.waitForTimeout(200)
  await scan(page, fourth)
  // New rows go on top, so the fourth scan comes first and is skipped here.
  const [, bonusOnly, priced, counted] = await shown(page)
  assert.match(bonusOnly ?? '', / 2 .* 05\/27$/)
  assert.match(priced ?? '', /^3 {2}2,000 2,500 $/)
  assert.match(counted ?? '', /^5 /)
  assert.deepEqual(await page.locator('#entRows .typed').count(), 0, 'a suggested price stays one')

  // A medicine that already has a row gets no second one; the scan leads back to its quantity.
  await scan(page, first)
  assert.equal((await shown(page)).length, 4)
  await focused(page, 'q')
  // The optional fields are folded away, so the expiry is the last field and Enter there saves the
  // row.
  await enter(page, '6', '', '', '', '0528')
  await page.getByText(/Added to stock: .* 6 packs/).waitFor()
  assert.equal(await packs(), before + 6)
  await page.locator('#entQ:focus').waitFor()

  // The bonus-only row is complete and goes in. The second lacks an expiry and the fourth a
  // quantity, and the focus goes to the fourth because it is on top.
  await page.keyboard.press('Control+Enter')
  await page.getByText('1 saved, 2 still missing something').waitFor()
  await focused(page, 'q')
  await page.locator('#entRows').getByText('Enter a quantity or bonus').waitFor()
})

test('an unknown pack becomes an item, and an expired one needs a manager', async () => {
  const page = await open()
  await scan(page, '6291041500213')
  await focused(page, 'name')
  await enter(page, 'Zarolin')
  await focused(page, 'bc')
  // Enter on a barcode already looked up in vain moves on instead of searching again.
  await enter(page, '')
  await page.locator('#entRows [data-ent="cat"]').selectOption('gi')
  await page.locator('#entRows [data-ent="q"]').focus()
  await enter(page, '4', '', '1000', '', '0526')
  await page.locator('#expok-read:focus').waitFor()
  // Refusing the expired batch saves nothing and leads back to the expiry, where another can be
  // typed.
  await page.keyboard.press('Escape')
  await focused(page, 'exp')
  await page.keyboard.press('Control+A')
  await enter(page, '0528')
  await page.getByText('Added to stock: Zarolin · 4 packs').waitFor()
  assert.equal(await page.evaluate(() => PH.packs(PH.DB.drugs[0]?.id ?? '')), 4)

  await page.locator('#entManual').click()
  await focused(page, 'bc')
  await type(page, '6291041500220')
  assert.equal(await page.locator('#entRows [data-ent="bc"]').inputValue(), '6291041500220', 'no digit is cut off')

  await page.locator('#entRows [data-ent="q"]').focus()
  // Ctrl Enter doesn't leave the field, so the fraction has to be noticed by the shortcut itself.
  // The quantity is then emptied, hence the leading space below.
  await type(page, '12.5')
  await page.keyboard.press('Control+Enter')
  await page.locator('#entRows').getByText('Type a whole number, without a fraction').waitFor()
  assert.match((await shown(page))[0] ?? '', /^ /)
  await page.locator('#entQ').focus()
  await type(page, 'Zarolan')
  await page.getByText('Similar names — choose an item').waitFor()
  // With the similar names in view, Enter means none of them: a new item is started under the
  // typed name.
  await page.keyboard.press('Enter')
  await focused(page, 'cat')
  assert.equal(await page.locator('#entRows [data-ent="name"]').first().inputValue(), 'Zarolan')
})

test('typed rows come back after a reload, in their own window, and never once they are in stock', async () => {
  const page = await open()
  const [first = '', second = ''] = await barcodes(page)
  await scan(page, first)
  await enter(page, '5', '', '2000', '', '0528')
  await scan(page, second)
  await type(page, '7')
  // A second window of the same browser context shares its storage, yet must not show the rows of
  // the first.
  const other = await page.context().newPage()
  await other.goto(page.url())
  await ready(other)
  await page.reload()
  // Attached is enough, as the entry tab needn't be in view after the reload.
  await page.locator('#entRows > tr').waitFor({ state: 'attached' })
  assert.deepEqual(
    (await shown(page)).map((row) => row[0]),
    ['7'],
  )
  assert.deepEqual(await shown(other), [])
  await page.evaluate(() => TAV.go('inventory'))
  await page.evaluate(() => PH.setTab('inv', 'entry'))
  await page.locator('#entRows [data-ent="cost"]').fill('2000')
  await page.locator('#entRows [data-ent="exp"]').fill('05/28')
  await page.keyboard.press('Control+Enter')
  await page.getByText('Added to stock: 1 item').waitFor()
  await page.reload()
  await ready(page)
  // An empty table is also what the page shows before kept rows return, so they get time to
  // appear.
  await page.waitForTimeout(300)
  assert.deepEqual(await shown(page), [])
  await other.close()
})
