// Turns what is set into the page. Hiding here only arranges the screen: what a role may not do carries another mark,
// and what is hidden still opens by its address.
import { elements } from '../draw.ts'
import { html, ico } from '../markup.ts'
import { applyDensity, applyLook, screenOf, views } from './look.ts'
import { ownScreens } from './own-screens.ts'
import type { Changed } from './settings.rules.ts'
import { applySideNav } from './side-nav.ts'
import { applyTabs, tabBarOf } from './tabs.ts'

export function apply(what: Changed) {
  if (what === '*' || what === 'g') applyLook()
  if (what === '*' || what === 'nav') applySideNav()
  for (const view of views()) {
    const screen = screenOf(view)
    const own = ownScreens[screen]
    const isMeant = what === '*' || what === screen
    if (own) {
      if (isMeant) own.apply()
    } else if (isMeant) applyView(view)
    else if (what === 'g') applyDensity(view)
  }
  if (what === '*' || what === 'g') PH.ui.later?.()
}

function applyView(view: HTMLElement) {
  const screen = screenOf(view)
  applyDensity(view)
  view.classList.toggle('cu-nofigs', PH.ui.get(`${screen}.figs`) === false)
  view.classList.toggle('cu-notiers', PH.ui.get(`${screen}.tiers`) === false)
  const bar = tabBarOf(view)
  if (bar) applyTabs(screen, bar)
}

/** A hidden tab that somebody was still on goes as soon as they have left it. */
export function followTabs() {
  document.addEventListener('click', ({ target }) => {
    if (!(target instanceof Element) || !target.closest('.tab, [data-tabgo], [data-go]')) return
    setTimeout(() => {
      for (const view of views()) if (view.matches('.active') && !ownScreens[screenOf(view)]) applyView(view)
    })
  })
}

/** Every view gets one button that opens the drawer on it, as the last of its head. */
export function addButtons() {
  const name = TAV.t('تخصيص', 'Customise')
  for (const view of views()) {
    const button = view.querySelector<HTMLElement>('.cu-btn') ?? makeButton(screenOf(view))
    const place = placeOf(view)
    if (place.lastElementChild !== button) place.append(button)
    button.title = name
    button.ariaLabel = name
    const head = view.querySelector(':scope > .ph')
    if (head) heads.observe(head, { childList: true, subtree: true })
  }
}

/** A screen that draws its head anew loses the button. */
const heads = new MutationObserver((changes) => {
  if (changes.some(({ target }) => !target.parentElement?.closest('.view')?.querySelector('.cu-btn'))) addButtons()
})

function makeButton(screen: string) {
  const button = html`<button class="btn q i cu-btn" type="button" data-cu-open="${screen}" data-cap="custom"
    >${ico('sliders-horizontal')}</button>`
  return elements(button).firstElementChild as HTMLElement
}

function placeOf(view: HTMLElement) {
  const own = ownScreens[screenOf(view)]?.buttonPlace()
  if (own) return own
  const tabs = view.querySelector<HTMLElement>(
    ':scope > .card-tabs, :scope > .card > .card-tabs, :scope > .fill > .card > .card-tabs',
  )
  if (tabs) return tabs
  const head = view.querySelector(':scope > .ph')
  if (!head) {
    const bar = view.querySelector(':scope > .cu-bar') ?? make('cu-bar')
    if (!bar.isConnected) view.prepend(bar)
    return bar
  }
  const [, ...others] = head.children
  const row = others.find((each) => each.matches('.row')) ?? make('row')
  if (!row.isConnected) {
    row.append(...others)
    head.append(row)
  }
  return row
}

function make(name: string) {
  const element = document.createElement('div')
  element.className = name
  return element
}
