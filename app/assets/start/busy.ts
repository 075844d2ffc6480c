// The busy lock: one form or button at a time.
import { state } from './column.ts'
import { clearErrs, err } from './slots.ts'

/** Runs an operation unless another is under way. What it throws becomes a message in the scope. */
export async function run(scope: Element, button: HTMLButtonElement | null, operation: () => unknown) {
  if (state.busy) return
  clearErrs(scope)
  lock()
  const hadFocus = document.activeElement === button
  hold(button, true)
  // Never within the click or the submit that asked for it.
  await new Promise((resolve) => setTimeout(resolve))
  try {
    await operation()
  } catch (reason) {
    console.error(reason)
    err(scope, 'form')
  }
  hold(button, false)
  // Opening a workplace keeps the lock until it fails or the page is left.
  if (state.step !== 'open') unlock()
  // A disabled button has lost the focus.
  if (hadFocus && document.activeElement === document.body) button?.focus()
}

export function onSubmit(id: string, operation: (form: HTMLFormElement) => unknown) {
  const form = document.getElementById(id) as HTMLFormElement
  form.addEventListener('submit', (event) => {
    event.preventDefault()
    void run(form, form.querySelector<HTMLButtonElement>('[type="submit"]'), () => operation(form))
  })
}

export const lock = () => setBusy(true)
export const unlock = () => setBusy(false)

function setBusy(busy: boolean) {
  state.busy = busy
  document.getElementById('st')?.classList.toggle('is-busy', busy)
}

function hold(button: HTMLButtonElement | null, held: boolean) {
  if (!button) return
  button.disabled = held
  button.classList.toggle('st-busy', held)
  button.ariaBusy = String(held)
}
