// What every received value passes through: safe to show, safe to store, comparable.

const LONGEST_TEXT = 4_000
const MOST_VALUES = 60_000
const DEEPEST = 16

const FORBIDDEN = ['__proto__', 'constructor', 'prototype']

export const isForbidden = (name: string) => FORBIDDEN.includes(name)

/** A text without what would end markup or an attribute. */
export function cleanText(text: string) {
  const cut = text.length > LONGEST_TEXT ? text.slice(0, LONGEST_TEXT) : text
  return hasMarkup(cut) ? cut.replaceAll('<', '‹').replaceAll('>', '›').replaceAll('"', '”') : cut
}

export const hasMarkup = (text: string) => /[<>"]/.test(text)

/** Lists are cleaned in place, objects made anew. `isLight` leaves texts and field names as they are. */
export function clean(value: unknown, isLight = false): unknown {
  let visited = 0

  function cleaned(value: unknown, depth: number): unknown {
    if (++visited > MOST_VALUES || depth > DEEPEST) throw new Error('too large')
    if (typeof value === 'string') return isLight ? value : cleanText(value)
    if (typeof value === 'number') return Number.isFinite(value) ? value : 0
    if (typeof value !== 'object' || value === null) return value
    if (Array.isArray(value)) {
      for (const [index, item] of value.entries()) value[index] = cleaned(item, depth + 1)
      return value
    }
    const made: Record<string, unknown> = {}
    for (const [name, inner] of Object.entries(value)) {
      if (isForbidden(name)) continue
      const field = isLight ? name : cleanText(name)
      made[field] = cleaned(inner, depth + 1)
    }
    return made
  }

  return cleaned(value, 0)
}

/** Most records need no cleaning, and telling so costs less than cleaning them. */
export function read(text: string, isLight = false): unknown {
  const value: unknown = JSON.parse(text)
  return isSafeText(text) ? value : clean(value, isLight)
}

const UNSAFE = /[<>\\]|\d[eE]\+?\d{3}|__proto__|constructor|prototype/

function isSafeText(text: string) {
  if (text.length > LONGEST_TEXT || UNSAFE.test(text)) return false
  return count(text, '{') + count(text, '[') <= DEEPEST
}

/** The browser finds a letter faster than a loop over all of them. */
function count(text: string, letter: string) {
  let times = 0
  for (let place = text.indexOf(letter); place >= 0; place = text.indexOf(letter, place + 1)) times++
  return times
}

/** The same text for the same content, whatever order its fields are in. */
export function canon(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(canon).join()}]`
  if (typeof value !== 'object' || value === null) return JSON.stringify(value) ?? 'null'
  const fields = Object.entries(value).filter(([, inner]) => inner !== undefined)
  fields.sort(([a], [b]) => (a < b ? -1 : 1))
  return `{${fields.map(([name, inner]) => `${JSON.stringify(name)}:${canon(inner)}`).join()}}`
}

/** The target keeps its identity and gets the source's content. */
export function replace<T extends object>(target: T, source: object | null | undefined): T {
  if (!target || !source || target === source) return target
  if (Array.isArray(target) && Array.isArray(source)) {
    target.length = 0
    for (const item of source) target.push(item)
    return target
  }
  for (const field of Object.keys(target)) {
    if (!Object.hasOwn(source, field)) delete target[field as keyof T]
  }
  return Object.assign(target, source)
}
