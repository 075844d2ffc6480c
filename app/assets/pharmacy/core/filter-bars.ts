// Filter bars that no longer fit on a line: the search stays, the other filters go behind a "Filters" button, which
// tells how many of them are in force.
import { elements } from '../../draw.ts'
import { html, ico } from '../../markup.ts'
import { offer, replace } from '../../shell/offer.ts'
import type {} from './ph.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** Fits the filter bars of the shown view at the next frame; for screens that have drawn new ones. */
    fbEval(): void
  }
}

const BARS = '.view.active .fbar:not(#repBar)'
const CONTROL = 'select, input, .seg, .chips'
const COUNTED = 'select, input[type="date"], input[type="month"], input[type="checkbox"]'
const ONE_LINE_PX = 60
const SEARCH_PX = 180

/** What each filter was set to when it was first seen, by its place on the page. */
const startingValues = new Map<string, string>()

export function install() {
  let isAsked = false
  offer({
    fbEval() {
      if (isAsked) return
      isAsked = true
      requestAnimationFrame(() => {
        isAsked = false
        const bars = PH.$$(BARS).filter(isLaidOut)
        bars.forEach(countInForce)
        bars.forEach(fit)
      })
    },
  })
  replace('renderAll', (renderAll) => (full) => {
    renderAll(full)
    PH.fbEval()
  })
  replace('setTab', (setTab) => (group, name) => {
    setTab(group, name)
    PH.fbEval()
  })
  followPage()
  PH.fbEval()
}

function followPage() {
  for (const event of ['viewchange', 'langchange', 'uichange']) document.addEventListener(event, () => PH.fbEval())
  document.addEventListener('scopechange', () => {
    startingValues.clear()
    PH.fbEval()
  })
  const sizes = new ResizeObserver(() => PH.fbEval())
  for (const view of PH.$$('.view')) sizes.observe(view)
  document.addEventListener('click', ({ target }) => {
    if (!(target instanceof Element)) return
    const button = target.closest<HTMLElement>('.fb-tg')
    const bar = button?.closest<HTMLElement>('.fbar')
    if (bar) {
      bar.classList.toggle('fb-open')
      fit(bar)
    } else if (target.closest('.tab, .seg button')) PH.fbEval()
  })
  document.addEventListener('change', ({ target }) => {
    const bar = target instanceof Element && target.closest<HTMLElement>('.fbar.fb-col')
    if (bar) fit(bar)
  })
}

function fit(bar: HTMLElement) {
  const button = PH.$(':scope > .fb-tg', bar)
  bar.classList.remove('fb-col')
  const { kept, foldable } = partsOf(bar)
  for (const part of bar.children) part.classList.toggle('fb-keep', kept.includes(part as HTMLElement))
  // Drawn anew, a bar has lost its button.
  if (!button) bar.classList.remove('fb-open')
  const isOpen = bar.matches('.fb-open')
  if (!foldable.length || (!isOpen && isRoomy(bar, button))) {
    if (button) button.hidden = true
    return
  }
  const count = countInForce(bar)
  const shown = button ?? addButton(bar)
  shown.hidden = false
  shown.ariaExpanded = String(isOpen)
  shown.replaceChildren(
    elements(html`${ico('sliders-horizontal')}${TAV.t('تصفية', 'Filters')}${count > 0 && ` (${PH.num(count)})`}`),
  )
  bar.classList.add('fb-col')
}

/** Measured without its button, which a bar that fits doesn't have. */
function isRoomy(bar: HTMLElement, button: HTMLElement | null) {
  if (button) button.hidden = true
  const search = PH.$(':scope > .search, :scope > * > .search', bar)
  return bar.offsetHeight <= ONE_LINE_PX && (!search || search.offsetWidth >= SEARCH_PX)
}

function addButton(bar: HTMLElement) {
  bar.append(elements(html`<button class="btn fb-tg" type="button"></button>`))
  return bar.lastElementChild as HTMLElement
}

function partsOf(bar: HTMLElement) {
  const parts = ([...bar.children] as HTMLElement[]).filter((part) => !part.matches('.fb-tg'))
  const search =
    parts.find((part) => part.matches('.search') || PH.$(':scope > .search', part)) ??
    parts.find((part) => !part.matches('.sp, .sub-seg') && (part.matches(CONTROL) || PH.$('select, input', part)))
  const kept = parts.filter(
    (part) =>
      part === search || part.matches('.sub-seg, .ic') || (part.matches('label') && part.nextElementSibling === search),
  )
  const foldable = parts.filter(
    (part) => !kept.includes(part) && !part.matches('.sp') && !part.hidden && isLaidOut(part),
  )
  return { kept, foldable }
}

/** How many of the filters that may fold are set to something else than at the start. */
function countInForce(bar: HTMLElement) {
  const { kept } = partsOf(bar)
  let inForce = 0
  filtersOf(bar).forEach(({ part, filter }, place) => {
    const value = entryOf(filter)
    if (value === undefined) return
    const key = keyOf(bar, filter, place)
    if (!startingValues.has(key)) startingValues.set(key, value)
    const isHidden = kept.includes(part) || filter.closest('[hidden]')
    if (!isHidden && startingValues.get(key) !== value) inForce++
  })
  return inForce
}

function filtersOf(bar: HTMLElement) {
  return ([...bar.children] as HTMLElement[]).flatMap((part) => {
    const inside = PH.$$(COUNTED, part)
    const isFilter = part.matches(`${COUNTED}, :is(.seg, .chips)[data-single]:not(.sub-seg)`)
    return [...inside, ...(isFilter ? [part] : [])].map((filter) => ({ part, filter }))
  })
}

/** Nothing for a choice without entries, or with none chosen. */
function entryOf(filter: HTMLElement) {
  if (filter instanceof HTMLSelectElement) return filter.options.length ? filter.value : undefined
  if (filter instanceof HTMLInputElement) return filter.type === 'checkbox' ? String(filter.checked) : filter.value
  const chosen = PH.$$('button, .chip', filter).findIndex((each) => each.matches('.active, [aria-pressed="true"]'))
  return chosen < 0 ? undefined : String(chosen)
}

function keyOf(bar: HTMLElement, filter: HTMLElement, place: number) {
  const around = bar.closest<HTMLElement>('[data-panel]')?.dataset.panel ?? bar.closest('.view')?.id ?? ''
  const name = filter.id || filter.getAttribute('name') || filter.dataset.f || `${filter.localName}${place}`
  return `${around}|${bar.id}|${name}`
}

const isLaidOut = (element: HTMLElement) => element.offsetParent !== null
