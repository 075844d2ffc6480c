import type {} from './ph.ts'

/** No room for a wide side bar. */
const narrow = matchMedia('(width <= 1180px)')

export function keepSideBar() {
  PH.applyMini()
  narrow.addEventListener('change', () => PH.applyMini())
}

export function applyMini() {
  const shell = PH.$('.shell')
  const isChosen = PH.store.get(PH.miniKey ?? '') === '1'
  shell?.classList.toggle('mini', narrow.matches || shell.matches('.ws-rail') || isChosen)
}

export function toggleMini() {
  const isMini = PH.$('.shell')?.classList.toggle('mini')
  if (!narrow.matches) PH.store.set(PH.miniKey ?? '', isMini ? '1' : '0')
}
