import { safeStorage as storage } from './cloud/safe-storage.ts'

export const isDark = () => document.documentElement.dataset.theme === 'dark'

export function showTheme(dark: boolean) {
  if (dark) document.documentElement.dataset.theme = 'dark'
  else delete document.documentElement.dataset.theme
}

/** Where the key can't be stored, the page shows the choice until it closes. */
export function turnTheme(key: string) {
  showTheme(!isDark())
  storage.write(key, isDark() ? 'dark' : 'light')
}
