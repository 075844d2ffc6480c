// Theme and language are one choice for all windows of the device; the pharmacy has a theme of its own.
import { showTheme, turnTheme } from '../theme.ts'
import type {} from './ph.ts'

declare global {
  interface DocumentEventMap {
    /** Another window changed the look. */
    uichange: CustomEvent
  }
}

const LANGUAGE = 'tavrel.lang'

export const toggleTheme = () => turnTheme(themeKey())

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
