// Every key, click and keystroke of the start page. A step's own module adds its buttons with `onButton`.
import { showTheme } from '../theme.ts'
import { latinDigits } from '../wording/numbers.rules.ts'
import { back, go, paint, state } from './column.ts'
import { openPlace } from './opening.ts'
import { labelEyes, turnEye } from './secrets.ts'
import type { StepName } from './state.ts'
import { markUsed } from './used.ts'

type Act = (button: HTMLButtonElement) => void

/**
 * Searched from the front by `readClick`, so the order of adding decides between selectors that
 * match the same button.
 */
const buttons: { selector: string; act: Act; anyTime: boolean }[] = []

/** `anyTime`: also while a form is under way. Of several that match a button, the first added acts. */
export function onButton(selector: string, act: Act, { anyTime = false } = {}) {
  buttons.push({ selector, act, anyTime })
}

/**
 * Adds the page's common buttons and the document's listeners. Call it once; a second call would
 * make each click act twice.
 */
export function readControls() {
  onButton('#stBack', back)
  onButton('#opRetry', () => openPlace(state.openId))
  onButton('[data-eye]', turnEye, { anyTime: true })
  onButton('[data-goto]', ({ dataset }) => {
    if (state.step === 'welcome') markUsed()
    const step = dataset.goto as StepName
    // Going to `who` passes an empty role along; other steps get no changes.
    go(step, step === 'who' ? { role: '' } : {})
  })

  document.addEventListener('keydown', readKey)
  // Listens in the capture phase, ahead of `readClick`. It must also stay the first of the
  // capturing listeners here, because stopping the event holds back those added after it.
  document.addEventListener('click', keepClosed, true)
  document.addEventListener(
    'click',
    ({ target }) => target instanceof Element && target.closest('[data-lang]') && pickLanguage(),
    true,
  )
  document.addEventListener('click', readClick)
  document.addEventListener('input', readTyping)
  // Texts written by a painter don't change by themselves, so the step that shows is painted
  // again.
  document.addEventListener('langchange', () => {
    labelEyes()
    paint()
  })
  addEventListener('storage', ({ key, newValue }) => {
    if (key === 'tavrel.lang' && newValue && newValue !== TAV.lang) TAV.setLang(newValue)
    if (key === 'tavrel.theme') showTheme(newValue === 'dark')
  })
}

function readKey(event: KeyboardEvent) {
  if (event.defaultPrevented) return
  const { key } = event
  if (key === 'Escape') back()
  // Undefined for any key but the two arrows, so Escape and the rest end at the check below.
  const step = { ArrowDown: 1, ArrowUp: -1 }[key]
  const row = document.activeElement?.closest('.mx-r')
  if (!step || !row) return
  const rows = Array.from(row.parentElement?.querySelectorAll<HTMLElement>('.mx-r') ?? [])
  // Does not wrap. On the last of three rows the index is 2 + 1 = 3, on the first 0 - 1 = -1; both
  // find nothing, and the key keeps its usual effect.
  const next = rows[rows.indexOf(row as HTMLElement) + step]
  if (!next) return
  event.preventDefault()
  next.focus()
}

/** The account takes over the language that was chosen here. */
export function pickLanguage() {
  // Storage may be refused and throw. The choice then goes unrecorded, but the click carries on.
  try {
    sessionStorage.setItem('tavrel.lang.picked', '1')
  } catch {}
}

/** A kind of workplace that this build doesn't open can't be chosen by any handler. */
function keepClosed(event: Event) {
  const role = buttonOf(event)?.dataset.role
  if (role && !TAVRELEASE.roleOpen(role)) event.stopImmediatePropagation()
}

function readClick(event: Event) {
  const button = buttonOf(event)
  // Only the first match counts: if the lock holds it back, a later match with `anyTime` isn't
  // tried.
  const found = button && buttons.find(({ selector }) => button.matches(selector))
  if (found && (found.anyTime || !state.busy)) found.act(button)
}

const buttonOf = ({ target }: Event) => (target instanceof Element ? target.closest('button') : null)

function readTyping({ target }: Event) {
  if (!(target instanceof HTMLInputElement)) return
  if (target.matches('[data-digits]')) {
    // Digits are converted before the rest is dropped, so “٤a٢” becomes “42”. The value is written
    // only when it differs, as writing it can move the caret.
    const digits = latinDigits(target.value).replace(/\D/g, '')
    if (digits !== target.value) target.value = digits
  }
  if (target.matches('[data-auto]')) {
    // An empty entry goes back to the direction it inherits, instead of one guessed from no text.
    if (target.value) target.dir = 'auto'
    else target.removeAttribute('dir')
  }
  target.removeAttribute('aria-invalid')
  const message = target.closest('.field')?.querySelector<HTMLElement>('.st-e')
  if (message) message.hidden = true
}
