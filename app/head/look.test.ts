/*
 * Opens pages in a browser and checks which language, direction and look end up on the root
 * element. Each entry of the table becomes a test of its own: storage, system scheme and shell are
 * prepared first, then the page is loaded and its marks are read back as one string. An error in
 * the console fails a case as well. The last test chooses with the buttons instead and reloads.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { accountKeys } from '../../journeys/account.ts'
import { address, emptyPage, openPage } from '../../journeys/web.ts'

interface Case {
  page: string
  stored?: Record<string, string>
  system?: 'dark'
  /** Runs in the shell. */
  shell?: boolean
  /**
   * Language and direction, then the marks that are set, in the order theme, cuFont, cuDensity,
   * cuAccent. A light theme sets no mark, so it shows only by its absence.
   */
  marks: string
}

const pharmacy = accountKeys({ kind: 'pharmacy' })
/**
 * look.ts applies a saved look only if `v` is 1; one case passes 2 to see it ignored.
 */
const look = (settings: object, v = 1) => JSON.stringify({ v, g: settings })

/**
 * With `tavrel.theme` dark and `tavrel.ph.theme` light, for example, the pharmacy's own key is
 * read first and answers light, which leaves just "ar rtl".
 */
const cases: Record<string, Case> = {
  'Arabic and light without a word': { page: 'start.html', marks: 'ar rtl' },
  'the address decides before storage': {
    page: 'start.html?theme=light&lang=en',
    stored: { 'tavrel.theme': 'dark', 'tavrel.lang': 'ar' },
    marks: 'en ltr',
  },
  'the start page follows the system': { page: 'start.html', system: 'dark', marks: 'ar rtl theme=dark' },
  'the lab takes the theme of the clinic': {
    page: 'lab.html',
    stored: { 'tavrel.doc.theme': 'dark' },
    marks: 'ar rtl theme=dark',
  },
  'the clinic follows the system': { page: 'clinic-doctor.html', system: 'dark', marks: 'ar rtl theme=dark' },
  'a sample pharmacy stays light': {
    page: 'pharmacy.html',
    system: 'dark',
    stored: { 'tavrel.theme': 'dark' },
    marks: 'ar rtl',
  },
  'a pharmacy in the shell takes the theme of the device': {
    page: 'pharmacy.html',
    shell: true,
    stored: { ...pharmacy, 'tavrel.theme': 'dark' },
    marks: 'ar rtl theme=dark',
  },
  "a pharmacy's own theme wins": {
    page: 'pharmacy.html',
    stored: { ...pharmacy, 'tavrel.theme': 'dark', 'tavrel.ph.theme': 'light' },
    marks: 'ar rtl',
  },
  'the saved look': {
    page: 'pharmacy.html',
    stored: { 'tavrel.ph.ui': look({ font: 'l', density: 'compact', accent: 'plum' }) },
    marks: 'ar rtl cuFont=l cuDensity=compact cuAccent=plum',
  },
  'defaults leave no mark': {
    page: 'lab.html',
    stored: { 'tavrel.lab.ui': look({ font: 'm', density: 'comfortable', accent: 'green' }) },
    marks: 'ar rtl',
  },
  'a look that is reset': {
    page: 'lab.html?ui=reset',
    stored: { 'tavrel.lab.ui': look({ font: 'l' }) },
    marks: 'ar rtl',
  },
  'a look of another version': {
    page: 'lab.html',
    stored: { 'tavrel.lab.ui': look({ font: 'l' }, 2) },
    marks: 'ar rtl',
  },
  'a damaged look leaves theme and language': {
    page: 'clinic-doctor.html',
    stored: { 'tavrel.doc.ui': '{"v":1', 'tavrel.theme': 'dark', 'tavrel.lang': 'en' },
    marks: 'en ltr theme=dark',
  },
}

for (const [name, { page: path, stored, system, shell, marks }] of Object.entries(cases)) {
  test(name, async () => {
    const page = await emptyPage({ stored })
    await page.emulateMedia({ colorScheme: system ?? 'light' })
    if (shell) {
      // The look comes before all that asks this shell, which answers nothing.
      page.removeAllListeners('pageerror')
      // An init script runs before the scripts of the page, so look.ts already finds the name in
      // `window`. It asks only whether the name is there, so an empty object will do.
      await page.addInitScript(() => Object.assign(window, { tavrelDesktop: {} }))
    }
    const errors: string[] = []
    // Listens before the page is opened, or errors from its head would be missed.
    page.on('console', (message) => message.type() === 'error' && errors.push(message.text()))
    await page.goto(address + path)
    const found = await page.evaluate(() => {
      const { lang, dir, dataset } = document.documentElement
      const set = ['theme', 'cuFont', 'cuDensity', 'cuAccent'].filter((mark) => dataset[mark] !== undefined)
      return [lang, dir, ...set.map((mark) => `${mark}=${dataset[mark]}`)].join(' ')
    })
    assert.equal(found, marks)
    assert.deepEqual(errors, [])
  })
}

test('the start page keeps the language and the theme that somebody chose', async () => {
  const page = await openPage('start.html')
  await page.getByRole('button', { name: 'English' }).click()
  await page.getByRole('button', { name: 'Dark theme' }).click()
  await page.reload()
  // This name is English and offers the opposite theme, so it appears only if both choices
  // outlived the reload.
  await page.getByRole('button', { name: 'Light theme' }).waitFor()
  assert.equal(await page.locator('html').getAttribute('data-theme'), 'dark')
})
