import type { Gutter } from './geometry.rules.ts'
import { type Dock, isRtl } from './instance.ts'
import { resetAt, resizeTo } from './resize.rules.ts'
import { copy } from './tree.rules.ts'

const STEP = 16
const LONG_STEP = 64
/** A series of keys is one change. */
const SERIES_MS = 450

/** The edges between neighbours, moved by pointer and by keyboard. */
export class Edges {
  #dock: Dock
  #press?: { before: string; stop(): void }
  #series?: { before: string; timer: ReturnType<typeof setTimeout> }

  constructor(dock: Dock) {
    this.#dock = dock
  }

  /** The layout stays as it is while sizes change. */
  get isBusy() {
    return Boolean(this.#press || this.#series)
  }

  get isPressed() {
    return Boolean(this.#press)
  }

  press(at: number, edge: HTMLElement, press: PointerEvent) {
    const dock = this.#dock
    const gutter = dock.laid?.gutters[at]
    if (!gutter || press.button !== 0) return
    if (dock.isLocked()) return dock.sayLocked()
    press.preventDefault()
    this.settle()
    const end = new AbortController()
    const marks = ['dk-sizing', `dk-sz-${gutter.d}`]
    edge.classList.add('on')
    document.body.classList.add(...marks)
    const before = dock.state.snapshot()
    const stop = () => {
      end.abort()
      this.#press = undefined
      dock.options.host.querySelector('.dk-edge.on')?.classList.remove('on')
      document.body.classList.remove(...marks)
    }
    this.#press = { before, stop }
    const from = gutter.sides[0].length
    const follow = (move: PointerEvent) => {
      resizeTo(gutter, from + movementAlong(gutter, press, move))
      dock.refresh()
    }
    addEventListener('pointermove', follow, { signal: end.signal })
    addEventListener('pointerup', () => this.#release(), { signal: end.signal })
    addEventListener('pointercancel', () => this.#release(true), { signal: end.signal })
  }

  #release(isCancelled = false) {
    const press = this.#press
    press?.stop()
    if (press) this.#finish(press.before, isCancelled)
  }

  key(at: number, event: KeyboardEvent) {
    const dock = this.#dock
    const gutter = dock.laid?.gutters[at]
    const direction = gutter && directionOf(gutter, event.key)
    if (!gutter || !direction) return
    event.preventDefault()
    if (dock.isLocked() || this.#press) return
    clearTimeout(this.#series?.timer)
    this.#series = {
      before: this.#series?.before ?? dock.state.snapshot(),
      timer: setTimeout(() => this.settle(), SERIES_MS),
    }
    resizeTo(gutter, gutter.sides[0].length + direction * (event.shiftKey ? LONG_STEP : STEP))
    dock.refresh()
  }

  /** Ends what is under way, before anything else changes the layout. */
  settle() {
    this.#release()
    const before = this.#series?.before
    this.forget()
    if (before) this.#finish(before)
  }

  forget() {
    clearTimeout(this.#series?.timer)
    this.#series = undefined
  }

  /** Saves the new sizes. Those that cannot be saved don't stay either. */
  #finish(before: string, isCancelled = false) {
    const { state } = this.#dock
    // An edge that was only touched must not save a default that merely stands in.
    if (before === state.snapshot()) return this.#dock.refresh()
    if (!isCancelled && this.#dock.commit(copy(state.shown), { before })) return
    state.restore(before)
    this.#dock.refresh()
  }

  /** Both neighbours return to the sizes that they started with. */
  reset(at: number) {
    this.settle()
    const { laid, state, options } = this.#dock
    const gutter = laid?.gutters[at]
    if (gutter) this.#dock.commit(resetAt(gutter, state.shown, options.panels))
  }
}

function movementAlong({ d }: Gutter, from: PointerEvent, to: PointerEvent) {
  if (d === 'col') return to.clientY - from.clientY
  return (to.clientX - from.clientX) * (isRtl() ? -1 : 1)
}

/** 1 when the key lengthens the first neighbour, -1 when it shortens it. */
function directionOf({ d }: Gutter, key: string) {
  if (d === 'col') return key === 'ArrowDown' ? 1 : key === 'ArrowUp' ? -1 : undefined
  const forward = isRtl() ? 'ArrowLeft' : 'ArrowRight'
  const back = isRtl() ? 'ArrowRight' : 'ArrowLeft'
  return key === forward ? 1 : key === back ? -1 : undefined
}
