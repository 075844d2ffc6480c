// Rows of tabs and segments inside the screens: what doesn't fit goes behind a "More" button at the end of the row.
import { elements } from '../draw.ts'
import { html } from '../markup.ts'
import { foldRow } from './overflow.rules.ts'

const ROWS = ['.tabs[data-tabs]', '.fbar .seg[data-single]', '.sub-bar .seg']
  .map((row) => `.content .view.active ${row}`)
  .join()
const FOLDED = 'ws-ovh'
/** Segments fold before they squeeze the search box beside them below this, in px. */
const SEARCH_NEEDS = 180

interface Watch {
  changes: MutationObserver
  /** The search box that shares the room of a filter bar. */
  search: HTMLElement | null
  /** What the row was last fitted to. */
  room: string
}

const watches = new Map<HTMLElement, Watch>()
const sizes = new ResizeObserver(() => requestAnimationFrame(fitResized))

export function keepRowsFit() {
  const fitSoon = () => setTimeout(() => PH.wsFit())
  for (const event of ['viewchange', 'uichange', 'langchange', 'DOMContentLoaded', 'scopechange']) {
    document.addEventListener(event, fitSoon)
  }
  PH.$('.content')?.addEventListener('click', ({ target }) => {
    if (target instanceof Element && target.closest('[data-tab], [data-tabgo]')) fitSoon()
  })
}

/** Fits the rows of the shown screens, and watches those that it hasn't seen yet. */
export function fitRows() {
  for (const [row, { changes }] of watches) {
    if (row.isConnected) continue
    changes.disconnect()
    sizes.unobserve(row)
    watches.delete(row)
  }
  for (const row of PH.$$(ROWS)) {
    if (!watches.has(row)) watch(row)
    fitRow(row)
  }
}

export function fitRow(row: HTMLElement) {
  if (!row.isConnected) return
  for (const item of foldedItems(row)) item.classList.remove(FOLDED)
  const old = moreOf(row)
  if (old) old.hidden = true

  const search = watches.get(row)?.search
  const items = isDisplayed(row) && row.clientWidth ? itemsOf(row).filter(isDisplayed) : []
  const active = items.find(isActive)
  const folded = foldRow({
    items,
    active,
    mayFoldActive: Boolean(row.closest('.fbar')),
    isTight: () => row.scrollWidth > row.clientWidth + 1 || Boolean(search && isSqueezed(search)),
    fold: (item) => item.classList.add(FOLDED),
    showMore: () => showMore(row),
  })

  const more = moreOf(row)
  if (more && !folded.length) more.hidden = true
  if (more && folded.length) {
    if (active && folded.includes(active)) showMore(row, active)
    more.title = TAV.t('غير ظاهر هنا: ', 'Not on show here: ') + folded.map(nameOf).join(' · ')
  }
  const seen = watches.get(row)
  if (!seen) return
  seen.room = roomOf(row, seen.search)
  seen.changes.takeRecords() // a fit must not set off the next one
}

export const moreOf = (row: Element) => row.querySelector<HTMLButtonElement>(':scope > .ws-more')

export const foldedItems = (row: Element) => itemsOf(row).filter((item) => item.matches(`.${FOLDED}`))

export const isActive = (item: Element) => item.matches('.active, [aria-selected="true"]')

/** An item's own text, without its icon and its count. */
export function nameOf(item: Element) {
  const parts = [...item.childNodes].filter((node) => !(node instanceof Element) || !node.matches('svg, i, .count, .n'))
  const name = parts.map(({ textContent }) => textContent).join('')
  return name.trim() || (item.textContent ?? '').trim()
}

function watch(row: HTMLElement) {
  const search = row.closest('.fbar')?.querySelector<HTMLElement>(':scope > .search, :scope > * > .search') ?? null
  const changes = new MutationObserver(() => fitRow(row))
  changes.observe(row, { subtree: true, childList: true, attributes: true, attributeFilter: ['class', 'hidden'] })
  watches.set(row, { changes, search, room: '' })
  sizes.observe(row)
  if (search) sizes.observe(search)
}

function fitResized() {
  // A row that left was drawn anew, and its successor needs a watch.
  if ([...watches.keys()].some((row) => !row.isConnected)) return PH.wsFit()
  for (const [row, { search, room }] of watches) if (roomOf(row, search) !== room) fitRow(row)
}

const roomOf = (row: HTMLElement, search: HTMLElement | null) => `${row.clientWidth} ${search?.offsetWidth}`

const itemsOf = (row: Element) =>
  [...row.children].filter((child): child is HTMLElement => child.matches(':is(button, a, .tab):not(.ws-more)'))

const isDisplayed = (element: HTMLElement) => !element.hidden && getComputedStyle(element).display !== 'none'

const isSqueezed = (search: HTMLElement) => search.offsetWidth > 0 && search.offsetWidth < SEARCH_NEEDS

/** Shows the button with its own name, or with that of the active item where this is folded too. */
function showMore(row: HTMLElement, active?: Element) {
  if (!moreOf(row)) {
    const look = row.matches('.tabs') ? 'ws-more ws-more-t' : 'ws-more'
    row.append(
      elements(html`<button type="button" class="${look}" aria-haspopup="menu" aria-expanded="false"></button>`),
    )
  }
  const more = moreOf(row) as HTMLButtonElement
  more.hidden = false
  more.classList.toggle('ws-more-sel', Boolean(active))
  more.replaceChildren(
    elements(html`<span>${active ? nameOf(active) : TAV.t('المزيد', 'More')}</span>${PH.ico('chevron-down')}`),
  )
}
