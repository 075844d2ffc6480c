// The open screens as tabs in the top bar.
import { beforePaint } from '../before-paint.ts'
import { elements } from '../draw.ts'
import { html, ico } from '../markup.ts'
import { countOf, iconOf, nameOf } from './names.ts'
import { isRtl } from './popup.ts'
import { focused, MAX } from './state.rules.ts'
import type { Workspace } from './workspace.ts'

/** How far an arrow scrolls, in px. */
const SCROLL = 180

/**
 * Fills the host with the bar and answers the functions that keep it up to date. No tab exists
 * until draw is called. The state object is taken once, so changes must be made inside it; another
 * object put in its place would go unnoticed here.
 */
export function createBar(host: HTMLElement, ws: Workspace) {
  const { state } = ws
  host.replaceChildren(
    elements(html`
      <button class="btn q i s" type="button" data-ws-scroll="-1" tabindex="-1" hidden>${ico('chevron-left')}</button>
      <div class="ws-strip" role="tablist"></div>
      <button class="btn q i s" type="button" data-ws-scroll="1" tabindex="-1" hidden>${ico('chevron-right')}</button>
      <button class="btn q i s" type="button" id="wsAdd" aria-haspopup="dialog" aria-expanded="false">${ico('plus')}</button>`),
  )
  const strip = host.querySelector('.ws-strip') as HTMLElement
  const [earlier, later] = host.querySelectorAll<HTMLButtonElement>('[data-ws-scroll]')
  const add = host.querySelector('#wsAdd') as HTMLElement
  const tabs = () => [...strip.children] as HTMLElement[]
  const showArrowsSoon = beforePaint(showArrows)
  const revealSoon = beforePaint(revealFocused)
  // Remembers, until the next revealFocused, that some call of reveal came with changed tabs.
  let hasNewTabs = false
  const tabOf = (screen: string) => tabs().find((tab) => tab.dataset.ws === screen)

  readPointer()
  strip.addEventListener('keydown', readKey)
  strip.addEventListener('scroll', markArrows, { passive: true })
  // Observing also reports once at the start, which settles the arrows for the first time.
  new ResizeObserver(showArrows).observe(strip)

  return { draw, mark, sync, reveal }

  /** Tabs that stay are left where they are, with their focus. */
  function draw() {
    // tabs() is a copy, so removing a tab doesn't make the loop skip its neighbour.
    for (const tab of tabs()) if (!state.tabs.includes(tab.dataset.ws ?? '')) tab.remove()
    // Going from a, b, c to a, c, the loop above removes b, and c is then already second and isn't
    // touched. Moving an element would cost it its focus. New tabs get their selection and
    // tabIndex from mark, not from here.
    state.tabs.forEach((screen, i) => {
      const tab = tabOf(screen) ?? newTab(screen, i === 0)
      if (strip.children[i] !== tab) strip.insertBefore(tab, strip.children[i] ?? null)
    })
    sync()
  }

  function mark() {
    for (const tab of tabs()) {
      const screen = tab.dataset.ws ?? ''
      const isFocused = screen === focused(state)
      tab.classList.toggle('on', state.panes.includes(screen))
      tab.classList.toggle('cur', isFocused)
      tab.classList.toggle('side-b', state.panes[1] === screen)
      tab.ariaSelected = String(isFocused)
      // One tab alone is reached with the Tab key; the arrow keys lead from it to the others.
      tab.tabIndex = isFocused ? 0 : -1
    }
  }

  // Writes all texts again in the page's present language. Names and counts can change a tab's
  // width, so the arrows are measured afterwards.
  function sync() {
    tabs().forEach(nameTab)
    strip.ariaLabel = TAV.t('الشاشات المفتوحة', 'Open screens')
    const open = state.tabs.length
    label(add, TAV.t(`فتح شاشة  ·  المفتوحة ${open} من ${MAX}`, `Open a screen  ·  ${open} of ${MAX} open`))
    if (earlier) label(earlier, TAV.t('تبويبات قبلها', 'Earlier tabs'))
    if (later) label(later, TAV.t('تبويبات بعدها', 'Later tabs'))
    showArrowsSoon()
  }

  /** Scrolls to the focused tab when the tabs changed, or not all of them show. */
  function reveal(hasChanged: boolean) {
    // A later reveal(false) must not cancel an earlier true that still waits.
    hasNewTabs ||= hasChanged
    revealSoon()
  }

  function revealFocused() {
    // With the arrows hidden all tabs show, so there is nothing to scroll to unless the tabs have
    // just changed.
    if (hasNewTabs || !earlier?.hidden) {
      tabOf(focused(state))?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
    }
    hasNewTabs = false
    showArrows()
  }

  function showArrows() {
    if (!earlier || !later) return
    // Without the arrows the strip would have their room too.
    const room = strip.clientWidth + (earlier.hidden ? 1 : 2 * earlier.offsetWidth)
    // Say the strip has 400px without arrows, or 340px between two of 30px. Tabs of 380px overflow
    // the 340, but fit the room of 400, so the arrows go. Measured by the strip alone, they would
    // stay.
    earlier.hidden = later.hidden = strip.scrollWidth <= room
    markArrows()
  }

  function markArrows() {
    if (!earlier || !later) return
    // In right-to-left pages scrollLeft runs from 0 into the negative.
    const scrolled = Math.abs(strip.scrollLeft)
    earlier.disabled = scrolled <= 1
    // With 900px of tabs in a strip of 340px, the end is at 560; 559 already counts, as positions
    // can be fractions of a pixel.
    later.disabled = scrolled >= strip.scrollWidth - strip.clientWidth - 1
  }

  function readPointer() {
    // One listener on the host serves tabs that come and go. The close button lies inside its tab,
    // so it is asked for first; otherwise a click on it would open the screen.
    host.addEventListener('click', ({ target }) => {
      if (!(target instanceof Element)) return
      const arrow = target.closest<HTMLElement>('[data-ws-scroll]')
      const closing = target.closest<HTMLElement>('[data-ws-x]')
      const tab = target.closest<HTMLElement>('.ws-tab')
      if (arrow)
        strip.scrollBy({ left: Number(arrow.dataset.wsScroll) * SCROLL * (isRtl() ? -1 : 1), behavior: 'smooth' })
      else if (closing) ws.close(closing.dataset.wsX ?? '')
      else if (tab) ws.open(tab.dataset.ws ?? '')
    })
    strip.addEventListener('mousedown', (press) => {
      if (press.button === 1) press.preventDefault() // the browser would begin to scroll
    })
    strip.addEventListener('auxclick', ({ button, target }) => {
      const tab = target instanceof Element && target.closest<HTMLElement>('.ws-tab')
      // auxclick comes for the right button too, hence the check for the middle one.
      if (button === 1 && tab) ws.close(tab.dataset.ws ?? '')
    })
    strip.addEventListener('wheel', (turn) => {
      // A turn that is mainly sideways already scrolls the strip, and with hidden arrows there is
      // nowhere to scroll.
      if (earlier?.hidden || Math.abs(turn.deltaY) <= Math.abs(turn.deltaX)) return
      turn.preventDefault()
      strip.scrollLeft += isRtl() ? -turn.deltaY : turn.deltaY
    })
  }

  function readKey(event: KeyboardEvent) {
    const { target, key } = event
    // Keys pressed on a close button bubble up to here as well, and are left to that button.
    if (!(target instanceof HTMLElement) || !target.matches('.ws-tab')) return
    if (event.altKey || event.ctrlKey || event.metaKey) return
    const screen = target.dataset.ws ?? ''
    const all = tabs()
    const ahead = isRtl() ? -1 : 1
    // Goes round at both ends. Of four tabs, the last leads to 4 % 4 = 0, the first; backwards
    // from the first, -1 is what at() reads as the last.
    const beside = (places: number) => all.at((all.indexOf(target) + places) % all.length)
    const actions: Partial<Record<string, () => void>> = {
      // Arrows move the focus without opening anything. In a right-to-left bar the tab on the
      // right is the one before.
      ArrowRight: () => beside(ahead)?.focus(),
      ArrowLeft: () => beside(-ahead)?.focus(),
      Home: () => all[0]?.focus(),
      End: () => all.at(-1)?.focus(),
      Enter: () => show(screen),
      ' ': () => show(screen),
      // The focus moves on only if the screen was closed, and the focused screen is read after
      // that.
      Delete: () => ws.close(screen) && tabOf(focused(state))?.focus(),
    }
    const act = Object.hasOwn(actions, key) && actions[key]
    if (!act) return
    // Keeps Space, Home, End and the arrows from scrolling the page; other keys keep their effect.
    event.preventDefault()
    act()
  }

  function show(screen: string) {
    ws.open(screen)
    // Looked up after opening, because the tab may not be the same element, or in the bar at all,
    // before.
    tabOf(screen)?.focus()
  }
}

/**
 * The two spans stay empty until nameTab fills them. The pinned tab gets no close button.
 */
function newTab(screen: string, isPinned: boolean) {
  const tab = elements(html`
    <div class="ws-tab ${isPinned && 'pin'}" role="tab" data-ws="${screen}"><span></span><span class="count"></span>${
      !isPinned && html`<button type="button" data-ws-x="${screen}" tabindex="-1">${ico('x')}</button>`
    }</div>`).firstElementChild as HTMLElement
  tab.prepend(iconOf(screen))
  return tab
}

function nameTab(tab: HTMLElement, position: number) {
  const screen = tab.dataset.ws ?? ''
  const pair = nameOf(screen)
  const name = PH.T(pair)
  const count = countOf(screen)
  // Found by position, text first and count second, so the icon put before them must not be a span
  // itself.
  const [text, badge] = tab.querySelectorAll<HTMLElement>(':scope > span')
  // Both languages are kept on the element beside the text shown now.
  if (text) {
    ;[text.dataset.ar, text.dataset.en] = pair
    text.textContent = name
  }
  if (badge) {
    badge.textContent = count
    badge.hidden = !count
  }
  // Positions count from 0 and the shortcuts from 1: the pinned tab shows Alt+1. A tab that moves
  // needs its title written again.
  tab.title = `${name}  ·  Alt+${position + 1}`
  tab.ariaLabel = count ? `${name} (${count})` : name
  const closing = tab.querySelector('button')
  if (closing) {
    closing.title = TAV.t('إغلاق  ·  Alt+W', 'Close  ·  Alt+W')
    closing.ariaLabel = TAV.t(`إغلاق ${name}`, `Close ${name}`)
  }
}

function label(element: HTMLElement, text: string) {
  element.title = text
  element.ariaLabel = text
}
