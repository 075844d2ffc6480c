// The menu behind the "More" button of a row.
import { elements } from '../draw.ts'
import { html } from '../markup.ts'
import { fitRow, foldedItems, isActive, moreOf, nameOf } from './overflow.ts'
import { placeOverflow } from './places.rules.ts'
import { addPopup, closeFromOutside, showAt, walk } from './popup.ts'

let menu: HTMLElement
/** The button whose menu is open. */
let opener: HTMLElement | null = null

export function addOverflowMenu() {
  menu = addPopup(html`<div class="pop menu ws-pop" id="wsOvMenu" role="menu"></div>`)
  closeFromOutside(menu, () => opener, close)
  PH.$('.content')?.addEventListener('scroll', close, { capture: true, passive: true })
  menu.addEventListener('keydown', readKey)
  // On the way down: the row must not take the button for one of its own.
  document.addEventListener(
    'click',
    (click) => {
      const more = click.target instanceof Element && click.target.closest<HTMLElement>('.ws-more')
      if (!more) return
      click.preventDefault()
      click.stopPropagation()
      const isOpen = more === opener
      close()
      if (!isOpen) open(more)
    },
    true,
  )
}

function open(more: HTMLElement) {
  const row = more.parentElement
  if (!row) return
  opener = more
  menu.ariaLabel = more.textContent
  menu.replaceChildren(...foldedItems(row).map((item) => entryFor(item, row)))
  more.ariaExpanded = 'true'
  showAt(menu, (size, page, rtl) => placeOverflow(more.getBoundingClientRect(), size, page, rtl))
  walk(menu, 'Home')
}

function close() {
  if (opener) opener.ariaExpanded = 'false'
  opener = null
  menu.hidden = true
}

function entryFor(item: HTMLElement, row: HTMLElement) {
  const count = item.querySelector('.count, .n')?.textContent?.trim()
  const entry = elements(
    html`<button type="button" role="menuitem" class="${isActive(item) && 'on'}"><span>${nameOf(item)}</span>${
      count && html`<small class="end">${count}</small>`
    }</button>`,
  ).firstElementChild as HTMLElement
  const icon = item.querySelector(':scope > svg')
  if (icon) entry.prepend(icon.cloneNode(true))
  entry.addEventListener('click', () => {
    close()
    item.click()
    setTimeout(() => {
      fitRow(row)
      // The row may have been drawn anew, or have no room for the item even now.
      const chosen = item.isConnected ? item : [...row.children].find(isActive)
      const shown = chosen instanceof HTMLElement && chosen.offsetWidth ? chosen : moreOf(row)
      shown?.focus()
    })
  })
  return entry
}

function readKey(event: KeyboardEvent) {
  const { key } = event
  if (key === 'Escape' || key === 'Tab') {
    opener?.focus() // Tab then moves on from the button
    close()
  }
  if (key === 'Escape' || walk(menu, key)) event.preventDefault()
}
