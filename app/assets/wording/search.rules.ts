import { latinDigits } from './numbers.rules.ts'

/** One form for all the ways in which an Arabic word is written, so that a search finds it. */
export function norm(text: unknown) {
  return latinDigits(String(text ?? ''))
    .replace(/[\u064b-\u0652\u0670\u0640]/g, '')
    .replace(/[أإآٱ]/g, 'ا')
    .replaceAll('ة', 'ه')
    .replaceAll('ى', 'ي')
    .replaceAll('ؤ', 'و')
    .replaceAll('ئ', 'ي')
    .toLowerCase()
    .replace(/\s+/g, ' ')
    .trim()
}

export function hit(text: unknown, query: unknown) {
  return norm(text).includes(norm(query))
}
