// The tip beside the side bar. On the rail it names what has only an icon there.
import { elements } from '../draw.ts'
import { html } from '../markup.ts'
import { isDark } from '../theme.ts'
import { countOf } from './names.ts'
import { placeBesideRail } from './places.rules.ts'
import { addPopup, showAt } from './popup.ts'
import { isRailOn } from './side-bar.ts'

const TOOL = ':is(.side-t, .side-tools > .btn)'
const OWNERS = `.nav-item, .nav-group, ${TOOL}, #syncBox > summary, .user, .brand`

let tip: HTMLElement
/**
 * Null while no tip shows. hideTip() relies on this to return early, even before the tip is made.
 */
let owner: HTMLElement | null = null
/** The owner's own tooltip, which would show beside the tip. */
let title = ''

export function addRailTip() {
  const side = PH.$('.side')
  if (!side) return
  tip = addPopup(html`<div class="tip ws-pop" id="wsRtip" role="tooltip"></div>`)
  // This fires again for every child the pointer crosses, so the tip is drawn anew only when the
  // owner changes.
  side.addEventListener('pointerover', ({ target, pointerType }) => {
    const found = pointerType !== 'touch' && target instanceof Element && target.closest<HTMLElement>(OWNERS)
    if (!found) hideTip()
    else if (found !== owner) showTip(found)
  })
  side.addEventListener('focusin', ({ target }) => {
    // Focus that came from a mouse press usually isn't focus-visible, so a click brings up no tip
    // by this way.
    const found = target instanceof Element && target.matches(':focus-visible') && target.closest<HTMLElement>(OWNERS)
    if (found) showTip(found)
  })
  for (const event of ['pointerleave', 'focusout', 'pointerdown']) side.addEventListener(event, hideTip)
  side.addEventListener('keydown', ({ key }) => key === 'Escape' && hideTip())
  addEventListener('resize', hideTip)
}

export function hideTip() {
  if (!owner) return
  owner.removeAttribute('aria-describedby')
  // Gives the tooltip back, unless the element got a new one while the tip was showing.
  if (title && !owner.title) owner.title = title
  owner = null
  tip.hidden = true
}

function showTip(element: HTMLElement) {
  // Has to come first: the former owner needs its title back before the variable takes the next
  // one. It also means that an element without a text still ends the old tip.
  hideTip()
  const side = element.closest('.side')
  const [text, count] = tipText(element)
  if (!side || !text || document.body.matches('.ws-dragging')) return
  owner = element
  title = element.title
  // By keyboard it doesn't show, and stays the name that is read out.
  if (!element.matches(':focus-visible')) element.removeAttribute('title')
  element.setAttribute('aria-describedby', tip.id)
  tip.replaceChildren(elements(html`<span>${text}</span>${count && html` <b>${count}</b>`}`))
  showAt(tip, (size, page, rtl) =>
    placeBesideRail('tip', element.getBoundingClientRect(), side.getBoundingClientRect(), size, page, rtl),
  )
}

/**
 * An empty answer means no tip. The theme, language and sync cases stand before the rail check
 * because they have a tip beside the full side bar too; the rest show their names there already.
 */
function tipText(element: HTMLElement): [text?: string, count?: string] {
  if (element.matches('[data-theme-toggle]')) {
    return [isDark() ? TAV.t('الوضع الفاتح', 'Light theme') : TAV.t('الوضع الداكن', 'Dark theme')]
  }
  // In the words of those who look for it.
  if (element.matches('[data-lang]')) return [TAV.t('English — تغيير اللغة', 'العربية — change language')]
  if (element.matches('#syncBox > summary')) {
    const isOpen = element.closest('details')?.open
    // Open details need no tip. Otherwise a summary reading "3 waiting" gives "Sync · 3 waiting",
    // and an empty one just "Sync", since empty parts drop out before the join.
    return isOpen ? [] : [[TAV.t('المزامنة', 'Sync'), textOf(element)].filter(Boolean).join(' · ')]
  }
  if (!isRailOn()) return []
  if (element.matches('.nav-item')) return [nameOfEntry(element), countOf(element.dataset.go ?? '')]
  if (element.matches('.brand')) return [TAV.t('دورفاني — كل التطبيقات', 'Dorvani — all apps')]
  if (element.matches('.user')) {
    return [[PH.$('#meName, b', element), PH.$('#meRole, small', element)].map(textOf).filter(Boolean).join(' · ')]
  }
  return []
}

/**
 * Leaves out the count, which the tip and the fly-out show separately. An entry without such a
 * span gives an empty name, and so no tip.
 */
export const nameOfEntry = (entry: Element) => textOf(entry.querySelector(':scope > span:not(.count)'))

const textOf = (element: Element | null) => element?.textContent?.trim() ?? ''
