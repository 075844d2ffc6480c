// The page's user menu: whose it is, and the theme that follows the device.
import { safeStorage as storage } from '../cloud/safe-storage.ts'
import { elements } from '../draw.ts'
import { html, ico } from '../markup.ts'
import { showTheme } from '../theme.ts'
import { say } from './person.ts'

const THEME = 'tavrel.theme'
/** What the clinic stored before all pages shared one theme. */
const OLD_THEME = 'tavrel.doc.theme'

const device = matchMedia('(prefers-color-scheme: dark)')

export function keepUserMenu() {
  // A `theme` in the address counts as a choice for this page view, so the device's theme must not
  // replace it here.
  if (!isThemeChosen() && !new URLSearchParams(location.search).has('theme')) showTheme(device.matches)
  device.addEventListener('change', () => {
    // Asked at each change, since the person may have chosen a theme, or given the choice up,
    // after the page loaded.
    if (!isThemeChosen()) showTheme(device.matches)
  })

  // On the way down, before the page opens the menu.
  document.addEventListener(
    'click',
    ({ target }) => {
      // An event target need not be an element, and `closest` exists only on elements.
      if (!(target instanceof Element)) return
      const isUser = target.closest('#userBtn')
      if (isUser) showName()
      if (isUser || target.closest('[data-theme-toggle]')) setTimeout(offerDeviceTheme) // the page stores the choice first
      // Both keys go, because `isThemeChosen` answers true for either; one left behind would stop
      // the page from following the device.
      if (target.closest('[data-theme-auto]')) {
        storage.write(THEME, null)
        storage.write(OLD_THEME, null)
        showTheme(device.matches)
        offerDeviceTheme()
      }
    },
    true,
  )

  document.addEventListener('DOMContentLoaded', closeMenu)
  // A page restored from the back/forward cache fires no new `DOMContentLoaded` and would return
  // with its menu as it was left.
  addEventListener('pageshow', ({ persisted }) => persisted && closeMenu())
  addEventListener('hashchange', closeMenu)
}

const isThemeChosen = () => storage.read(THEME) !== null || storage.read(OLD_THEME) !== null

/**
 * Looked up at each use; callers must bear a page without this menu.
 */
const menu = () => document.getElementById('userMenu')

/**
 * The `hidden` state and `aria-expanded` change together, so that screen readers hear what is
 * shown.
 */
function closeMenu() {
  const opened = menu()
  if (opened) opened.hidden = true
  document.getElementById('userBtn')?.setAttribute('aria-expanded', 'false')
}

function showName() {
  const button = document.getElementById('userBtn')
  const name = button?.querySelector('b')?.textContent ?? ''
  const note = button?.querySelector('small')?.textContent ?? ''
  const old = menu()?.querySelector('.menu-who')
  // Name and note are read from the button at every click. The old heading stays only if both
  // still match; a missing `small` equals an empty note.
  if (old?.querySelector('b')?.textContent === name && (old.querySelector('small')?.textContent ?? '') === note) return
  old?.remove()
  menu()?.prepend(elements(html`<div class="menu-who"><b>${name}</b>${note && html`<small>${note}</small>`}</div>`))
}

/** The entry stands right after the one that changes the theme. */
function offerDeviceTheme() {
  const toggle = menu()?.querySelector('[data-theme-toggle]')
  if (!toggle) return
  const text = say('السمة: تلقائي (كالجهاز)', 'Theme: automatic (as the device)')
  // Inserted once: later calls find the entry right after the toggle and only bring it up to date.
  if (!toggle.nextElementSibling?.matches('[data-theme-auto]')) {
    toggle.after(
      elements(html`<button type="button" role="menuitem" data-theme-auto>${ico('monitor')}<span></span></button>`),
    )
  }
  const entry = toggle.nextElementSibling as HTMLElement
  // Judged by the shared key alone, and again after each click, so the entry appears once a choice
  // is stored there and hides when it is given up.
  entry.hidden = storage.read(THEME) === null
  const label = entry.querySelector('span')
  // Written on every call, so the label follows a change of language.
  if (label) label.textContent = text
}
