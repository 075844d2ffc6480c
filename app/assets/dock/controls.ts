// What a dock draws over its panels: frames, tabs, the edges between neighbours, and the bar of the arrange mode.
import { elements } from '../draw.ts'
import { html, type Markup } from '../markup.ts'
import { type Gutter, hasStrip, type LaidStack } from './geometry.rules.ts'
import { type Dock, placeAt } from './instance.ts'
import { textOf } from './tree.rules.ts'

const STRIP_HEIGHT = 30

/** Shown on the tab that the keyboard is on. */
const CARRY_KEYS = html`<kbd aria-hidden="true">Ctrl <i data-icon="move"></i></kbd>`

/**
 * Owns the three layers added to the dock's host: the bar, the controls over the panels, and the
 * effects. A drawing rebuilds markup only when a signature of what it shows has changed; otherwise
 * the same elements stay and are merely placed again, so a resize keeps the focus on the edge
 * being moved.
 */
export class Controls {
  readonly effects: HTMLElement
  #dock: Dock
  #bar: HTMLElement
  #layer: HTMLElement
  /** What each was last built from. */
  #signature = ''
  #barSignature = ''

  constructor(dock: Dock) {
    this.#dock = dock
    const { host } = dock.options
    // Appended, so what the host already holds stays. The effects are built just here; later this
    // class only shows or hides them.
    host.append(
      elements(html`
        <div class="dk-bar" role="toolbar" hidden></div>
        <div class="dk-ui" hidden></div>
        <div class="dk-fx" hidden>
          <div class="dk-prev" hidden></div>
          <div class="dk-cz" hidden>${['c', 'top', 'bottom', 'left', 'right'].map((side) => html`<i data-z="${side}"></i>`)}</div>
          <div class="dk-ghost" hidden></div>
          <div class="dk-menu menu pop" role="menu" hidden></div>
        </div>`),
    )
    const layer = (name: string) => host.querySelector(`:scope > ${name}`) as HTMLElement
    this.#bar = layer('.dk-bar')
    this.#layer = layer('.dk-ui')
    this.effects = layer('.dk-fx')
  }

  /** The next drawing builds everything afresh. */
  forget() {
    this.#signature = ''
    this.#barSignature = ''
  }

  /**
   * Both signatures are dropped along with the markup: with the old ones kept, the next drawing of
   * an unchanged layout would skip the build and leave the layer empty.
   */
  clear() {
    this.forget()
    this.#layer.replaceChildren()
    for (const each of [this.#bar, this.#layer, this.effects]) each.hidden = true
  }

  draw() {
    this.#layer.hidden = false
    this.effects.hidden = false
    // Without a laid-out result both lists are empty, and the drawing shows no frames, strips or
    // edges.
    const { stacks, gutters } = this.#dock.laid ?? { stacks: [], gutters: [] }
    this.#build(stacks, gutters)
    const all = (name: string) => this.#layer.querySelectorAll<HTMLElement>(name)
    // Frames exist only while arranging, one for each stack in the same order, so the index finds
    // the stack. Otherwise the loop has nothing to do.
    all('.dk-frame').forEach((frame, at) => {
      placeAt(frame, (stacks[at] as LaidStack).rect)
    })
    // Some stacks may have no strip, so the same test as in the build must pick the stacks here,
    // or the indexes would drift apart.
    const withStrips = stacks.filter((stack) => hasStrip(stack, this.#dock.editing()))
    all('.dk-tabs').forEach((strip, at) => {
      placeAt(strip, { ...(withStrips[at] as LaidStack).rect, h: STRIP_HEIGHT })
    })
    all('.dk-edge').forEach((edge, at) => {
      const { rect, sides } = gutters[at] as Gutter
      placeAt(edge, rect)
      // The share of the first side: lengths 300 and 500 give 37.5, announced as 38. When both are
      // 0 the divisor becomes 1, so the value is 0 and not NaN.
      const percent = (100 * sides[0].length) / (sides[0].length + sides[1].length || 1)
      edge.setAttribute('aria-valuenow', String(Math.round(percent)))
    })
    this.#drawBar()
  }

  #build(stacks: LaidStack[], gutters: Gutter[]) {
    const dock = this.#dock
    const isArranging = dock.editing()
    const isLocked = dock.isLocked()
    const badge = (id: string) => dock.options.panels[id]?.badge?.() ?? ''
    // Sizes are not part of it, so dragging an edge rebuilds nothing. Whatever the markup newly
    // depends on must be added here, or it stays stale until something else changes.
    const signature = JSON.stringify([
      isArranging,
      TAV.lang,
      isLocked,
      stacks.map((stack) => [stack.p, stack.a, hasStrip(stack, isArranging), stack.p.map((id) => String(badge(id)))]),
      gutters.map(({ d }) => d),
    ])
    if (signature === this.#signature) return
    this.#signature = signature
    const controls = stacks.map((stack) => [
      isArranging && html`<div class="dk-frame"></div>`,
      hasStrip(stack, isArranging) && this.#strip(stack, badge),
    ])
    rebuild(this.#layer, html`${controls}${gutters.map((gutter, at) => this.#edge(gutter, at, isLocked))}`)
  }

  /**
   * The Tab key stops only at the active tab; the others carry tabindex -1.
   */
  #strip({ p, a }: LaidStack, badge: (id: string) => Markup | '') {
    const dock = this.#dock
    const isArranging = dock.editing()
    const tip = isArranging ? html` title="${TAV.t('اسحب لنقل اللوحة', 'Drag to move the panel')}"` : ''
    const tabs = p.map(
      (id) => html`<button class="dk-tab" type="button" role="tab" data-dk-do="tab:${id}" aria-selected="${id === a}"
        tabindex="${id === a ? 0 : -1}"${tip}>${isArranging && html`<i data-icon="grip-vertical"></i>`}<span>${dock.nameOf(id)}</span>${badge(id)}${isArranging && CARRY_KEYS}</button>`,
    )
    const hasMenu = isArranging && Boolean(dock.options.menu?.(a).length)
    const options = TAV.t('خيارات: ', 'Options: ') + dock.nameOf(a)
    return html`<div class="dk-tabs">
      <div role="tablist" aria-label="${TAV.t('لوحات', 'Panels')}">${tabs}</div>
      ${
        hasMenu &&
        html`<span class="sp"></span><button class="btn q i s" type="button" data-dk-do="menu:${a}" aria-haspopup="menu"
          aria-label="${options}" title="${TAV.t('خيارات اللوحة', 'Panel options')}"><i data-icon="ellipsis"></i></button>`
      }
    </div>`
  }

  /**
   * The act carries the gutter's index, such as edge:0, so it is good only for the list that the
   * layer was built from.
   */
  #edge({ d, sides }: Gutter, at: number, isLocked: boolean) {
    const [first, second] = sides.map(({ panels }) => panels.map((id) => this.#dock.nameOf(id)).join(' / '))
    const label = TAV.t(`الحد بين ${first} و${second}`, `Edge between ${first} and ${second}`)
    const tip = TAV.t(
      'اسحب لتغيير الحجم · انقر مرتين للحجم الافتراضي',
      'Drag to resize · double-click for the default size',
    )
    // Panels in a row lie side by side, so the line between them is vertical. The current value is
    // set in draw, as it changes without a rebuild.
    return html`<div class="dk-edge" role="separator" tabindex="0" data-dk-do="edge:${at}" aria-label="${label}" title="${tip}"
      aria-orientation="${d === 'row' ? 'vertical' : 'horizontal'}" aria-valuemin="0" aria-valuemax="100"${isLocked && html` aria-disabled="true"`}></div>`
  }

  #drawBar() {
    const dock = this.#dock
    this.#bar.hidden = !dock.editing()
    if (this.#bar.hidden) return
    const { state } = dock
    const presets = dock.options.presets ?? []
    // The default is not offered among the choices, since the reset button covers it, but it still
    // counts when the active one is sought below.
    const ready = presets.filter(({ id }) => id !== 'default' && dock.presetFits(id))
    const shown = state.snapshot()
    // The active preset is found by comparison: the first one whose sanitized tree has the same
    // text as the present layout. After free arranging there may be none.
    const active = presets.find((preset) => textOf(state.sanitize({ t: preset.tree() })) === shown)?.id
    const hint = this.#hint()
    const readyIds = ready.map(({ id }) => id)
    const signature = JSON.stringify([TAV.lang, active, dock.undoDepth(), state.tier, state.fallback, readyIds, hint])
    if (signature === this.#barSignature) return
    this.#barSignature = signature

    const title = TAV.t('ترتيب اللوحات', 'Arrange panels')
    const undo = TAV.t('تراجع', 'Undo')
    const choices = ready.map(({ id, name }) => {
      const isActive = id === active
      return html`<button class="${isActive ? 'active' : ''}" type="button" data-dk-do="preset:${id}" aria-pressed="${isActive}" title="${name()}">${name()}</button>`
    })
    this.#bar.setAttribute('aria-label', title)
    // done is the fallback for the focus: undoing the last step disables Undo, and the focus then
    // moves to Done instead of being lost.
    rebuild(
      this.#bar,
      html`<b><i data-icon="move"></i>${title}</b> <small class="el" title="${hint}">${hint}</small>
        ${ready.length > 0 && html`<div class="seg s" role="group" aria-label="${TAV.t('تخطيطات جاهزة', 'Ready layouts')}">${choices}</div>`}
        <span class="sp"></span>
        <button class="btn q s" type="button" data-dk-do="undo" title="${undo} (Ctrl+Z)"${!dock.undoDepth() && html` disabled`}><i data-icon="undo-2"></i>${undo}</button>
        <button class="btn q s" type="button" data-dk-do="reset"${active === 'default' && !state.fallback && html` disabled`}><i data-icon="rotate-ccw"></i>${TAV.t('الافتراضي', 'Reset to default')}</button>
        <button class="btn p s" type="button" data-dk-do="done"><i data-icon="check"></i>${TAV.t('تم', 'Done')}</button>`,
      'done',
    )
  }

  /**
   * The first case that holds wins, from a saved layout that is not shown down to the general
   * advice.
   */
  #hint() {
    const { state, gained } = this.#dock
    if (state.fallback) {
      return TAV.t(
        'التخطيط المحفوظ يحتاج نافذة أكبر: يظهر الافتراضي، ورتّبه من جديد هنا',
        'The saved layout needs a bigger window: the default is shown; arrange it again here',
      )
    }
    if (state.tier === 1) {
      return TAV.t(
        'لا مكان للوحات السلامة هنا: تُفتح فوق السلة (F10)',
        'No room for the safety panels here: they open over the cart (F10)',
      )
    }
    if (gained && state.tierLater() === 1) {
      return TAV.t(
        'بعد «تم» والقائمة الجانبية مفتوحة: السلامة الدوائية تُفتح فوق السلة (F10)',
        'After Done, with the sidebar open: the safety panel opens over the cart (F10)',
      )
    }
    return TAV.t('اسحب اللوحة من رأسها، والحدود لتغيير الحجم', 'Drag a panel by its header; drag the edges to resize')
  }

  /** Gives the focus to a control by what it does. */
  focus(act: string) {
    controlIn(this.#dock.options.host, act)?.focus({ preventScroll: true })
  }
}

/**
 * Panel ids are part of the act, so it is escaped: a quote in one would otherwise break the
 * selector.
 */
const controlIn = (root: Element, act: string) =>
  root.querySelector<HTMLElement>(`[data-dk-do="${CSS.escape(act)}"]:not(:disabled)`)

/** The control that held the focus gets it back, or where it is gone, the one named last. */
function rebuild(layer: HTMLElement, markup: Markup, otherwise = '') {
  // Read before the children are replaced, since removing the focused element drops the focus. It
  // stays falsy when the focus is elsewhere, so a redraw does not pull it in.
  const focused = layer.contains(document.activeElement) && document.activeElement?.getAttribute('data-dk-do')
  layer.replaceChildren(elements(markup))
  TAV.icons(layer)
  if (focused) (controlIn(layer, focused) ?? controlIn(layer, otherwise))?.focus({ preventScroll: true })
}
