/*
 * Drives the date picker by keyboard in a browser, against a small page made for it. The picker is
 * bundled once; then each test opens a page whose requests are answered from memory, sets the
 * language and works through the fields. Focus on a button or a day is awaited rather than read at
 * once, because redrawn fields get their buttons a frame later.
 */
import assert from 'node:assert/strict'
import { join } from 'node:path'
import { before, test } from 'node:test'
import { build } from 'esbuild'
import type { Page } from 'playwright-core'
import { address, emptyPage } from '../../../journeys/web.ts'
import type {} from '../toolkit/toolkit.ts'

declare global {
  var heard: string[]
}

// A screen that draws its filter anew at every entry, as many do.
const entry = `
  import { draw } from './draw.ts'
  import { html } from './markup.ts'
  import { install as toolkit } from './toolkit/toolkit.ts'
  import { install as datePicker } from './dates/date-picker.ts'
  toolkit()
  datePicker()
  const bar = document.querySelector('#bar')
  const show = (day) => draw(bar, html\`<label>Day <input class="in" data-filter="day" placeholder="dd/mm/yyyy" value="\${day}"></label>\`)
  show('')
  globalThis.heard = []
  for (const type of ['input', 'change']) {
    document.addEventListener(type, ({ target }) => {
      heard.push(type + ' ' + target.value)
      if (target.dataset.filter) show(target.value)
    })
  }`

/**
 * The field birth asks for the picker by data-date although it is empty, search bears no mark for
 * days, and code holds a written day but opts out with off.
 */
const markup = `<!doctype html><html lang="ar" dir="rtl"><meta charset="utf-8"><script defer src="page.js"></script>
  <body><div id="bar"></div><dialog><input id="birth" data-date><input id="search"><input id="code" data-date="off" value="01/01/2026"></dialog></body></html>`

let script = ''
before(async () => {
  // With write off the bundle stays in memory, and resolveDir lets the imports of the entry
  // resolve as if it stood in the folder above this one.
  const { outputFiles } = await build({
    stdin: { contents: entry, resolveDir: join(import.meta.dirname, '..'), loader: 'ts' },
    bundle: true,
    write: false,
  })
  script = outputFiles[0]?.text ?? ''
})

async function open(language: string, use: (page: Page) => Promise<void>) {
  const page = await emptyPage()
  await page.route('**/*', (route) => {
    const isScript = route.request().url().endsWith('.js')
    return route.fulfill(
      isScript ? { body: script, contentType: 'text/javascript' } : { body: markup, contentType: 'text/html' },
    )
  })
  await page.goto(address)
  // goto waits for the load event, which follows deferred scripts, so TAV is already there.
  await page.evaluate((language) => TAV.setLang(language), language)
  await use(page)
}

/** Fields that were drawn anew get their button, and with it the focus, in the next frame. */
const focusOn = (page: Page, name: string) =>
  page.locator(`:focus:is([aria-label="${name}"], [title="${name}"])`).waitFor({ timeout: 5000 })

/**
 * next is the arrow key that leads one day on, so it points left in Arabic.
 */
const languages = {
  ar: {
    next: 'ArrowLeft',
    first: 'السبت، 28 شباط 2026',
    chosen: 'الأحد، 22 شباط 2026',
    button: 'اختر التاريخ من التقويم',
    fault: 'لا يوجد يوم بهذا التاريخ',
  },
  en: {
    next: 'ArrowRight',
    first: 'Saturday, 28 February 2026',
    chosen: 'Sunday, 22 February 2026',
    button: 'Pick the date from a calendar',
    fault: 'There is no such day',
  },
}

for (const [language, words] of Object.entries(languages)) {
  test(`a day is typed or chosen by keyboard alone (${language})`, () =>
    open(language, async (page) => {
      const press = async (...keys: string[]) => {
        for (const key of keys) await page.keyboard.press(key)
      }
      const day = page.locator('[data-filter]')

      await day.focus()
      await page.keyboard.insertText('٣١/٣')
      await press('Tab')
      assert.equal(await day.inputValue(), '31/03/2026')
      await focusOn(page, words.button)
      await press('Enter', 'PageUp')
      await focusOn(page, words.first)
      // PageUp took 31 March to 28 February, the last day there. One day on is 1 March, and a week
      // up from it is 22 February, so both steps cross the end of a month.
      await press(words.next, 'ArrowUp')
      await focusOn(page, words.chosen)
      await press('Enter')
      assert.equal(await day.inputValue(), '22/02/2026')
      await focusOn(page, words.button)
      // The completed day goes out as an input event of its own before the page hears the change,
      // so the change already carries the full form.
      assert.deepEqual(await page.evaluate(() => heard), [
        'input ٣١/٣',
        'input 31/03/2026',
        'change 31/03/2026',
        'input 22/02/2026',
        'change 22/02/2026',
      ])

      await day.fill('31/2')
      await press('Tab')
      const fault = page.getByRole('alert')
      assert.equal(await fault.innerText(), words.fault)
      await day.fill('28/2')
      assert.equal(await fault.count(), 0)
    }))
}

test('in a dialog Escape closes the calendar alone', () =>
  open('en', async (page) => {
    await page.evaluate(() => document.querySelector('dialog')?.showModal())
    await page.focus('#birth')
    await page.keyboard.press('Tab')
    await page.keyboard.press('Enter')
    await focusOn(page, 'Monday, 9 November 2026')
    // The calendar takes this Escape and cancels its default, so the dialog stays open; the next
    // one finds no calendar and reaches the dialog.
    await page.keyboard.press('Escape')
    await focusOn(page, 'Pick the date from a calendar')
    assert.equal(await page.locator('dialog[open]').count(), 1)
    await page.keyboard.press('Escape')
    assert.equal(await page.locator('dialog[open]').count(), 0)
  }))

test('a search that happens to hold a day keeps its focus, its undo and its freedom', () =>
  open('en', async (page) => {
    await page.evaluate(() => document.querySelector('dialog')?.show())
    await page.focus('#search')
    await page.keyboard.type('01/03/2026')
    // The append makes the observer plan a scan for the next frame. The first callback here is
    // queued before that plan, so only the second is sure to run after the scan.
    await page.evaluate(async () => {
      document.body.append('something new')
      await new Promise((drawn) => requestAnimationFrame(() => requestAnimationFrame(drawn)))
    })
    await page.keyboard.type(' Ali')
    assert.equal(await page.inputValue('#search'), '01/03/2026 Ali')
    await page.keyboard.press('Tab')
    // Leaving the field fires a change, yet the text of a field that is not made for days is not
    // judged.
    assert.equal(await page.getByRole('alert').count(), 0)
    assert.equal(await page.locator('#code + .btn').count(), 0)
  }))
