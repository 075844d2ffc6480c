/*
 * Times `rank` over 15,000 invented items, once for the very first key and then as a median for
 * each of five typed texts. The items are built before the clock starts and shared by all
 * searches.
 */
import { rank } from '../app/assets/item-search/item-search.rules.ts'
import { median, print } from './measure.ts'

/** One key in the counter's search, in a pharmacy with 15,000 items: a frame has 16.7 ms. */
export async function measure() {
  const items = Array.from({ length: 15_000 }, (_, number) => inventItem(number))
  const search = (typed: string) =>
    rank(
      items,
      typed,
      (item) => item.names,
      (item) => item.barcode,
    )
  // Timed once by hand, since a repeat would no longer be the first key.
  const from = performance.now()
  search('x')
  print('item search: the first key, which makes the forms of all names', performance.now() - from)
  for (const typed of ['م', 'bel', 'بلموزين', 'bolmarine 50 mg', '2000000012345']) {
    print(`item search: "${typed}"`, await median(() => search(typed)))
  }
}

const SYLLABLES = ['bel', 'mo', 'zi', 'ra', 'tun', 'ka', 'ver', 'lis', 'do', 'phe', 'nax', 'cor', 'mari', 'su', 'tre']
const ARABIC = ['بل', 'مو', 'زي', 'را', 'تن', 'كا', 'فر', 'لس', 'دو', 'في', 'نكس', 'كور', 'ماري', 'سو', 'تري']

function inventItem(number: number) {
  // The digits of the number in base 15, lowest first, choose the syllables: item 16 gives [1, 1,
  // 0, 0], so `momobelbel forte`. With 15,000 items the last digit is at most 4, inside both
  // lists.
  const parts = [number % 15, Math.floor(number / 15) % 15, Math.floor(number / 225) % 15, Math.floor(number / 3375)]
  const word = (syllables: string[], from: number) =>
    parts
      .slice(from)
      .map((part) => syllables[part])
      .join('')
  const amount = [5, 10, 20, 50, 100, 250, 500][number % 7]
  return {
    names: [
      `${word(SYLLABLES, 0)} forte`,
      word(ARABIC, 0),
      `${word(SYLLABLES, 1)}ine`,
      `${word(ARABIC, 1)}ين`,
      undefined,
      `A-${number % 90}`,
      `${amount} ملغ`,
      `${amount} mg`,
    ],
    barcode: String(2_000_000_000_000 + number),
  }
}
