/*
 * Drives the dock named `pos` in a real page, in Arabic and in English, by pointer and by
 * keyboard. Both tests start with `open`, then act through roles or raw mouse moves, and check
 * either the elements as they lie or the tree that `PH.dock` returns. Steps within a test build on
 * each other: the undo depths, widths and layouts expected later depend on what ran before.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { openPage } from '../../../journeys/web.ts'
import type {} from './dock.ts'

test('drag a panel, resize by keyboard, take it back, and find it all again', async () => {
  const page = await open('ar')
  await page.getByRole('button', { name: 'ترتيب', exact: true }).click()
  const tab = page.getByRole('tab', { name: 'البدائل' })
  await drag(page, 'stock', 'sale', 0.5, 0.9)
  assert.deepEqual(await page.evaluate(beside, ['sale', 'stock']), 'col')
  assert.equal(await page.evaluate(() => PH.dock.get('pos')?.undoDepth()), 1)

  // In Arabic the sale lies at the right, and its edge at its left.
  const edge = page.getByRole('separator', { name: /^الحد بين البيع/ }).last()
  // The sale now has an edge to stock below it and one beside its column. `last` takes the one
  // beside, whose gutter `lay` adds after those inside the column.
  const width = () => page.locator('[data-counter="sale"]').evaluate((panel) => panel.clientWidth)
  const wide = await width()
  await edge.focus()
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Shift+ArrowRight')
  const narrow = await width()
  // Two plain steps of 16 and one of 64 with Shift: 96 pixels less, as the right arrow shortens
  // the first neighbour when reading runs from right to left.
  assert.equal(wide - narrow, 16 + 16 + 64)

  // Keys less than 450 ms apart share one snapshot, so the first undo restores the width and the
  // second takes back the drag.
  await page.keyboard.press('Control+z')
  assert.equal(await width(), wide, 'a series of keys is one step')
  await page.keyboard.press('Control+z')
  assert.equal(await page.evaluate(beside, ['ix', 'stock']), 'tabs')

  // By keyboard alone: to the next place above, and there.
  await page.getByRole('tab', { name: 'الدفع' }).focus()
  // Control is needed only to pick the panel up; Enter then drops it at the place shown.
  await page.keyboard.press('Control+ArrowRight')
  await page.keyboard.press('Enter')
  const layout = await page.evaluate(() => JSON.stringify(PH.dock.get('pos')?.get()))
  // Both earlier steps were undone, so the keyboard move alone counts.
  assert.equal(await page.evaluate(() => PH.dock.get('pos')?.undoDepth()), 1)
  await page.keyboard.press('Escape')
  assert.equal(await tab.count(), 1, 'the tabs of a shared place stay')
  assert.equal(await page.getByRole('toolbar', { name: 'ترتيب اللوحات' }).count(), 0)

  await page.reload()
  await page.locator('#counter.dk-on').waitFor()
  assert.equal(await page.evaluate(() => JSON.stringify(PH.dock.get('pos')?.get())), layout)
})

test('a short press is a click, Escape gives a drag up, and a small window turns the dock off', async () => {
  const page = await open('en')
  const layout = () => page.evaluate(() => JSON.stringify(PH.dock.get('pos')?.get()))
  await page.getByRole('button', { name: 'Arrange' }).click()
  await page.getByRole('tab', { name: 'Alternatives' }).click()
  await page.getByText('Celecoxib').waitFor()
  const before = await layout()

  const { x, y } = await middle(page, '[data-dk-do="tab:ix"]')
  await page.mouse.move(x, y)
  await page.mouse.down()
  // Far beyond the 5 pixels that still count as a click, so the preview appears.
  await page.mouse.move(x - 300, y, { steps: 3 })
  await page.locator('.dk-prev').waitFor()
  await page.keyboard.press('Escape')
  // Back on the tab where the press began, the release would produce a click there, which `cancel`
  // has arranged to swallow.
  await page.mouse.move(x, y)
  await page.mouse.up()
  assert.equal(await layout(), before, 'nor does the release click the tab')
  // Escape ended the drag alone; arranging goes on.
  assert.ok(await page.evaluate(() => PH.dock.get('pos')?.editing()))

  await page.setViewportSize({ width: 800, height: 420 })
  await page.getByText('arranging ended').waitFor()
  assert.equal(await page.locator('#counter[class*="dk-"], #counter [data-dk]').count(), 0)
  await page.setViewportSize({ width: 1366, height: 768 })
  await page.locator('#counter.dk-on').waitFor()
  // The tree outlives the time the dock was off.
  assert.equal(await layout(), before)
})

async function open(language: 'ar' | 'en') {
  const page = await openPage(`dev/workplace.html?lang=${language}#pos`)
  await page.locator('#counter.dk-on').waitFor()
  return page
}

/** Takes a panel by its tab to a place of another one, in parts of its size. */
async function drag(page: Page, id: string, over: string, across: number, down: number) {
  const from = await middle(page, `[data-dk-do="tab:${id}"]`)
  const to = await page.locator(`[data-counter="${over}"]`).boundingBox()
  assert.ok(to)
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  // `across` counts from the left edge in both languages: 0.5 and 0.9 mean the middle, near the
  // bottom.
  await page.mouse.move(to.x + to.width * across, to.y + to.height * down, { steps: 3 })
  await page.mouse.up()
}

async function middle(page: Page, selector: string) {
  const box = await page.locator(selector).boundingBox()
  assert.ok(box)
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

/** How the two panels that share a split lie. */
function beside(pair: string[]) {
  // Runs inside the page from its source text, so it can't use anything else in this module.
  const [a, b] = pair.map((id) => document.querySelector<HTMLElement>(`[data-counter="${id}"]`) as HTMLElement)
  if (!a || !b) return 'gone'
  if (a.dataset.dk === 'bg' || b.dataset.dk === 'bg') return 'tabs'
  return a.offsetLeft === b.offsetLeft && a.offsetWidth === b.offsetWidth ? 'col' : 'row'
}
