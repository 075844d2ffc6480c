/** One form for all the ways in which a name is written. */
export interface NameForm {
  words: string[]
  /** The words with a space between them. */
  text: string
}

export function name(value: unknown): NameForm {
  const plain = digits(value)
    .normalize('NFKD')
    .toLowerCase()
    .replace(/[\p{M}\u0640]/gu, '')
    .replace(/[\u0629\u0649\u06cc\u06a9]/g, (letter) => VARIANTS[letter] ?? letter)
  const words = (plain.match(/\p{L}+|[0-9]+(?:[.,][0-9]+)?/gu) ?? []).map((word) => word.replace(',', '.'))
  return { words, text: words.join(' ') }
}

/** Arabic and Persian digits as Latin ones. */
export function digits(value: unknown) {
  return String(value ?? '').replace(/[\u0660-\u0669\u06f0-\u06f9]/g, (digit) => String(digit.charCodeAt(0) & 15))
}

const VARIANTS: Partial<Record<string, string>> = { ة: 'ه', ى: 'ي', '\u06cc': 'ي', '\u06a9': 'ك' }
