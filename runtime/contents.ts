import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import type {
  HandlerDetails,
  PrintToPDFOptions,
  Size,
  WebContentsPrintOptions,
  WindowOpenHandlerResponse,
} from 'electron'
import { toShell } from './addresses.ts'
import { browser, headless } from './browser.ts'
import type { Cdp, Protocol } from './cdp.ts'
import { isRefused } from './events.ts'
import { answerPage } from './ipc.ts'
import type { Message, Questions, Reports } from './page/message.ts'
import { holdPage, type Page } from './page.ts'
import { type Popup, readFeatures, writeFeatures } from './popup.ts'
import { listPrinters, pdfParameters, printPage } from './printing.ts'
import type { Session } from './session.ts'
import { layOut } from './zoom.ts'

/** What a page's window must know of it. */
export interface Host extends Reports {
  /** Whether the window may close. */
  close(): boolean
}

interface Attachment {
  /** The file of the preload script. */
  preload: string | undefined
  javascript: boolean
  isPopup: boolean
  isThere: boolean
}

type OpenHandler = (details: HandlerDetails) => WindowOpenHandlerResponse

const alive = new Set<WebContents>()
let count = 0

/** A window's page, as the shell knows it. */
export class WebContents extends EventEmitter {
  readonly id = ++count
  readonly session: Session
  /** By this name other pages reach this one. */
  readonly frameName: string
  /** Windows that the page may open, and does so next. */
  readonly opening: Popup[] = []
  /** Ends the work for a page that has crashed or closed. */
  gone = new AbortController()
  /** Where the window is sent before its page exists. */
  firstUrl: string | undefined
  #firstLoad: Promise<void> | undefined
  readonly #host: Host
  readonly #held = Promise.withResolvers<Page>()
  #page: Page | undefined
  /** Frames met within the page, by the browser's names. */
  readonly #frames = new Set<string>()
  #openHandler: OpenHandler | undefined
  #title = ''
  #zoomLevel = 0
  /** Done when the page has its new size. */
  #zoomed: Promise<void> | undefined
  #hasDevTools = false
  #isCrashed = false
  /** What a link of the page opened last. */
  #linked: Protocol.Page.windowOpenPayload | undefined

  constructor(session: Session, host: Host, frameName = '') {
    super()
    this.session = session
    this.frameName = frameName
    this.#host = host
    this.#held.promise.catch(() => {})
    alive.add(this)
  }

  get mainFrame() {
    return { url: this.getURL(), parent: null }
  }

  getURL = () => this.#page?.navigation.url ?? ''
  getTitle = () => this.#title
  isLoading = () => this.#page?.navigation.isLoading ?? false
  isDestroyed = () => !alive.has(this)

  async loadURL(url: string) {
    const isFirst = !this.#page
    if (isFirst) this.firstUrl = url
    const { navigation } = await this.#held.promise
    if (isFirst) return this.#firstLoad
    await navigation.load(url)
  }

  reload = () => this.#page?.navigation.reload(false)
  reloadIgnoringCache = () => this.#page?.navigation.reload(true)
  forcefullyCrashRenderer = () => this.#page?.cdp.tell('Page.crash')

  send(channel: string, ...args: unknown[]) {
    this.#page?.exchange.send(channel, args)
  }

  async executeJavaScript(expression: string, userGesture = false) {
    const { cdp, navigation } = await this.#held.promise
    await navigation.settled()
    await this.#zoomed
    const how = { awaitPromise: true, returnByValue: true, userGesture }
    const { result, exceptionDetails } = await cdp.send('Runtime.evaluate', { expression, ...how })
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
    return result.value
  }

  async capturePage() {
    const { cdp } = await this.#held.promise
    const { data } = await cdp.send('Page.captureScreenshot')
    return { toPNG: () => Buffer.from(data, 'base64') }
  }

  async printToPDF(options: PrintToPDFOptions) {
    const { cdp } = await this.#held.promise
    const { data } = await cdp.send('Page.printToPDF', pdfParameters(options))
    return Buffer.from(data, 'base64')
  }

  print(options: WebContentsPrintOptions = {}, callback?: (success: boolean, failureReason: string) => void) {
    printPage(this, options).then(
      (isPrinted) => callback?.(isPrinted, isPrinted ? '' : 'Print job canceled'),
      (reason) => {
        console.error(`The page was not printed: ${reason}`)
        callback?.(false, 'Print job failed')
      },
    )
  }

  getPrintersAsync = listPrinters

  get zoomLevel() {
    return this.#zoomLevel
  }

  set zoomLevel(level: number) {
    this.#zoomLevel = level
    this.zoom()
  }

  getZoomLevel = () => this.#zoomLevel

  setZoomLevel(level: number) {
    this.zoomLevel = level
  }

  isDevToolsOpened = () => this.#hasDevTools

  /** An invisible browser has none to show. */
  async openDevTools() {
    if (headless || !this.#page) return
    this.#hasDevTools = true
    const { targetId } = await browser.send('Target.openDevTools', { targetId: this.#page.targetId })
    // Like every new window, theirs is off the screen.
    const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId })
    browser.tell('Browser.setWindowBounds', { windowId, bounds: { left: 40, top: 40 } })
  }

  async closeDevTools() {
    if (!this.#page) return
    this.#hasDevTools = false
    const { targetId } = await browser.send('Target.getDevToolsTarget', { targetId: this.#page.targetId })
    if (targetId) browser.tell('Target.closeTarget', { targetId })
  }

  toggleDevTools() {
    const done = this.#hasDevTools ? this.closeDevTools() : this.openDevTools()
    // The page may close meanwhile.
    done.catch(() => {})
  }

  setWindowOpenHandler(handler: OpenHandler) {
    this.#openHandler = handler
  }

  // What follows is for the runtime alone.

  /** Takes hold of the page that the browser has made for the window, at the first address or still without one. */
  async attach(cdp: Cdp, targetId: string, { preload, javascript, isPopup, isThere }: Attachment) {
    cdp.on('Page.windowOpen', (linked) => {
      this.#linked = linked
    })
    cdp.on('Page.frameNavigated', () => {
      this.#isCrashed = false
    })
    const page = holdPage(cdp, targetId, {
      contents: this,
      answer: (message) => this.#answer(message),
      preload: preload === undefined ? '' : readPreload(preload),
      isPopup,
      javascript,
      rules: this.session.webRequest,
    })
    this.#page = page
    const { firstUrl } = this
    if (firstUrl !== undefined && isThere) this.#firstLoad = page.navigation.expect(firstUrl).outcome.promise
    await page.ready
    if (firstUrl !== undefined && !isThere) this.#firstLoad = page.navigation.load(firstUrl)
    this.#held.resolve(page)
  }

  /** Whether the page may go to this address, to which the shell may have sent it itself. */
  mayGo = (url: string) => this.#page?.navigation.mayGo(url) ?? true
  mustBeginBlank = (url: string) => this.#page?.navigation.mustBeginBlank(url) ?? false

  async hasFrame(id: string) {
    if (this.#frames.has(id)) return true
    // The page may close meanwhile.
    const found = await this.#page?.cdp.send('Page.getFrameTree').catch(() => undefined)
    if (found) this.#remember(found.frameTree)
    return this.#frames.has(id)
  }

  /** A frame that has moved to a process of its own is missing from later answers. */
  #remember({ frame, childFrames = [] }: Protocol.Page.FrameTree) {
    this.#frames.add(frame.id)
    for (const child of childFrames) this.#remember(child)
  }

  /** The process behind the page has ended. A reload starts another one. */
  crashed({ status, errorCode }: { status: string; errorCode: number }) {
    this.#isCrashed = true
    this.#leave()
    this.emit('render-process-gone', {}, { reason: status, exitCode: errorCode })
  }

  #leave() {
    this.#page?.navigation.end()
    this.gone.abort()
    this.gone = new AbortController()
  }

  /** Lets the page do its last work and close. False when there is no page that could. */
  close() {
    if (!this.#page || this.#isCrashed) return false
    this.#page.cdp.tell('Page.close')
    return true
  }

  /** Comes back when the page does something. */
  async answers() {
    if (this.#isCrashed) return
    await this.#page?.cdp.send('Runtime.evaluate', { expression: '0' })
  }

  named(title: string) {
    this.#title = title
  }

  /** The page has gone for good. */
  end() {
    alive.delete(this)
    this.#leave()
    this.#held.reject(new Error('the window has closed'))
    this.emit('destroyed')
  }

  /** Lays the page out again, for this size when the page itself doesn't know it yet. */
  zoom(size?: Size) {
    this.#zoomed = this.#page && layOut(this.#page.cdp, 1.2 ** this.#zoomLevel, size).catch(() => {})
  }

  /** Asks the shell about a window that the page wants to open. */
  mayOpen(url: string, frameName: string, features: string): Popup | undefined {
    const referrer = { url: this.getURL(), policy: 'strict-origin-when-cross-origin' as const }
    const details: HandlerDetails = { url, frameName, features, disposition: 'new-window', referrer }
    const answer = this.#openHandler?.(details) ?? { action: 'allow' }
    if (answer.action === 'deny') return undefined
    return { url, frameName, options: { ...readFeatures(features), ...answer.overrideBrowserWindowOptions } }
  }

  /** The window that a link of the page has just opened, if the shell allows it. */
  askLinked() {
    const { url = '', windowName = '', windowFeatures = [] } = this.#linked ?? {}
    return this.mayOpen(toShell(url), windowName === '_blank' ? '' : windowName, windowFeatures.join())
  }

  #answer(message: Message) {
    if (message.to === 'shell') return answerPage(this, message)
    const answers = { ...this.#host, ...this.#questions } as Record<string, (...args: unknown[]) => unknown>
    return answers[message.channel]?.(...message.args)
  }

  readonly #questions: Questions = {
    // The shell itself may have sent the page elsewhere.
    close: () => this.#page?.navigation.isCommanded || this.#host.close(),
    key: (key) =>
      isRefused(this, 'before-input-event', {}, { ...key, modifiers: MODIFIERS.filter((name) => key[name]) }),
    open: (url, name, features) => {
      // Such a name leads to a window that is already open.
      if (/^_(self|top|parent)$/.test(name) || (name && alive.values().some(({ frameName }) => frameName === name))) {
        return features
      }
      const popup = this.mayOpen(url, name, features)
      if (!popup) return undefined
      this.opening.push(popup)
      return writeFeatures(popup.options, features)
    },
    connect: (url) => this.#page?.connect(url),
    leave: this.mayGo,
  }
}

const MODIFIERS = ['shift', 'control', 'alt', 'meta'] as const

function readPreload(file: string) {
  try {
    return readFileSync(file, 'utf8')
  } catch (reason) {
    console.error(`Unable to load preload script ${file}:`, reason)
    return ''
  }
}
