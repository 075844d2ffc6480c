import { elements } from '../draw.ts'
import { html } from '../markup.ts'
import { type Dock, isRtl, type MenuEntry } from './instance.ts'

/** Between the menu and its button, and between the menu and the edge of the host. */
const DISTANCE = 4

/** What can be done with a panel while it is arranged. */
export class PanelMenu {
  #dock: Dock
  #open?: { id: string; entries: MenuEntry[] }

  constructor(dock: Dock) {
    this.#dock = dock
  }

  toggle(id: string, button: HTMLElement) {
    const isOpen = this.#open?.id === id
    this.close()
    if (!isOpen) this.#show(id, button)
  }

  #show(id: string, button: HTMLElement) {
    const entries = this.#dock.options.menu?.(id) ?? []
    const menu = this.#element()
    if (!menu || !entries.length) return
    this.#open = { id, entries }
    const items = entries.map(
      ({ label, icon = 'square' }, at) =>
        html`<button type="button" role="menuitem" data-dk-do="item:${at}"><i data-icon="${icon}"></i>${label}</button>`,
    )
    menu.replaceChildren(elements(html`<small>${this.#dock.nameOf(id)}</small>${items}`))
    TAV.icons(menu)
    menu.hidden = false
    this.#placeAt(button, menu)
    menu.querySelector('button')?.focus()
  }

  /** The menu ends where its button ends, and stays inside the host. */
  #placeAt(button: HTMLElement, menu: HTMLElement) {
    const host = this.#dock.options.host.getBoundingClientRect()
    const { left, right, top, bottom } = button.getBoundingClientRect()
    const { offsetWidth: width, offsetHeight: height } = menu
    const x = (isRtl() ? left : right - width) - host.left
    const below = bottom - host.top + DISTANCE
    const isBelow = below + height <= host.height
    menu.style.left = `${Math.max(DISTANCE, Math.min(x, host.width - width - DISTANCE))}px`
    menu.style.top = `${isBelow ? below : Math.max(DISTANCE, top - host.top - height - DISTANCE)}px`
  }

  /** Answers whether it was open. The focus returns to its button. */
  close() {
    const menu = this.#element()
    if (!this.#open || !menu) return false
    const { id } = this.#open
    this.#open = undefined
    menu.hidden = true
    this.#dock.controls?.focus(`menu:${id}`)
    return true
  }

  run(at: number) {
    const entry = this.#open?.entries[at]
    this.close()
    entry?.run()
  }

  /** Moves through the items, and around at both ends. */
  key(event: KeyboardEvent) {
    const items = [...(this.#element()?.querySelectorAll('button') ?? [])]
    const at = items.indexOf(event.target as HTMLButtonElement)
    const isTab = event.key === 'Tab'
    const isBack = event.key === 'ArrowUp' || (isTab && event.shiftKey)
    if (at < 0 || !(isTab || isBack || event.key === 'ArrowDown')) return
    event.preventDefault()
    items.at((at + (isBack ? -1 : 1)) % items.length)?.focus()
  }

  #element() {
    return this.#dock.controls?.effects.querySelector<HTMLElement>('.dk-menu')
  }
}
