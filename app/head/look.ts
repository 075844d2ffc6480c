// Runs first in the head of every page: theme, language and saved look stand before the first paint.
// Storage may refuse and its texts may be damaged: each step then leaves the page on its defaults.

interface SavedLook {
  v: number
  g?: { font?: string; density?: string; accent?: string }
}

const root = document.documentElement
const page = root.dataset.page
const query = new URLSearchParams(location.search)

attempt(() => {
  if (theme() === 'dark') root.dataset.theme = 'dark'
})

attempt(() => {
  const asked = query.get('lang')
  if (asked !== null) localStorage.setItem('tavrel.lang', asked)
  const english = localStorage.getItem('tavrel.lang') === 'en'
  root.lang = english ? 'en' : 'ar'
  root.dir = english ? 'ltr' : 'rtl'
})

attempt(() => {
  const key = lookKey()
  if (!key || query.get('ui') === 'reset') return
  const saved: SavedLook | null = JSON.parse(localStorage.getItem(key) ?? 'null')
  if (saved?.v !== 1 || !saved.g) return
  const { font, density, accent } = saved.g
  if (font && font !== 'm') root.dataset.cuFont = font
  if (density === 'compact') root.dataset.cuDensity = density
  if (accent && accent !== 'green') root.dataset.cuAccent = accent
})

function theme() {
  const stored = (key: string) => localStorage.getItem(key)
  const system = () => (matchMedia('(prefers-color-scheme: dark)').matches ? 'dark' : 'light')
  const asked = query.get('theme')
  if (asked !== null) return asked
  if (page === 'clinic-doctor') return stored('tavrel.theme') ?? stored('tavrel.doc.theme')
  if (page === 'lab') return stored('tavrel.theme') ?? stored('tavrel.doc.theme') ?? system()
  if (page === 'pharmacy') {
    const own = stored('tavrel.ph.theme')
    // A sample pharmacy in a browser stays light unless somebody chose otherwise.
    const sample = !('tavrelDesktop' in window) && stored('tavrel.account') === null
    if (own !== null || sample) return own
  }
  return stored('tavrel.theme') ?? system()
}

function lookKey() {
  if (page === 'clinic-doctor') return 'tavrel.doc.ui'
  if (page === 'lab') return 'tavrel.lab.ui'
  if (page === 'pharmacy') return 'tavrel.ph.ui'
}

function attempt(step: () => void) {
  try {
    step()
  } catch {}
}
