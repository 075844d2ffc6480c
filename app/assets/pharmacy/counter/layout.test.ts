/*
 * Opens the pharmacy page in a real browser and measures what can be seen, since hidden controls
 * can't be found from the styles alone. The tests change the window or the settings, let the
 * layout settle and then ask covered which controls are not whole. A measurement taken before
 * settle could still see the old places. The last test checks letters, a filter bar and a table by
 * their pictures and widths.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { openPage } from '../../../../journeys/web.ts'
import type {} from './counter.ts'

/** What a sale is made with. */
const SALE = [
  '#posSearch',
  '.grand > output',
  '#pRec',
  '#payOk',
  '#payType button',
  '.due',
  '[data-act="park"]',
  '#posMore',
]

/**
 * Settings by path, as PH.ui.set takes them; the test sets each before measuring and clears it
 * afterwards.
 */
const START = { 'pos.side': 'start' }
const BELOW = { 'pos.dock': { t: { d: 'col', k: [{ p: ['sale'] }, { p: ['pay'] }], s: [1, '236px'] } } }

/** With the least number of basket lines that show whole. */
const windows: [width: number, height: number, lines: number, settings?: object, beside?: 'beside'][] = [
  [1366, 768, 3],
  [1366, 700, 3],
  [1366, 640, 3],
  [1280, 720, 3],
  [1920, 1080, 3],
  [900, 570, 1],
  [1366, 768, 3, START],
  [1366, 640, 3, { 'g.font': 's' }],
  [1366, 700, 3, { 'g.font': 'l' }],
  [1366, 640, 3, { 'g.density': 'compact' }],
  [1920, 1080, 3, BELOW],
  [1366, 768, 3, {}, 'beside'],
  [1366, 768, 3, START, 'beside'],
  [1280, 720, 2, {}, 'beside'],
]

// One page serves all windows, so each round has to put back what it changed before the next
// begins.
test('in every window all that a sale is made with shows, also while a message does', async () => {
  const page = await open()
  await page.evaluate(() => {
    PH.sale().disc = { type: 'pct', v: 5 }
    PH.renderPOS()
  })
  // Collected rather than asserted one by one, so that a single run names every window that fails,
  // with its measurements.
  const faults: unknown[] = []
  for (const [width, height, least, settings = {}, beside] of windows) {
    await page.setViewportSize({ width, height })
    await page.evaluate(
      ([settings, beside]) => {
        // The settings and the second view come first and the message last, so that the
        // measurement is made with the message on the page.
        for (const [path, value] of Object.entries(settings)) PH.ui.set(path, value)
        if (beside) PH.ws?.sideBySide('settings')
        TAV.toast('تمت')
      },
      [settings, beside] as const,
    )
    await settle(page)
    const hidden = await covered(page, SALE)
    const lines = await page.evaluate(() => {
      const { bottom } = (PH.$('#cartList') as Element).getBoundingClientRect()
      // A line counts only if its lower edge is inside the list; one pixel is allowed for
      // fractions. With the list ending at 500, a line ending at 500.6 counts and one ending at
      // 502 doesn't.
      return PH.$$('#cartList .cline').filter((line) => line.getBoundingClientRect().bottom <= bottom + 1).length
    })
    if (hidden.length || lines < least) faults.push({ width, height, settings, beside, hidden, lines })
    // Closes the other view and clears the settings, or the next window would be measured with
    // this one's layout.
    await page.evaluate((settings) => {
      PH.ws?.closeOthers('pos')
      for (const path of Object.keys(settings)) PH.ui.set(path, null)
    }, settings)
  }
  assert.deepEqual(faults, [])

  // Too narrow for both: the payment lies below the sale, and the amount comes above its button.
  await page.setViewportSize({ width: 1110, height: 700 })
  await page.evaluate(() => PH.ws?.sideBySide('settings'))
  await settle(page)
  assert.deepEqual(await covered(page, ['#posSearch', '.complete > .sum']), [])
  // Enter in the search has to bring the focus to the amount field, and that field must then show
  // whole together with the button.
  await page.locator('#posSearch').press('Enter')
  await settle(page)
  assert.deepEqual(await covered(page, ['#pRec:focus', '#payOk']), [])
})

test('the Customise drawer leaves the payment in sight and the focus in its lists; Escape closes it under a message', async () => {
  const page = await open()
  const { keyboard } = page
  await page.evaluate(() => PH.ui.open('pos'))
  await settle(page)
  assert.deepEqual(await covered(page, SALE), [])
  const role = page.locator('#cuDrawer [data-cu-role]')
  await role.focus()
  // Opens the list of roles, moves down by one and chooses, by keyboard alone.
  for (const key of ['Enter', 'ArrowDown', 'Enter']) await keyboard.press(key)
  // The focus must be back on the role list once it has closed; if the change of role took it
  // elsewhere, this wait would time out.
  await page.waitForFunction(() => document.activeElement?.matches('[data-cu-role]:not(:open)'))
  assert.notEqual(await role.inputValue(), 'manager')
  // The message is shown before Escape is pressed, to prove that it doesn't take the key from the
  // drawer.
  await page.evaluate(() => TAV.toast('تمت'))
  await keyboard.press('Escape')
  await page.locator('#cuDrawer').waitFor({ state: 'hidden' })
})

test('a final ي keeps its dots; an opened filter bar wraps; columns of figures share the room of a table', async () => {
  const page = await open()
  const search = page.locator('#posSearch')
  // Sets the value directly and photographs the field, with no search started by typing.
  const picture = async (text: string) => {
    await search.evaluate((input: HTMLInputElement, text) => Object.assign(input, { value: text }), text)
    return search.screenshot()
  }
  const dotted = await picture('في')
  // The two words differ only in the dots of the last letter. Equal pictures would mean that the
  // font draws both alike.
  assert.ok(!dotted.equals(await picture('فى')))

  await page.setViewportSize({ width: 1000, height: 768 })
  await page.evaluate(() => {
    // Five of these in one bar are meant to need more room than a window of 1000 pixels gives, so
    // the bar must wrap.
    const choice = '<select class="in"><option>كل المجهزين والمذاخر</option></select>'
    PH.$('#v-inventory')?.insertAdjacentHTML(
      'afterbegin',
      `<section class="card" id="t"><div class="fbar"><label class="in search"><input></label>
        <div class="seg" data-single><button class="active">الكل</button><button>متوفر</button></div>${choice.repeat(5)}</div>
      <div class="tbl-wrap"><table class="tbl">
        <thead><tr><th>الصنف</th><th>المذخر</th><th class="num">الكمية</th><th class="num">السعر</th></tr></thead>
        <tbody><tr><td>باراسيتامول</td><td>مذخر النور</td><td class="num">12</td><td class="num">750</td></tr></tbody></table></div></section>`,
    )
    // The section is inserted first, so that the redraw finds it. Its markup has no .fb-tg button,
    // so the page has to add the one clicked next.
    TAV.go('inventory')
    PH.renderAll()
  })
  await page.locator('#t .fb-tg').click()
  await settle(page)
  // A bar that didn't wrap would be wider inside than its own box.
  assert.ok(await page.locator('#t .fbar').evaluate((bar) => bar.scrollWidth <= bar.clientWidth))
  // The third heading is the quantity, the first column of figures. If it were absent the width
  // would count as 0 and the test would fail.
  const [, , count = 0] = await page.locator('#t th').evaluateAll((cells) => cells.map((cell) => cell.clientWidth))
  assert.ok(count > 150, `${count} px`)
})

async function open() {
  const page = await openPage('pharmacy.html?lang=ar#pos')
  // The payment button serves as the sign that the counter is drawn.
  await page.locator('#payOk').waitFor()
  return page
}

/** Panels are placed in the frame after a change of size. */
const settle = (page: Page) =>
  page.evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(done)))))

/** Which of them don't show whole: a corner lies under something else, or outside. */
function covered(page: Page, selectors: string[]) {
  // The function runs inside the page and can't see this file's variables, so the selectors are
  // handed over as an argument.
  return page.evaluate((selectors) => {
    // Tests four points, 6 pixels in from the corners, where rounded corners don't matter. The
    // topmost element at each must be this one or lie within it. Outside the window there is no
    // such element, which counts as covered.
    const isWhole = (element: Element) => {
      const { left, right, top, bottom } = element.getBoundingClientRect()
      return [left + 6, right - 6].every((x) =>
        [top + 6, bottom - 6].every((y) => element.contains(document.elementFromPoint(x, y))),
      )
    }
    return selectors.filter((selector) => {
      // Invisible matches are passed over, but a selector with no visible match at all is
      // reported, so a control that has vanished can't go unnoticed.
      const shown = PH.$$(selector, PH.$('#v-pos') as Element).filter((each) => each.checkVisibility())
      return !shown.length || !shown.every(isWhole)
    })
  }, selectors)
}
