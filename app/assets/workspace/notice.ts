/*
 * Shows a single toast, made at the first call and reused afterwards, that names the closed tab
 * and offers to undo; it goes after seven seconds or when hideEviction is called.
 */
import { elements } from '../draw.ts'
import { html, ico } from '../markup.ts'
import { nameOf } from './names.ts'

const SHOWN_MS = 7000

let notice: HTMLElement | undefined
let hiding: ReturnType<typeof setTimeout> | undefined

/** Says which tab made room for another, with a way back. */
export function showEviction(screen: string, undo: () => void) {
  if (!notice) {
    document.body.append(elements(html`<div class="toast ws-toast" role="status"></div>`))
    notice = document.body.lastElementChild as HTMLElement
  }
  const name = PH.T(nameOf(screen))
  notice.replaceChildren(
    elements(html`
      ${ico('info')}
      <span>${TAV.t(`أُغلق تبويب «${name}» لفتح الشاشة الجديدة`, `Tab “${name}” was closed to make room`)}</span>
      <button type="button">${TAV.t('تراجع', 'Undo')}</button>`),
  )
  // The button is new each time, so an earlier undo is gone with its button.
  notice.querySelector('button')?.addEventListener('click', undo)
  notice.classList.add('show')
  // Otherwise the timer of an earlier notice would hide this one too soon.
  clearTimeout(hiding)
  hiding = setTimeout(hideEviction, SHOWN_MS)
}

export function hideEviction() {
  clearTimeout(hiding)
  notice?.classList.remove('show')
}
