/*
 * Folds the side bar when the window is narrow, the shell is a rail or the user chose so.
 */
import { safeStorage as storage } from '../cloud/safe-storage.ts'
import type {} from './ph.ts'

/** No room for a wide side bar. */
const narrow = matchMedia('(width <= 1180px)')

export function keepSideBar() {
  PH.applyMini()
  narrow.addEventListener('change', () => PH.applyMini())
}

export function applyMini() {
  const shell = PH.$('.shell')
  const isChosen = storage.read(PH.miniKey ?? '') === '1'
  shell?.classList.toggle('mini', narrow.matches || shell.matches('.ws-rail, .dk-rail') || isChosen)
}

export function toggleMini() {
  const isMini = PH.$('.shell')?.classList.toggle('mini')
  // A narrow window is folded anyway, so toggling there must not overwrite the choice.
  if (!narrow.matches) storage.write(PH.miniKey ?? '', isMini ? '1' : '0')
}
