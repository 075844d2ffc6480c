import { createSafeStorage } from './safe-storage.rules.ts'

/** The page's storage through all its layers. Each use looks for it anew, since a browser may refuse it. */
export const safeStorage = createSafeStorage({
  getItem: (key) => localStorage.getItem(key),
  setItem: (key, text) => localStorage.setItem(key, text),
  removeItem: (key) => localStorage.removeItem(key),
  keys: () => Object.keys(localStorage),
})
