// Opens and closes the menus and pop-overs of the page: an opener `[data-dcs-more]` with its `.dcs-menu` beside it.
import { turnFold } from './folds.ts'

/**
 * Reopening finds a menu by its wrapper's position, so a menu needs a wrapper around it to survive
 * a redraw.
 */
const WRAPPER = '.dcs-mw'
/** The user menu shows at once what these change. */
const STAYS = '#userMenu :is([data-lang], [data-theme-toggle])'
const FIELDS = 'input, select, textarea, button'

export function openMenus() {
  document.addEventListener('click', ({ target }) => target instanceof Element && readClick(target))
  document.addEventListener('keydown', readKey)
  // Keeps the position of the focused field, not the element, which a redraw throws away.
  document.addEventListener('focusin', ({ target }) => {
    if (opened?.menu.contains(target as Node)) opened.field = fieldsOf(opened.menu).indexOf(target as HTMLElement)
  })
  // An open menu that has left the page means that its screen was drawn anew. `closeAll` clears
  // `opened`, so a menu that was closed on purpose doesn't come back.
  new MutationObserver(() => opened && !opened.menu.isConnected && reopen(opened)).observe(document.body, {
    childList: true,
    subtree: true,
  })
}

interface OpenMenu {
  menu: HTMLElement
  /** Where its wrapper stands, so that it is found again when its screen is drawn anew. */
  within: Element
  place: number
  /** The field that has the focus. */
  field: number
}

let opened: OpenMenu | undefined

function readClick(target: Element) {
  const opener = target.closest<HTMLElement>('[data-dcs-more]')
  const head = target.closest<HTMLElement>('.dcs-fold')
  if (opener) {
    const menu = menuOf(opener)
    // Read before `closeAll` hides the menu. Read after it, a second click on the opener would
    // open the menu again.
    const wasOpen = menu && !menu.hidden
    closeAll()
    if (menu && !wasOpen) open(menu)
  } else if (head) turnFold(head)
  else if (target.closest('[data-dcs-cust]')) {
    const view = target.closest('.view') ?? PH.$('.view.active')
    closeAll()
    view?.querySelector<HTMLElement>('[data-cu-open]')?.click()
  } else if (!target.closest(`.dcs-pop, ${STAYS}`) || target.closest('[data-dcs-close]')) closeAll()
}

function open(menu: HTMLElement) {
  show(menu)
  const within = menu.closest('.view, dialog') ?? document.body
  opened = { menu, within, place: wrappersIn(within).indexOf(menu.parentElement as Element), field: -1 }
  TAV.icons(menu)
  // `opened` is already set, so the focusin listener records this field, too.
  if (menu.matches('.dcs-pop')) menu.querySelector<HTMLElement>('input, select')?.focus()
}

/** Drawing a screen again, for one of its own filters or for new data, leaves its menu open. */
function reopen({ within, place, field }: OpenMenu) {
  opened = undefined
  const menu = wrappersIn(within)[place]?.querySelector<HTMLElement>('.dcs-menu')
  if (!menu || !within.isConnected) return
  show(menu)
  opened = { menu, within, place, field }
  // Focus falls to the body when its element is removed. Anywhere else the user has moved it, and
  // it stays there. A `field` of -1 finds nothing to focus.
  if (document.activeElement === document.body) fieldsOf(menu)[field]?.focus()
}

function show(menu: HTMLElement) {
  menu.hidden = false
  menu.togglePopover?.(true)
  openerOf(menu)?.setAttribute('aria-expanded', 'true')
}

function closeAll() {
  opened = undefined
  for (const menu of openOnes()) {
    // Read before hiding, which takes the focus out of the menu.
    const hadFocus = menu.contains(document.activeElement)
    menu.hidden = true
    menu.togglePopover?.(false)
    openerOf(menu)?.setAttribute('aria-expanded', 'false')
    if (hadFocus) openerOf(menu)?.focus()
  }
}

/**
 * Escape closes whatever is open. Arrows move through plain menus but not pop-overs, whose fields
 * need these keys themselves. They work from the opener as well, since it shares the wrapper.
 */
function readKey(event: KeyboardEvent) {
  const [first] = openOnes()
  if (!first || event.defaultPrevented) return
  if (event.key === 'Escape') {
    closeAll()
    openerOf(first)?.focus()
    event.preventDefault() // the dialog below stays open
  }
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
  const menu = (event.target as Element).closest?.(WRAPPER)?.querySelector<HTMLElement>('.dcs-menu:not(.dcs-pop)')
  if (!step || !menu || menu.hidden) return
  const entries = [...menu.querySelectorAll<HTMLElement>('button:enabled, a[href]')].filter((entry) => !entry.hidden)
  const at = entries.indexOf(document.activeElement as HTMLElement)
  // With 3 entries, down from the last gives 3 % 3 = 0, and up from the first gives -1, which `at`
  // reads as the last. From the opener `at` is -1: down gives 0, but up would give -2, the last
  // but one, hence its own case.
  const next = at < 0 && step < 0 ? -1 : (at + step) % entries.length
  entries.at(next)?.focus()
  event.preventDefault()
}

const openOnes = () => PH.$$('.dcs-menu:not([hidden])')
const wrappersIn = (root: Element) => [...root.querySelectorAll(WRAPPER)]
const fieldsOf = (menu: Element) => [...menu.querySelectorAll<HTMLElement>(FIELDS)]
const menuOf = (opener: Element) => PH.$('.dcs-menu', opener.parentElement ?? undefined)
const openerOf = (menu: Element) => PH.$('[data-dcs-more]', menu.parentElement ?? undefined)
