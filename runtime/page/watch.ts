// What the runtime itself must know of a page. Written into the page as text, with the other files of this folder.
import type { Connection } from './connection.ts'

/** Lets the shell take function keys and combinations before the page sees them. Typing isn't slowed down. */
export function watchKeys({ ask }: Connection) {
  const listen = (event: KeyboardEvent) => {
    const { key, code, location, repeat, isComposing, shiftKey, ctrlKey, altKey, metaKey } = event
    const combined = (ctrlKey || altKey || metaKey) && !event.getModifierState('AltGraph')
    if (!event.isTrusted || !(combined || /^F\d+$/.test(key)) || /^(Control|Alt|Shift|Meta)$/.test(key)) return
    const modifiers = { shift: shiftKey, control: ctrlKey, alt: altKey, meta: metaKey }
    if (!ask('key', { type: 'keyDown', key, code, location, isComposing, isAutoRepeat: repeat, ...modifiers })) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  addEventListener('keydown', listen, { capture: true })
}

/** Nothing in a page can be clicked while a modal window stands over it. */
export function holdClicks({ listeners }: Connection) {
  let isHeld = false
  listeners.set('hold-clicks', new Set([(_event: object, hold: boolean) => (isHeld = hold)]))
  const stop = (event: Event) => {
    if (!isHeld) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  const types = ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click', 'dblclick', 'contextmenu']
  for (const type of types) addEventListener(type, stop, { capture: true })
}

export function watchWindow({ ask, report }: Connection) {
  addEventListener('focus', () => report('focus', true))
  addEventListener('blur', () => report('focus', false))
  addEventListener('resize', () => report('resize'))

  addEventListener('DOMContentLoaded', () => {
    // A window that is not shown yet paints nothing.
    if (document.hidden) addEventListener('load', () => report('painted'))
    else requestAnimationFrame(() => setTimeout(() => report('painted')))
  })

  // Other pages can wait for no answer.
  if (!location.protocol.startsWith('http')) return
  let leaving = false
  navigation.addEventListener('navigate', (event) => {
    const { protocol } = new URL(event.destination.url)
    if (/^(https?|about|blob|data|javascript):$/.test(protocol)) {
      leaving = !event.destination.sameDocument
      // It may be given up again.
      setTimeout(() => (leaving = false), 1000)
    } else if (!ask('leave', event.destination.url)) event.preventDefault()
  })
  addEventListener('beforeunload', (event) => {
    if (!leaving && !ask('close')) event.preventDefault()
  })
}
