// The pop-up that shows, hides and moves columns, for tables and for screens with columns of their own.
import { draw, elements } from '../draw.ts'
import { html, ico, type Markup } from '../markup.ts'
import { shownPlace } from './copies.ts'

/**
 * What one drawing shows. The pop-up asks its model for a fresh one at each drawing, so nothing
 * here has to be kept up to date by the caller.
 */
export interface ColumnMenu {
  title?: string
  cols: { id: string; label: unknown; on: boolean; fix?: boolean }[]
  /** The columns can be moved. */
  order?: boolean
  note?: unknown
  /**
   * Undefined leaves the whole group of layout buttons out, and density below works the same way.
   * A locked layout is still shown, with its buttons disabled.
   */
  layout?: string
  layoutLocked?: boolean
  density?: string
}

/**
 * The kind decides what the other two arguments mean: `id` names a column for toggle and move,
 * while density and layout pass nothing there and give their choice as the value.
 */
export interface ColumnActions {
  (kind: 'toggle', id: string, on: boolean): void
  (kind: 'move', id: string, direction: -1 | 1): void
  (kind: 'density' | 'layout', nothing: undefined, value: string): void
  (kind: 'reset'): void
}

/**
 * Everything the one open pop-up needs to be drawn, placed and answered. There is one such slot in
 * the module, so opening a second pop-up replaces the first.
 */
interface Open {
  element: HTMLElement
  anchor: HTMLElement
  model(): ColumnMenu
  act: ColumnActions
}

/**
 * Used to line the pop-up up with its anchor without measuring it, so it has to agree with the
 * width that the styles give. The height is measured instead.
 */
const WIDTH = 264
const EDGE = 8
const GAP = 6

let open: Open | undefined

/** Whose pop-up is open. */
export const openAnchor = () => open?.anchor

/**
 * `model` is called now and again at each redraw, so it must read the current state and not a
 * stored one.
 */
export function openColumnMenu(anchor: HTMLElement, model: () => ColumnMenu, act: ColumnActions) {
  closeColumnMenu()
  const element = elements(html`<div class="pop cu-pop" role="dialog" popover="manual"></div>`)
    .firstElementChild as HTMLElement
  document.body.append(element)
  open = { element, anchor, model, act }
  drawColumnMenu()
  // A popover that isn't shown has no box, so it must be filled and shown before `place` can read
  // its height.
  element.showPopover()
  place(open)
  element.querySelector<HTMLElement>('input:enabled')?.focus({ preventScroll: true })
}

/**
 * Does nothing harmful when no pop-up is open. The anchor is read first because clearing `open`
 * would lose it, and the focus goes to the anchor's copy where cards stand in for the table.
 */
export function closeColumnMenu(returnsFocus = false) {
  const anchor = open?.anchor
  open?.element.remove()
  open = undefined
  if (returnsFocus && anchor) shownPlace(anchor).focus()
}

export function drawColumnMenu() {
  if (!open) return
  const { element, model } = open
  // Remembers the focused row before the drawing, since afterwards the focused control may be
  // disabled or gone.
  const row = document.activeElement?.closest<HTMLElement>('.cu-pop [data-key]')?.dataset.key
  const menu = model()
  element.ariaLabel = menu.title ?? TAV.t('الأعمدة', 'Columns')
  draw(element, markupOf(menu))
  // A column that has reached the end leaves its button disabled: the keyboard stays on the column.
  if (row && !element.contains(document.activeElement)) {
    // The first enabled control of that row takes the focus. For a column moved to the top, whose
    // up button is now disabled, that is its tick, or the down button if the tick is fixed.
    element.querySelector<HTMLElement>(`[data-key="${CSS.escape(row)}"] :enabled`)?.focus()
  }
}

function markupOf({ title, cols, order, note, layout, layoutLocked, density }: ColumnMenu): Markup {
  const { t } = TAV
  return html`<header data-key="head"><b>${title ?? t('الأعمدة', 'Columns')}</b>${iconButton('close', '', t('إغلاق', 'Close'), 'x')}</header>
    ${cols.map(
      ({ id, label, on, fix }, at) => html`<div class="cu-col ${!on && 'off'}" data-key="col ${id}">
        <label class="check"><input class="ck" type="checkbox" data-cp="toggle" data-id="${id}" ${on && 'checked'} ${fix && 'disabled'}>${label}</label>
        ${order && iconButton('up', id, t('لأعلى', 'Up'), 'arrow-up', at === 0)}${order && iconButton('down', id, t('لأسفل', 'Down'), 'arrow-down', at === cols.length - 1)}</div>`,
    )}
    ${note && html`<small class="cu-note" data-key="note">${note}</small>`}
    ${
      layout !== undefined &&
      html`<div class="cu-layout" data-key="layout"><small>${t('التخطيط', 'Layout')}</small>${choices(
        'layout',
        t('تخطيط الجدول', 'Table layout'),
        [
          ['auto', t('تلقائي', 'Auto')],
          ['table', t('جدول', 'Table')],
          ['cards', t('بطاقات', 'Cards')],
        ],
        layout,
        layoutLocked,
      )}</div>`
    }
    <footer data-key="foot">${
      density !== undefined &&
      choices(
        'density',
        t('الكثافة', 'Density'),
        [
          ['comfortable', t('مريح', 'Comfortable')],
          ['compact', t('مضغوط', 'Compact')],
        ],
        density,
      )
    }<button class="btn q s" type="button" data-cp="reset">${t('الافتراضي', 'Default')}</button></footer>`
}

function iconButton(act: string, id: string, name: string, icon: 'x' | 'arrow-up' | 'arrow-down', isOff = false) {
  return html`<button class="btn q i s" type="button" data-cp="${act}" data-id="${id}" title="${name}" aria-label="${name}" ${isOff && 'disabled'}>${ico(icon)}</button>`
}

function choices(act: string, name: string, values: [value: string, label: string][], current: string, isOff = false) {
  return html`<div class="seg s" role="group" aria-label="${name}">${values.map(
    ([value, label]) =>
      html`<button type="button" class="${value === current && 'active'}" aria-pressed="${value === current}" data-cp="${act}" data-id="${value}" ${isOff && 'disabled'}>${label}</button>`,
  )}</div>`
}

/**
 * Uses the place that is really on screen, since an anchor inside a table hidden by cards has no
 * useful rectangle.
 */
function place({ element, anchor }: Open) {
  const from = shownPlace(anchor).getBoundingClientRect()
  const isArabic = document.documentElement.dir === 'rtl'
  // The pop-up shares the anchor's right edge, or its left edge when the page runs from right to
  // left.
  const left = isArabic ? from.left : from.right - WIDTH
  // Keeps the pop-up inside the window. With a window 400 wide and an anchor ending at 200, left
  // is 200 - 264 = -64, the limit is 400 - 264 - 8 = 128, and the result is 8. When there is too
  // little room, the starting edge wins.
  const within = (start: number, size: number, room: number) => Math.max(EDGE, Math.min(start, room - size - EDGE))
  element.style.left = `${within(left, WIDTH, innerWidth)}px`
  element.style.top = `${within(from.bottom + GAP, element.offsetHeight, innerHeight)}px`
}

export function listenToColumnMenu() {
  document.addEventListener('click', ({ target }) => {
    const control = target instanceof Element && target.closest<HTMLElement>('.cu-pop [data-cp]')
    if (!control || !open) return
    const { cp, id = '' } = control.dataset
    if (cp === 'close') return closeColumnMenu(true)
    // At the time of the click the tick has already turned, so `checked` is the new state.
    if (cp === 'toggle') open.act('toggle', id, (control as HTMLInputElement).checked)
    else if (cp === 'up' || cp === 'down') open.act('move', id, cp === 'up' ? -1 : 1)
    else if (cp === 'density' || cp === 'layout') open.act(cp, undefined, id)
    else open.act('reset')
    drawColumnMenu()
  })
  document.addEventListener(
    'pointerdown',
    ({ target }) => {
      // Presses on the marked openers are left alone: pointerdown comes before click, so an opener
      // that closes its own menu would find it closed already and open it again.
      if (open && target instanceof Element && !target.closest('.cu-pop, [data-cu-tbl], [data-cu-cols]'))
        closeColumnMenu()
    },
    true,
  )
  document.addEventListener('keydown', (event) => {
    // An open dialog keeps its Escape, and the pop-up stays.
    if (event.key !== 'Escape' || !open || document.querySelector('dialog[open]')) return
    event.preventDefault()
    closeColumnMenu(true)
  })
  // The place is worked out once, at opening, so a new window size closes the pop-up instead of
  // moving it.
  addEventListener('resize', () => closeColumnMenu())
  document.addEventListener('uichange', drawColumnMenu)
  document.addEventListener('langchange', drawColumnMenu)
}
