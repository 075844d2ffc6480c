import type { EventEmitter } from 'node:events'
import { toBrowser, toShell } from './addresses.ts'
import type { Cdp, Protocol } from './cdp.ts'
import { isRefused } from './events.ts'

/** What a window shows until it is given an address. The number tells whose it is. */
export const blankPage = (id: number) => `data:text/html,#window-${id}`
const isBlank = (url: string) => url.startsWith('data:text/html,#window-')

interface Load {
  url: string
  /** The browser's name for the document, once it has one. */
  document?: string
  outcome: PromiseWithResolvers<void>
}

/** Where a page is, and where it may go. */
export class Navigation {
  /** The shell's form of the address; empty before the first page. */
  url = ''
  isLoading = false
  /** The next document was asked for by the shell, not by the page. */
  isCommanded = false
  readonly #cdp: Cdp
  readonly #contents: EventEmitter
  /** The browser's name for the document; empty while the page is blank. */
  #document = ''
  #hasFailed = false
  #answer: { document: string; status: number; statusText: string } | undefined
  #load: Load | undefined
  #isNewPopup: boolean
  /** Where a new popup goes when it has begun blank. */
  #popupUrl = ''

  constructor(cdp: Cdp, mainFrame: string, contents: EventEmitter, isPopup: boolean) {
    this.#cdp = cdp
    this.#contents = contents
    this.#isNewPopup = isPopup
    cdp.on('Network.responseReceived', ({ type, frameId, loaderId, response: { status, statusText } }) => {
      if (type === 'Document' && frameId === mainFrame) this.#answer = { document: loaderId, status, statusText }
    })
    cdp.on('Page.frameNavigated', ({ frame }) => frame.id === mainFrame && this.#arrive(frame))
    cdp.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === mainFrame) this.url = toShell(url)
    })
    cdp.on('Page.frameStartedLoading', ({ frameId }) => {
      if (frameId === mainFrame) this.isLoading = true
    })
    cdp.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId !== mainFrame) return
      this.isLoading = false
      if (this.#document) contents.emit('did-stop-loading')
    })
    cdp.on('Page.loadEventFired', () => this.#finish())
  }

  /** Answers when the page has loaded. */
  async load(url: string) {
    const load = this.expect(url)
    const { loaderId, errorText } = await this.#cdp.send('Page.navigate', { url: toBrowser(url) })
    load.document = loaderId
    if (errorText && load === this.#load) this.#fail(errorText)
    // A place within the same document needs no loading.
    if (!loaderId) load.outcome.resolve()
    if (errorText || !loaderId) this.isCommanded = false
    await load.outcome.promise
  }

  /** The shell has sent the page to this address. */
  expect(url: string): Load {
    this.#fail(ABORTED)
    this.isCommanded = true
    this.#load = { url, outcome: Promise.withResolvers<void>() }
    // Not every load has somebody waiting for it.
    this.#load.outcome.promise.catch(() => {})
    return this.#load
  }

  reload(ignoreCache: boolean) {
    this.isCommanded = true
    this.#cdp.tell('Page.reload', { ignoreCache })
  }

  /** Whether the page's document may be followed by this one. */
  mayGo(url: string) {
    const isAllowed =
      this.isCommanded ||
      !isRefused(this.#contents, 'will-navigate', { url, isMainFrame: true, isSameDocument: false }, url)
    this.isCommanded = false
    return isAllowed
  }

  /**
   * A new popup's first document gets the world of scripts that its opener has already seen, in which no preload
   * script runs. So it is left empty, and the page goes to the same address once more.
   */
  mustBeginBlank(url: string) {
    if (!this.#isNewPopup) return false
    this.#isNewPopup = false
    this.#popupUrl = url
    return true
  }

  /** Scripts of the shell wait until the page has loaded. */
  async settled() {
    if (this.#document && !this.isLoading) return
    await new Promise<unknown>((done) => this.#contents.once('did-stop-loading', done))
  }

  /** The page has gone: nothing loads any more. */
  end() {
    this.#fail(ABORTED)
  }

  #arrive({ url, urlFragment = '', loaderId, unreachableUrl }: Protocol.Page.Frame) {
    this.#document = ''
    if (isBlank(url + urlFragment)) return
    if (this.#popupUrl) {
      // What goes wrong is told by events.
      this.load(this.#popupUrl).catch(() => {})
      this.#popupUrl = ''
      return
    }
    this.isCommanded = false
    this.#document = loaderId
    this.#hasFailed = unreachableUrl !== undefined
    this.url = toShell(unreachableUrl ?? url + urlFragment)
    if (this.#load) this.#load.document ??= loaderId
    if (this.#load?.document !== loaderId) this.#fail(ABORTED)
    if (unreachableUrl) {
      this.#contents.emit('did-fail-load', {}, CODES['net::ERR_FAILED'], 'ERR_FAILED', this.url, true)
      this.#fail('net::ERR_FAILED')
      return
    }
    const { status = -1, statusText = '' } = this.#answer?.document === loaderId ? this.#answer : {}
    this.#contents.emit('did-navigate', {}, this.url, status, statusText)
  }

  #finish() {
    if (!this.#document || this.#hasFailed) return
    this.#contents.emit('did-finish-load')
    if (this.#load?.document !== this.#document) return
    this.#load.outcome.resolve()
    this.#load = undefined
  }

  #fail(reason: string) {
    if (!this.#load) return
    const { url, outcome } = this.#load
    this.#load = undefined
    const code = reason.replace('net::', '')
    const errno = CODES[reason] ?? -2
    outcome.reject(Object.assign(new Error(`${code} (${errno}) loading '${url}'`), { code, errno, url }))
  }
}

const ABORTED = 'net::ERR_ABORTED'
const CODES: Record<string, number> = { 'net::ERR_FAILED': -2, [ABORTED]: -3 }
