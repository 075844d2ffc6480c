// What the person whose view shows may do. Whatever changes data, shows costs or opens a closed screen carries `data-cap`,
// the rights that it needs, where it is drawn: a control, a card, a tab, a screen or a dialog, with all that is inside.
import type { Pair } from '../wording/pair.rules.ts'
import type {} from './neighbours.ts'

declare global {
  interface DocumentEventMap {
    /** The viewer gained or lost rights: other screens, columns and figures show. */
    rightschange: Event
  }
}

/** A failing check must not open what it guards; only a page without an organisation model allows everything. */
export function may(capability: string) {
  const organisation = globalThis.ORG
  if (!organisation?.can) return true
  try {
    return organisation.can(organisation.viewer(), capability, organisation.scope())
  } catch (reason) {
    console.error('A capability check failed', reason)
    return false
  }
}

/** Whether the element's own mark names a right that the viewer lacks. */
export const isClosed = (element: HTMLElement) =>
  !(element.dataset.cap ?? '').split(' ').every((id) => !id || PH.can(id))

/** Whether the element or something around it is closed to the viewer. */
export function isWithinClosed(element: Element | null | undefined) {
  for (let each = element; each; each = each.parentElement) {
    if (each instanceof HTMLElement && isClosed(each)) return true
  }
  return false
}

export const OTHER_SCREEN: Pair = ['هذه الشاشة ليست ضمن صلاحيات هذا الدور', 'This screen is outside this role’s access']
export const OTHER_ACTION: Pair = ['هذا الإجراء ليس ضمن صلاحيات هذا الدور', 'This action is outside this role’s access']

/** Answers whether the viewer may, and tells them when they may not. */
export function allowed(capability: string) {
  const isAllowed = PH.can(capability)
  if (!isAllowed) refuse(OTHER_ACTION)
  return isAllowed
}

export function refuse([ar, en]: Pair) {
  TAV.toast(TAV.t(ar, en), 'info')
}
