import type { BrowserWindow, BrowserWindowConstructorOptions } from 'electron'
import { isOurs } from '../origin.ts'
import { takeKey } from './keys.ts'

export interface Wiring {
  /** What every window of the application is made with. */
  settings: () => BrowserWindowConstructorOptions
  development: boolean
  /** Hands an address to the system's own program for it. */
  openOutside: (url: string) => unknown
  /** Each is told of every window. */
  watchers: ((window: BrowserWindow) => void)[]
}

/** Gives a window, and every window that its page opens, what all windows of the application have in common. */
export function wire(window: BrowserWindow, wiring: Wiring) {
  const { settings, development, openOutside, watchers } = wiring
  for (const watch of watchers) watch(window)

  const contents = window.webContents
  contents.setWindowOpenHandler(({ url }) => {
    if (isOurs(url)) {
      return { action: 'allow', overrideBrowserWindowOptions: { ...settings(), width: 1280, height: 800 } }
    }
    leaveFor(url)
    return { action: 'deny' }
  })
  contents.on('did-create-window', (opened) => wire(opened, wiring))
  contents.on('will-navigate', (event) => {
    if (isOurs(event.url)) return
    event.preventDefault()
    leaveFor(event.url)
  })
  contents.on('before-input-event', (event, input) => {
    if (takeKey(window, input, development)) event.preventDefault()
  })

  /** Anything but a web, mail or telephone link goes nowhere: it could start a program or open a file. */
  function leaveFor(url: string) {
    if (/^(https:\/\/|mailto:|tel:)/i.test(url)) openOutside(url)
  }
}
