// The layout of one dock: what is saved, what shows, and the steps back.
import { type Tier, tierOf } from './fit.rules.ts'
import { type Move, moved } from './moves.rules.ts'
import type { Extent, Panels, PutBack } from './panels.rules.ts'
import { sanitize } from './repair.rules.ts'
import { copy, holds, type Layout, stackOf, type Tree, textOf } from './tree.rules.ts'

export interface StateOptions {
  panels: Panels
  /** The default layout, built afresh at each call: it may follow other settings. */
  def(): Tree
  back?: PutBack
  store: LayoutStore
  /** The size of the host now, and when arranging is over; no width while it is off screen. */
  room(): { now: Extent; later: Extent }
}

export interface LayoutStore {
  get(): unknown
  /** Null stands for the default. Answers false when the store refuses. */
  set(layout: Layout | null): boolean
  isLocked(): boolean
}

export interface CommitOptions {
  /** The layout that undo returns to, where the shown tree has changed already. */
  before?: string
  noUndo?: boolean
  /** Also when it doesn't fit. */
  force?: boolean
}

export type Outcome = 'same' | 'saved' | 'locked' | 'too large' | 'refused'

export const isDone = (outcome: Outcome) => outcome === 'same' || outcome === 'saved'

const UNDO_STEPS = 40

export class DockState {
  arranging = false
  tier: Tier = 0
  /** The default shows, because the saved layout needs a bigger window. */
  fallback = false
  saved: Tree
  /** The saved tree itself, or a copy of the default. Resizing changes it in place. */
  shown: Tree
  /** The last layout read or written. */
  text: string
  /** Earlier layouts, the newest last. */
  earlier: string[] = []
  #told = false
  #options: StateOptions

  constructor(options: StateOptions) {
    this.#options = options
    this.saved = this.shown = this.sanitize(options.store.get()).t
    this.text = textOf({ t: this.saved })
  }

  sanitize(value: unknown) {
    return sanitize(value, this.#options.panels, this.#options.def)
  }

  load() {
    this.saved = this.shown = this.sanitize(this.#options.store.get()).t
    this.text = textOf({ t: this.saved })
  }

  /** Takes over what somebody else stored. Answers whether it is another layout. */
  follow() {
    const text = textOf(this.sanitize(this.#options.store.get()))
    if (text === this.text) return false
    this.load()
    this.#told = false
    return true
  }

  isDefault(tree: Tree) {
    return textOf({ t: tree }) === textOf(this.sanitize(null))
  }

  /** Chooses what shows in a host of this size. Answers whether the person should hear that it is the default. */
  pick(size: Extent) {
    const before = this.fallback
    let tree = this.saved
    let tier = this.#tierAt(tree, size)
    this.fallback = false
    if (tier === 2 && !this.isDefault(tree)) {
      const other = this.sanitize(null).t
      const otherTier = this.#tierAt(other, size)
      if (otherTier < 2) {
        tree = other
        tier = otherTier
        this.fallback = true
      }
    }
    this.tier = tier
    // A copy that shows already may have been resized.
    if (!(before && this.fallback && this.shown !== this.saved)) this.shown = tree
    if (before || !this.fallback || this.#told || this.arranging) return false
    this.#told = true
    return true
  }

  commit(tree: Tree, { before = this.snapshot(), noUndo, force }: CommitOptions = {}): Outcome {
    const { store } = this.#options
    const layout = this.sanitize({ t: tree })
    const text = textOf(layout)
    if (text === this.text && text === before) return 'same'
    if (store.isLocked()) return 'locked'
    if (!force && !this.fits(layout.t)) return 'too large'
    this.saved = this.shown = layout.t
    this.fallback = false
    this.text = text
    if (!this.#write()) {
      this.load()
      return 'refused'
    }
    if (this.arranging && !noUndo && before !== text) this.earlier = [...this.earlier, before].slice(-UNDO_STEPS)
    return 'saved'
  }

  /** Takes a step back; nothing when there is none. */
  undo() {
    const text = this.earlier.at(-1)
    if (text === undefined) return
    const outcome = this.commit((JSON.parse(text) as Layout).t, { noUndo: true, force: true })
    if (isDone(outcome)) this.earlier.pop()
    return outcome
  }

  /** Brings a panel to the front of its stack. Answers whether anything changed. */
  activate(id: string) {
    const stack = stackOf(this.shown, id)
    if (!stack || stack.a === id) return false
    stack.a = id
    if (this.shown === this.saved && !this.#options.store.isLocked()) {
      this.text = this.snapshot()
      if (!this.#write()) this.load()
    }
    return true
  }

  #write() {
    return this.#options.store.set(this.isDefault(this.saved) ? null : { t: copy(this.saved) })
  }

  snapshot() {
    return textOf({ t: this.shown })
  }

  /** Returns to a snapshot after a resize that was given up. */
  restore(snapshot: string) {
    const { t } = JSON.parse(snapshot) as Layout
    if (this.shown === this.saved) this.saved = t
    this.shown = t
  }

  moved(move: Move) {
    return moved(this.shown, move, this.#options.panels, this.#options.back)
  }

  canMove(move: Move) {
    const tree = this.moved(move)
    if (!tree) return false
    const { t } = this.sanitize({ t: tree })
    if (!this.fits(t)) return false
    // A panel that may leave the layout must not leave it by being moved.
    return !this.#options.panels[move.id]?.spill || this.#tierAt(t, this.#options.room().now) <= this.tier
  }

  fits(tree: Tree) {
    const { now, later } = this.#options.room()
    return !now.w || (this.#tierAt(tree, now) < 2 && this.#tierAt(tree, later) < 2)
  }

  /** Whether the whole tree has room, now and when arranging is over. */
  fitsWhole(tree: Tree) {
    const { t } = this.sanitize({ t: tree })
    const { now, later } = this.#options.room()
    return this.#tierAt(t, now) === 0 && this.#tierAt(t, later) === 0
  }

  tierLater() {
    return this.#tierAt(this.shown, this.#options.room().later)
  }

  isDocked(id: string) {
    return this.tier < 2 && holds(this.shown, id) && !(this.tier === 1 && this.#options.panels[id]?.spill)
  }

  isShown(id: string) {
    const panel = Object.hasOwn(this.#options.panels, id) ? this.#options.panels[id] : undefined
    return Boolean(panel && this.isDocked(id) && (panel.shown?.(this.arranging) ?? true))
  }

  #tierAt(tree: Tree, size: Extent) {
    return tierOf(tree, size, this.#options.panels)
  }
}
