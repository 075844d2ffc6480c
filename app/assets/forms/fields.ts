// How the fields of a form are drawn. Each stands in an element that has its name as `data-field`.
import { draw, elements } from '../draw.ts'
import { html, ico, type Markup } from '../markup.ts'
import { worded } from '../shell/screens.ts'
import { DINAR } from '../wording/numbers.rules.ts'
import type { Pair } from '../wording/pair.rules.ts'
import { type Field, type Option, written } from './entries.rules.ts'

/** What a field holds and says for as long as nobody types into it. */
export interface Follower {
  /**
   * Left undefined, it neither changes the entry nor marks the field as following. An empty string
   * does both: it clears the field.
   */
  value?: string | number
  /** In place of the field's hint. */
  hint?: Markup
  /** Nothing can be typed into it now. */
  isOff?: boolean
}

const CURRENCY: Pair = [DINAR.ar, DINAR.en]

/**
 * Only for kinds drawn as a plain input. Notes, selects, choices and ticks have markup of their
 * own and never look here.
 */
const ENTRIES = {
  text: html`dir="auto"`,
  phone: html`type="tel"`,
  barcode: html`dir="ltr" inputmode="numeric" data-barcode="heard"`,
  money: html`dir="ltr" inputmode="numeric" data-money`,
  whole: html`dir="ltr" inputmode="numeric"`,
  date: html`data-date placeholder="dd/mm/yyyy"`,
  month: html`dir="ltr" inputmode="numeric" data-date="off" placeholder="MM/YY"`,
} as const

/** A required field has its star where others stand beside it. */
export function fieldMarkup(form: string, name: string, field: Field, isAlone: boolean): Markup {
  const { kind, value, label, required, hint, wide, id = `${form}-${name}` } = field
  const text = html`${worded(label)}${required && !isAlone && html`<span class="req" aria-hidden="true">*</span>`}`
  // The message line is drawn from the start, hidden and empty, so that `aria-describedby` has its
  // target and `showFault` finds a line to fill.
  const below = html`<span class="msg e" id="${id}-fault" hidden></span>${hint && html`<small id="${id}-hint">${worded(hint)}</small>`}`
  // Holds no id, because all radios of a choice share these marks; `own` adds the id for the
  // single controls.
  const marks = html`name="${name}" aria-describedby="${id}-fault${hint && ` ${id}-hint`}"`
  const must = required && html`aria-required="true"`
  if (kind === 'choice') {
    return html`<div class="field all" data-field="${name}" role="radiogroup" aria-labelledby="${id}" ${must}>
      <span class="lab" id="${id}">${text}</span>
      <div class="choices">${field.options?.map((option) => choice(marks, option, value))}</div>${below}</div>`
  }
  const own = html`id="${id}" ${marks} ${must}`
  return html`<div class="field ${wide && 'w2'}" data-field="${name}">${
    kind === 'tick'
      ? html`<label class="check"><input class="ck" type="checkbox" ${own} ${value && 'checked'}>${text}</label>`
      : html`<label for="${id}">${text}</label>${kind === 'select' ? select(own, field) : entry(own, field)}`
  }${below}</div>`
}

function choice(marks: Markup, [value, text, note]: Option, chosen: Field['value']) {
  // The comparison is strict and option values are strings, so a first value of 1 wouldn't check
  // the option '1'.
  return html`<label class="choice"><input class="ck" type="radio" value="${value}" ${marks} ${value === chosen && 'checked'}>
    ${worded(text)}${note && html`<b class="fig">${note}</b>`}</label>`
}

function select(own: Markup, { options, value }: Field) {
  // An option's note is left out here; only the radios show it.
  return html`<select class="in" ${own}>${options?.map(
    ([each, [ar, en]]) =>
      html`<option value="${each}" ${each === value && 'selected'} data-ar="${ar}" data-en="${en}">${TAV.t(ar, en)}</option>`,
  )}</select>`
}

function entry(own: Markup, field: Field) {
  // The default steps in only for undefined. An explicit `false` therefore takes the currency off
  // an amount, and other kinds have no unit unless they name one.
  const { kind, length, button, placeholder: [ar, en] = [], unit = kind === 'money' && CURRENCY } = field
  const rest = html`${own} autocomplete="off" ${length && html`maxlength="${length}"`}
    ${ar && en && html`placeholder="${TAV.t(ar, en)}" data-ar-ph="${ar}" data-en-ph="${en}"`}`
  if (kind === 'note') return html`<textarea class="in" dir="auto" ${rest}>${written(field)}</textarea>`
  const input = (look?: Markup) =>
    html`<input ${look} ${ENTRIES[kind as keyof typeof ENTRIES]} ${rest} value="${written(field)}">`
  // The `in` look belongs to whatever forms the visible box: the input when it stands alone, the
  // wrapper when a unit or button shares it.
  if (!unit && !button) return input(html`class="in"`)
  return html`<div class="in">${input()}${unit && html`<small>${worded(unit)}</small>`}${button}</div>`
}

/** Says at the field what is wrong with it, or no longer does. */
export function showFault(field: Element, fault?: Pair) {
  // Direct children only, since a date field can hold a second message line inside its `.date`
  // part.
  const line = field.querySelector(':scope > .msg') as HTMLElement
  // Null removes the attribute altogether.
  controlOf(field).ariaInvalid = fault ? 'true' : null
  // A date field says by itself what can't be read.
  line.hidden = !fault || field.querySelector('.date > .msg') !== null
  line.replaceChildren(elements(html`${fault && html`${ico('circle-alert')}${worded(fault)}`}`))
}

/**
 * For a choice this is its first radio, whichever is checked. The cast also covers selects and
 * text areas, so use only properties that they share with inputs.
 */
export const controlOf = (field: Element) => field.querySelector('input, select, textarea') as HTMLInputElement

/**
 * Answers a boolean for a tick and a string for everything else; `readEntry` tells them apart by
 * that type. A choice with nothing checked gives ''.
 */
export function typedIn(field: Element) {
  const control = controlOf(field)
  if (control.type === 'checkbox') return control.checked
  const chosen = control.type === 'radio' ? field.querySelector<HTMLInputElement>(':checked') : control
  return chosen?.value ?? ''
}

/** Nothing is written into a field in which somebody is at work. */
export function showFollower(place: HTMLElement, field: Field, { value, hint, isOff = false }: Follower) {
  const control = controlOf(place)
  if (value !== undefined && !place.dataset.follows) place.dataset.follows = ''
  control.disabled = isOff
  // A field that is switched off forgets that somebody typed into it, so it follows again from
  // here on.
  if (isOff) delete place.dataset.own
  // An entry of one's own stays, and so does a field that has the focus, unless it is off. The
  // form calls this again after the focus has left, which then brings the value in.
  if (value !== undefined && place.dataset.own === undefined && (isOff || document.activeElement !== control)) {
    // Goes through `written` so that it looks like a first value: the day 2026-11-09 shows as
    // 09/11/2026.
    control.value = written({ ...field, value })
  }
  // The hint line exists only if the field was described with a hint, so a follower's hint needs
  // one there to replace.
  const below = place.querySelector(':scope > small')
  if (below && hint) draw(below, hint)
}
