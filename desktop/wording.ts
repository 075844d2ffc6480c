export type Language = 'ar' | 'en'

/** Picks the half of a text that the shell's language asks for. */
export const say = (language: Language, ar: string, en: string) => (language === 'en' ? en : ar)
