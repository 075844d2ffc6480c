// Reads every page as a screen reader does. Screens, tabs, menus and dialogs are found on the page: new ones
// need no line here.
import assert from 'node:assert/strict'
import { test } from 'node:test'
import axe from 'axe-core'
import type {} from '../app/assets/pharmacy/core/ph.ts'
import type {} from '../app/assets/pharmacy/tills/open-shift.ts'
import { address, browser } from './web.ts'

declare global {
  interface Window {
    axe: typeof axe
  }
}

const PAGES = [
  'start.html',
  'index.html',
  'pharmacy.html',
  'clinic-doctor.html?user=drolvek',
  'clinic-doctor.html?user=quor',
  'clinic-doctor.html?display=c-olvek',
  'lab.html',
]

/** Where a rule is wrong for an application. */
const ACCEPTED: Record<string, string> = {
  // A key cap or a count is no part of what a button is called. The shift chip shows in short what its name says.
  'label-content-name-mismatch': ':has(> :is(kbd, .count)), #shiftChip',
  // The close mark is the pointer's; on the tab itself Delete closes.
  'nested-interactive': '.ws-tab',
}

test('all that is on a page can be read, by its name and by its colours', async () => {
  // Colours in transition would be measured half way.
  const context = await browser.newContext({ viewport: { width: 1366, height: 768 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  page.on('pageerror', (reason) => assert.fail(reason))
  const found: string[] = []
  for (const path of PAGES) {
    await page.goto(address + path)
    await page.evaluate(axe.source)
    for (const look of [{ language: 'ar' }, { language: 'en', theme: 'dark' }]) {
      const lines = await page.evaluate(readPage, { ...look, accepted: ACCEPTED })
      found.push(...lines.map((line) => `${path}, ${Object.values(look).join(', ')}, ${line}`))
    }
  }
  assert.equal(found.length, 0, `\n${found.join('\n')}`)
})

interface Reading {
  language: string
  theme?: string
  accepted: Record<string, string>
}

/** Runs in the page. Answers a line for each finding: where, which element, what is wrong. */
async function readPage({ language, theme = 'light', accepted }: Reading) {
  const found: string[] = []
  const all = <E extends HTMLElement>(selector: string) => [...document.querySelectorAll<E>(selector)]
  const root = document.documentElement
  await new Promise((resolve) => setTimeout(resolve)) // the pharmacy draws itself a moment after it has loaded
  root.dataset.theme = theme
  if (root.lang !== language) all('[data-lang]')[0]?.click()

  await read('around the screens', { exclude: all('.view') })
  await readMenus('around the screens', all('.shell [aria-haspopup]:not(.view *)'))
  for (const view of all('.view')) await readScreen(view)
  // What stands behind the dialogs would be measured with each of them.
  const [shell] = all('.shell')
  if (shell) shell.style.display = 'none'
  for (const dialog of all<HTMLDialogElement>('dialog.dlg[id]')) await readDialog(dialog)
  if (shell) shell.style.display = ''
  return found

  async function readScreen(view: HTMLElement) {
    const screen = view.id.replace('v-', '')
    const seen = new Set<string | null>()
    // From the last, so that tabs inside a tab come before the next one.
    const nextTab = () =>
      [...view.querySelectorAll<HTMLElement>('.tab[data-tab], .dcs-tabs > [role="tab"]')].findLast(
        (tab) => tab.checkVisibility() && !seen.has(tab.textContent),
      )
    TAV.go(screen)
    let tab = nextTab()
    if (!tab) await readPart(screen, view)
    for (; tab; tab = nextTab()) {
      seen.add(tab.textContent)
      tab.click()
      await readPart(`${screen}, ${tab.textContent}`, view)
    }
  }

  async function readPart(where: string, view: Element) {
    await read(where, view)
    await readMenus(where, [...view.querySelectorAll<HTMLElement>('[aria-haspopup]')])
  }

  async function readMenus(where: string, openers: HTMLElement[]) {
    const isShown = (element: Element) => element.checkVisibility()
    // The rows of a table have the same menu.
    const byName = new Map(openers.filter(isShown).map((opener) => [opener.title || opener.id, opener]))
    for (const [name, opener] of byName) {
      opener.click()
      for (const menu of all('.pop').filter(isShown)) await read(`${where}, ${name}`, menu)
      opener.click()
    }
  }

  async function readDialog(dialog: HTMLDialogElement) {
    const name = dialog.id.replace('dlg-', '')
    // Dialogs that are drawn for what they ask about.
    const openers: Partial<Record<string, () => unknown>> = {
      chuser: () => PH.changeUser(),
      pin: () => void PH.askPin({ need: 'manager' }),
      open() {
        PH.shift.open = false
        PH.$('[data-open-shift]')?.click()
        PH.shift.open = true
      },
    }
    const open = openers[name] ?? (() => all(`[data-dlg="${name}"], [data-act="${name}"]`)[0]?.click())
    open()
    PH.openDlg(name)
    if (!dialog.querySelector('.dlg-h')?.textContent?.trim()) found.push(`dialog ${name}: has no title`)
    await read(`dialog ${name}`, dialog)
    dialog.close()
  }

  async function read(where: string, part: Element | { exclude: Element[] }) {
    for (const picture of all('svg')) picture.replaceChildren() // a third of all elements, and nothing to read
    const { violations } = await window.axe.run(part, {
      runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'wcag22aa'],
      resultTypes: ['violations'],
      elementRef: true,
    })
    for (const { id, nodes } of violations) {
      for (const { element, html, any, all, none } of nodes) {
        if (element?.matches(accepted[id] ?? 'none')) continue
        const [reason] = [...any, ...all, ...none]
        const [tagAndText] = /<[^>]*>[^<]*/.exec(html) ?? []
        found.push(`${where}: ${tagAndText} ${id}: ${reason?.message}`)
      }
    }
  }
}
