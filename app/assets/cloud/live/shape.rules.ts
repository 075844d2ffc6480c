// What a received value must look like, in a few letters: { no: 's', 'min?': 'n+', b: [{ no: 's', exp: 's' }] }.

export type Shape = Letter | ShapeTest | readonly [Shape] | Fields

/** By field name; one that ends in "?" may be missing or null. */
export interface Fields {
  readonly [field: string]: Shape | undefined
}

/** A shape that names only fields of the record: a misspelt one would refuse every record. */
export type ShapeOf<R> = unknown extends R
  ? Shape
  : Letter | ShapeTest | { readonly [F in keyof R & string as F | `${F}?`]?: Shape }

// Not `unknown`, so that a test can name the type that it expects where the shape is written.
// biome-ignore lint/suspicious/noExplicitAny: see above.
export type ShapeTest = (value: any) => boolean

const LETTERS = {
  /** A text. */
  s: (value: unknown) => typeof value === 'string',
  /** A number. */
  n: (value: unknown) => isAmount(value),
  /** A number that isn't below zero. */
  'n+': (value: unknown) => isAmount(value) && value >= 0,
  /** True or false, also as 1 or 0. */
  b: (value: unknown) => typeof value === 'boolean' || value === 0 || value === 1,
  /** A list. */
  a: (value: unknown) => Array.isArray(value),
  /** An object. */
  o: (value: unknown) => isObject(value),
  /** A text in both languages. */
  p: (value: unknown) => Array.isArray(value) && typeof value[0] === 'string' && typeof value[1] === 'string',
  /** Whatever it is, it's there. */
  any: () => true,
}

type Letter = keyof typeof LETTERS

/** What is wrong first, with its place in the value: ".b[0].no: not s". Nothing wrong: an empty text. */
export const shape = (value: unknown, expected: Shape) => (fits(value, expected) ? '' : faultOf(value, expected, ''))

/** Most values have nothing wrong, and telling so needs no places. False where only `faultOf` can tell. */
function fits(value: unknown, expected: Shape): boolean {
  if (typeof expected === 'string') return LETTERS[expected](value)
  if (typeof expected === 'function') return expected(value) === true
  if (isList(expected)) {
    if (!Array.isArray(value)) return false
    for (const item of value) if (!fits(item, expected[0])) return false
    return true
  }
  if (!isObject(value)) return false
  for (const { name, isOptional, inner } of fieldsOf(expected)) {
    const field = value[name]
    if (field === undefined || field === null) {
      if (!isOptional) return false
    } else if (!fits(field, inner) || !Object.hasOwn(value, name)) return false
  }
  return true
}

function faultOf(value: unknown, expected: Shape, path: string): string {
  if (typeof expected === 'function') return expected(value) === true ? '' : `${path}: refused`
  if (typeof expected === 'string') return LETTERS[expected](value) ? '' : `${path}: not ${expected}`
  if (isList(expected)) {
    if (!Array.isArray(value)) return `${path}: not a list`
    return firstFault(value, (item, index) => faultOf(item, expected[0], `${path}[${index}]`))
  }
  if (!isObject(value)) return `${path}: not an object`
  return firstFault(fieldsOf(expected), ({ name, isOptional, inner }) => {
    const field = Object.hasOwn(value, name) ? value[name] : undefined
    if (field !== undefined && field !== null) return faultOf(field, inner, `${path}.${name}`)
    return isOptional ? '' : `${path}.${name}: missing`
  })
}

function firstFault<T>(items: readonly T[], check: (item: T, index: number) => string) {
  for (const [index, item] of items.entries()) {
    const fault = check(item, index)
    if (fault) return fault
  }
  return ''
}

const known = new WeakMap<Fields, { name: string; isOptional: boolean; inner: Shape }[]>()

/** Read once for each shape, which thousands of records are held against. */
function fieldsOf(shape: Fields) {
  let fields = known.get(shape)
  if (!fields) {
    fields = Object.entries(shape).map(([name, inner = 'any']) => {
      const isOptional = name.endsWith('?')
      return { name: isOptional ? name.slice(0, -1) : name, isOptional, inner }
    })
    known.set(shape, fields)
  }
  return fields
}

const isAmount = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && Math.abs(value) < 1e12

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const isList = (shape: Shape): shape is readonly [Shape] => Array.isArray(shape)
