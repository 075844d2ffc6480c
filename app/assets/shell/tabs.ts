// In-screen tabs: bars of `data-tabs`, panels of `data-panel`, buttons of `data-tabgo` anywhere on the page.
import type { TabKey } from './ph.ts'

declare module './ph.ts' {
  interface PageShell {
    /** Marks a tab and its panel, without switching the view. */
    showTab(key: TabKey): void
  }
}

declare global {
  interface DocumentEventMap {
    /** A tab was shown; holds its key. */
    tabchange: CustomEvent<TabKey>
  }
}

export const tabMembers = { showTab, setTab, tabOn, syncTabOnly }

/** Marks the tab, its buttons and its panel, without switching the view. */
function showTab(key: TabKey) {
  const [group, name] = halvesOf(key)
  for (const tab of PH.$$(`[data-tabs="${CSS.escape(group)}"] > .tab`)) {
    tab.classList.toggle('active', tab.dataset.tab === name)
    tab.ariaCurrent = String(tab.dataset.tab === name)
  }
  for (const button of PH.$$(`[data-tabgo^="${CSS.escape(`${group}:`)}"]`)) {
    button.classList.toggle('active', button.dataset.tabgo === key)
  }
  for (const panel of PH.$$(`[data-panel^="${CSS.escape(`${group}:`)}"]`)) {
    panel.classList.toggle('active', panel.dataset.panel === key)
  }
}

function setTab(group: string, name: string) {
  const key: TabKey = `${group}:${name}`
  const together = PH.TAB_ALIAS[key]
  if (together) for (const each of together) PH.showTab(each)
  else showWithSurroundings(key)
  const view = (panelOf(key) ?? panelOf(together?.[0] ?? key))?.closest('.view')
  if (view && !view.matches('.active')) TAV.go(view.id.replace(/^v-/, ''))
  PH.syncTabOnly()
  document.dispatchEvent(new CustomEvent('tabchange', { detail: key }))
}

/** Shows the panels around it too, and the tab that opens with it. */
export function showWithSurroundings(key: TabKey) {
  PH.showTab(key)
  let outer = panelOf(key)?.parentElement?.closest<HTMLElement>('[data-panel]')
  while (outer) {
    PH.showTab(outer.dataset.panel as TabKey)
    outer = outer.parentElement?.closest<HTMLElement>('[data-panel]')
  }
  const sub = PH.TAB_SUB[key]
  if (sub) PH.showTab(sub)
}

function tabOn(key: TabKey) {
  return panelOf(key)?.matches('.active') ?? false
}

function syncTabOnly() {
  for (const element of PH.$$('[data-tabonly]')) element.hidden = !areTabsOn(element.dataset.tabonly ?? '')
}

/** "a:b + c:d, e:f": while both of the first two are on, or the third. */
export function areTabsOn(condition: string) {
  return condition.split(',').some((keys) => keys.split('+').every((key) => PH.tabOn(key.trim() as TabKey)))
}

export const panelOf = (key: TabKey) => PH.$(`[data-panel="${CSS.escape(key)}"]`)

export function halvesOf(key: string): [group: string, name: string] {
  const colon = key.indexOf(':')
  return [key.slice(0, colon), key.slice(colon + 1)]
}
