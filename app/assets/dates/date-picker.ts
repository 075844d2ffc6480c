// The date picker finds the fields that hold a day by itself: no screen asks for it.
import { offer } from '../shell/offer.ts'
import {
  closeCalendar,
  closeCalendarIn,
  followField,
  isInCalendar,
  isOpenFor,
  openCalendar,
  pressInCalendar,
  pressKey,
} from './calendar.ts'
import {
  attachField,
  attachFields,
  buttonOf,
  CALENDAR_BUTTON,
  clearFault,
  completeEntry,
  currentField,
  fieldOf,
  nameButton,
} from './fields.ts'

declare module '../shell/ph.ts' {
  interface PageShell {
    datePick?: DatePicker
  }
}

export interface DatePicker {
  scan(root?: ParentNode): void
  open(field: HTMLInputElement): void
  close(giveFocusBack?: boolean): void
}

export function install() {
  if (globalThis.PH) {
    offer({
      datePick: {
        scan: attachFields,
        open(field) {
          attachField(field)
          openCalendar(field)
        },
        close: closeCalendar,
      },
    })
  }
  findFields()
  readEntries()
  readPresses()
  addEventListener('resize', () => closeCalendar(isInCalendar(document.activeElement)))
  addEventListener('scroll', ({ target }) => isInCalendar(target) || followField(), { capture: true, passive: true })
  // A dialog or a menu that closes takes its calendar along.
  addEventListener('toggle', (event) => event.newState === 'closed' && closeCalendarIn(event.target as Element), true)
  document.addEventListener('viewchange', followField)
  document.addEventListener('langchange', () => {
    closeCalendar(isInCalendar(document.activeElement))
    for (const button of document.querySelectorAll<HTMLElement>(CALENDAR_BUTTON)) nameButton(button)
  })
}

function findFields() {
  let isPlanned = false
  /** The field whose calendar button has the focus. */
  let held: HTMLInputElement | undefined
  const scan = () => {
    isPlanned = false
    attachFields()
    followField()
  }
  const plan = () => {
    // A screen that draws the field anew takes the focused button away with it.
    const isLost = held && !held.isConnected && document.activeElement === document.body
    const field = isLost && held && currentField(held)
    if (field) buttonOf(field)?.focus()
    if (!isPlanned) requestAnimationFrame(scan)
    isPlanned = true
  }
  if (document.readyState === 'loading') document.addEventListener('DOMContentLoaded', () => attachFields())
  else attachFields()
  new MutationObserver(plan).observe(document.documentElement, { childList: true, subtree: true })
  addEventListener(
    'focusin',
    (event) => {
      const button = buttonAt(event)
      held = button ? fieldOf(button) : undefined
      if (event.target instanceof HTMLInputElement) attachField(event.target)
    },
    true,
  )
  addEventListener('pointerdown', () => (held = undefined), true)
}

/** Typed days, before the page's own listeners read them. */
function readEntries() {
  const read = (type: 'input' | 'change' | 'keydown', use: typeof completeEntry) =>
    document.addEventListener(
      type,
      (event) => {
        const isDone = !(event instanceof KeyboardEvent) || event.key === 'Enter'
        if (isDone && event.target instanceof HTMLInputElement) use(event.target)
      },
      true,
    )
  read('input', clearFault)
  read('change', completeEntry)
  read('keydown', completeEntry)
}

/** Presses and keys of the calendar go no further. */
function readPresses() {
  for (const press of ['pointerdown', 'mousedown'] as const) {
    addEventListener(
      press,
      (event) => {
        if (isInCalendar(event.target)) event.stopPropagation()
        // A calendar button decides for itself.
        else if (!buttonAt(event)) closeCalendar()
      },
      true,
    )
  }
  addEventListener(
    'click',
    (event) => {
      const button = buttonAt(event)
      if (!button && !isInCalendar(event.target)) return
      event.stopPropagation()
      const field = button && fieldOf(button)
      if (!field) pressInCalendar(event.target as Element)
      else if (isOpenFor(field)) closeCalendar(true)
      else openCalendar(field)
    },
    true,
  )
  addEventListener(
    'keydown',
    (event) => {
      const { key, repeat } = event
      // The key that chose a day may still be down.
      const isHeld = repeat && (key === 'Enter' || key === ' ') && buttonAt(event)
      if (!isHeld && !pressKey(event)) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    true,
  )
}

const buttonAt = ({ target }: Event) => (target instanceof Element ? target.closest(CALENDAR_BUTTON) : null)
