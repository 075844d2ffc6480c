// The screen picker below the add button of the tab bar: a search among the screens of the side bar.
import { elements } from '../draw.ts'
import { html, ico } from '../markup.ts'
import { iconOf, nameOf } from './names.ts'
import { findScreens, nextOption } from './picker.rules.ts'
import { placePicker } from './places.rules.ts'
import { addPopup, closeFromOutside, showAt } from './popup.ts'
import { closeTabMenu } from './tab-menu.ts'
import type { Workspace } from './workspace.ts'

/**
 * Wires the picker once, but open() rebuilds what is inside it each time, so its words follow the
 * current language and its rows follow the side bar as it is then. Without the add button nothing
 * is made.
 */
export function addPicker(ws: Workspace) {
  const add = PH.$('#wsAdd')
  if (!add) return
  const picker = addPopup(html`<div class="pop ws-pop" id="wsPick" role="dialog"></div>`)
  // Looked up on each call, because open() replaces the field and list() replaces the options.
  const field = () => PH.$<HTMLInputElement>('#wsPickQ', picker)
  const options = () => PH.$$('[data-ws-go]', picker)
  // The button counts as inside. Otherwise a press on it would close the picker, and the click
  // that follows would open it again.
  closeFromOutside(picker, () => add, close)

  add.addEventListener('click', () => (picker.hidden ? open() : close()))
  picker.addEventListener('input', list)
  picker.addEventListener('click', ({ target }) => {
    const option = target instanceof Element && target.closest<HTMLElement>('[data-ws-go]')
    if (option) choose(option)
  })
  picker.addEventListener('keydown', readKey)
  document.addEventListener('DOMContentLoaded', () => {
    if (new URLSearchParams(location.search).has('wspick')) setTimeout(open)
  })

  function open() {
    closeTabMenu()
    picker.ariaLabel = TAV.t('فتح شاشة', 'Open a screen')
    picker.replaceChildren(
      elements(html`
        <label class="in">${ico('search')}<input type="search" id="wsPickQ" autocomplete="off" aria-controls="wsPickL"
          aria-label="${TAV.t('بحث عن شاشة', 'Find a screen')}" placeholder="${TAV.t('ابحث عن شاشة…', 'Find a screen…')}"></label>
        <div class="menu" id="wsPickL" role="listbox" aria-labelledby="wsPickQ"></div>`),
    )
    // The rows go in before showAt measures the pop-up. A button at left 900 and a picker 300 wide
    // on a page of 1000 give min(900, 1000 - 300 - 8), so it stands at 692.
    list()
    showAt(picker, (size, page, rtl) => placePicker(add?.getBoundingClientRect() as DOMRect, size, page, rtl))
    if (add) add.ariaExpanded = 'true'
    field()?.focus()
  }

  function close() {
    picker.hidden = true
    if (add) add.ariaExpanded = 'false'
  }

  function list() {
    const found = findScreens(listedScreens(), field()?.value ?? '')
    const rows = found.map(({ screen, name }) => {
      const isOpen = ws.state.tabs.includes(screen)
      const row = elements(
        html`<button type="button" role="option" data-ws-go="${screen}"><span>${PH.T(name)}</span>${isOpen && html`<small class="end">${TAV.t('مفتوحة', 'open')}</small>`}</button>`,
      ).firstElementChild as HTMLElement
      row.prepend(iconOf(screen))
      return row
    })
    const none = elements(html`<small>${TAV.t('لا شاشة بهذا الاسم', 'No screen by that name')}</small>`)
    PH.$('#wsPickL', picker)?.replaceChildren(...(rows.length ? rows : [none]))
    TAV.icons(picker)
  }

  function choose(option: HTMLElement) {
    close()
    ws.pick(option.dataset.wsGo ?? '')
  }

  function readKey(event: KeyboardEvent) {
    const { key, target } = event
    const all = options()
    if (key === 'Escape') {
      close()
      add?.focus()
    } else if (key === 'Enter' && target === field()) {
      // Enter in the field takes the first match, or does nothing when there is none. On an option
      // it isn't handled here: the button's own click leads to choose().
      if (all[0]) choose(all[0])
    } else if (key === 'ArrowDown' || key === 'ArrowUp') {
      // The field isn't among the options, so it counts as -1. With three options ArrowDown goes
      // from -1 to 0 and from 2 back to 0, while ArrowUp from 0 gives -1, which finds no option
      // and so focuses the field.
      const next = nextOption(key, all.indexOf(target as HTMLElement), all.length)
      ;(all[next] ?? field())?.focus()
    } else return
    event.preventDefault()
  }
}

/**
 * Read anew for every search. An entry is left out when it or something around it is hidden or
 * denied, or when the page has no view element for its screen.
 */
function listedScreens() {
  return PH.$$('.side .nav-item[data-go]')
    .filter((entry) => !entry.closest('[hidden], .og-deny'))
    .map(({ dataset }) => dataset.go ?? '')
    .filter((screen) => PH.$(`#v-${CSS.escape(screen)}`))
    .map((screen) => ({ screen, name: nameOf(screen) }))
}
