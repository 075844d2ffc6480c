import { browser, pageOf } from './browser.ts'
import type { Cdp, Protocol } from './cdp.ts'
import type { WebContents } from './contents.ts'
import type { Popup } from './popup.ts'
import { allWindows, BrowserWindow, type BrowserWindowOptions } from './window.ts'

/** Gives every page that the browser makes to its window: one that waits for it, or a new one. */
export function watchPages() {
  const find = (targetId: string) => allWindows().find((window) => window.targetId === targetId)
  browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    const cdp = pageOf(sessionId)
    const { url, targetId, openerId = '' } = targetInfo
    const waiting = allWindows().find((window) => !window.targetId && window.startUrl === url)
    const opener = find(openerId)
    if (waiting) hand(waiting, cdp, targetId)
    else if (opener) openPopup(opener, cdp, targetId)
    // Somebody else's, such as a test that is attached beside us.
    else cdp.tell('Runtime.runIfWaitingForDebugger')
  })
  browser.on('Target.targetDestroyed', ({ targetId }) => find(targetId)?.end())
  browser.on('Target.targetInfoChanged', ({ targetInfo: { targetId, title } }) =>
    find(targetId)?.webContents.named(title),
  )
  browser.on('Target.targetCrashed', ({ targetId, ...end }) => find(targetId)?.webContents.crashed(end))
  browser.tell('Target.setDiscoverTargets', { discover: true, filter: PAGES })
  browser.tell('Target.setAutoAttach', { autoAttach: true, waitForDebuggerOnStart: true, flatten: true, filter: PAGES })
}

const PAGES: Protocol.Target.TargetFilter = [{ type: 'page' }, { exclude: true }]

function hand(window: BrowserWindow, cdp: Cdp, targetId: string) {
  // Fails only when the window closes at once.
  window.attach(cdp, targetId).catch(() => {})
}

function openPopup({ webContents }: BrowserWindow, cdp: Cdp, targetId: string) {
  const popup = webContents.opening.shift()
  if (popup) return hand(announce(webContents, popup, popup.frameName), cdp, targetId)

  // A link or a form opened it, without a word to the shell, and the browser would show a tab.
  cdp.tell('Runtime.runIfWaitingForDebugger')
  browser.tell('Target.closeTarget', { targetId })
  const linked = webContents.askLinked()
  if (!linked) return
  const window = announce(webContents, linked)
  window.loadURL(linked.url).catch(() => {})
}

/** Lets the shell wire the window before its first script runs. */
function announce(opener: WebContents, { url, frameName, options }: Popup, popupName?: string) {
  const window = new BrowserWindow(options as BrowserWindowOptions, popupName)
  const referrer = { url: opener.getURL(), policy: 'strict-origin-when-cross-origin' }
  opener.emit('did-create-window', window, { url, frameName, options, referrer, disposition: 'new-window' })
  return window
}
