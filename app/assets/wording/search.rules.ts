import { latinDigits } from './numbers.rules.ts'

/** One form for all the ways in which an Arabic word is written, so that a search finds it. */
export function norm(text: unknown) {
  return latinDigits(String(text ?? ''))
    .replace(/[\u064b-\u0655\u0670\u0640\u200b-\u200d]/g, '')
    .replace(/[أإآٱ]/g, 'ا')
    .replaceAll('ة', 'ه')
    .replace(/[ىی]/g, 'ي') // the second one, and ک, come from Kurdish and Persian keyboards
    .replaceAll('ک', 'ك')
    .replaceAll('ؤ', 'و')
    .replaceAll('ئ', 'ي')
    .toLowerCase()
    .replace(/\s+/g, ' ')
    .trim()
}

export function hit(text: unknown, query: unknown) {
  return norm(text).includes(norm(query))
}
