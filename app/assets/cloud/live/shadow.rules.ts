// What a record looked like when it was sent, without its text: to hold that against the record costs one walk over its
// fields.
import { isCollection, isElement } from './record-tools.rules.ts'

export type Shadow = Fields | List | Mark | Plain

/** A value that is its own shadow; a symbol stands for a field that is worked out, which no record carries. */
type Plain = string | number | boolean | bigint | symbol | null | undefined | (() => unknown)

interface Fields {
  is: 'fields'
  /** One list for all records with the same fields in the same order. */
  names: readonly string[]
  values: readonly Shadow[]
}

interface List {
  is: 'list'
  values: readonly Shadow[]
}

/** Another record, a date, or an object that can't travel. */
type Mark = { is: 'record'; id: string } | { is: 'date'; time: number } | { is: 'object'; object: object }

const WORKED_OUT = Symbol('worked out')

export type Shadows = ReturnType<typeof createShadows>

/** `idOf` answers "unit|key" of an object that is a record. */
export function createShadows(idOf: (object: object) => string | undefined) {
  const share = createNameLists()

  /** `omit` counts for the record's own fields. */
  function take(record: object, omit: readonly string[] = []): Shadow {
    const path: object[] = []

    function taken(value: unknown): Shadow {
      if (typeof value !== 'object' || value === null) return value as Plain
      const id = path.length ? idOf(value) : undefined
      if (id !== undefined) return { is: 'record', id }
      if (value instanceof Date) return { is: 'date', time: value.getTime() }
      if (isElement(value) || isCollection(value) || path.includes(value)) return { is: 'object', object: value }
      path.push(value)
      const made: Shadow = Array.isArray(value) ? { is: 'list', values: value.map(taken) } : fieldsOf(value)
      path.pop()
      return made
    }

    function fieldsOf(object: object): Fields {
      const all = Object.keys(object)
      const names = share(path.length === 1 && omit.length ? all.filter((name) => !omit.includes(name)) : all)
      // Made in its full length: a list that grows keeps room for more, in each of a hundred thousand records.
      const values = names.map((name) => {
        const own = Object.getOwnPropertyDescriptor(object, name)
        return own?.get ? WORKED_OUT : taken(own?.value)
      })
      return { is: 'fields', names, values }
    }

    return taken(record)
  }

  /** False also where only the text can tell. */
  function equals(shadow: Shadow, value: unknown, omit?: readonly string[]): boolean {
    if (typeof shadow !== 'object' || shadow === null) return shadow === value || shadow === WORKED_OUT
    if (typeof value !== 'object' || value === null) return false
    if (shadow.is === 'record') return idOf(value) === shadow.id
    // Only a record itself is compared with `omit`.
    if (!omit && idOf(value) !== undefined) return false
    if (shadow.is === 'object') return shadow.object === value
    if (shadow.is === 'date') return value instanceof Date && value.getTime() === shadow.time
    if (shadow.is === 'fields') return !Array.isArray(value) && hasFields(shadow, value as Holder, omit)
    if (!Array.isArray(value) || value.length !== shadow.values.length) return false
    for (let place = 0; place < value.length; place++) if (!equals(shadow.values[place], value[place])) return false
    return true
  }

  function hasFields({ names, values }: Fields, object: Holder, omit: readonly string[] = []) {
    let place = 0
    for (const name of Object.keys(object)) {
      if (omit.length && omit.includes(name)) continue
      if (names[place] !== name) return false
      const value = values[place++]
      // Not read: whoever works it out may take long.
      if (value !== WORKED_OUT && !equals(value, object[name])) return false
    }
    return (
      place === names.length && (place > 0 || !(object instanceof Date || isCollection(object) || isElement(object)))
    )
  }

  return {
    take,
    equals: (shadow: Shadow, record: object, omit: readonly string[] = []) => equals(shadow, record, omit),
  }
}

/** Whether the record holds what the text says and nothing else. The browser tells that faster than a walk over it. */
export function isPrintedAs(record: object, text: string) {
  if (text.includes('$')) return false
  try {
    return JSON.stringify(record) === text
  } catch {
    return false
  }
}

/** As the record would have been sent. */
export const shadowText = (shadow: Shadow) => JSON.stringify(plainOf(shadow))

function plainOf(shadow: Shadow): unknown {
  if (typeof shadow !== 'object' || shadow === null) return shadow
  if (shadow.is === 'list') return shadow.values.map(plainOf)
  if (shadow.is === 'fields')
    return Object.fromEntries(shadow.names.map((name, at) => [name, plainOf(shadow.values[at])]))
  if (shadow.is === 'record') return { $r: shadow.id }
  if (shadow.is === 'date') return { $d: shadow.time }
  return isElement(shadow.object) ? undefined : { $c: 1 }
}

/** Tens of thousands of records have the same few lists of field names. */
function createNameLists() {
  const known = new Map<string, (readonly string[])[]>()
  let last: readonly string[] = []

  return (names: readonly string[]) => {
    if (isSame(last, names)) return last
    const group = `${names.length} ${names[0]} ${names.at(-1)}`
    const lists = known.get(group) ?? []
    known.set(group, lists)
    const found = lists.find((list) => isSame(list, names))
    if (!found && lists.length < MOST_LISTS) lists.push(names)
    last = found ?? names
    return last
  }
}

/** More than that are no fields but keys of some data. */
const MOST_LISTS = 200

function isSame(one: readonly string[], other: readonly string[]) {
  if (one.length !== other.length) return false
  for (let place = 0; place < one.length; place++) if (one[place] !== other[place]) return false
  return true
}

type Holder = Record<string, unknown>
