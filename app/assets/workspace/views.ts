/*
 * Marks the views of the shown screens with classes and puts their scroll positions back. While a
 * view is active, a listener notes the offsets of what scrolls in it, by view and element;
 * `showViews` restores them when the view becomes active again.
 */
import { focused, paneOf, type WorkspaceState } from './state.rules.ts'

type Offsets = Map<Element, { top: number; left: number }>

/** Answers a function that shows the screens of the panes, scrolled as they were left, and names those newly shown. */
export function createViews(content: HTMLElement) {
  const views = () => PH.$$('.view[id^="v-"]', content)
  const offsets = new Map<string, Offsets>()
  for (const view of views()) view.classList.remove('active')

  // Scrolling of an inner element doesn't bubble, so it is captured on the way down.
  content.addEventListener(
    'scroll',
    ({ target }) => {
      const view = target instanceof Element && target.closest('.view.active')
      if (!view) return
      const { scrollTop: top, scrollLeft: left } = target
      if (!offsets.has(view.id)) offsets.set(view.id, new Map())
      offsets.get(view.id)?.set(target, { top, left })
    },
    true,
  )

  return function showViews(state: WorkspaceState) {
    const fresh: HTMLElement[] = []
    for (const view of views()) {
      const screen = view.id.slice(2)
      const side = paneOf(state, screen)
      if (side >= 0 && !view.matches('.active')) fresh.push(view)
      view.classList.toggle('active', side >= 0)
      view.classList.toggle('ws-p0', side === 0)
      view.classList.toggle('ws-p1', side === 1)
      view.classList.toggle('ws-foc', screen === focused(state))
    }
    // Only after the loop, when the classes of both panes are set.
    for (const view of fresh) scrollBack(offsets.get(view.id))
    return fresh.map((view) => view.id.slice(2))
  }
}

function scrollBack(offsets: Offsets | undefined) {
  for (const [element, { top, left }] of offsets ?? []) {
    // Elements that left the document are forgotten here, or the map would hold on to them.
    if (!element.isConnected) offsets?.delete(element)
    if (element.scrollTop !== top) element.scrollTop = top
    if (element.scrollLeft !== left) element.scrollLeft = left
  }
}
