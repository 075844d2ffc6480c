import { EventEmitter } from 'node:events'
import type { BrowserWindowConstructorOptions, Rectangle } from 'electron'
import { toBrowser } from './addresses.ts'
import { browser, headless, openAppWindow } from './browser.ts'
import type { Cdp } from './cdp.ts'
import { type Host, WebContents } from './contents.ts'
import { isRefused } from './events.ts'
import { watchHang } from './hang.ts'
import { blankPage } from './navigation.ts'
import { Placement } from './placement.ts'
import { screen } from './screen.ts'
import { session } from './session.ts'

export type BrowserWindowOptions = Omit<BrowserWindowConstructorOptions, 'parent'> & { parent?: BrowserWindow }

/** Milliseconds that a page has for its last work before its window closes without it. */
const PATIENCE = 5000

/** Tells "all-closed", and "refused" when a window stays open that was to close. */
export const windowEvents = new EventEmitter()

const windows = new Map<number, BrowserWindow>()
/** With the dialogs, which the shell doesn't know as windows. */
export const allWindows = () => [...windows.values()]
let focused: BrowserWindow | undefined
let count = 0

export class BrowserWindow extends EventEmitter {
  static getAllWindows = () => allWindows().filter((window) => !window.isDialog)
  static getFocusedWindow = () => BrowserWindow.getAllWindows().find((window) => window.isFocused()) ?? null
  static fromWebContents = (contents: WebContents) =>
    windows.values().find(({ webContents }) => webContents === contents) ?? null

  readonly id = ++count
  readonly webContents: WebContents
  readonly isDialog: boolean
  /** The browser's name for the page; empty until the browser has made it. */
  targetId = ''
  /** The address by which we know the page that the browser makes for this window. */
  startUrl = ''
  readonly #preload: string | undefined
  readonly #javascript: boolean
  readonly #isPopup: boolean
  readonly #placement: Placement
  readonly #endWatch: () => void
  #isPainted = false
  #closing: NodeJS.Timeout | undefined

  /** A popup has a page already, by whose name other pages reach it. */
  constructor(options: BrowserWindowOptions = {}, popupName?: string) {
    super()
    const { width = 800, height = 600, minWidth = 0, minHeight = 0, parent, webPreferences = {} } = options
    const { workArea } = screen.getPrimaryDisplay()
    const x = options.x ?? Math.round(workArea.x + Math.max(0, workArea.width - width) / 2)
    const y = options.y ?? Math.round(workArea.y + Math.max(0, workArea.height - height) / 2)
    const least = { width: minWidth, height: minHeight }
    this.#placement = new Placement({ x, y, width, height }, least, (event) => this.#placed(event))
    this.isDialog = options.type === 'dialog'
    this.#preload = webPreferences.preload
    this.#javascript = webPreferences.javascript ?? true
    this.#isPopup = popupName !== undefined
    this.webContents = new WebContents(session.fromPartition(webPreferences.partition ?? ''), this.#host, popupName)
    this.webContents.on('unload-refused', () => this.#stay())
    this.#endWatch = watchHang(
      () => this.webContents.answers(),
      (isHung) => this.emit(isHung ? 'unresponsive' : 'responsive'),
    )
    windows.set(this.id, this)
    parent?.once('closed', () => this.destroy())
    if (parent && options.modal) this.#holdBack(parent)
    if (options.fullscreen) this.setFullScreen(true)
    if (options.show !== false) this.show()
    if (!this.#isPopup) void this.#open()
  }

  /** Until this window has closed, its parent lets no click through and hands the focus on. */
  #holdBack(parent: BrowserWindow) {
    const takeFocus = () => this.focus()
    parent.on('focus', takeFocus)
    parent.webContents.send('hold-clicks', true)
    this.once('closed', () => {
      parent.off('focus', takeFocus)
      parent.webContents.send('hold-clicks', false)
    })
  }

  async #open() {
    const browserContextId = await this.webContents.session.context()
    // By now the shell has mostly said where the window goes.
    this.startUrl = this.#firstAddress() ?? blankPage(this.id)
    if (headless || browserContextId) {
      browser.tell('Target.createTarget', { url: this.startUrl, newWindow: true, browserContextId })
    } else {
      // A further start finds the browser only once that answers.
      await browser.send('Browser.getVersion')
      openAppWindow(this.startUrl)
    }
  }

  /** The browser's form of the first address, if it can make a page there. */
  #firstAddress() {
    const url = URL.parse(toBrowser(this.webContents.firstUrl ?? ''))
    return url?.protocol === 'https:' ? url.href : undefined
  }

  /** The browser has made the page. */
  async attach(cdp: Cdp, targetId: string) {
    this.targetId = targetId
    if (this.isDestroyed()) return browser.tell('Target.closeTarget', { targetId })
    void this.webContents.session.grantPermissions()
    const isThere = this.startUrl === this.#firstAddress()
    const attachment = { preload: this.#preload, javascript: this.#javascript, isPopup: this.#isPopup, isThere }
    await Promise.all([this.webContents.attach(cdp, targetId, attachment), this.#placement.attach(targetId)])
  }

  readonly #host: Host = {
    close: () => this.#closing !== undefined || !isRefused(this, 'close'),
    painted: () => {
      if (!this.#isPainted) this.emit('ready-to-show')
      this.#isPainted = true
    },
    focus: (isFocused) => this.#focus(isFocused),
    resize: () => void this.#placement.look(),
  }

  #focus(isFocused: boolean) {
    if (isFocused === this.isFocused()) return
    const before = focused
    focused = isFocused ? this : undefined
    if (isFocused) before?.emit('blur')
    this.emit(isFocused ? 'focus' : 'blur')
  }

  #placed(event: string) {
    if (event === 'resize') this.webContents.zoom(headless ? this.#placement.bounds : undefined)
    this.emit(event)
  }

  loadURL = (url: string) => this.webContents.loadURL(url)

  show() {
    this.showInactive()
    this.focus()
  }

  showInactive() {
    if (this.isVisible()) return
    this.#placement.show(true)
    this.emit('show')
  }

  hide() {
    if (!this.isVisible()) return
    this.#placement.show(false)
    this.#focus(false)
    this.emit('hide')
  }

  focus() {
    if (!headless && this.targetId) browser.tell('Target.activateTarget', { targetId: this.targetId })
    this.#focus(true)
  }

  /** The shell's listeners may refuse it, and so may the page. */
  close() {
    if (this.isDestroyed() || this.#closing) return
    if (!this.#host.close()) return void windowEvents.emit('refused')
    this.#closing = setTimeout(() => this.destroy(), PATIENCE)
    if (!this.webContents.close()) this.destroy()
  }

  #stay() {
    if (!this.#closing) return
    clearTimeout(this.#closing)
    this.#closing = undefined
    windowEvents.emit('refused')
  }

  destroy() {
    if (this.isDestroyed()) return
    if (this.targetId) browser.tell('Target.closeTarget', { targetId: this.targetId })
    this.end()
  }

  /** The browser has closed the page. */
  end() {
    if (!windows.delete(this.id)) return
    if (focused === this) focused = undefined
    clearTimeout(this.#closing)
    this.#endWatch()
    this.#placement.end()
    this.webContents.end()
    this.emit('closed')
    if (!this.isDialog && !BrowserWindow.getAllWindows().length) windowEvents.emit('all-closed')
  }

  isDestroyed = () => !windows.has(this.id)
  isVisible = () => this.#placement.isVisible
  isFocused = () => focused === this
  isMinimized = () => this.#placement.state === 'minimized'
  isMaximized = () => this.#placement.state === 'maximized'
  isFullScreen = () => this.#placement.state === 'fullscreen'

  minimize = () => this.#placement.enter('minimized')
  restore = () => this.#placement.leave(this.#placement.state)
  unmaximize = () => this.#placement.leave('maximized')

  /** Shows a hidden window, as in Electron. */
  maximize() {
    this.showInactive()
    this.#placement.enter('maximized')
  }

  setFullScreen(isFull: boolean) {
    if (isFull) this.#placement.enter('fullscreen')
    else this.#placement.leave('fullscreen')
  }

  getBounds = () => ({ ...this.#placement.bounds })
  getNormalBounds = () => ({ ...this.#placement.normal })
  setBounds = (bounds: Partial<Rectangle>) => this.#placement.place(bounds)

  /** With what the system draws around a page. */
  getContentSize() {
    const { width, height } = this.#placement.bounds
    return [width, height]
  }

  setContentSize = (width: number, height: number) => this.#placement.fit({ width, height })

  /** A browser's window always has its page's title. */
  setTitle(_title: string) {}
}
