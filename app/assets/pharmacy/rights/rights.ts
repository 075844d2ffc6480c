// The page keeps to what the person whose view shows may do: closed screens, tabs, dialogs and controls are gone, and
// what was open of them closes. What needs which right is marked where it is drawn (`data-cap`).
import './rights.css'
import { CAPS } from '../../org/constants.rules.ts'
import type {} from '../../org/org.ts'
import { isClosed, isWithinClosed, OTHER_ACTION, OTHER_SCREEN, refuse } from '../../shell/capability.ts'
import { offer, replace } from '../../shell/offer.ts'
import type { TabKey } from '../../shell/ph.ts'
import { panelOf, showWithSurroundings } from '../../shell/tabs.ts'
import { drawUser } from '../core/frame.ts'
import { isForHolder } from '../core/navigation.ts'
import type {} from '../core/ph.ts'
import { capAudit } from './audit.ts'
import { guardControls } from './guard.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** Whether the viewer may not open this tab. */
    tabDenied(group: string, name: string): boolean
    capAudit: typeof capAudit
  }
}

/** Comes after the screens, and before what opens them. */
export function install() {
  offer({ navDenied, tabDenied, capAudit })
  replace('setTab', (below) => (group, name) => {
    if (tabDenied(group, name)) refuse(OTHER_SCREEN)
    else below(group, name)
  })
  replace('openDlg', (below) => (name) => {
    if (isWithinClosed(PH.dlg(name))) refuse(OTHER_ACTION)
    else below(name)
  })
  // Other names of a screen, and tabs that open together, lead to tabs unasked: a closed one would be an empty screen.
  replace('showTab', (below) => (key) => {
    if (!isWithinClosed(panelOf(key))) below(key)
  })
  guardControls()
  syncRights()
  // What shows is drawn anew with every other viewer or scope.
  for (const event of ['viewer', 'scopechange'] as const) ORG?.on(event, syncRights)
  ORG?.on('change', () => {
    if (syncRights()) PH.renderAll(true)
  })
}

let viewer: string | undefined

/** Follows a change of the viewer, of the scope or of the organisation. Answers whether the viewer's rights changed. */
export function syncRights() {
  const { dataset } = document.body
  const before = dataset.deny
  const lacking = CAPS.map(([id]) => id).filter((id) => !PH.can(id))
  dataset.deny = lacking.join(' ')
  for (const item of PH.$$('.nav-item[data-go]')) item.classList.toggle('og-deny', navDenied(item.dataset.go ?? ''))
  const isOther = viewer !== undefined && viewer !== ORG?.viewer()
  viewer = ORG?.viewer()
  leaveOpenWork(isOther)
  for (const tab of PH.$$('[data-tabs] > .tab.active')) if (isClosed(tab)) leaveTab(tab)
  PH.ws?.closeDenied()
  drawUser()
  const isChanged = before !== undefined && before !== dataset.deny
  if (isChanged) document.dispatchEvent(new Event('rightschange'))
  return isChanged
}

/**
 * What one person has begun, another neither finishes nor sees. What the same person may no longer do closes too: an open
 * dialog that doesn't show would keep the page from every click.
 */
function leaveOpenWork(isOther: boolean) {
  for (const dialog of PH.$$<HTMLDialogElement>('dialog[open]').reverse()) {
    if (isOther || isWithinClosed(dialog)) dialog.close()
  }
  if (!isOther && PH.can('custom')) return
  PH.ui?.close()
  PH.posDock?.edit(false)
}

/** When no other tab is open to the viewer, neither is the screen. */
function leaveTab(tab: HTMLElement) {
  const bar = tab.parentElement as HTMLElement
  const next = PH.$$(':scope > .tab:not(.cu-off)', bar).find((each) => !isClosed(each))
  if (next) showWithSurroundings(`${bar.dataset.tabs}:${next.dataset.tab}`)
  PH.syncTabOnly()
}

function navDenied(screen: string) {
  const [id] = PH.ROUTES[screen] ?? [screen]
  const view = PH.$(`#v-${CSS.escape(id)}`)
  return isForHolder(id) || isWithinClosed(view) || (view !== null && hasOnlyClosedTabs(view))
}

function hasOnlyClosedTabs(view: HTMLElement) {
  const tabs = PH.$$('[data-tabs] > .tab', view).filter((tab) => !tab.closest('.panel'))
  return tabs.length > 0 && tabs.every(isClosed)
}

function tabDenied(group: string, name: string) {
  const asked: TabKey = `${group}:${name}`
  const [key = asked] = PH.TAB_ALIAS[asked] ?? []
  const panel = panelOf(key)
  const view = panel?.closest('.view')?.id.replace(/^v-/, '')
  return isWithinClosed(panel) || (view !== undefined && navDenied(view))
}
