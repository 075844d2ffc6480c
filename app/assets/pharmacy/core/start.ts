// How the pharmacy page comes to life once its modules are loaded, and what its address asks for.
import { isWithinClosed, OTHER_ACTION, refuse } from '../../shell/capability.ts'
import { halvesOf } from '../../shell/tabs.ts'
import type {} from './ph.ts'

export function drawWhenReady() {
  // Turning the language draws the page anew, but not before it was drawn first.
  let isDrawn = false
  document.addEventListener('langchange', () => {
    if (isDrawn) PH.renderAll(true)
  })
  document.addEventListener('DOMContentLoaded', () => {
    // Every module's own start comes first.
    setTimeout(() => {
      performance.mark('ph:boot')
      PH.bookSeed()
      performance.mark('ph:seed')
      PH.live.start?.()
      performance.mark('ph:live')
      isDrawn = true
      PH.renderAll(true)
      performance.mark('ph:ready')
      for (const act of afterStart) act()
    })
  })
}

/** What waits until the page was first drawn. */
export const afterStart: (() => void)[] = []

/** Comes after the screens, whose tabs and dialogs the address may name. */
export function followAddress() {
  const query = new URLSearchParams(location.search)
  document.addEventListener('DOMContentLoaded', () => {
    const tab = query.get('tab') ?? ''
    const [group, name] = halvesOf(tab)
    if (tab.indexOf(':') > 0) PH.setTab(group, name.split(':')[0] ?? '')
    PH.syncTabOnly()
    const dialog = query.get('dlg')
    if (dialog) openAsked(dialog)
  })
}

/** What opens for a name of the address that is neither a dialog nor a button's. */
export const dialogsByAddress: Record<string, () => void> = Object.create(null)

function openAsked(name: string) {
  const openers = PH.$$(`[data-dlg="${CSS.escape(name)}"]`)
  const opener = openers.find((each) => !isWithinClosed(each))
  const special = dialogsByAddress[name]
  if (openers.length && !opener) return refuse(OTHER_ACTION)
  if (special) special()
  else if (opener) opener.click()
  PH.openDlg(name)
}
