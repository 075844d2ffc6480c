// The four digits that the PIN pad and the lock ask for, with the keys, the dots and the line for errors.
import { pinDigits } from '../cloud/pin-digits.rules.ts'
import { safeStorage } from '../cloud/safe-storage.ts'
import { timers } from '../cloud/timers.ts'
import { html, ico } from '../markup.ts'
import { say } from './person.ts'
import { createPinPace } from './pin-pace.rules.ts'
import { countTries } from './tries.rules.ts'

export type Check = (pin: string) => boolean | Promise<boolean>

interface PinFieldOptions {
  /** Of the person asked, the one shown first. */
  names: [shown: string, ...others: string[]]
  /** Absent: no PIN is right. */
  check?: Check
  /**
   * Runs after the person's count is cleared, and only while the box is still in the document.
   */
  onRight(pin: string): void
}

/**
 * One count for the module: misses in a pad and in the lock add up for the same person.
 */
const tries = countTries({ storage: safeStorage, now: Date.now })

/**
 * The empty entry becomes a bare filler without `data-digit`, so that 0 comes after a gap and the
 * delete key after 0.
 */
const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '', '0']

/** The box around it also holds the confirm button, marked `data-try`. */
export function pinField() {
  return html`
    <span class="pin-dots">
      <i></i><i></i><i></i><i></i>
      <input class="mlock-pin" type="password" inputmode="numeric" autocomplete="one-time-code" dir="ltr" aria-label="${say('الرمز', 'PIN')}">
    </span>
    <span class="mlock-e" role="alert" hidden></span>
    <span class="pin-keys">
      ${KEYS.map((key) => (key ? html`<button type="button" tabindex="-1" data-digit="${key}">${key}</button>` : html`<i></i>`))}
      <button type="button" tabindex="-1" data-delete aria-label="${say('مسح', 'Delete')}">${ico('delete')}</button>
    </span>`
}

/** Answers how to try what is typed. */
export function runPinField(box: HTMLElement, { names, check, onRight }: PinFieldOptions) {
  const input = box.querySelector('.mlock-pin') as HTMLInputElement
  const error = box.querySelector('.mlock-e') as HTMLElement
  const confirm = box.querySelector('[data-try]') as HTMLButtonElement
  const dots = [...box.querySelectorAll('.pin-dots > i')]
  const controls = [input, confirm, ...box.querySelectorAll<HTMLButtonElement>('.pin-keys > button')]
  const wrong = say('الرمز غير صحيح', 'Wrong PIN')
  // The pace starts the test by itself, 150 ms after a fourth digit that no other follows; the
  // confirm button calls the same `attempt`.
  const pace = createPinPace(timers, () => void attempt())
  let isTesting = false
  let isWaiting = false
  let tick: ReturnType<typeof setTimeout> | undefined

  error.textContent = wrong
  // A wait that is still running, from before a reload for instance, must block the field from the
  // start.
  showWait()
  input.addEventListener('input', () => type(input.value))
  confirm.addEventListener('click', attempt)
  for (const key of box.querySelectorAll<HTMLElement>('[data-digit]')) {
    key.addEventListener('click', () => type(input.value + key.dataset.digit))
  }
  box.querySelector('[data-delete]')?.addEventListener('click', () => type(input.value.slice(0, -1)))
  return attempt

  // Typing, the drawn keys and delete all come through here with the whole new text. `show` sets
  // the value by script, which fires no `input` event, so this does not call itself.
  function type(text: string) {
    const digits = pinDigits(text)
    // A fifth digit makes it a scan: the field is emptied, and the sixth then arrives as a count
    // of 1. The pace still answers false until 400 ms pass without a digit, so the rest of a
    // barcode cannot become a PIN.
    const mayBePin = pace.mayBePin(digits.length)
    show(mayBePin ? digits : '')
    error.textContent = mayBePin ? wrong : say('هذا باركود وليس رمزاً', 'That was a barcode, not a PIN')
    error.hidden = mayBePin
  }

  function show(digits: string) {
    input.value = digits
    for (const [place, dot] of dots.entries()) dot.classList.toggle('on', place < digits.length)
  }

  async function attempt() {
    // The pause and the button can both start a try; the flag keeps a second one from running
    // beside the first. The wait is read anew, as it may have changed since the last look.
    if (isTesting || showWait()) return
    const pin = input.value
    if (pin.length < 4) return input.focus()
    isTesting = true
    // A test that asks elsewhere may write another reason into the line.
    error.textContent = wrong
    const isRight = await test(pin)
    isTesting = false
    // Counted before the look at `isConnected`: closing the box during a slow test must not spare
    // the miss.
    if (isRight) tries.clear(names)
    else tries.miss(names)
    if (!box.isConnected) return
    // Comes after `isTesting` is reset, because `enable` also writes `ariaBusy` from it.
    enable(true)
    if (isRight) return onRight(pin)
    show('')
    // When this miss brought a wait, `showWait` has already written the seconds and disabled the
    // controls; the plain error would contradict it.
    if (showWait()) return
    error.hidden = false
    shake()
    input.focus()
  }

  async function test(pin: string) {
    try {
      const answer = check?.(pin)
      // Only an answer that comes later disables the controls; an immediate one leaves them and
      // the focus alone.
      if (answer instanceof Promise) enable(false)
      // Nothing but `true` is right. Without a `check` the answer is undefined, hence wrong; a
      // test that throws or rejects also ends as false and counts as a miss.
      return (await answer) === true
    } catch (reason) {
      console.error(reason)
      return false
    }
  }

  function enable(isOn: boolean) {
    for (const control of controls) control.disabled = !isOn
    confirm.ariaBusy = String(isTesting)
  }

  /** Counts the seconds down; answers whether there are any. */
  function showWait(): boolean {
    clearTimeout(tick)
    const seconds = Math.max(tries.wait(names), globalThis.TAVPIN?.wait() ?? 0)
    // `isWaiting` still holds the previous answer here. Only the change from waiting to not
    // waiting enables the field and takes the focus, so a call with no wait before it leaves the
    // error line as it is.
    const isOver = isWaiting && !seconds
    isWaiting = seconds > 0
    if (isWaiting) {
      const [name] = names
      enable(false)
      error.textContent = say(
        `محاولات كثيرة لـ${name} — حاول بعد ${seconds} ثانية`,
        `Too many tries for ${name} — wait ${seconds} s`,
      )
      error.hidden = false
      // Each second asks for the time left again instead of subtracting one. The `clearTimeout`
      // above keeps a single chain although `attempt` calls this too, and the chain ends once the
      // box is gone.
      tick = setTimeout(() => box.isConnected && showWait(), 1000)
    }
    if (isOver) {
      enable(true)
      error.hidden = true
      error.textContent = wrong
      input.focus()
    }
    return isWaiting
  }

  function shake() {
    const moved = box.querySelector('.pin')
    // Removed when the animation ends, so that the next miss can start it again.
    moved?.classList.add('shake')
    moved?.addEventListener('animationend', () => moved.classList.remove('shake'), { once: true })
  }
}
