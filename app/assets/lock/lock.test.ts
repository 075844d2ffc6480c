/*
 * Drives the PIN pad and the lock in a real browser, on a page made for trying them. Each test
 * calls open, which gives it a browser context of its own, so no storage passes from one test to
 * another, and a clock that it can stop and move. A script put in before the page's own collects
 * in heard what reaches the window, and begins a new list at every load. The tests then compare
 * what is shown, what has the focus and what was heard.
 */
import assert from 'node:assert/strict'
import { type TestContext, test } from 'node:test'
import type { Page } from 'playwright-core'
import { address, browser } from '../../../journeys/web.ts'
import type {} from '../toolkit/toolkit.ts'
import type {} from './lock.ts'
import { PIN_PAUSE, SCAN_REST } from './pin-pace.rules.ts'

test('the PIN pad takes Arabic digits and asks one person', async (t) => {
  const page = await open(t, 'ar')
  const pad = page.getByRole('dialog', { name: 'أدخل الرمز' })
  await page.getByRole('button', { name: 'رمز كريم' }).click()
  await pad.getByText('كريم السعدي').waitFor()
  await page.keyboard.type('٩٩٩')
  assert.equal(await pad.locator('.mlock-pin').inputValue(), '999')
  // The fourth digit completes the PIN: it is judged without Enter, and the field is emptied for
  // the next try.
  await page.keyboard.type('٩')
  await pad.getByText('الرمز غير صحيح').waitFor()
  assert.equal(await pad.locator('.mlock-pin').inputValue(), '')

  await page.keyboard.press('Escape')
  assert.equal(await pad.count(), 0)
  // Playwright sends Arabic digits as input events alone and Escape as a key, so the list has to
  // watch both kinds to prove this.
  assert.deepEqual(await page.evaluate(() => heard), [], 'the page hears no key of the pad')

  await page.getByRole('button', { name: 'رمز كريم' }).click()
  for (const digit of '1234') await pad.getByRole('button', { name: digit }).click()
  // Without exact, the message for a wrong PIN would match as well, since it contains this word.
  await page.getByText('صحيح', { exact: true }).waitFor()
  assert.equal(await pad.count(), 0)
})

test('five wrong PINs make one person wait', async (t) => {
  const page = await open(t, 'en')
  // The clock stands still from here, so the seconds left can be compared exactly.
  await page.clock.pauseAt(new Date('2026-11-09T10:00:00Z'))
  const field = page.locator('.mlock-pin')
  const error = page.locator('.mlock-e')
  await page.getByRole('button', { name: 'PIN of Salma' }).click()
  for (let turn = 0; turn < 5; turn++) {
    assert.ok(await field.isEnabled())
    await page.keyboard.type('9999')
    // Lets the pause after a typed PIN pass, so that this try is counted before the next begins.
    await page.clock.runFor(PIN_PAUSE)
  }
  assert.equal(await error.textContent(), 'Too many tries for Dr. Salma Rawi — wait 30 s')
  assert.ok(await field.isDisabled())

  await page.getByRole('button', { name: 'Cancel' }).last().click()
  await page.getByRole('button', { name: 'PIN of Karim' }).click()
  // The wait belongs to Salma alone, and hers runs on while the pad asks somebody else: 30 s less
  // 10 s leaves 20 s.
  assert.ok(await field.isEnabled())
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'PIN of Salma' }).click()
  await page.clock.runFor(10_000)
  assert.equal(await error.textContent(), 'Too many tries for Dr. Salma Rawi — wait 20 s')
  await page.clock.runFor(20_000)
  assert.ok(await error.isHidden())
  // Begins with the right PIN on purpose: the digits that follow without a pause must keep 1234
  // from being taken.
  await page.keyboard.type('12345678')
  await page.clock.runFor(SCAN_REST)
  assert.equal(await error.textContent(), 'That was a barcode, not a PIN')
  await page.keyboard.type('1234')
  await page.clock.runFor(PIN_PAUSE)
  await page.getByText('Right').waitFor()
})

test('nothing gets past the lock', async (t) => {
  const page = await open(t, 'en')
  const lock = page.locator('.mlock')
  const focused = () => page.evaluate(() => document.activeElement?.className)
  // Going there and back leaves an entry ahead in the history, which goForward needs further down.
  await page.goto(`${page.url()}#two`)
  await page.goBack()
  await page.evaluate(() => document.querySelector<HTMLDialogElement>('#dlg-news')?.showModal())
  // Clicked by script, because the open modal dialog keeps the mouse from the rest of the page.
  await page.evaluate(() => document.querySelector<HTMLElement>('[data-ask="lock"]')?.click())
  assert.ok(await page.evaluate(() => TAVLOCK.locked() && document.documentElement.matches('.mlocked')))
  assert.equal(await page.locator('#dlg-news').getAttribute('open'), null)

  // Twice, because Chromium may close a modal dialog at a second Escape even where the first was
  // held back.
  await page.keyboard.press('Escape')
  await page.keyboard.press('Escape')
  await page.keyboard.press('F2')
  const address = page.url()
  await page.goForward()
  // Going forward has to end at the address that the locked page had before.
  await page.waitForURL(address)
  // The page's own code may still move, focus and open things under the lock; none of it may show
  // or keep the focus.
  await page.evaluate(() => {
    TAV.go('two')
    document.querySelector<HTMLElement>('#note')?.focus()
    document.querySelector<HTMLDialogElement>('#dlg-news')?.showModal()
    TAV.toast('News')
  })
  assert.equal(await focused(), 'mlock-pin')
  for (const hidden of ['#note', '#dlg-news', '.toast']) {
    const shown = await page.locator(hidden).evaluate((element) => getComputedStyle(element).visibility)
    assert.equal(shown, 'hidden', hidden)
  }
  // The third Tab comes round to the field again, so the focus cannot leave the lock; Shift+Tab
  // then steps back to the stop before it.
  for (const stop of ['btn p', '', 'mlock-pin']) {
    await page.keyboard.press('Tab')
    assert.equal(await focused(), stop)
  }
  await page.keyboard.press('Shift+Tab')
  assert.equal(await focused(), '')
  await page.evaluate(() => (document.activeElement as HTMLElement).blur())
  // With the focus outside the box, a key only brings it back to the field and is not typed there.
  await page.keyboard.press('1')
  assert.equal(await page.locator('.mlock-pin').inputValue(), '')

  await page.emulateMedia({ media: 'print' })
  assert.ok(await page.locator('#note').isHidden(), 'nor on paper')
  await page.emulateMedia({ media: 'screen' })
  const rested = await page.evaluate(() => {
    // On an Arabic keyboard the P key gives this letter, so only code can tell which key it was.
    const press = (code: string) =>
      new KeyboardEvent('keydown', { code, key: 'ح', ctrlKey: true, cancelable: true, bubbles: true })
    const field = document.querySelector('.mlock-pin')
    // dispatchEvent answers false where a listener prevented the default, so the filter keeps the
    // keys that were held back. Ctrl+A stays usable in the field.
    return ['KeyP', 'KeyS', 'KeyA'].filter((code) => !field?.dispatchEvent(press(code)))
  })
  assert.deepEqual(rested, ['KeyP', 'KeyS'])

  await page.reload()
  await lock.waitFor()
  await page.keyboard.type('1234')
  await lock.waitFor({ state: 'detached' })
  assert.ok(await page.locator('#note').isVisible())
  // The reload began a new list, so the four digits typed since then would stand here had they got
  // through.
  assert.deepEqual(await page.evaluate(() => heard), ['unlocked'])
  await page.reload()
  assert.equal(await lock.count(), 0)
})

test('a full storage neither opens a locked page nor ends a wait', async (t) => {
  const page = await open(t, 'en')
  await page.evaluate(() => {
    // Each entry that fits is followed by another of the same size, and each refusal halves the
    // size, from 4,194,304 characters down to 1. The loop ends when not even one character fits.
    for (let size = 2 ** 22, part = 0; size >= 1; ) {
      try {
        localStorage.setItem(`part${part++}`, 'x'.repeat(size))
      } catch {
        size = Math.floor(size / 2)
      }
    }
    document.querySelector<HTMLElement>('[data-ask="lock"]')?.click()
  })
  await page.reload()
  await page.locator('.mlock').waitFor()
  for (let turn = 0; turn < 5; turn++) {
    await page.keyboard.type('9999')
    await page.keyboard.press('Enter')
  }
  await page.reload()
  await page.getByText('Too many tries for Dr. Salma Rawi').waitFor()
  assert.ok(await page.locator('.mlock-pin').isDisabled())
})

test('the user menu offers the theme of the device while another was chosen', async (t) => {
  const page = await open(t, 'en')
  const entry = page.getByRole('menuitem', { name: 'Theme: automatic' })
  const theme = () => page.locator('html').getAttribute('data-theme')
  assert.ok(await page.locator('#userMenu').isHidden())
  await page.evaluate(() => localStorage.setItem('tavrel.theme', 'light'))
  await page.emulateMedia({ colorScheme: 'dark' })
  // The stored choice is light, shown by the missing attribute, so the dark device changes nothing
  // yet.
  assert.equal(await theme(), null)

  await page.locator('#userBtn').click()
  assert.equal(await page.locator('.menu-who').innerText(), 'Salma Rawi\nDoctor')
  await page.clock.runFor(1)
  await entry.click()
  assert.equal(await theme(), 'dark')
  assert.ok(await entry.isHidden())
  await page.emulateMedia({ colorScheme: 'light' })
  // Once automatic is chosen, the page follows the device without a reload.
  await page.locator('html:not([data-theme])').waitFor()
})

/**
 * Exists only in the browser, where the functions given to evaluate run; this line merely tells
 * the type check.
 */
declare const heard: string[]

async function open(test: TestContext, lang: 'ar' | 'en'): Promise<Page> {
  const context = await browser.newContext()
  test.after(() => context.close())
  const page = await context.newPage()
  // Comes before goto, so that the page's timers are set on this clock from the start.
  await page.clock.install({ time: new Date('2026-11-09T09:00:00Z') })
  await page.addInitScript(() => {
    const heard: string[] = []
    Object.assign(window, { heard })
    // Listens while the event bubbles, so a listener that captures on the window can stop a key
    // first, although it was added later.
    addEventListener('keydown', ({ key }) => heard.push(key))
    addEventListener('input', () => heard.push('input'))
    document.addEventListener('tavrelunlocked', () => heard.push('unlocked'))
  })
  await page.goto(`${address}dev/lock.html?lang=${lang}`)
  return page
}
