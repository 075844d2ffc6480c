// Takes the start page to the workplace that this device holds, before anything of the start page shows.
import { addressHeld } from '../assets/cloud/jump.rules.ts'

declare global {
  /** The start page is already leaving: its own scripts do nothing. */
  var TAVGO: boolean | undefined
}

try {
  const address = addressHeld(new URLSearchParams(location.search), (key) => localStorage.getItem(key))
  if (address) leaveFor(address)
} catch {} // The start page goes on and finds the way itself.

function leaveFor(address: string) {
  globalThis.TAVGO = true
  const root = document.documentElement
  // The colour of the page that comes, not of the start page.
  root.style.background = root.dataset.theme === 'dark' ? '#0c110f' : '#e8edeb'
  location.replace(address)
  // Turns the rest of this document into hidden text, so that none of it loads, runs or shows.
  document.write('<plaintext hidden>')
}
