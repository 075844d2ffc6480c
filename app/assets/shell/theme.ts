// Theme and language are one choice for all pages and windows of the device.
import type {} from './ph.ts'

const THEME = 'tavrel.theme'
const LANGUAGE = 'tavrel.lang'

export function toggleTheme() {
  const isDark = document.documentElement.dataset.theme !== 'dark'
  showTheme(isDark)
  PH.store.set(THEME, isDark ? 'dark' : 'light')
}

export function followWindows() {
  addEventListener('storage', ({ key, newValue }) => {
    if (key === THEME) {
      // Without a choice the device decides.
      showTheme(newValue === null ? matchMedia('(prefers-color-scheme: dark)').matches : newValue === 'dark')
      document.dispatchEvent(new CustomEvent('uichange'))
    }
    if (key === LANGUAGE && newValue && newValue !== TAV.lang) TAV.setLang(newValue)
  })
}

function showTheme(isDark: boolean) {
  if (isDark) document.documentElement.dataset.theme = 'dark'
  else delete document.documentElement.dataset.theme
}
