import { type NameForm, name } from './name.rules.ts'
import { wordNumber } from './vocabulary.rules.ts'

/** Empty ones are ignored. */
export type Names = readonly (string | null | undefined | false)[]

interface KeptNames {
  written: Names
  forms: NameForm[]
  /** The numbers of all their words, each once. */
  words: number[]
}

const keptNames = new WeakMap<object, KeptNames>()

/** The forms of an item's names, made anew only when a name has changed: a search asks for a whole stock at each key. */
export function keep(item: object, written: Names): KeptNames {
  const known = keptNames.get(item)
  if (known && isSame(known.written, written)) return known
  const forms = written.filter((one) => !!one).map(name)
  const words = [...new Set(forms.flatMap((form) => form.words.map(wordNumber)))]
  const kept = { written: [...written], forms, words }
  keptNames.set(item, kept)
  return kept
}

function isSame(one: Names, other: Names) {
  if (one.length !== other.length) return false
  for (let i = 0; i < one.length; i++) if (!Object.is(one[i], other[i])) return false
  return true
}
