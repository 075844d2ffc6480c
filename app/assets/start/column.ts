// The column of the start page: its steps, of which one shows.
import { elements } from '../draw.ts'
import type { Markup } from '../markup.ts'
import { createMoves } from './moves.rules.ts'
import { hideSecrets } from './secrets.ts'
import { clearErrs, sec } from './slots.ts'
import { newState, type StepName } from './state.ts'

export const state = newState()

export const { set, go, show, back } = createMoves(state, render, (step) => {
  const section = sec(step)
  if (section) clearErrs(section)
})

const painters: Partial<Record<StepName, () => void>> = {}

/**
 * Adds steps: each is a `<section>` or a `<form>` with the class `st-form`, its name as `data-step`, and hidden.
 * A painter runs whenever its step shows, and when the language changes.
 */
export function addSteps(markup: Markup, paint: Partial<Record<StepName, () => void>> = {}) {
  document.querySelector('.st-steps')?.append(elements(markup))
  Object.assign(painters, paint)
}

export const paint = () => painters[state.step]?.()

export function render(focus = true) {
  const { step } = state
  const root = document.getElementById('st') as HTMLElement
  root.dataset.step = step
  for (const section of root.querySelectorAll<HTMLElement>('[data-step]'))
    section.hidden = section.dataset.step !== step
  showBack()
  paint()
  globalThis.TAVSTARTLOCAL?.paint(step)
  hideSecrets()
  if (focus) focusStep()
  scrollTo(0, 0)
}

export function showBack() {
  const back = document.getElementById('stBack')
  if (back) back.hidden = !state.hist.length || state.step === 'load'
}

export function focusStep() {
  const marked = sec(state.step)?.querySelectorAll<HTMLElement>('[data-af]') ?? []
  const first = Array.from(marked).find((control) => control.checkVisibility())
  first?.focus()
  if (first instanceof HTMLInputElement && first.value) first.select()
}
