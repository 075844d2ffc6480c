import type { Language } from './wording/pair.rules.ts'

export type { Language }

/**
 * Shows the page in a language: its direction, and that half of every text whose element holds
 * the Arabic and carries the English in data-en.
 */
export function showLanguage(language: Language) {
  const root = document.documentElement
  root.lang = language
  root.dir = language === 'ar' ? 'rtl' : 'ltr'
  for (const element of document.querySelectorAll<HTMLElement | SVGElement>('[data-en]')) {
    element.dataset.ar ??= element.textContent ?? ''
    element.textContent = element.dataset[language] ?? ''
  }
  for (const field of document.querySelectorAll<HTMLInputElement>('[data-en-ph]')) {
    field.dataset.arPh ??= field.placeholder
    field.placeholder = field.dataset[`${language}Ph`] ?? ''
  }
  for (const button of document.querySelectorAll<HTMLElement>('[data-en-name]')) {
    button.ariaLabel = button.title = button.dataset[`${language}Name`] ?? ''
  }
  for (const element of document.querySelectorAll('[data-lang-label]')) {
    element.textContent = language === 'ar' ? 'English' : 'العربية'
  }
}

/** The language that the head script of the page has chosen. */
export function chosenLanguage(): Language {
  return document.documentElement.lang === 'en' ? 'en' : 'ar'
}
