// What pages ask of the shell about this PC's screens and windows.
import { app, BrowserWindow, type BrowserWindowConstructorOptions, screen, type WebContents } from 'electron'
import { contract, type WindowWish } from '../bridge/contract.ts'
import type { ShellBridge } from '../bridge/shell.ts'
import { isOurs, ORIGIN } from '../origin.ts'
import { placeOpened } from './place.ts'

/** Opens a page of the application in a window. */
export type OpenPage = (url: string, place: BrowserWindowConstructorOptions) => void

/**
 * Registers the answers on the bridge. Each is worked out when a page asks, so displays that were
 * plugged in or removed since are seen.
 */
export function answerWindowRequests(
  bridge: ShellBridge,
  { development, open }: { development: boolean; open: OpenPage },
) {
  bridge.answer(contract.info, () => ({
    version: app.getVersion(),
    platform: process.platform,
    dev: development,
    name: app.getName(),
  }))
  bridge.answer(contract.displays, listDisplays)
  bridge.answer(contract.openWindow, (sender, wish) => openWindow(sender, wish, open))
}

function listDisplays() {
  const primary = screen.getPrimaryDisplay().id
  // The field i is the display's position in the system's list at this moment, while id is what
  // the system calls it.
  return screen.getAllDisplays().map(({ id, size }, i) => ({
    id,
    i,
    primary: id === primary,
    w: size.width,
    h: size.height,
  }))
}

function openWindow(sender: WebContents, wish: unknown, open: OpenPage) {
  // The wish comes from a page and may have any shape, so each field is checked before use.
  const { page, otherDisplay, fullscreen } = Object(wish) as Partial<Record<keyof WindowWish, unknown>>
  // A relative page such as "lab.html" is resolved against the application's origin, but a full
  // address replaces that origin. That is why the result still has to pass isOurs.
  const url = typeof page === 'string' ? URL.parse(page, `${ORIGIN}/`)?.href : undefined
  const asker = BrowserWindow.fromWebContents(sender)
  // Also refused when the sender belongs to no window, since its display couldn't be told.
  if (!asker || !url || !isOurs(url)) return false

  // The display that holds most of the asking window counts as the current one.
  const current = screen.getDisplayMatching(asker.getBounds())
  const wished = { otherDisplay: otherDisplay === true, fullscreen: fullscreen === true }
  open(url, placeOpened(screen.getAllDisplays(), current, wished))
  return true
}
