import { html, ico } from '../markup.ts'

/** Whether each fold is open, for the life of the page. */
const opened = new Map<string, boolean>()

export const folded = (key: string) => !opened.get(key)

/** The default counts the first time that the key is seen. */
export function fold(key: string, label: unknown, isOpen = false) {
  if (!opened.has(key)) opened.set(key, isOpen)
  return html`<button class="dcs-fold" type="button" data-dcs-fold="${key}" aria-expanded="${!folded(key)}">${ico('chevron-down')}${label}</button>`
}

export function applyFolds(root: ParentNode = document) {
  for (const head of root.querySelectorAll<HTMLElement>('.dcs-fold')) {
    const isFolded = folded(head.dataset.dcsFold ?? '')
    head.ariaExpanded = String(!isFolded)
    if (head.nextElementSibling instanceof HTMLElement) head.nextElementSibling.hidden = isFolded
  }
}

export function turnFold(head: HTMLElement) {
  const key = head.dataset.dcsFold ?? ''
  opened.set(key, folded(key))
  applyFolds()
  if (head.parentElement) TAV.icons(head.parentElement)
}

/** Screens write new heads and bodies without telling anybody. */
export function keepFolds() {
  PH.extra.push(() => applyFolds())
  const content = PH.$('main.content')
  if (!content) return
  new MutationObserver((changes) => {
    const isAdded = changes.some(({ addedNodes }) => [...addedNodes].some((node) => node instanceof Element))
    if (isAdded) applyFolds(content)
  }).observe(content, { childList: true, subtree: true })
}
