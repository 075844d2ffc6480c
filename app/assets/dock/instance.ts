import type { Markup } from '../markup.ts'
import type {} from '../settings/settings.ts'
import { allowed } from '../shell/capability.ts'
import type {} from '../toolkit/toolkit.ts'
import { showButtons } from './buttons.ts'
import { Controls } from './controls.ts'
import { Drags } from './drags.ts'
import { Edges } from './edges.ts'
import type { Tier } from './fit.rules.ts'
import { hasStrip, type Laid, type LaidStack, lay, type Rect, STRIP, showing } from './geometry.rules.ts'
import { listen } from './input.ts'
import { PanelMenu } from './menu.ts'
import type { PanelRules, PutBack, Zone } from './panels.rules.ts'
import { type CommitOptions, DockState, isDone, type Outcome } from './state.rules.ts'
import { copy, holds, type Layout, type Tree } from './tree.rules.ts'

export interface DockOptions {
  /** The element that the dock fills. The panels are inside it. */
  host: HTMLElement
  panels: Record<string, DockPanel>
  /** The setting that holds the layout. Its first part names the screen whose settings the dock follows. */
  key: string
  /** The key, when absent. Also names the dock's view and the buttons that arrange it. */
  name?: string
  /** The default layout. */
  def(): Tree
  presets?: Preset[]
  /** Retired names of ready layouts. */
  alias?: Partial<Record<string, string>>
  /** Further elements that a panel is dragged by. */
  tear?: { sel: string; id(element: Element): string | null | undefined }
  back?: PutBack
  menu?(id: string): MenuEntry[]
  /** Gives the host more width while its panels are arranged, and takes it back. */
  roomy?(): void
  unroomy?(): void
  onchange?(): void
}

export interface DockPanel extends PanelRules {
  el: HTMLElement
  name?(): string
  /** Stands after the name on the panel's tab. */
  badge?(): Markup | null | undefined
  /** Lets the panel choose a form for its place; without a place it is free again. */
  form?(element: HTMLElement, place?: Rect, context?: { col: boolean }): void
}

/** A ready layout; the id "default" stands for the default. */
export interface Preset {
  id: string
  name(): string
  tree(): Tree
}

export interface MenuEntry {
  label: string
  icon?: string
  run(): void
}

declare global {
  interface DocumentEventMap {
    /** A dock shows its panels in another way. */
    dockchange: Event
  }
}

/** The band above the panels that holds the bar while they are arranged. */
const BAND = 50

export class Dock {
  readonly options: DockOptions
  readonly name: string
  readonly state: DockState
  readonly menu = new PanelMenu(this)
  readonly drags = new Drags(this)
  readonly edges = new Edges(this)
  /** None while the dock is off. */
  laid?: Laid
  area?: Rect
  /** Pixels of width that the host has only while its panels are arranged. */
  gained = 0
  controls?: Controls

  constructor(options: DockOptions) {
    this.options = options
    this.name = options.name ?? options.key
    const { key, panels, back } = options
    this.state = new DockState({
      panels,
      back,
      def: () => options.def(),
      store: {
        get: () => PH.ui?.get(key),
        set: (layout) => PH.ui?.set(key, layout) ?? true,
        isLocked: () => this.isLocked(),
      },
      room: () => {
        const now = this.size()
        return { now, later: { ...now, w: now.w - this.gained } }
      },
    })
    listen(this)
    this.buttons()
  }

  /** A layout pass. */
  refresh() {
    const { host } = this.options
    if (!host.isConnected || !host.clientWidth) return
    const { state } = this
    const { tier, fallback } = state
    this.controls ??= new Controls(this)
    const isCustomising = document.body.matches('.cu-open') && this.active()
    if (!this.edges.isBusy && !isCustomising && state.pick(this.size())) {
      this.say(
        'التخطيط المحفوظ يحتاج نافذة أكبر: يظهر التخطيط الافتراضي',
        'The saved layout needs a bigger window: the default layout is shown',
      )
    }
    if (state.tier === 2) this.#turnOff()
    else this.#place()
    if (tier === state.tier && fallback === state.fallback) return
    this.announce()
    this.buttons()
  }

  #place() {
    const { options, state } = this
    const { host, panels } = options
    const { w, h } = this.size()
    const band = state.arranging ? BAND : 0
    this.area = { x: 0, y: band, w, h: h - band }
    host.classList.add('dk-on')
    host.classList.toggle('dk-edit', state.arranging)
    const view = showing(state.shown, (id) => state.isShown(id))
    const measures = { panels, strips: state.arranging, rtl: isRtl() }
    this.laid = view ? lay(view, this.area, measures) : { stacks: [], gutters: [] }
    const placed = new Set(this.laid.stacks.flatMap((stack) => this.#placeStack(stack)))
    for (const panel of Object.values(panels)) {
      if (!placed.has(panel) && panel.el.dataset.dk) release(panel)
    }
    this.controls?.draw()
  }

  #placeStack(stack: LaidStack) {
    const strip = hasStrip(stack, this.state.arranging) ? STRIP : 0
    const { x, y, w, h } = stack.rect
    const body = { x, y: y + strip, w, h: h - strip }
    return stack.p.map((id) => {
      const panel = this.options.panels[id] as DockPanel
      const isActive = id === stack.a
      const mark = isActive ? 'on' : 'bg'
      if (panel.el.dataset.dk !== mark) panel.el.dataset.dk = mark
      panel.el.toggleAttribute('data-dk-h', strip > 0)
      if (isActive) {
        placeAt(panel.el, body)
        panel.form?.(panel.el, body, { col: stack.col })
      }
      return panel
    })
  }

  #turnOff() {
    const { host, panels } = this.options
    this.laid = undefined
    this.area = undefined
    if (host.matches('.dk-on')) {
      host.classList.remove('dk-on', 'dk-edit')
      for (const panel of Object.values(panels)) release(panel)
    }
    this.controls?.clear()
    if (!this.state.arranging) return
    this.#arrange(false)
    this.buttons()
    this.say(
      'النافذة ضيقة جداً للوحات المرتبة: انتهى الترتيب',
      'The window is too narrow for arranged panels: arranging ended',
    )
  }

  /** Saves a layout. Answers whether it did. */
  commit(tree: Tree, options?: CommitOptions) {
    return this.#finish(this.state.commit(tree, options))
  }

  #finish(outcome: Outcome) {
    if (outcome === 'locked') this.sayLocked()
    if (outcome === 'too large') this.say('لا يتسع هذا الترتيب في هذه النافذة', 'This layout does not fit this window')
    this.refresh()
    if (outcome === 'saved' || outcome === 'refused') this.announce()
    return isDone(outcome)
  }

  undo() {
    this.edges.settle()
    const outcome = this.state.undo()
    if (outcome) this.#finish(outcome)
  }

  /** Shows the panel of a tab, which gets the focus. */
  activate(id: string) {
    this.edges.settle()
    if (!this.state.activate(id)) return
    this.refresh()
    this.announce()
    this.controls?.focus(`tab:${id}`)
  }

  /** Arranging begins, ends, or without an argument, changes. */
  edit(on = !this.state.arranging) {
    if (on === this.state.arranging) return
    this.edges.settle()
    if (on && !allowed('custom')) return
    if (on && this.isLocked()) return this.sayLocked()
    if (on && this.state.tier === 2) {
      return this.say('النافذة ضيقة جداً لترتيب اللوحات', 'The window is too narrow to arrange the panels')
    }
    this.#arrange(on)
    this.buttons()
    this.refresh()
    this.announce()
    if (on) this.controls?.focus('done')
    else this.#arrangeButton()?.focus()
  }

  #arrange(on: boolean) {
    this.drags.cancel()
    this.menu.close()
    this.state.arranging = on
    this.state.earlier = []
    if (on) this.#makeRoom()
    else if (this.gained) {
      this.gained = 0
      this.options.unroomy?.()
    }
  }

  #makeRoom() {
    const { options } = this
    if (this.gained || !options.roomy || this.state.tier === 0) return
    const before = options.host.clientWidth
    options.roomy()
    this.gained = Math.max(0, options.host.clientWidth - before)
    if (!this.gained) options.unroomy?.()
  }

  #arrangeButton() {
    const buttons = document.querySelectorAll<HTMLElement>(
      `.view.active [data-dock-arrange="${CSS.escape(this.name)}"]`,
    )
    return [...buttons].find((button) => button.checkVisibility())
  }

  editing() {
    return this.state.arranging
  }

  canMove(id: string, anchor: string | undefined, zone: Zone) {
    return this.state.canMove({ id, anchor, zone })
  }

  move(id: string, anchor: string | undefined, zone: Zone) {
    this.edges.settle()
    const tree = this.state.moved({ id, anchor, zone })
    return tree ? this.commit(tree) : false
  }

  /** Puts a panel back into its holder. */
  remove(id: string) {
    return this.inTree(id) && Boolean(this.options.panels[id]?.spill) && this.move(id, undefined, 'back')
  }

  preset(id: string) {
    this.edges.settle()
    const known = this.options.alias?.[id] ?? id
    const preset = this.options.presets?.find((each) => each.id === known)
    return preset ? this.commit(preset.tree(), { force: known === 'default' }) : false
  }

  presetFits(id: string) {
    const preset = this.options.presets?.find((each) => each.id === id)
    return preset ? this.state.fitsWhole(preset.tree()) : false
  }

  reset() {
    return this.preset('default') || this.commit(this.options.def(), { force: true })
  }

  /** Takes over what was stored elsewhere: by the settings, or for another role. */
  follow() {
    if (!this.edges.isPressed && this.state.follow()) {
      this.edges.forget()
      this.refresh()
      this.announce()
    }
    this.buttons()
  }

  get(): Layout {
    return { t: copy(this.state.saved) }
  }

  shownTree() {
    return copy(this.state.shown)
  }

  /** Whether the dock lays out the panels. */
  active() {
    return this.state.tier < 2 && this.options.host.matches('.dk-on')
  }

  tier(): Tier {
    return this.state.tier
  }

  fallback() {
    return this.state.fallback
  }

  docked(id: string) {
    return this.state.isDocked(id)
  }

  inTree(id: string) {
    return holds(this.state.shown, id)
  }

  stackActive(id: string) {
    return this.laid?.stacks.some(({ a }) => a === id) ?? false
  }

  undoDepth() {
    return this.state.earlier.length
  }

  startDrag(id: string, press: PointerEvent) {
    this.drags.press(id, press)
  }

  /** Brings the buttons that arrange this dock up to date, wherever they stand. */
  buttons() {
    showButtons(this)
  }

  nameOf(id: string) {
    return this.options.panels[id]?.name?.() ?? id
  }

  size() {
    const { clientWidth, clientHeight } = this.options.host
    return { w: clientWidth, h: clientHeight }
  }

  isLocked() {
    return PH.ui?.frozen(this.options.key) ?? false
  }

  announce() {
    this.options.onchange?.()
    this.options.host.dispatchEvent(new Event('dockchange', { bubbles: true }))
  }

  say(ar: string, en: string) {
    TAV.toast(TAV.t(ar, en), 'info')
  }

  sayLocked() {
    this.say('ترتيب اللوحات مقفل من المدير لهذا الدور', 'The manager has locked the panel layout for this role')
  }
}

export const isRtl = () => document.documentElement.dir === 'rtl'

/** Writes only what differs, so that an unchanged place costs the browser nothing. */
export function placeAt({ style }: HTMLElement, { x, y, w, h }: Rect) {
  const place = { left: x, top: y, width: Math.max(0, w), height: Math.max(0, h) }
  for (const [side, length] of Object.entries(place) as [keyof typeof place, number][]) {
    const text = `${Math.round(length)}px`
    if (style[side] !== text) style[side] = text
  }
}

function release(panel: DockPanel) {
  const { style, dataset } = panel.el
  for (const side of ['left', 'top', 'width', 'height'] as const) style[side] = ''
  delete dataset.dk
  delete dataset.dkH
  panel.form?.(panel.el)
}
