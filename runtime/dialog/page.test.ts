/*
 * Drives the real dialog page in a headless Chromium with keys and clicks. Each test gets a new
 * page, starts a question in it without waiting, acts as a person would, and then reads the
 * answer. The second test joins the page to the real `chooseFiles`, so views and steps cross
 * between the two as they do in a dialog.
 */
import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, before, beforeEach, test } from 'node:test'
import { type Browser, chromium, type Page } from 'playwright-core'
import { findChromium } from '../chromium.ts'
import { chooseFiles } from './files.ts'
import type { FileStep, FileView } from './files-page.ts'
import type { Message } from './message.ts'
import { dialogPage } from './page.ts'

// What the page offers, and the answer that is under way in it.
declare global {
  var askMessage: (message: Message) => Promise<number>
  var askFiles: (view: FileView) => Promise<FileStep | null>
  // Kept as a global of the page, so that a later `evaluate` can wait for it.
  var answer: Promise<unknown>
}

let browser: Browser
let page: Page
before(async () => {
  browser = await chromium.launch({ executablePath: findChromium(), args: ['--no-sandbox'] })
})
after(() => browser.close())
beforeEach(async () => {
  page = await browser.newPage()
  // This title would end the page's script early if it were not escaped, and `askMessage` would
  // then be missing.
  await page.setContent(dialogPage('</script>', false))
})

test('a message is answered by Enter, Escape or a click, and shows its text as text', async () => {
  const message = { type: 'warning', message: '<b>Discard?</b>', detail: 'One\nTwo', buttons: ['Yes', 'Later', 'No'] }
  const answers: [answer: number, act: () => Promise<void>][] = [
    [2, () => page.keyboard.press('Enter')],
    [1, () => page.keyboard.press('Escape')],
    [0, () => page.getByRole('button', { name: 'Yes' }).click()],
  ]
  for (const [expected, act] of answers) {
    await page.evaluate(
      (view) => {
        // The braces matter: if the promise were returned, `evaluate` would wait for an answer
        // before any key is pressed.
        answer = askMessage(view)
      },
      { ...message, defaultId: 2, cancelId: 1 },
    )
    assert.equal(await page.getByRole('heading').textContent(), '<b>Discard?</b>')
    await act()
    assert.equal(await page.evaluate(() => answer), expected)
  }
})

test('a file is opened and replaced with the keyboard alone', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'dialog-'))
  mkdirSync(join(folder, 'inner'))
  writeFileSync(join(folder, 'inner', '<i>list.csv'), '')
  writeFileSync(join(folder, 'inner', 'second.csv'), '')
  const request = { many: false, hidden: false, arabic: false, defaultPath: folder, filters: [] }
  /** Presses the keys of one step when its view stands. */
  const press = (steps: string[][]) => async (view: FileView) => {
    await page.evaluate((shown) => {
      answer = askFiles(shown)
    }, view)
    // When no keys are left, Escape gives up, so a wrong walk ends and does not hang.
    for (const key of steps.shift() ?? ['Escape']) await page.keyboard.press(key)
    // The page answers null for giving up; `chooseFiles` expects undefined.
    return (await page.evaluate(() => answer as Promise<FileStep | null>)) ?? undefined
  }

  const opening = press([['Enter'], ['ArrowDown', 'ArrowUp', 'Enter']])
  assert.deepEqual(await chooseFiles({ ...request, mode: 'open' }, opening), [join(folder, 'inner', '<i>list.csv')])

  const defaultPath = join(folder, 'inner', 'second.csv')
  // Enter asks about replacing, Escape says no, Enter asks again. Cancel has the focus then, so
  // Tab is needed to reach Replace.
  const saving = press([['Enter'], ['Escape'], ['Enter'], ['Tab', 'Enter']])
  assert.deepEqual(await chooseFiles({ ...request, mode: 'save', defaultPath }, saving), [defaultPath])
  rmSync(folder, { recursive: true })
})
