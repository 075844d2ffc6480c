// How screens register: their view, their side-bar item, their tabs and dialogs.
import { elements } from '../draw.ts'
import { html, type Markup } from '../markup.ts'
import { worded } from '../worded.ts'
import type { Pair } from '../wording/pair.rules.ts'
import type { Render, ScreenDefinition } from './ph.ts'
import { panelOf } from './tabs.ts'

export { named, worded } from '../worded.ts'

interface Surroundings {
  addRender(render: Render, view: string): void
  /** The viewer has no such screen at all. */
  isDenied?(id: string): boolean
}

/**
 * The page's frame must stand before these are called: without `main.content` a new view is
 * attached nowhere, and nothing reports it.
 */
export function screenMembers({ addRender, isDenied = () => false }: Surroundings) {
  return {
    // The page may have the view or the item already: both are kept, and the view's content is
    // replaced only when markup is given. A denied screen leaves nothing behind, neither a render
    // job nor a count.
    addScreen({ id, group, after, icon = 'circle', label, html: markup, render, cap, count }: ScreenDefinition) {
      if (isDenied(id)) return
      const view = PH.$(`#v-${CSS.escape(id)}`) ?? addView(id)
      if (markup) view.replaceChildren(elements(markup))
      if (cap) view.dataset.cap = cap
      if (label && !itemOf(id)) addItem({ id, group, after, icon, label })
      if (count) counts.set(id, count)
      if (render) addRender(render, id)
    },

    addNavGroup(id: string, icon: string, label: Pair, afterGroup = '') {
      // Asking for a group that exists changes nothing, whereas `addTab` and `addDialog` throw on
      // a taken name.
      if (PH.$(groupSelector(id))) return
      const group = html`<button class="nav-group" type="button" aria-expanded="true">${PH.ico(icon)}${worded(label)}${PH.ico('chevron-down')}</button>
        <div class="nav-sub" data-grp="${id}"></div>`
      // This finds the group's list, which stands below its button, so the new group follows the
      // last item and doesn't split the two.
      const before = PH.$(groupSelector(afterGroup))
      if (before) before.after(elements(group))
      else addToSideBar(group)
    },

    /** The group's tab bar and one of its panels exist. */
    addTab(group: string, name: string, icon: string, label: Pair, panel: Markup, render?: Render, cap?: string) {
      const bar = PH.$(`.tabs[data-tabs="${CSS.escape(group)}"]`)
      // The colon belongs to the prefix: without it, the group "in" would also take the panels of
      // a group "inner".
      const last = PH.$$(`.panel[data-panel^="${CSS.escape(`${group}:`)}"]`).at(-1)
      if (!bar || !last) throw new Error(`The tab group "${group}" has no ${bar ? 'panel' : 'bar'}`)
      // Both refusals come before the first change, so that no button is left without its panel.
      if (panelOf(`${group}:${name}`)) throw new Error(`The tab "${group}:${name}" is there already`)
      const tab = tabMarkup(group, [name, icon, label, panel, cap])
      bar.append(elements(tab.button))
      last.after(elements(tab.panel))
      // The job belongs to the view around the bar: the id "v-fees" gives "fees".
      if (render) addRender(render, bar.closest('.view')?.id.replace(/^v-/, '') ?? '')
    },

    addDialog(dialog: Markup) {
      const added = elements(dialog)
      // The ids are compared while the dialog is still outside the document. Once appended, it
      // would be found as its own duplicate.
      for (const { id } of added.children) {
        if (document.getElementById(id)) throw new Error(`The dialog "${id}" is there already`)
      }
      document.body.append(added)
    },
  }
}

export type Tab = [name: string, icon: string, label: Pair, panel: Markup, cap?: string]

/** A tab bar and its panels, the first one open. `PH.addTab` adds more to them. Actions make the bar the head of a card. */
export function tabbed(group: string, tabs: Tab[], actions?: Markup) {
  const drawn = tabs.map((tab, place) => tabMarkup(group, tab, place === 0))
  const bar = html`<div class="tabs" data-tabs="${group}">${drawn.map(({ button }) => button)}</div>`
  return html`${actions ? html`<div class="card-tabs">${bar}${actions}</div>` : bar}${drawn.map(({ panel }) => panel)}`
}

/**
 * Button and panel are tied by name alone: `data-tab` holds "month" where `data-panel` holds
 * "fees:month". Both carry the right, so neither shows a need that the other lacks.
 */
function tabMarkup(group: string, [name, icon, label, panel, cap]: Tab, isOpen = false) {
  const active = isOpen && 'active'
  const needs = cap && html`data-cap="${cap}"`
  return {
    button: html`<button class="tab ${active}" type="button" data-tab="${name}" ${needs}>${icon && PH.ico(icon)}${worded(label)}</button>`,
    panel: html`<div class="panel ${active}" data-panel="${group}:${name}" ${needs}>${panel}</div>`,
  }
}

/**
 * Keyed by screen, so a later count for the same screen takes the place of the earlier one.
 */
const counts = new Map<string, () => unknown>()

/** The numbers on the side-bar items. Away from home they would be another organisation's. */
export function showCounts(isAway: boolean) {
  for (const [id, count] of counts) {
    const item = itemOf(id)
    if (!item) continue
    // The badge is made on the first run and used again on later ones.
    const badge = PH.$('.count', item) ?? item.appendChild(document.createElement('span'))
    badge.className = 'count'
    const answer = isAway ? '' : answerOf(count)
    badge.textContent = answer
    // A count of 0 arrives as the text '0', which is truthy and needs its own test. The empty text
    // stands for null, a failed count or a page away from home.
    badge.hidden = !answer || answer === '0'
  }
}

/**
 * One count that throws leaves its own badge empty and doesn't stop the others, nor the
 * `renderAll` that asks for them.
 */
function answerOf(count: () => unknown) {
  try {
    return String(count() ?? '')
  } catch (reason) {
    console.error('A count failed', reason)
    return ''
  }
}

export const itemOf = (id: string) => PH.$(`.nav-item[data-go="${CSS.escape(id)}"]`)

const groupSelector = (id: string) => `.nav-sub[data-grp="${CSS.escape(id)}"]`

function addView(id: string) {
  const view = document.createElement('section')
  view.className = 'view'
  view.id = `v-${id}`
  PH.$('main.content')?.append(view)
  return view
}

function addItem({ id, group, after, icon, label }: { icon: string; label: Pair } & ScreenDefinition) {
  const item = html`<a class="nav-item" href="#${id}" data-go="${id}">${PH.ico(icon)}${worded(label)}</a>`
  // Finds only items that stand directly in the side bar. If `after` names one inside a group, the
  // new item goes to its own group or to the end.
  const before = after && PH.$(`.side-nav > .nav-item[data-go="${CSS.escape(after)}"]`)
  const list = group && PH.$(groupSelector(group))
  if (before) before.after(elements(item))
  else if (list) list.append(elements(item))
  else if (id === 'settings') PH.$('.side-nav')?.append(elements(item))
  else addToSideBar(item)
}

/** Settings stay the last. */
function addToSideBar(markup: Markup) {
  const list = PH.$('.side-nav')
  const settings = PH.$('.side-nav > .nav-item[data-go="settings"]')
  // Before the settings item exists `settings` is null, and `insertBefore` then appends.
  list?.insertBefore(elements(markup), settings)
}
