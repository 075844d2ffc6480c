/*
 * Turns the theme when a `data-theme-toggle` button is pressed, through one listener on the
 * document, and names all such buttons after the theme that a press leads to, again whenever the
 * language changes.
 */
import { isDark, turnTheme } from '../theme.ts'
import type {} from '../toolkit/toolkit.ts'

export function install() {
  document.addEventListener('langchange', nameButton)
  document.addEventListener('click', ({ target }) => {
    if (!(target instanceof Element) || !target.closest('[data-theme-toggle]')) return
    turnTheme('tavrel.theme')
    nameButton()
  })
}

function nameButton() {
  const name = isDark() ? TAV.t('الوضع الفاتح', 'Light theme') : TAV.t('الوضع الداكن', 'Dark theme')
  for (const button of document.querySelectorAll<HTMLElement>('[data-theme-toggle]')) {
    button.title = name
    button.ariaLabel = name
  }
}
