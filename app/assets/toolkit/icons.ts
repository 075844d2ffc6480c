import type { IconName } from '../icons.ts'
import { html, ico, type Markup } from '../markup.ts'

const PLACEHOLDER = 'i[data-icon]:not([data-noicon])'

const missed = new Set<string>()
const template = document.createElement('template')

/** An icon by a name that only the running page knows: its picture, or a placeholder that is drawn when the icon exists. */
export function iconNamed(name: string): Markup {
  return isIcon(name) ? ico(name) : html`<i data-icon="${name}"></i>`
}

export function placeholdersIn(root: ParentNode): Iterable<HTMLElement> {
  return root.querySelectorAll<HTMLElement>(PLACEHOLDER)
}

/** Puts each icon's picture in the place of its placeholder. An unknown name is marked, so that it is looked up once. */
export function drawIcons(placeholders: Iterable<HTMLElement>) {
  for (const placeholder of placeholders) {
    const name = placeholder.dataset.icon ?? ''
    if (isIcon(name)) {
      placeholder.replaceWith(picture(name, placeholder))
      continue
    }
    placeholder.dataset.noicon = ''
    if (!missed.has(name)) console.warn(`There is no icon "${name}"`)
    missed.add(name)
  }
}

function picture(name: IconName, placeholder: Element): Node {
  template.innerHTML = String(ico(name))
  const svg = template.content.firstElementChild as Element
  for (const { name: attribute, value } of placeholder.attributes) {
    if (attribute === 'class') svg.classList.add(...placeholder.classList)
    else if (attribute !== 'data-icon') svg.setAttribute(attribute, value)
  }
  return svg
}

const isIcon = (name: string): name is IconName => Object.hasOwn(TAVICONS, name)
