export type Language = 'ar' | 'en'

/** A text in both languages. */
export type Pair = readonly [ar: string, en: string]

/** The half for the language; nothing for no pair. */
export function half(pair: Pair | null | undefined, language: Language) {
  return pair ? pair[language === 'ar' ? 0 : 1] : ''
}
