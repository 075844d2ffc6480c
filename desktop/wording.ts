export type Language = 'ar' | 'en'

/** Picks the half of a text that the shell's language asks for. */
export const say = (language: Language, ar: string, en: string) => (language === 'en' ? en : ar)

/** The day and the time, as everywhere in the application: the day first, also in Arabic, and digits from 0 to 9. */
export const sayTime = (language: Language, at: number) =>
  new Date(at)
    .toLocaleString(language === 'en' ? 'en-GB' : 'ar-IQ-u-nu-latn', { dateStyle: 'medium', timeStyle: 'short' })
    .replaceAll('\u200f', '')
