// Theme and language are one choice for all windows of the device; the pharmacy has a theme of its own.
import { safeStorage as storage } from '../cloud/safe-storage.ts'
import type {} from './ph.ts'

declare global {
  interface DocumentEventMap {
    /** Another window changed the look. */
    uichange: CustomEvent
  }
}

const LANGUAGE = 'tavrel.lang'

export function toggleTheme() {
  const isDark = document.documentElement.dataset.theme !== 'dark'
  showTheme(isDark)
  storage.write(themeKey(), isDark ? 'dark' : 'light')
}

export function followWindows() {
  addEventListener('storage', ({ key, newValue }) => {
    if (key === themeKey()) {
      // Without a choice the device decides.
      showTheme(newValue === null ? matchMedia('(prefers-color-scheme: dark)').matches : newValue === 'dark')
      document.dispatchEvent(new CustomEvent('uichange'))
    }
    if (key === LANGUAGE && newValue && newValue !== TAV.lang) TAV.setLang(newValue)
  })
}

const themeKey = () => PH.themeKey ?? 'tavrel.theme'

function showTheme(isDark: boolean) {
  if (isDark) document.documentElement.dataset.theme = 'dark'
  else delete document.documentElement.dataset.theme
}
