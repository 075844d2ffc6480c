import { type IconName, icons, MARK, MIRRORED } from './icons.ts'

/** Text that may become elements. Only the functions of this file make it. */
class Markup {
  readonly #text: string

  constructor(text: string) {
    this.#text = text
  }

  toString() {
    return this.#text
  }
}

export type { Markup }

/**
 * Markup from a template. Every value in it is escaped unless it is markup itself, so attributes with
 * a value in them need their quotes. A list is joined; undefined, null and false leave nothing.
 */
export function html(parts: TemplateStringsArray, ...values: unknown[]): Markup {
  return new Markup(parts.reduce((text, part, i) => text + written(values[i - 1]) + part))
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
