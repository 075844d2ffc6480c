/*
 * Works the sales counter by keyboard and reads the result from the rows on the screen. The helper
 * basket turns each row into text such as 'warfarin 3 strip', so one comparison covers item,
 * amount, unit and order. The steps of a test build on each other: an undo at the end takes back
 * what was done further up.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type {} from '../app/assets/pharmacy/counter/counter.ts'
import { openPage } from './web.ts'

test('the keyboard finds items in both languages, changes their lines and takes changes back', async () => {
  const page = await open('?lang=en&cart=empty#pos')
  const { keyboard } = page
  await keyboard.press('F2')
  // The page is in English, yet the Arabic name finds the item.
  await keyboard.type('وارفارين')
  await keyboard.press('Enter')
  await keyboard.type('Ibuzelda')
  await keyboard.press('ArrowDown')
  await keyboard.press('ArrowDown')
  await keyboard.press('ArrowUp')
  await keyboard.press('Enter')
  assert.deepEqual(await basket(page), ['warfarin 1 pack', 'ibuprofen 1 pack'])
  // The field must be empty after a choice, or the next name would be typed onto the last one.
  assert.equal(await page.locator('#posSearch').inputValue(), '')

  // A near match must be chosen.
  await keyboard.type('omeprezole')
  await page.getByText('Similar names found').waitFor()
  await keyboard.press('Enter')
  assert.equal((await basket(page)).length, 2)
  await keyboard.press('ArrowDown')
  await keyboard.press('Enter')
  assert.equal((await basket(page)).at(-1), 'omeprazole 1 pack')

  const line = page.locator('[data-line="warfarin"]')
  await line.getByRole('button', { name: 'Strip' }).press('Enter')
  await line.getByRole('button', { name: 'More' }).press('Enter')
  await keyboard.press('Enter') // the focus stays on the button of the line drawn anew
  // The change of unit leaves the amount at 1, and the two presses of More make it 3.
  assert.equal((await basket(page))[0], 'warfarin 3 strip')
  await line.getByRole('combobox').focus()
  await keyboard.press('Enter')
  await keyboard.press('ArrowDown')
  await keyboard.press('Enter')
  await line.getByText('W2318').first().waitFor()
  assert.equal(await page.evaluate(() => PH.sale().lines[0]?.bn), 'W2318')

  await line.getByRole('button', { name: 'Less' }).focus()
  // The focus is in the warfarin line, but plus counts for the item added last: omeprazole goes
  // from 1 to 2.
  await keyboard.press('+')
  assert.equal((await basket(page)).at(-1), 'omeprazole 2 pack')
  // Unlike plus, Delete goes by the focus and removes the warfarin line.
  await keyboard.press('Delete')
  assert.deepEqual(await basket(page), ['ibuprofen 1 pack', 'omeprazole 2 pack'])
  // The first undo brings warfarin back in its old place with its 3 strips, the second takes
  // omeprazole from 2 back to 1.
  await keyboard.press('Control+z')
  await keyboard.press('Control+z')
  assert.deepEqual(await basket(page), ['warfarin 3 strip', 'ibuprofen 1 pack', 'omeprazole 1 pack'])
})

test('a held sale waits in its tab', async () => {
  const page = await open('?lang=en&cart=empty#pos')
  // An empty sale is not held; the page only says that there is nothing in it.
  await page.keyboard.press('F6')
  await page.getByText('This sale is empty').waitFor()
  await page.evaluate(() => PH.add('calcium'))
  await page.keyboard.press('F6')
  // Typing works without F2 here, since holding a sale leaves the focus in the search of the new
  // one.
  await page.keyboard.type('cetir')
  await page.keyboard.press('Enter')
  assert.deepEqual(await basket(page), ['cetirizine 1 pack'])
  await page.getByRole('button', { name: 'Sale 1' }).press('Enter')
  assert.deepEqual(await basket(page), ['calcium 1 pack'])
})

/** What the basket's rows show. */
async function basket(page: Page) {
  return page.evaluate(() =>
    PH.$$('#cartList .cline').map((line) => {
      // A row without a marked unit counts as sold by the pack.
      const unit = PH.$('.c-unit .active', line)?.dataset.unit ?? 'pack'
      return `${line.dataset.line} ${PH.$('.c-qty b', line)?.textContent} ${unit}`
    }),
  )
}

/**
 * The list has a child even when the basket is empty, so the wait is for the drawing and not for
 * an item.
 */
async function open(path: string): Promise<Page> {
  const page = await openPage(`pharmacy.html${path}`)
  await page.locator('#cartList > *').first().waitFor()
  return page
}
