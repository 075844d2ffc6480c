// On the rail a group of the side bar is a short line: its entries open beside it.
import { elements } from '../draw.ts'
import { html } from '../markup.ts'
import { countOf } from './names.ts'
import { placeBesideRail } from './places.rules.ts'
import { addPopup, closeFromOutside, isRtl, showAt, walk } from './popup.ts'
import { hideTip, nameOfEntry } from './rail-tip.ts'
import { entriesOf, isRailOn } from './side-bar.ts'

/** Time to bring the pointer back, in ms. */
const PATIENCE = 260

/**
 * Unset until addRailFlyout() finds a side bar. closeFlyout() returns before touching it while no
 * group is open, so it may be called earlier.
 */
let flyout: HTMLElement
let opened: HTMLElement | null = null
/**
 * The one pending close. Whatever keeps the fly-out open must clear it, or it closes under the
 * pointer.
 */
let closing: ReturnType<typeof setTimeout> | undefined

export function addRailFlyout() {
  const side = PH.$('.side')
  if (!side) return
  flyout = addPopup(html`<div class="pop menu ws-pop" id="wsRfly" role="menu"></div>`)
  // The open group counts as inside, so that a press on it leaves the closing to the click
  // listener below instead of closing first and opening again.
  closeFromOutside(flyout, () => opened, closeFlyout)

  side.addEventListener('pointerover', ({ target, pointerType }) => {
    // A finger sets off pointerover too, just before its click. Opening here would make that click
    // close the fly-out at once.
    if (pointerType === 'touch' || !isRailOn()) return
    const group = groupAt(target)
    if (!group) closeSoon()
    else if (group === opened) clearTimeout(closing)
    else openFlyout(group)
  })
  side.addEventListener('pointerleave', closeSoon)
  // The way from the rail to the fly-out leads over a gap, and leaving the side bar has started
  // the timer. Arriving within 260 ms stops it.
  flyout.addEventListener('pointerenter', () => clearTimeout(closing))
  flyout.addEventListener('pointerleave', closeSoon)

  // On the way down: the page would fold the group.
  document.addEventListener(
    'click',
    (click) => {
      const group = isRailOn() && groupAt(click.target)
      if (!group) return
      click.preventDefault()
      click.stopPropagation()
      // A click made by the keyboard has a detail of 0, and then the focus moves into the fly-out.
      if (group === opened) closeFlyout()
      else openFlyout(group, click.detail === 0)
    },
    true,
  )
  side.addEventListener('keydown', (event) => {
    if (event.key === 'Escape') closeFlyout()
    const group = isRailOn() && ['ArrowDown', 'Enter', ' '].includes(event.key) && groupAt(event.target)
    if (!group) return
    event.preventDefault()
    openFlyout(group, true)
  })
  flyout.addEventListener('keydown', readKey)
  // Waits until the click has run its course, so that the link is still on show for the page's
  // other listeners.
  flyout.addEventListener('click', () => setTimeout(closeFlyout))
}

export function closeFlyout() {
  clearTimeout(closing)
  if (!opened) return
  unmark(opened)
  opened = null
  flyout.hidden = true
}

/**
 * All groups share one pop-up: the former group loses its marks before the new one gets them. A
 * group with no entry to show returns before anything changes.
 */
function openFlyout(group: HTMLElement, byKeyboard = false) {
  const side = group.closest('.side')
  // The computed display is that of the entry itself, so the entries of a folded group still count
  // although their list isn't displayed.
  const entries = [...(entriesOf(group)?.querySelectorAll<HTMLElement>('.nav-item') ?? [])].filter(
    (entry) => !entry.hidden && getComputedStyle(entry).display !== 'none',
  )
  if (!side || !entries.length) return
  hideTip()
  clearTimeout(closing)
  if (opened) unmark(opened)
  opened = group
  group.classList.add('ws-rg-on')
  group.setAttribute('aria-haspopup', 'menu')
  group.setAttribute('aria-controls', flyout.id)

  const name = group.querySelector('span')?.textContent ?? ''
  flyout.ariaLabel = name
  flyout.replaceChildren(elements(html`<small>${name}</small>`), ...entries.map(linkFor))
  showAt(flyout, (size, page, rtl) =>
    placeBesideRail('flyout', group.getBoundingClientRect(), side.getBoundingClientRect(), size, page, rtl),
  )
  // Must follow showAt(), since a hidden element can't take the focus. The current screen's link
  // goes first, else the first link.
  if (byKeyboard) (flyout.querySelector<HTMLElement>('.on') ?? flyout.querySelector<HTMLElement>('a'))?.focus()
}

function linkFor(entry: HTMLElement) {
  const count = countOf(entry.dataset.go ?? '')
  const link = elements(
    html`<a class="ws-rf-i ${entry.matches('.active') && 'on'}" role="menuitem" tabindex="-1" href="${entry.getAttribute('href') ?? `#${entry.dataset.go}`}" data-go="${entry.dataset.go}"><span>${nameOfEntry(entry)}</span>${count && html`<b class="end">${count}</b>`}</a>`,
  ).firstElementChild as HTMLElement
  const icon = entry.querySelector(':scope > svg, :scope > i')
  // A copy, because prepending the icon itself would take it out of the side bar.
  if (icon) link.prepend(icon.cloneNode(true))
  return link
}

function unmark(group: HTMLElement) {
  group.classList.remove('ws-rg-on')
  group.removeAttribute('aria-haspopup')
  group.removeAttribute('aria-controls')
}

function closeSoon() {
  clearTimeout(closing)
  closing = setTimeout(closeFlyout, PATIENCE)
}

function readKey(event: KeyboardEvent) {
  const { key } = event
  // The arrow that points back to the rail closes too: left in a left-to-right page, where the
  // fly-out stands to the right of the rail.
  if (key === 'Escape' || key === 'Tab' || key === (isRtl() ? 'ArrowRight' : 'ArrowLeft')) {
    // Comes before closeFlyout(), which forgets the group.
    opened?.focus() // Tab then moves on from the group
    closeFlyout()
    if (key !== 'Tab') event.preventDefault()
  } else if (walk(flyout, key)) {
    event.preventDefault()
  }
}

const groupAt = (target: EventTarget | null) =>
  target instanceof Element ? target.closest<HTMLElement>('.side .nav-group') : null
