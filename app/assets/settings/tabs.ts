// The tabs at the top of a view: their order, and which are hidden.
import { isClosed } from '../shell/capability.ts'

interface TabBar {
  element: HTMLElement
  group: string
  /** Every tab, in the order in which they were first seen. */
  ids: string[]
  /** The tab that was open when the bar was first seen. It is never hidden. */
  home: string
}

const bars = new WeakMap<Element, TabBar>()

/** The view's own tab bar; one inside a panel belongs to that panel. */
export function tabBarOf(view: Element): TabBar | undefined {
  const element = [...view.querySelectorAll<HTMLElement>('[data-tabs]')].find((each) => !each.closest('.panel'))
  if (!element) return undefined
  const tabs = tabsOf(element)
  const bar = bars.get(element) ?? {
    element,
    group: element.dataset.tabs ?? '',
    ids: [],
    home: nameOf(tabs.find((tab) => tab.matches('.active')) ?? tabs[0]),
  }
  bars.set(element, bar)
  bar.ids = [...new Set([...bar.ids, ...tabs.map(nameOf)])]
  return bar
}

export function tabsOf(bar: Element) {
  return [...bar.querySelectorAll<HTMLElement>(':scope > .tab[data-tab]')]
}

export function applyTabs(screen: string, { element, group, ids, home }: TabBar) {
  const { o: order, off } = PH.ui.list(screen, 'tabs', ids)
  const tabs = tabsOf(element)
  const sorted = tabs.toSorted((a, b) => order.indexOf(nameOf(a)) - order.indexOf(nameOf(b)))
  if (sorted.some((tab, place) => tab !== tabs[place])) {
    const next = tabs.at(-1)?.nextSibling ?? null // a button after the tabs stays there
    for (const tab of sorted) element.insertBefore(tab, next)
  }

  // The tab that somebody is on doesn't vanish under them, unless they are just choosing what shows.
  const customising = document.body.classList.contains('cu-open')
  for (const tab of tabs) {
    const stays = nameOf(tab) === home || (tab.matches('.active') && !customising)
    tab.classList.toggle('cu-off', off[nameOf(tab)] === true && !stays)
  }
  if (!tabs.some((tab) => tab.matches('.active.cu-off'))) return
  const first = sorted.find((tab) => !tab.matches('.cu-off, [hidden]') && !isClosed(tab))
  if (first) PH.setTab(group, nameOf(first))
}

const nameOf = (tab: HTMLElement | undefined) => tab?.dataset.tab ?? ''
