// Text fields that hold a day: each gets a calendar button, and what is typed is put into its form or refused in a line.
import { elements } from '../draw.ts'
import { html, ico } from '../markup.ts'
import { readDay, WRITTEN_DAY, writeDay } from './calendar.rules.ts'
import { today } from './today.ts'

export const CALENDAR_BUTTON = '.date > .btn'

/** Attaches the date fields of the page or of one element, as far as they aren't yet. */
export function attachFields(root: ParentNode = document) {
  for (const field of root.querySelectorAll('input')) {
    // A field that somebody types in would lose its undo. It follows when it is next focused.
    if (field !== document.activeElement) attachField(field)
  }
}

export function attachField(field: HTMLInputElement) {
  if (field.dataset.dp || !isDateField(field)) return
  field.dataset.dp = '1'
  const wrapper = document.createElement('span')
  wrapper.className = 'date'
  field.before(wrapper)
  // Moved like this, it keeps the focus.
  wrapper.moveBefore(field, null)
  wrapper.append(
    elements(html`<button type="button" class="btn q" aria-haspopup="dialog">${ico('calendar-days')}</button>`),
  )
  nameButton(wrapper.lastElementChild as HTMLElement)
  // Drawn anew, a field still holds what was wrong.
  if (isForDays(field)) showFault(field, readDay(field.value, today()))
}

/** Once more after a change of the language. */
export function nameButton(button: HTMLElement) {
  button.title = TAV.t('اختر التاريخ من التقويم', 'Pick the date from a calendar')
}

export const buttonOf = (field: HTMLInputElement) => field.parentElement?.querySelector<HTMLElement>(CALENDAR_BUTTON)

export const fieldOf = (button: Element) => button.parentElement?.querySelector('input') ?? undefined

/** A screen may have drawn the field anew since: then the one that took its place, as far as that is certain. */
export function currentField(field: HTMLInputElement) {
  if (field.isConnected) return field
  const place = placeOf(field)
  const [next, ...others] = [...document.querySelectorAll('input')].filter((each) => placeOf(each) === place)
  if (!next || others.length) return undefined
  attachField(next)
  return next
}

/** Its own marks and the record that it belongs to. */
function placeOf(field: HTMLInputElement) {
  const marks = [...field.attributes].filter(({ name }) => /^(id|name|data-.*)$/.test(name) && name !== 'data-dp')
  const record = field.closest('[data-key]')?.getAttribute('data-key') ?? ''
  return [record, ...marks.map(({ name, value }) => `${name}=${value}`)].join(' ')
}

function isDateField(field: HTMLInputElement) {
  if (field.type !== 'text' || field.dataset.date === 'off') return false
  return isForDays(field) || WRITTEN_DAY.test(field.value)
}

/** Made for days. One that only happens to hold a day, like a search, may hold anything else. */
const isForDays = ({ dataset, placeholder, defaultValue }: HTMLInputElement) =>
  dataset.date !== undefined || /dd\/mm\/yyyy/i.test(placeholder) || WRITTEN_DAY.test(defaultValue)

/** Writes a typed day in full, before the page's own listeners read it. */
export function completeEntry(field: HTMLInputElement) {
  if (!field.dataset.dp || !isForDays(field)) return
  const day = readDay(field.value, today())
  if (day instanceof Date && field.value !== writeDay(day)) enter(field, day)
  showFault(field, day)
}

export function enter(field: HTMLInputElement, day: Date) {
  field.value = writeDay(day)
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/** A fault goes as soon as the entry is right; a new one waits until the entry is complete. */
export function clearFault(field: HTMLInputElement) {
  if (!field.dataset.dp || !faultOf(field)) return
  const day = readDay(field.value, today())
  if (typeof day !== 'string') showFault(field, day)
}

function showFault(field: HTMLInputElement, day: ReturnType<typeof readDay>) {
  const shown = faultOf(field)
  if (typeof day !== 'string') {
    if (shown) field.removeAttribute('aria-invalid')
    shown?.remove()
    return
  }
  const [ar, en] = FAULTS[day]
  const fault = html`<span class="msg e" role="alert">${ico('circle-alert')}<span data-ar="${ar}" data-en="${en}">${TAV.t(ar, en)}</span></span>`
  shown?.remove()
  field.ariaInvalid = 'true'
  field.parentElement?.append(elements(fault))
}

const FAULTS = {
  impossible: ['لا يوجد يوم بهذا التاريخ', 'There is no such day'],
  unreadable: ['اكتب التاريخ هكذا: 25/03/2026', 'Write the date like 25/03/2026'],
} as const

const faultOf = (field: HTMLInputElement) => field.parentElement?.querySelector(':scope > .msg')
