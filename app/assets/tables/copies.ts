// Cards and the side pane show copies of a table's cells. The table stays the one place where a screen reads, writes and
// listens: whatever somebody does to a copy is done to the control that it was copied from.

const INTERACTIVE =
  'button, a, input, select, textarea, label, [data-go], [data-dlg], [data-act], [tabindex], [role="button"]'
const TYPED = 'input:not([type="checkbox"], [type="radio"], [type="button"], [type="submit"]), select, textarea'
const TICK = 'input:is([type="checkbox"], [type="radio"])'

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement

const originals = new WeakMap<Element, HTMLElement>()
const copies = new WeakMap<Element, WeakRef<HTMLElement>>()

/** A copy of what the cell holds, with its looks. */
export function copyCell(cell: HTMLTableCellElement) {
  const copy = document.createElement('div')
  for (const { name, value } of cell.attributes) {
    if (!/^(id|hidden|style|colspan|rowspan|headers|scope|data-key)$/.test(name)) copy.setAttribute(name, value)
  }
  for (const node of cell.childNodes) copy.append(node.cloneNode(true))
  copy.classList.add('cd-v')
  copy.classList.remove('cd-main', 'cd-n')
  const interactive = copy.querySelectorAll<HTMLElement>(INTERACTIVE)
  for (const [at, original] of [...cell.querySelectorAll<HTMLElement>(INTERACTIVE)].entries()) {
    link(interactive[at], original)
  }
  if (cell.matches(INTERACTIVE)) link(copy, cell)
  for (const each of copy.querySelectorAll('[id], [for]')) {
    each.removeAttribute('id')
    each.removeAttribute('for')
  }
  syncFields(copy)
  return copy
}

export function link(copy: HTMLElement | undefined, original: HTMLElement) {
  if (!copy) return
  originals.set(copy, original)
  copies.set(original, new WeakRef(copy))
}

/** Where a control of a table is on the screen: its copy, while the table shows as cards. */
export function shownPlace(control: HTMLElement) {
  const copy = copies.get(control)?.deref()
  return !control.checkVisibility() && copy?.isConnected ? copy : control
}

/** Fields show what those of the table hold, which a screen may set without a change of the page. */
export function syncFields(root: ParentNode) {
  for (const copy of root.querySelectorAll<Field>('input, select, textarea')) {
    const original = originals.get(copy) as Field | undefined
    if (!original) continue
    if (copy.matches(TICK)) {
      const [tick, from] = [copy, original] as HTMLInputElement[]
      if (tick && from) [tick.checked, tick.indeterminate] = [from.checked, from.indeterminate]
    } else if (copy.value !== original.value) copy.value = original.value
  }
}

/** `pressed` answers whether it knows what to do with a press that no copy takes. */
export function listenToCopies(pressed: (target: Element) => boolean) {
  // On the way down: the marks on a copy mean something to the page as well, which must hear of each press once.
  addEventListener(
    'click',
    (event) => {
      const target = event.target
      if (!(target instanceof Element) || !target.closest('.cd-grid, .cd-side')) return
      const copy = copyAround(target)
      if (copy?.matches(TYPED) || (copy instanceof HTMLLabelElement && copy.control?.matches(TYPED))) {
        event.stopImmediatePropagation()
        return
      }
      if (!copy && !pressed(target)) return
      event.stopImmediatePropagation()
      if (!copy) return
      // A cancelled tick would be taken back after this.
      if (!copy.matches(TICK)) event.preventDefault()
      originals.get(copy)?.click()
      syncFields(copy.closest('.cd-grid, .cd-side') ?? document)
      PH.ui.later()
    },
    true,
  )
  for (const type of ['input', 'change']) {
    addEventListener(
      type,
      (event) => {
        const copy = event.target instanceof Element ? event.target : undefined
        const original = copy && originals.get(copy)
        if (!copy || !original) return
        event.stopImmediatePropagation()
        if (!copy.matches(TYPED)) return
        ;(original as Field).value = (copy as Field).value
        original.dispatchEvent(new Event(type, { bubbles: true }))
        PH.ui.later()
      },
      true,
    )
  }
}

function copyAround(target: Element): HTMLElement | undefined {
  for (let each: Element | null = target; each && !each.matches('.cd-grid, .cd-side'); each = each.parentElement) {
    if (originals.has(each)) return each as HTMLElement
  }
}

interface Focus {
  at: number
  caret?: [start: number, end: number]
}

/** Makes the content of an element anew, and gives the focus back to the control that stands in the same place. */
export function remake(element: HTMLElement, make: () => void) {
  const focus = focusIn(element)
  make()
  if (!focus) return
  const control = element.querySelectorAll<HTMLElement>(INTERACTIVE)[focus.at]
  control?.focus({ preventScroll: true })
  if (focus.caret && control instanceof HTMLInputElement) control.setSelectionRange(...focus.caret)
}

function focusIn(element: HTMLElement): Focus | undefined {
  const focused = document.activeElement as HTMLElement | null
  if (!focused || focused === element || !element.contains(focused)) return
  const at = [...element.querySelectorAll(INTERACTIVE)].indexOf(focused)
  const { selectionStart: start, selectionEnd: end } = focused as HTMLInputElement
  return { at, caret: typeof start === 'number' && typeof end === 'number' ? [start, end] : undefined }
}
