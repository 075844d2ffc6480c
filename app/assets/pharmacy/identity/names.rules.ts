// What an account calls itself and its pharmacy, and the sample's names that these replace.
import { people, pharmacyNames, workplaces } from '../../sample/people.ts'
import type { Language } from '../../wording/pair.rules.ts'

const LOOK_ALIKES: Record<string, string> = { '<': '\u2039', '>': '\u203a', '"': '\u201d' }

/** These texts also reach markup that other devices write. */
export const cleaned = (text: string | undefined) =>
  (text ?? '').replace(/[<>"]/g, (sign) => LOOK_ALIKES[sign] ?? sign).slice(0, 200)

export const accountName = ({ name, email }: { name: string; email: string }) =>
  cleaned(name).trim() || cleaned(email.split('@')[0])

export const workplaceName = (name: string | undefined, language: Language) =>
  cleaned(name).trim() || (language === 'ar' ? 'الصيدلية' : 'Pharmacy')

/** Without the word "pharmacy", unless that is all there is. */
export function bareName(name: string) {
  const bare = name.replace(/^(صيدلية|pharmacy)\s+/i, '').replace(/\s+pharmacy\s*$/i, '')
  return bare.trim() || name
}

/** Puts the account's names in the place of the sample's, in a text or in the texts of a list. */
export function createNameMap(person: string, workplace: string) {
  const { org, branch, short, orgShort } = pharmacyNames
  const [owner, pharmacy, bare] = [people.fenra.n, workplaces.pharmacy, bareName(workplace)]
  // Longer texts stand before those that they contain.
  const pairs = [
    [owner[0], person],
    [owner[1], person],
    [org[0], workplace],
    [branch[0], workplace],
    [pharmacy[0], workplace],
    [orgShort[0], bare],
    [short[0], bare],
    [org[1], workplace],
    [branch[1], workplace],
    [pharmacy[1], workplace],
    [short[1], bare],
  ] as const

  /** By way of markers, so that no replacement is replaced again. */
  function inText(text: string) {
    const marked = pairs.reduce((result, [sample], i) => result.replaceAll(sample, `\u0001${i}\u0001`), text)
    return pairs.reduce((result, [, own], i) => result.replaceAll(`\u0001${i}\u0001`, () => own), marked)
  }

  return function fix<Value>(value: Value): Value {
    if (typeof value === 'string') return inText(value) as Value
    if (!Array.isArray(value)) return value
    return value.map((each) => (typeof each === 'string' ? inText(each) : each)) as Value
  }
}
