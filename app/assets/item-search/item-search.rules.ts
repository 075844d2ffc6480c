// How a typed text finds items by name or barcode, in Arabic and Latin letters, also when misspelt. Pages and the
// shell's lookups share it.
import { keep, type Names } from './kept-names.rules.ts'
import { matcher } from './matcher.rules.ts'
import { digits } from './name.rules.ts'

export { matcher } from './matcher.rules.ts'
export { digits, type NameForm, name } from './name.rules.ts'

export interface Hit<Item> {
  item: Item
  /** Lower is better. */
  score: number
  /** A word of the text was only similar to the names. */
  fuzzy: boolean
  /** It may be taken without the user choosing it. */
  auto: boolean
}

/** From this score on, a word was only similar. */
const SIMILAR = 300

/** Ranks the items for a typed text, the best first. A text of digits alone is a barcode. */
export function rank<Item extends object>(
  items: Iterable<Item>,
  typed: unknown,
  names: (item: Item) => Names,
  barcode?: (item: Item) => unknown,
): Hit<Item>[] {
  const code = digits(typed).trim()
  if (barcode && /^[0-9]+$/.test(code)) return byBarcode(items, code, barcode)
  const search = matcher(typed)
  if (!search.terms.length) return []
  const exact = plain(typed)
  const hits: Hit<Item>[] = []
  for (const item of items) {
    const { written, forms, words } = keep(item, names(item))
    const grades = search.gradesOf(words)
    if (!grades) continue
    let score = search.scoreOf(forms, grades)
    if (score === 0 && written.some((one) => one && plain(one) === exact)) score = -1
    hits.push({ item, score, fuzzy: score >= SIMILAR, auto: score < SIMILAR })
  }
  return hits.sort((a, b) => a.score - b.score)
}

/** Makes the forms of all names in steps of some microseconds, which a page takes while it is idle. */
export function* prepare<Item extends object>(items: Iterable<Item>, names: (item: Item) => Names) {
  let made = 0
  for (const item of items) {
    keep(item, names(item))
    if (++made % 20 === 0) yield
  }
}

const plain = (value: unknown) => String(value).trim().toLowerCase()

/** A few digits find the barcodes that hold them, more only the barcode itself. */
function byBarcode<Item>(items: Iterable<Item>, code: string, barcode: (item: Item) => unknown) {
  const hits: Hit<Item>[] = []
  for (const item of items) {
    const own = digits(barcode(item)).trim()
    const at = own.indexOf(code)
    if (own === code) hits.push({ item, score: 0, fuzzy: false, auto: true })
    else if (code.length < 4 && at >= 0) hits.push({ item, score: at === 0 ? 1 : 2, fuzzy: false, auto: false })
  }
  return hits.sort((a, b) => a.score - b.score)
}
