// How screens register: their view, their side-bar item, their tabs and dialogs.
import { elements } from '../draw.ts'
import { html, type Markup } from '../markup.ts'
import type { Pair } from '../wording/pair.rules.ts'
import type { Render, ScreenDefinition } from './ph.ts'

const DOCTOR_ONLY = ['queue', 'visit', 'patients', 'rx', 'lab', 'messages', 'schedule', 'fees', 'reports', 'org']

type AddRender = (render: Render, view: string) => void

export function screenMembers(addRender: AddRender) {
  return {
    addScreen({ id, group, icon = 'circle', label, html: markup, render, count }: ScreenDefinition) {
      if (isDenied(id)) return
      const view = PH.$(`#v-${CSS.escape(id)}`) ?? addView(id)
      if (markup) view.replaceChildren(elements(markup))
      if (label && !itemOf(id)) addItem(id, group, icon, label)
      if (count) counts.set(id, count)
      if (render) addRender(render, id)
    },

    addNavGroup(id: string, icon: string, label: Pair) {
      if (PH.$(groupSelector(id))) return
      addToSideBar(html`<button class="nav-group" type="button" aria-expanded="true">${PH.ico(icon)}${worded(label)}${PH.ico('chevron-down')}</button>
        <div class="nav-sub" data-grp="${id}"></div>`)
    },

    /** The group's tab bar and one of its panels exist. */
    addTab(group: string, name: string, icon: string, label: Pair, panel: Markup, render?: Render) {
      const bar = PH.$(`.tabs[data-tabs="${CSS.escape(group)}"]`)
      const last = PH.$$(`.panel[data-panel^="${CSS.escape(`${group}:`)}"]`).at(-1)
      if (!bar || !last) throw new Error(`The tab group "${group}" has no ${bar ? 'panel' : 'bar'}`)
      bar.append(
        elements(html`<button class="tab" type="button" data-tab="${name}">${PH.ico(icon)}${worded(label)}</button>`),
      )
      last.after(elements(html`<div class="panel" data-panel="${group}:${name}">${panel}</div>`))
      if (render) addRender(render, bar.closest('.view')?.id.replace(/^v-/, '') ?? '')
    },

    addDialog(dialog: Markup) {
      document.body.append(elements(dialog))
    },
  }
}

/** A page's own markup may hold screens that its viewer doesn't have. */
export function removeDenied() {
  if (PH.ROLE === 'doc') return
  for (const id of [...DOCTOR_ONLY, 'settings']) {
    itemOf(id)?.remove()
    if (id !== 'settings' || PH.ROLE === 'tv') PH.$(`#v-${id}`)?.remove()
  }
}

const isDenied = (id: string) => PH.ROLE !== 'doc' && DOCTOR_ONLY.includes(id)

const counts = new Map<string, () => unknown>()

/** The numbers on the side-bar items. Away from home they would be another organisation's. */
export function showCounts(isAway: boolean) {
  for (const [id, count] of counts) {
    const item = itemOf(id)
    if (!item) continue
    const badge = PH.$('.count', item) ?? item.appendChild(document.createElement('span'))
    badge.className = 'count'
    const answer = isAway ? '' : answerOf(count)
    badge.textContent = answer
    badge.hidden = !answer || answer === '0'
  }
}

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

function addItem(id: string, group: string | undefined, icon: string, label: Pair) {
  const item = html`<a class="nav-item" href="#${id}" data-go="${id}">${PH.ico(icon)}${worded(label)}</a>`
  const list = group && PH.$(groupSelector(group))
  if (list) list.append(elements(item))
  else if (id === 'settings') PH.$('.side-nav')?.append(elements(item))
  else addToSideBar(item)
}

/** Settings stay the last. */
function addToSideBar(markup: Markup) {
  const list = PH.$('.side-nav')
  const settings = PH.$('.side-nav > .nav-item[data-go="settings"]')
  list?.insertBefore(elements(markup), settings)
}

/** A text that the page's language switch turns. */
export function worded([ar, en]: Pair) {
  return html`<span data-ar="${ar}" data-en="${en}">${TAV.t(ar, en)}</span>`
}
