import { chosenLanguage, type Language, showLanguage } from '../assets/language.ts'

const root = document.documentElement

show(chosenLanguage())

document.addEventListener('click', ({ target }) => {
  if (!(target instanceof Element)) return
  if (target.closest('[data-lang]')) {
    const other = chosenLanguage() === 'ar' ? 'en' : 'ar'
    keep('tavrel.lang', other)
    show(other)
  }
  if (target.closest('[data-theme-toggle]')) {
    const dark = root.dataset.theme !== 'dark'
    keep('tavrel.theme', dark ? 'dark' : 'light')
    if (dark) root.dataset.theme = 'dark'
    else delete root.dataset.theme
    nameThemeButton()
  }
})

function show(language: Language) {
  showLanguage(language)
  nameThemeButton()
}

function nameThemeButton() {
  const dark = root.dataset.theme === 'dark'
  const name =
    chosenLanguage() === 'ar' ? (dark ? 'الوضع الفاتح' : 'الوضع الداكن') : dark ? 'Light theme' : 'Dark theme'
  for (const button of document.querySelectorAll<HTMLElement>('[data-theme-toggle]')) {
    button.title = name
    button.ariaLabel = name
  }
}

/** Storage may refuse; the page then shows the choice until it closes. */
function keep(key: string, value: string) {
  try {
    localStorage.setItem(key, value)
  } catch {}
}
