// A list below a field of a dialog that proposes what may be meant. It opens as somebody types, the arrow keys walk it,
// Enter or a click chooses.
import { draw } from '../draw.ts'
import { html, type Markup } from '../markup.ts'

export interface Proposals {
  /** The field's id. Forms draw their fields anew. */
  field: string
  /** Elements with `role="option"` and their value as `data-pick`, and what else the list says. */
  find(typed: string): Markup
  choose(value: string): void
  /** Enter while none is highlighted; the form takes it where this is missing. */
  enter?(typed: string, wasOpen: boolean): void
  /** It opens with the focus too. */
  atFocus?: boolean
}

export function addProposals(dialog: HTMLElement, { field, find, choose, enter, atFocus }: Proposals) {
  const listId = `${field}-list`
  const control = () => dialog.querySelector(`#${field}`) as HTMLInputElement
  const list = () => dialog.querySelector<HTMLElement>(`#${listId}`)
  const options = () => [...(list()?.querySelectorAll<HTMLElement>('[data-pick]') ?? [])]
  const marked = () => options().find((option) => option.ariaSelected === 'true')

  function open() {
    const input = control()
    const found = find(input.value)
    if (!String(found)) return close()
    let below = list()
    if (!below) {
      below = document.createElement('div')
      Object.assign(below, { id: listId, className: 'pop props', popover: 'manual', role: 'listbox' })
      below.ariaLabel = input.placeholder || (input.labels?.[0]?.textContent ?? '')
      input.closest('.in')?.after(below)
      Object.assign(input, { role: 'combobox' })
      input.setAttribute('aria-controls', listId)
    }
    draw(below, found)
    if (!below.matches(':popover-open')) below.showPopover({ source: input } as never)
    input.ariaExpanded = 'true'
    mark()
    below.scrollTop = 0
  }

  function close() {
    const below = list()
    if (!below?.matches(':popover-open')) return
    below.hidePopover()
    control().ariaExpanded = 'false'
    mark()
  }

  function mark(option?: HTMLElement) {
    for (const each of options()) each.ariaSelected = String(each === option)
    option?.scrollIntoView({ block: 'nearest' })
    if (option) option.id ||= `${listId}-${option.dataset.pick}`
    control().setAttribute('aria-activedescendant', option?.id ?? '')
  }

  function take(option: HTMLElement) {
    close()
    choose(option.dataset.pick ?? '')
  }

  const isOwn = ({ target }: Event) => target === control()
  dialog.addEventListener('input', (event) => isOwn(event) && open())
  if (atFocus) dialog.addEventListener('focusin', (event) => isOwn(event) && open())
  dialog.addEventListener('focusout', (event) => isOwn(event) && close())
  // The field keeps the focus while the list is pressed.
  dialog.addEventListener('pointerdown', (event) => list()?.contains(event.target as Node) && event.preventDefault())
  dialog.addEventListener('mousedown', (event) => list()?.contains(event.target as Node) && event.preventDefault())
  dialog.addEventListener('click', ({ target }) => {
    const option = (target as Element).closest<HTMLElement>('[data-pick]')
    if (option && list()?.contains(option)) take(option)
  })
  dialog.addEventListener('keydown', (event) => {
    if (!isOwn(event) || event.isComposing) return
    const { key } = event
    const isOpen = list()?.matches(':popover-open')
    const step = { ArrowDown: 1, ArrowUp: -1 }[key]
    if (step) {
      if (!isOpen) open()
      const all = options()
      const at = all.indexOf(marked() as HTMLElement)
      mark(all.at(at < 0 && step < 0 ? -1 : (at + step) % all.length))
    } else if (key === 'Escape' && isOpen) close()
    else if (key === 'Enter' && !event.repeat && isOpen && marked()) take(marked() as HTMLElement)
    else if (key === 'Enter' && enter) {
      close()
      if (!event.repeat) enter(control().value, !!isOpen)
    } else return
    event.preventDefault()
  })
}

export const option = (value: string, name: unknown, details?: unknown, more?: unknown) =>
  html`<div class="prop" role="option" aria-selected="false" data-pick="${value}" data-key="${value}">
    <span class="name"><b>${name}</b>${details && html`<small>${details}</small>`}</span>${more}</div>`
