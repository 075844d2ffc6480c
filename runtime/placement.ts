import type { Rectangle, Size } from 'electron'
import { browser, headless, OFF_SCREEN } from './browser.ts'
import type { Protocol } from './cdp.ts'
import { screen } from './screen.ts'

export type WindowState = 'normal' | 'minimized' | 'maximized' | 'fullscreen'

/** The events by which a window tells that it entered or left a state. */
const EVENTS: Record<WindowState, [entered?: string, left?: string]> = {
  normal: [],
  minimized: ['minimize', 'restore'],
  maximized: ['maximize', 'unmaximize'],
  fullscreen: ['enter-full-screen', 'leave-full-screen'],
}

/** Milliseconds between two looks for a window that a person has moved: the browser doesn't tell. */
const LOOK = 1000
/** Milliseconds that a desktop may take to do as it was told. */
const SETTLING = 500

/** Where a window is, and how large. What it says is valid at once; the browser follows. */
export class Placement {
  /** The bounds when neither maximised nor in full screen. */
  normal: Rectangle
  state: WindowState = 'normal'
  isVisible = false
  readonly #least: Size
  readonly #tell: (event: string) => void
  /** To be in again after a state that covers it, such as a maximised window's full screen. */
  #before: WindowState = 'normal'
  #windowId: number | undefined
  /** The state that the browser knows of. */
  #real: WindowState = 'normal'
  #wasShown = false
  #toldAt = 0
  #looking: NodeJS.Timeout | undefined

  constructor(bounds: Rectangle, least: Size, tell: (event: string) => void) {
    this.normal = bounds
    this.#least = least
    this.#tell = tell
  }

  async attach(targetId: string) {
    const { windowId } = await browser.send('Browser.getWindowForTarget', { targetId })
    this.#windowId = windowId
    this.#apply()
    if (!headless) this.#looking = setInterval(() => this.look(), LOOK).unref()
  }

  end() {
    clearInterval(this.#looking)
  }

  get bounds(): Rectangle {
    if (this.state === 'maximized') return screen.getDisplayMatching(this.normal).workArea
    if (this.state === 'fullscreen') return screen.getDisplayMatching(this.normal).bounds
    return this.normal
  }

  place(bounds: Partial<Rectangle>) {
    const { x, y, width, height } = { ...this.normal, ...bounds }
    const least = this.#least
    const size = { width: Math.max(width, least.width), height: Math.max(height, least.height) }
    this.#change({ x, y, ...size }, 'normal')
    this.#apply()
  }

  /** Makes room for a page of this size within what the system draws around it. */
  fit(content: Size) {
    this.place(content)
    if (!headless) this.#send('Browser.setContentsSize', content)
  }

  enter(state: WindowState) {
    if (state === this.state) return
    this.#before = this.state === 'maximized' ? 'maximized' : 'normal'
    this.#change(this.normal, state)
    this.#apply()
  }

  leave(state: WindowState) {
    if (state !== this.state) return
    this.#change(this.normal, state === 'maximized' ? 'normal' : this.#before)
    this.#apply()
  }

  show(isVisible: boolean) {
    this.isVisible = isVisible
    this.#apply()
  }

  /** Reads what a person has done to the window. */
  async look() {
    if (headless || !this.isVisible || this.#windowId === undefined) return
    if (performance.now() - this.#toldAt < SETTLING) return
    const seen = await browser.send('Browser.getWindowBounds', { windowId: this.#windowId }).catch(() => undefined)
    if (!seen) return
    const { left: x = 0, top: y = 0, width = 0, height = 0, windowState = 'normal' } = seen.bounds
    this.#real = windowState
    this.#change(windowState === 'normal' ? { x, y, width, height } : this.normal, windowState)
  }

  #change(normal: Rectangle, state: WindowState) {
    const old = { state: this.state, ...this.bounds }
    this.normal = normal
    this.state = state
    const { x, y, width, height } = this.bounds
    const [, left] = EVENTS[old.state]
    const [entered] = EVENTS[state]
    if (state !== old.state && left) this.#tell(left)
    if (state !== old.state && entered) this.#tell(entered)
    if (x !== old.x || y !== old.y) this.#tell('move')
    if (width !== old.width || height !== old.height) this.#tell('resize')
  }

  #apply() {
    if (this.#windowId === undefined) return
    if (headless) return this.#applyHeadless()
    // A browser can't hide a window: it waits off the screen until it is shown, and is minimised when it was.
    const state = this.isVisible ? this.state : this.#wasShown ? 'minimized' : 'normal'
    if (state === this.#real && state !== 'normal') return
    this.#wasShown ||= this.isVisible
    const { x, y, width, height } = this.normal
    const position = this.#wasShown ? { left: x, top: y } : { left: OFF_SCREEN, top: OFF_SCREEN }
    // A window in another state can't be placed, nor go over into a third one.
    if (this.#real !== 'normal') this.#set({ windowState: 'normal' })
    this.#set({ ...position, width, height })
    if (state !== 'normal') this.#set({ windowState: state })
    this.#real = state
  }

  /** An invisible browser has tabs around a page: the page gets the size that it would have in a window of its own. */
  #applyHeadless() {
    const { x, y, ...size } = this.bounds
    this.#set({ left: x, top: y })
    this.#send('Browser.setContentsSize', size)
  }

  #set(bounds: Protocol.Browser.Bounds) {
    this.#send('Browser.setWindowBounds', { bounds })
  }

  #send(method: 'Browser.setWindowBounds' | 'Browser.setContentsSize', how: object) {
    if (this.#windowId === undefined) return
    this.#toldAt = performance.now()
    browser.tell(method, { windowId: this.#windowId, ...how })
  }
}
