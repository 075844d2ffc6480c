// The entries of the start page's steps.
import { html, type Markup } from '../markup.ts'
import { worded } from '../worded.ts'
import type { Pair } from '../wording/pair.rules.ts'
import { message } from './pieces.ts'

interface FieldOptions {
  id: string
  label: Pair
  /** The slot of its message. */
  fault: string
  /** A quiet word at the label's end. */
  note?: Pair
}

/** A field around the entry that has its id. */
export const field = ({ id, label, fault, note }: FieldOptions, entry: Markup) => html`
  <div class="field">
    <label for="${id}">${worded(label)}${note && html`<small>${worded(note)}</small>`}</label>
    ${entry}
    ${message(fault)}
  </div>`

/** A secret of six digits: its rings fill while it is typed, and shown digits stand in the same places. */
export const pinField = (options: FieldOptions, marks?: Markup) =>
  field(
    options,
    html`<div class="in st-pin">
      <input id="${options.id}" type="password" dir="ltr" inputmode="numeric" maxlength="6" autocomplete="off" data-digits data-local-secret ${marks}>
      <button class="btn q i s" type="button" tabindex="-1" data-eye></button>
    </div>`,
  )

/** The terms that somebody agrees to. */
export function termsBox() {
  const { terms, privacy } = TAVRELEASE.terms
  return html`<div class="field">
    <div class="check">
      <input class="ck" id="stTerms" type="checkbox" data-consent>
      <label for="stTerms">${worded(['أوافق على', 'I agree to the'])} ${page(terms, ['شروط الاستخدام', 'terms of use'])} ${worded(['و', 'and the '])}${page(privacy, ['سياسة الخصوصية', 'privacy policy'])}</label>
    </div>
    ${message('consent')}
  </div>`
}

/** Plain text where the build has no address for it. */
const page = (address: string, name: Pair) =>
  address ? html`<a href="${address}" target="_blank" rel="noreferrer">${worded(name)}</a>` : worded(name)

/** A quiet link below the main button. */
export const link = (text: Pair, marks: Markup) =>
  html`<button class="btn q" type="button" ${marks}>${worded(text)}</button>`

/** Fills the rings of the PINs as far as they are typed. */
export function showTyped() {
  for (const input of document.querySelectorAll<HTMLInputElement>('.st-pin > input')) {
    input.parentElement?.style.setProperty('--typed', String(input.value.length))
  }
}
