// The PIN pad and the lock as boxes that nothing of the page gets past: neither keys nor dialogs, nor what is
// pasted or dropped.

export interface Box {
  element: HTMLDialogElement
  /** Enter in the PIN field. */
  enter(): void
  /** Absent: Escape does nothing. */
  dismiss?(): void
}

/** The lowest first. */
let boxes: Box[] = []

export function watchInput() {
  // On the window and before anybody else: shortcuts of the page must not hear what is typed here.
  addEventListener('keydown', readKey, true)
  for (const type of ['paste', 'dragover', 'drop']) addEventListener(type, keepOut, true)
}

/** Puts a box over the page, and over the boxes that are open unless it goes below them. */
export function openBox(box: Box, { below = false } = {}) {
  const { element } = box
  boxes = below ? [box, ...boxes] : [...boxes, box]
  // A press beside the field must not take the focus from it, and no click or text may reach the page's own readers.
  element.addEventListener('mousedown', (press) => {
    if (press.target !== fieldOf(box)) press.preventDefault()
  })
  for (const type of ['click', 'input', 'change']) element.addEventListener(type, (event) => event.stopPropagation())
  // Somebody closed every dialog of the page.
  element.addEventListener('close', () => {
    if (element.open || !boxes.includes(box)) return
    if (box.dismiss) box.dismiss()
    else raise()
  })
  document.body.append(element)
  raise()
}

export function closeBox(closed: Box) {
  const { element } = closed
  boxes = boxes.filter((box) => box !== closed)
  element.close()
  element.remove()
}

/** Only the dialog opened last can be used: opened anew, ours are. */
export function raise() {
  for (const { element } of boxes) {
    element.close()
    element.showModal()
  }
  const top = boxes.at(-1)
  if (top) fieldOf(top).focus()
}

const fieldOf = (box: Box) => box.element.querySelector('.mlock-pin') as HTMLInputElement

function readKey(event: KeyboardEvent) {
  const box = boxes.at(-1)
  if (!box) return
  event.stopImmediatePropagation()
  const { key, target } = event
  const isInside = target instanceof Node && target !== box.element && box.element.contains(target)
  if (key === 'Escape') box.dismiss?.()
  else if (key === 'Tab') moveFocus(box.element, event.shiftKey ? -1 : 1)
  else if (!isInside) fieldOf(box).focus()
  else if (key === 'Enter' && target === fieldOf(box)) box.enter()
  else if (!takesPageAway(event)) return
  event.preventDefault()
}

/** Ctrl+P and Ctrl+S, also on an Arabic keyboard. */
export const takesPageAway = ({ ctrlKey, metaKey, code, key }: KeyboardEvent) =>
  (ctrlKey || metaKey) && [code, key].some((name) => /^(Key)?[PS]$/i.test(name))

function moveFocus(element: Element, step: 1 | -1) {
  const stops = [...element.querySelectorAll<HTMLElement>('input, button:not([tabindex="-1"]), a[href]')].filter(
    (stop) => !stop.matches(':disabled'),
  )
  const at = stops.indexOf(document.activeElement as HTMLElement)
  stops.at(at < 0 ? 0 : (at + step) % stops.length)?.focus()
}

function keepOut(event: Event) {
  const box = boxes.at(-1)
  if (!box) return
  event.stopImmediatePropagation()
  if (event.type !== 'paste' || event.target !== fieldOf(box)) event.preventDefault()
}
