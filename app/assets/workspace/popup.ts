// What the workspace's pop-ups share: how they are made, shown, left and walked through.
import { elements } from '../draw.ts'
import type { Markup } from '../markup.ts'
import { type Place, placePicker, type Size } from './places.rules.ts'

/** Puts a pop-up at the end of the page, hidden until it is used. */
export function addPopup(markup: Markup) {
  document.body.append(elements(markup))
  const popup = document.body.lastElementChild as HTMLElement
  popup.hidden = true
  return popup
}

/** Shows a pop-up where its own size lets it stand. */
export function showAt(popup: HTMLElement, place: (popup: Size, page: Size, rtl: boolean) => Place) {
  popup.hidden = false
  stand(popup, place)
}

export function stand(element: HTMLElement, place: (popup: Size, page: Size, rtl: boolean) => Place) {
  // The size without the movement of the pop-up's appearance.
  const size = { width: element.offsetWidth, height: element.offsetHeight }
  const { left, top } = place(size, { width: innerWidth, height: innerHeight }, isRtl())
  Object.assign(element.style, { left: `${left}px`, top: `${top}px` })
}

export const isRtl = () => document.documentElement.dir === 'rtl'

/** Closes a pop-up at a press outside it and its anchor, and when the window changes its size. */
export function closeFromOutside(
  popup: HTMLElement,
  anchor: () => Element | null,
  close: () => void,
  closeAtResize = close,
) {
  addEventListener(
    'pointerdown',
    ({ target }) => {
      if (popup.hidden || !(target instanceof Node)) return
      if (!popup.contains(target) && !anchor()?.contains(target)) close()
    },
    true,
  )
  addEventListener('resize', () => popup.hidden || closeAtResize())
}

/** What a button opens below itself. It closes when the focus goes elsewhere, and gives it back when it had it. */
export function openBelow(button: HTMLElement, popup: HTMLElement, kind: 'dialog' | 'menu') {
  const place = (...[size, page, rtl]: Parameters<Parameters<typeof stand>[1]>) =>
    placePicker(button.getBoundingClientRect(), size, page, rtl)

  function close() {
    if (popup.hidden) return
    const hadFocus = popup.contains(document.activeElement)
    popup.hidden = true
    button.ariaExpanded = 'false'
    if (hadFocus) button.focus()
  }

  button.ariaHasPopup = kind
  button.ariaExpanded = 'false'
  button.setAttribute('aria-controls', popup.id)
  closeFromOutside(
    popup,
    () => button,
    close,
    () => stand(popup, place),
  )
  popup.addEventListener('focusout', ({ relatedTarget }) => {
    if (relatedTarget instanceof Node && relatedTarget !== button && !popup.contains(relatedTarget)) close()
  })
  return {
    show() {
      showAt(popup, place)
      button.ariaExpanded = 'true'
    },
    close,
  }
}

/** Moves the focus through the items of a menu, around both ends. Answers whether the key does that. */
export function walk(menu: HTMLElement, key: string) {
  const items = [...menu.querySelectorAll<HTMLElement>('[role="menuitem"]:not(:disabled)')]
  const at = items.indexOf(document.activeElement as HTMLElement)
  const to = { ArrowDown: at + 1, ArrowUp: at < 0 ? -1 : at - 1, Home: 0, End: -1 }[key]
  if (to === undefined) return false
  items.at(to % Math.max(1, items.length))?.focus()
  return true
}
