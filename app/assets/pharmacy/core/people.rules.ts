// Arabic words a text differently for women: who somebody is, among all the people that a page knows.
import type { Pair } from '../../wording/pair.rules.ts'

export interface KnownPerson {
  id?: string
  name?: Pair | string
  sex?: string
}

/** A record, an id, a name or a name in both languages. */
export type Somebody = KnownPerson | string | Pair | readonly string[] | null | undefined

/** Looks through the lists in order: the first that knows the person's sex decides. */
export function sexOf(somebody: Somebody, lists: readonly (() => Iterable<KnownPerson> | undefined)[]): 'f' | 'm' {
  for (const key of keysOf(somebody)) {
    if (typeof key !== 'string') return key.sex === 'f' ? 'f' : 'm'
    for (const list of lists) {
      const sex = find(key, list)?.sex
      if (isSex(sex)) return sex
    }
  }
  return 'm'
}

function keysOf(somebody: Somebody): (string | KnownPerson)[] {
  if (!somebody) return []
  if (typeof somebody === 'string') return [somebody]
  if (isList(somebody)) return somebody.slice(0, 1)
  if (isSex(somebody.sex)) return [somebody]
  const name = isList(somebody.name) ? somebody.name[0] : somebody.name
  return [somebody.id, name].filter((key) => key !== undefined)
}

function find(key: string, list: () => Iterable<KnownPerson> | undefined) {
  try {
    for (const person of list() ?? []) {
      const names = isList(person.name) ? person.name : [person.name]
      if (person.id === key || names.includes(key)) return person
    }
  } catch {} // a list that can't be read knows nobody
}

const isSex = (sex: unknown): sex is 'f' | 'm' => sex === 'f' || sex === 'm'
const isList = (value: unknown): value is readonly string[] => Array.isArray(value)
