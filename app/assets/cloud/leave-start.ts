declare global {
  /** The start page is already leaving: its own scripts do nothing. */
  var TAVGO: boolean | undefined
}

/** Takes the start page away while its head is still being read, so that nothing of it shows. */
export function leaveStart(address: string) {
  globalThis.TAVGO = true
  const root = document.documentElement
  // The colour of the page that comes, not of the start page.
  root.style.background = root.dataset.theme === 'dark' ? '#0c110f' : '#e8edeb'
  location.replace(address)
  // Turns the rest of this document into hidden text, so that none of it loads, runs or shows.
  document.write('<plaintext hidden>')
}
