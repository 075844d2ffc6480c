// The open calendar, at most one in the page.
import { elements } from '../draw.ts'
import { html, ico } from '../markup.ts'
import { daysOfKey, monthOf, moveDays, moveMonths, placeCalendar, readDay, weekHeadings } from './calendar.rules.ts'
import { buttonOf, currentField, enter } from './fields.ts'
import { today } from './today.ts'

interface Calendar {
  field: HTMLInputElement
  box: HTMLElement
  /** The field's day when it was opened. */
  chosen: Date | undefined
  /** The day that arrow keys start from. Its month is shown. */
  focused: Date
}

let open: Calendar | undefined

export function openCalendar(field: HTMLInputElement) {
  closeCalendar()
  if (!buttonOf(field) || field.disabled || field.readOnly) return
  const day = readDay(field.value, today())
  const chosen = day instanceof Date ? day : undefined
  // Beside an open dialog nothing can be pressed, and a menu closes at a press beside it.
  const home = field.closest('dialog, [popover]') ?? document.body
  home.append(elements(frame()))
  open = { field, box: home.lastElementChild as HTMLElement, chosen, focused: chosen ?? today() }
  open.box.showPopover()
  draw(open)
  focusDay(open)
}

/** The focus goes back to the calendar button when it is asked to. */
export function closeCalendar(giveFocusBack = false) {
  if (!open) return
  const { box, field } = open
  open = undefined
  box.remove()
  const current = giveFocusBack ? currentField(field) : undefined
  if (current) buttonOf(current)?.focus()
}

/** Closes it when its field stands in the element. */
export function closeCalendarIn(element: Element) {
  if (open && element.contains(open.field)) closeCalendar()
}

export const isOpenFor = (field: HTMLInputElement) => open?.field === field

export const isInCalendar = (target: EventTarget | null) =>
  target instanceof Node && open?.box.contains(target) === true

/** Stays with its field, wherever that is now. */
export function followField() {
  if (!open) return
  const field = currentField(open.field)
  if (!field?.checkVisibility()) return closeCalendar()
  open.field = field
  place(open)
}

/** What a press inside does. */
export function pressInCalendar(target: Element) {
  const button = target.closest('button')
  if (!open || !button) return
  if (button.name === 'day') choose(new Date(open.focused.getFullYear(), open.focused.getMonth(), Number(button.value)))
  else if (button.name === 'today') choose(today())
  else {
    const { focused } = open
    open.focused = new Date(focused.getFullYear(), focused.getMonth() + Number(button.value), 1)
    draw(open)
  }
}

/** Answers whether the key was meant for the calendar. */
export function pressKey({ key, target, repeat, shiftKey, ctrlKey, altKey, metaKey }: KeyboardEvent) {
  if (!open || ctrlKey || altKey || metaKey) return false
  if (key === 'Escape') {
    closeCalendar(true)
    return true
  }
  if (!(target instanceof HTMLButtonElement) || !isInCalendar(target)) return false
  if (key === 'Tab') {
    stepInside(open.box, target, shiftKey ? -1 : 1)
    return true
  }
  if (target.name !== 'day') return false
  if (key === 'Enter' || key === ' ') {
    // The key that opened the calendar may still be down.
    if (!repeat) choose(open.focused)
    return true
  }
  const day = dayOfKey(key, open.focused)
  if (!day) return false
  open.focused = day
  draw(open)
  focusDay(open)
  return true
}

function dayOfKey(key: string, from: Date) {
  if (key === 'PageUp') return moveMonths(from, -1)
  if (key === 'PageDown') return moveMonths(from, 1)
  const days = daysOfKey(key, TAV.lang)
  return days && moveDays(from, days)
}

/** Tab goes round inside. */
function stepInside(box: Element, from: HTMLButtonElement, step: number) {
  const stops = [...box.querySelectorAll<HTMLElement>('button:not([tabindex="-1"])')]
  stops.at((stops.indexOf(from) + step) % stops.length)?.focus()
}

function choose(day: Date) {
  const field = open && currentField(open.field)
  if (field) {
    enter(field, day)
    // The screen may have answered the entry with a new field.
    currentField(field)?.dispatchEvent(new Event('change', { bubbles: true }))
  }
  closeCalendar(true)
}

function frame() {
  const { t, lang } = TAV
  const arrow = (step: number, title: string) =>
    html`<button type="button" class="btn q i s" name="month" value="${step}" title="${title}">${ico(step < 0 ? 'chevron-left' : 'chevron-right')}</button>`
  return html`<div class="pop cal" popover="manual" role="dialog" aria-label="${t('التقويم', 'Calendar')}" dir="${lang === 'en' ? 'ltr' : 'rtl'}">
    <div class="cal-h">${arrow(-1, t('الشهر السابق', 'Previous month'))}<span aria-live="polite"></span>${arrow(1, t('الشهر التالي', 'Next month'))}</div>
    <div class="cal-g"></div>
    <div class="cal-f"><button type="button" class="btn t s" name="today">${t('اليوم', 'Today')}</button></div>
  </div>`
}

/** The arrows stay as they are, since one of them may have the focus. */
function draw(calendar: Calendar) {
  const { box, focused, chosen } = calendar
  const { title, empty, days } = monthOf(focused, TAV.lang)
  const now = today()
  const headings = weekHeadings(TAV.lang).map(
    ({ text, weekend }) => html`<span class="${weekend && 'wk'}" aria-hidden="true">${text}</span>`,
  )
  const buttons = days.map(({ day, isWeekend, label }) => {
    const look = [isWeekend && 'wk', isSame(day, now) && 'today'].filter(Boolean).join(' ')
    return html`<button type="button" name="day" value="${day.getDate()}" class="${look}" aria-label="${label}"
      aria-pressed="${isSame(day, chosen)}" tabindex="${isSame(day, focused) ? 0 : -1}">${day.getDate()}</button>`
  })
  box.querySelector('.cal-h > span')?.replaceChildren(title)
  const cells = html`${headings}${Array.from({ length: empty }, () => html`<i></i>`)}${buttons}`
  box.querySelector('.cal-g')?.replaceChildren(elements(cells))
  place(calendar)
}

const isSame = (day: Date, other: Date | undefined) => day.getTime() === other?.getTime()

function focusDay({ box }: Calendar) {
  box.querySelector<HTMLElement>('[name="day"][tabindex="0"]')?.focus({ preventScroll: true })
}

function place({ field, box }: Calendar) {
  const calendar = { width: box.offsetWidth, height: box.offsetHeight }
  const page = { width: document.documentElement.clientWidth, height: innerHeight }
  const { left, top } = placeCalendar(field.getBoundingClientRect(), calendar, page, TAV.lang)
  box.style.left = `${left}px`
  box.style.top = `${top}px`
}
