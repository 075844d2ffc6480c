// The messages of a step: each has its slot, named by `data-e`, where the step shows it.
import { chosenLanguage } from '../language.ts'
import { half, type Pair } from '../wording/pair.rules.ts'
import type { StepName } from './state.ts'

export const FAILED: Pair = ['تعذّر إتمام الطلب — حاول مرة أخرى', 'Something went wrong — try again']

export const sec = (step: StepName) => document.querySelector<HTMLElement>(`#st [data-step="${step}"]`)

/** Puts a text in both languages on an element, so that the language switch turns it; no pair empties it. */
export function say(element: Element | null, pair?: Pair | null) {
  if (!(element instanceof HTMLElement)) return
  if (pair) [element.dataset.ar, element.dataset.en] = pair
  else {
    delete element.dataset.ar
    delete element.dataset.en
  }
  element.textContent = half(pair, chosenLanguage())
}

/**
 * Shows a message in the slot, or in the general one, and marks the field. The first field with a message takes the focus.
 * Answers false, so that the checks of a form can be strung together.
 */
export function err(scope: Element, name: string, pair?: Pair | null, input?: HTMLInputElement | null): false {
  const slot =
    scope.querySelector<HTMLElement>(`[data-e="${name}"]`) ?? scope.querySelector<HTMLElement>('[data-e="form"]')
  if (!slot) return false
  say(slot, pair ?? FAILED)
  slot.hidden = false
  if (!input) return false
  const isFirst = !scope.querySelector('[aria-invalid="true"]')
  input.ariaInvalid = 'true'
  if (isFirst) {
    input.focus()
    if (input.type !== 'email') input.select()
  }
  return false
}

export function clearErrs(scope: Element) {
  for (const slot of scope.querySelectorAll<HTMLElement>('.st-e, .st-ok')) {
    slot.hidden = true
    say(slot)
  }
  for (const input of scope.querySelectorAll('[aria-invalid]')) input.removeAttribute('aria-invalid')
}
