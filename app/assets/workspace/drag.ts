// Dragging a tab along the bar or into a pane, and a side-bar entry to either.
import { elements } from '../draw.ts'
import { html } from '../markup.ts'
import {
  dropBox,
  type Ground,
  isDrag,
  markerAt,
  positionAt,
  type Target,
  targetOfEntry,
  targetOfTab,
} from './drag.rules.ts'
import { nameOf } from './names.ts'
import type { Box, Point } from './places.rules.ts'
import { isRtl } from './popup.ts'
import { closeTabMenu } from './tab-menu.ts'
import { narrow, screenOf, type Workspace } from './workspace.ts'

/**
 * One press, from pointerdown until end clears it. It exists before anything moves, so it covers
 * both a press that may still turn out to be a click and a drag under way.
 */
interface Drag {
  screen: string
  /** The pressed tab or side-bar entry. */
  element: HTMLElement
  isEntry: boolean
  pointer: number
  from: Point
  /**
   * False until the pointer has gone far enough. Before that, end only forgets the press and lets
   * its click through.
   */
  hasBegun: boolean
  target: Target
  /**
   * Set once moveTab has changed the order in the document, and not reset if the tab goes back.
   * end then has to report the order.
   */
  hasMovedTab: boolean
}

export function followDrags(ws: Workspace) {
  const ghost = add(html`<div class="ws-ghost" aria-hidden="true"></div>`, document.body)
  const marker = add(html`<div class="ws-ins" aria-hidden="true"></div>`, document.body)
  const shadow = add(html`<div id="wsDrop" aria-hidden="true"><span></span></div>`, PH.$('.content') ?? document.body)
  let drag: Drag | null = null

  document.addEventListener('pointerdown', (press) => {
    // A press that has not begun to move is replaced by the next press; a drag under way is not.
    if (!drag?.hasBegun) drag = dragFrom(press) // a second finger changes nothing
  })
  // The browser would drag the address of the entry.
  PH.$('.side')?.addEventListener('dragstart', (event) => event.preventDefault())
  addEventListener('pointermove', (event) => {
    if (!drag || event.pointerId !== drag.pointer) return
    const pointer = { x: event.clientX, y: event.clientY }
    if (!drag.hasBegun && !isDrag(drag.from, pointer)) return
    if (!drag.hasBegun) begin(drag)
    move(drag, pointer)
  })
  addEventListener('pointerup', ({ pointerId }) => pointerId === drag?.pointer && end('dropped'))
  addEventListener('pointercancel', ({ pointerId }) => pointerId === drag?.pointer && end('lost'))
  addEventListener(
    'keydown',
    (event) => {
      // Listens on the way down and only takes the key during a drag, so that Escape still reaches
      // the menus and dialogs at other times.
      if (event.key !== 'Escape' || !drag?.hasBegun) return
      event.preventDefault()
      event.stopPropagation()
      end('given up')
    },
    true,
  )

  function begin(started: Drag) {
    const { element, isEntry, pointer, screen } = started
    started.hasBegun = true
    // Moves and the release now go to the pressed element, whatever lies under the pointer.
    element.setPointerCapture(pointer)
    document.body.classList.add('ws-dragging')
    element.classList.add(isEntry ? 'ws-nav-drag' : 'drag')
    const icon = element.firstElementChild?.cloneNode(true)
    const name = elements(html`<span>${PH.T(nameOf(screen))}</span>`)
    ghost.replaceChildren(...(icon ? [icon, name] : [name]))
    ghost.hidden = false
    closeTabMenu()
  }

  function move(moving: Drag, pointer: Point) {
    ghost.style.translate = `${pointer.x + 12}px ${pointer.y + 14}px`
    const ground = measure(ws)
    // Read anew on each move, because moveTab may have changed the order since the last one.
    const tabs = PH.$$('.ws-tab')
    const boxes = tabs.map((tab) => tab.getBoundingClientRect())
    if (moving.isEntry) {
      moving.target = targetOfEntry(pointer, ground, boxes)
    } else {
      // The first tab in the state is passed as the pinned one, which may go into a pane but not
      // along the bar.
      const target = targetOfTab(pointer, ground, moving.screen === ws.state.tabs[0])
      // Over the bar the tab is moved at once, so nothing is left to do at the release and the
      // target is null.
      moving.target = target === 'bar' ? null : target
      if (target === 'bar' && moveTab(moving.element, tabs, pointer.x)) moving.hasMovedTab = true
    }
    show(moving.target, ground, boxes)
  }

  function show(target: Target, ground: Ground, tabs: Box[]) {
    // A target can also be the string 'here', and "in" throws on a string, hence the check of the
    // type first.
    const isPane = target !== null && typeof target === 'object' && 'pane' in target
    const isPosition = target !== null && typeof target === 'object' && 'position' in target
    ghost.classList.toggle('over', target !== null)
    marker.hidden = !isPosition
    shadow.hidden = !isPane
    if (isPosition) {
      const strip = PH.$('.ws-strip')?.getBoundingClientRect() ?? ground.bar
      const { left, top, height } = markerAt(target.position, tabs, strip, ground.rtl)
      Object.assign(marker.style, { left: `${left}px`, top: `${top}px`, height: `${height}px` })
    }
    if (isPane) {
      // dropBox gives edges while the style needs a size: a left of 200 and a right of 700 make a
      // width of 500px.
      const { left, top, right, bottom } = dropBox(target.pane, ground)
      Object.assign(shadow.style, {
        left: `${left}px`,
        top: `${top}px`,
        width: `${right - left}px`,
        height: `${bottom - top}px`,
      })
      const text = shadow.querySelector('span')
      if (text) text.textContent = TAV.t('إفلات للفتح هنا', 'Drop to open here')
    }
  }

  function end(how: 'dropped' | 'lost' | 'given up') {
    const ended = drag
    // Cleared before anything else, so that the pointerup which follows Escape finds no drag and
    // drops nothing.
    drag = null
    if (!ended?.hasBegun) return
    swallowClick(how === 'given up')
    document.body.classList.remove('ws-dragging')
    ended.element.classList.remove('drag', 'ws-nav-drag')
    for (const element of [ghost, marker, shadow]) element.hidden = true

    // Done for every ending, Escape included: the tabs already stand in the new order, and the
    // state has to follow them.
    if (ended.hasMovedTab) ws.reorder(PH.$$('.ws-tab').map(({ dataset }) => dataset.ws ?? ''))
    const { screen, target } = ended
    if (how !== 'dropped' || !target) return
    if (target === 'here') TAV.go(screen)
    else if ('pane' in target) ws.place(screen, target.pane)
    else ws.openAt(screen, target.position)
  }
}

/**
 * Gives null for a press that can't become a drag: another button, a press on [data-ws-x], or a
 * screen without a #v- element. Side-bar entries also refuse touch, Ctrl and the meta key; tabs
 * accept them.
 */
function dragFrom({ target, button, pointerId, pointerType, ctrlKey, metaKey, clientX, clientY }: PointerEvent) {
  if (button !== 0 || !(target instanceof Element) || target.closest('[data-ws-x]')) return null
  const tab = target.closest<HTMLElement>('.ws-tab')
  const entry = target.closest<HTMLElement>('.side .nav-item[data-go]')
  const element = tab ?? entry
  if (!element || (entry && (ctrlKey || metaKey || pointerType === 'touch'))) return null
  const screen = tab ? (tab.dataset.ws ?? '') : screenOf(entry?.dataset.go ?? '')
  if (!PH.$(`#v-${CSS.escape(screen)}`)) return null
  return {
    screen,
    element,
    isEntry: !tab,
    pointer: pointerId,
    from: { x: clientX, y: clientY },
    hasBegun: false,
    target: null,
    hasMovedTab: false,
  }
}

/**
 * A missing element counts as an empty box at 0, 0. The panes are given only when the second one
 * holds a screen.
 */
function measure({ state }: Workspace): Ground {
  const boxOf = (selector: string) => PH.$(selector)?.getBoundingClientRect() ?? new DOMRect()
  return {
    rtl: isRtl(),
    wide: !narrow.matches,
    bar: boxOf('.top'),
    content: boxOf('.content'),
    ...(state.panes[1] && { panes: [boxOf('.view.ws-p0'), boxOf('.view.ws-p1')] as const }),
  }
}

/** Puts the tab where the pointer is. The others make way: an element that is moved loses its pointer. */
function moveTab(tab: HTMLElement, tabs: HTMLElement[], x: number) {
  const others = tabs.filter((each) => each !== tab)
  // Counted among the other tabs. With A B C and A dragged between B and C, the others are B C and
  // the position is 1; A stood at 0, so B goes before it and C after it: B A C.
  const position = positionAt(
    x,
    others.map((each) => each.getBoundingClientRect()),
    isRtl(),
  )
  if (position === tabs.indexOf(tab)) return false
  tab.before(...others.slice(0, position))
  tab.after(...others.slice(position))
  return true
}

/** The click that the release makes opens nothing. After Escape the button is still down. */
function swallowClick(isStillDown: boolean) {
  const swallow = (click: Event) => {
    click.preventDefault()
    click.stopPropagation()
  }
  // The click comes after pointerup, so the listener must outlast that event; the timer removes it
  // in a later task.
  const stop = () => setTimeout(() => removeEventListener('click', swallow, true))
  addEventListener('click', swallow, true)
  if (isStillDown) addEventListener('pointerup', stop, { once: true, capture: true })
  else stop()
}

/**
 * Each element starts hidden; begin and show reveal it, and end hides it again.
 */
function add(markup: ReturnType<typeof html>, parent: Element) {
  parent.append(elements(markup))
  const element = parent.lastElementChild as HTMLElement
  element.hidden = true
  return element
}
