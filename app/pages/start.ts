import { install as toolkit } from '../assets/toolkit/toolkit.ts'

const root = document.documentElement

toolkit()
document.addEventListener('langchange', nameThemeButton)
document.addEventListener('click', ({ target }) => {
  if (!(target instanceof Element) || !target.closest('[data-theme-toggle]')) return
  const dark = root.dataset.theme !== 'dark'
  if (dark) root.dataset.theme = 'dark'
  else delete root.dataset.theme
  try {
    localStorage.setItem('tavrel.theme', dark ? 'dark' : 'light')
  } catch {} // the page then shows the choice until it closes
  nameThemeButton()
})

function nameThemeButton() {
  const name =
    root.dataset.theme === 'dark' ? TAV.t('الوضع الفاتح', 'Light theme') : TAV.t('الوضع الداكن', 'Dark theme')
  for (const button of document.querySelectorAll<HTMLElement>('[data-theme-toggle]')) {
    button.title = name
    button.ariaLabel = name
  }
}
