// `?tab=fees:today` opens a tab and `?dlg=name` a dialog, once the page stands.
import type {} from '../lock/lock.ts'
import { halvesOf } from './tabs.ts'

export function followAddress() {
  const query = new URLSearchParams(location.search)
  const tab = query.get('tab') ?? ''
  const dialog = query.get('dlg')
  // The timeout lets the other `DOMContentLoaded` listeners finish before a tab or dialog opens.
  // This has to be registered before that event fires.
  document.addEventListener('DOMContentLoaded', () => setTimeout(() => whenUnlocked(open)))

  function open() {
    const [group, name] = halvesOf(tab)
    // Without a group before the colon there is nothing to address: `today` and `:today` open no
    // tab.
    if (tab.indexOf(':') > 0) PH.setTab(group, name.split(':')[0] ?? '')
    // A control on the page is preferred, so that its own click handling runs.
    const opener = dialog && PH.$(`[data-dlg="${CSS.escape(dialog)}"]`)
    if (opener) opener.click()
    else if (dialog) PH.openDlg(dialog)
    PH.syncTabOnly()
  }
}

function whenUnlocked(act: () => void) {
  const isLocked = document.documentElement.matches('.mlocked')
  if (isLocked) document.addEventListener('tavrelunlocked', act, { once: true })
  else act()
}
