// The last word on what is marked with a right that the viewer lacks. Such a control is gone, but it may just have closed
// under the finger, or a key may still reach it.
import { isWithinClosed, OTHER_ACTION, refuse } from '../../shell/capability.ts'

export function guardControls() {
  for (const type of ['click', 'submit', 'input', 'change'] as const) addEventListener(type, stop, true)
  addEventListener('keydown', (event) => ['Enter', ' '].includes(event.key) && stop(event), true)
}

/** Comes before every handler of the page. */
function stop(event: Event) {
  if (!(event.target instanceof Element) || !isWithinClosed(event.target)) return
  event.preventDefault()
  event.stopImmediatePropagation()
  refuse(OTHER_ACTION)
}
