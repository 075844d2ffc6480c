import { type IconName, icons, MARK, MIRRORED } from './icons.ts'

/** Text that may become elements. Only the functions of this file make it. */
class Markup {
  readonly #text: string
  /** What it strings together, where it adds nothing of its own: the rows of a list. */
  readonly pieces: readonly Markup[] | undefined

  constructor(text: string, pieces?: readonly Markup[]) {
    this.#text = text
    this.pieces = pieces
  }

  toString() {
    return this.#text
  }
}

export type { Markup }

/**
 * Markup from a template. Every value in it is escaped unless it is markup itself, so attributes with
 * a value in them need their quotes. A list is joined; undefined, null and false leave nothing, but a state such as
 * `aria-pressed` says "false".
 */
export function html(parts: TemplateStringsArray, ...values: unknown[]): Markup {
  const text = parts.reduce((text, part, i) => text + valueAfter(parts[i - 1], values[i - 1]) + part)
  return new Markup(text, parts.every((part) => !part.trim()) ? piecesOf(parts, values) : undefined)
}

/** An empty state would be none: a toggle that is off must say so. */
const STATE = /\saria-(busy|checked|current|disabled|expanded|hidden|invalid|pressed|selected)="$/

function valueAfter(part: string | undefined, value: unknown) {
  return value === false && STATE.test(part ?? '') ? 'false' : written(value)
}

function piecesOf(parts: readonly string[], values: readonly unknown[]) {
  const pieces: Markup[] = []
  const add = (value: unknown) => {
    if (Array.isArray(value)) return value.forEach(add)
    if (value instanceof Markup && value.pieces) return value.pieces.forEach(add)
    const text = written(value)
    const last = pieces.at(-1)
    // Text becomes one with the text after it.
    if (last && text && !String(last).endsWith('>')) pieces.splice(-1, 1, new Markup(last + text))
    else if (text) pieces.push(value instanceof Markup ? value : new Markup(text))
  }
  parts.forEach((part, i) => {
    add(values[i - 1])
    add(part)
  })
  return pieces
}

export function esc(value: unknown): Markup {
  return new Markup(written(value))
}

/** The same element with more attributes. */
export function withAttributes(element: Markup, attributes: Markup): Markup {
  return new Markup(String(element).replace(/^\s*<[\w-]+/, (tag) => `${tag} ${attributes}`))
}

/** For what holds a sign or Latin letters: times, codes, units, "16.7%". Right-to-left text would turn it around. */
export function ltr(value: unknown): Markup {
  return html`<span class="ltr">${value}</span>`
}

export function ico(name: IconName): Markup {
  const look = MIRRORED.test(name) ? 'ic fl' : 'ic'
  return new Markup(`<svg class="${look}" viewBox="0 0 24 24" aria-hidden="true">${icons[name]}</svg>`)
}

/** The mark of Dorvani. */
export function mark(): Markup {
  return new Markup(`<svg class="mark" viewBox="0 0 26 26" aria-hidden="true">${MARK}</svg>`)
}

const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

function written(value: unknown): string {
  if (value instanceof Markup) return value.toString()
  if (Array.isArray(value)) return value.map(written).join('')
  if (value === undefined || value === null || value === false) return ''
  return String(value).replace(/[&<>"']/g, (sign) => ESCAPES[sign] ?? sign)
}
