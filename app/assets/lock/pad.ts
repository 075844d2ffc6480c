/*
 * Shows a dialog that asks one person for a PIN before a single action. `askPin` builds the
 * markup, leaves typing and testing to `runPinField`, and opens the result as a box. The module
 * holds the box now shown in `pad`, so a new request can close the one before it. A right PIN and
 * a cancel both take the dialog down before the caller's callback runs, so that callback may
 * itself ask for another PIN.
 */
import { elements } from '../draw.ts'
import { html, ico } from '../markup.ts'
import { type Box, closeBox, openBox } from './boxes.ts'
import { namesOf, personMark, say, type Who } from './person.ts'
import { type Check, pinField, runPinField } from './pin-field.ts'

export interface PadOptions {
  who?: Who
  title?: string
  /** The reason, unless it only repeats the name. */
  why?: string
  /** Absent: no PIN is right. A test that asks elsewhere answers later. */
  check?: Check
  onOk?(pin: string): void
  onCancel?(): void
}

let pad: Box | undefined

/** Asks for one person's PIN, in place of any pad already shown. */
export function askPin(options: PadOptions) {
  if (pad) closeBox(pad)
  const { who, check, onOk, onCancel } = options
  const element = elements(padMarkup(options)).firstElementChild as HTMLDialogElement
  const close = () => {
    closeBox(box)
    // By then `pad` may hold a newer box; forgetting that one would leave the next `askPin`
    // nothing to close.
    if (pad === box) pad = undefined
  }
  const dismiss = () => {
    close()
    onCancel?.()
  }
  const onRight = (pin: string) => {
    close()
    onOk?.(pin)
  }
  const enter = runPinField(element, { names: namesOf(who), check, onRight })
  for (const button of element.querySelectorAll('[data-cancel]')) button.addEventListener('click', dismiss)
  const box: Box = { element, enter, dismiss }
  pad = box
  openBox(box)
  return element
}

function padMarkup({ who, title = say('أدخل الرمز', 'Enter the PIN'), why }: PadOptions) {
  const cancel = say('إلغاء', 'Cancel')
  // Either language counts: for Salma, a `why` of "Salma" is dropped although the Arabic name is
  // shown. The empty name of an absent `who` is skipped, since every string includes "".
  const repeats = namesOf(who).some((name) => name && why?.includes(name))
  return html`<dialog class="dlg mpin" closedby="none" aria-label="${title}">
    <div class="dlg-h">${title} <button class="btn q i s" type="button" data-cancel title="${cancel}" aria-label="${cancel}">${ico('x')}</button></div>
    <div class="pin">${why && !repeats && html`<p>${why}</p>`}${personMark(who)}${pinField()}</div>
    <div class="dlg-f">
      <button class="btn" type="button" data-cancel>${cancel}</button>
      <button class="btn p" type="button" data-try>${say('تأكيد', 'Confirm')}</button>
    </div>
  </dialog>`
}
