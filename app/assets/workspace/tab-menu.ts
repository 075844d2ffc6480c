// The menu of a tab and that of a side-bar entry: what can be done with that one screen.
import { elements } from '../draw.ts'
import { html } from '../markup.ts'
import { type MenuAction, type MenuKind, menuItems } from './menu.rules.ts'
import { type Point, placeMenu } from './places.rules.ts'
import { addPopup, closeFromOutside, isRtl, showAt, walk } from './popup.ts'
import { narrow, screenOf, type Workspace } from './workspace.ts'

let menu: HTMLElement | undefined
/** The screen that the open menu is for. */
let screen = ''
/** Opened by the address, it stays when the window is still being arranged. */
let isKept = false

export function addTabMenu(ws: Workspace) {
  menu = addPopup(html`<div class="pop menu ws-pop" id="wsMenu" role="menu"></div>`)
  // Spares a menu that the address opened, for example when the window loses the focus. Changes of
  // language or width close even that one: its labels and its choice of items were settled when it
  // opened.
  const closeUnlessKept = () => isKept || closeTabMenu()
  closeFromOutside(menu, () => null, closeTabMenu, closeUnlessKept)
  addEventListener('blur', closeUnlessKept)
  document.addEventListener('langchange', closeTabMenu)
  narrow.addEventListener('change', closeTabMenu)

  const actions: Record<MenuAction, (screen: string) => void> = {
    new: ws.openBg,
    side: ws.sideBySide,
    go: (chosen) => TAV.go(chosen),
    swap: ws.swap,
    // Wrapped so that the screen isn't handed on as an argument.
    unsplit: () => ws.unsplit(),
    close: ws.close,
    others: ws.closeOthers,
  }
  menu.addEventListener('click', ({ target }) => {
    const item = target instanceof Element && target.closest<HTMLElement>('[data-act]')
    if (!item) return
    // Closing leaves `screen` as it is, so the action still gets the screen that the menu was for.
    closeTabMenu()
    actions[item.dataset.act as MenuAction](screen)
  })
  menu.addEventListener('keydown', (event) => {
    const { key } = event
    // The focus returns to the tab, if the screen has one; the menu of a side-bar entry may be for
    // a screen without. Keys that `walk` doesn't take keep their default action.
    if (key === 'Escape' || key === 'Tab') {
      closeTabMenu()
      tabOf(screen)?.focus()
    } else if (!menu || !walk(menu, key)) return
    event.preventDefault()
  })

  document.addEventListener('contextmenu', (event) => {
    const target = event.target instanceof Element ? event.target : null
    const tab = target?.closest<HTMLElement>('.ws-tab')
    const entry = target?.closest<HTMLElement>('.side .nav-item[data-go]')
    const chosen = tab ? (tab.dataset.ws ?? '') : screenOf(entry?.dataset.go ?? '')
    const owner = tab ?? entry
    // Without an element whose id is `v-` and the screen's name, the browser's own menu opens.
    if (!owner || !PH.$(`#v-${CSS.escape(chosen)}`)) return
    event.preventDefault()
    // A menu asked for by key is told by its negative button; it goes to the tab or entry, not to
    // the pointer.
    const isByKeyboard = event.button < 0
    const atOwner = () => (tab ? belowTab(tab) : besideEntry(owner))
    const at = isByKeyboard ? atOwner() : { x: event.clientX, y: event.clientY }
    open(ws, tab ? 'tab' : 'entry', chosen, at)
  })

  document.addEventListener('DOMContentLoaded', () => {
    const name = new URLSearchParams(location.search).get('wsmenu')
    const tab = name && tabOf(screenOf(name))
    if (!tab) return
    open(ws, 'tab', screenOf(name), belowTab(tab))
    // Set last, because `open` calls `closeTabMenu`, which resets it.
    isKept = true
  })
}

export function closeTabMenu() {
  isKept = false
  if (menu) menu.hidden = true
}

function open(ws: Workspace, kind: MenuKind, chosen: string, at: Point) {
  if (!menu) return
  // Clears `isKept` too, so that a menu opened by hand after the kept one closes as usual.
  closeTabMenu()
  screen = chosen
  const { tabs, panes } = ws.state
  // Relies on the pinned tab standing first in the bar.
  const items = menuItems(kind, chosen, { tabs, panes, pin: tabs[0] ?? '', wide: !narrow.matches })
  menu.replaceChildren(
    elements(
      html`${items.map((item) =>
        item === 'line'
          ? html`<hr>`
          : html`<button type="button" role="menuitem" data-act="${item.action}" ${item.disabled && 'disabled'}>${PH.ico(item.icon)}<span>${PH.T(item.label)}</span>${item.key && html`<kbd>${item.key}</kbd>`}</button>`,
      )}`,
    ),
  )
  showAt(menu, (size, page, rtl) => placeMenu(at, size, page, rtl))
  walk(menu, 'Home')
}

const tabOf = (name: string) => PH.$(`.ws-tab[data-ws="${CSS.escape(name)}"]`)

function belowTab(tab: Element): Point {
  const { left, right, bottom } = tab.getBoundingClientRect()
  // The edge where the text starts, 4 pixels under the tab.
  return { x: isRtl() ? right : left, y: bottom + 4 }
}

/** On the side of the content. */
function besideEntry(entry: Element): Point {
  const { left, right, top } = entry.getBoundingClientRect()
  return { x: isRtl() ? left : right, y: top }
}
