// Counts the changes of every table and row, so that only what changed is read and made again.

const counts = new WeakMap<Element, number>()

export const changesOf = (element: Element) => counts.get(element) ?? 0

/** What the page shows differently without a change of its elements: the attributes that cards and widths depend on. */
export const WATCHED: MutationObserverInit = {
  subtree: true,
  childList: true,
  characterData: true,
  attributes: true,
  attributeFilter: ['class', 'hidden', 'disabled', 'aria-selected', 'aria-sort', 'title'],
}

/** Answers whether anything changed that a sweep must look at. */
export function noteChanges(changes: MutationRecord[]) {
  let last: Node | undefined
  let matters = false
  for (const { target, type } of changes) {
    if (target === last) continue // a redrawn list names its body once for every row
    last = target
    const element = target instanceof Element ? target : target.parentElement
    if (!element || element.closest('.cd-grid, .cd-side')) continue
    const table = element.closest('.tbl-wrap > .tbl')
    if (type === 'childList' || table) matters = true
    if (!table || element === table) continue
    add(table)
    const row = element.closest('.tbl-wrap > .tbl > * > tr')
    if (row) add(row)
  }
  return matters
}

const add = (element: Element) => counts.set(element, changesOf(element) + 1)

/** Answers what the function found for an element until the element changes, or the state that it also depends on. */
export function remembered<E extends Element, T>(find: (element: E) => T, state: () => unknown = () => '') {
  const found = new WeakMap<E, { changes: number; state: unknown; answer: T }>()
  return (element: E): T => {
    const known = found.get(element)
    const now = state()
    if (known && known.changes === changesOf(element) && known.state === now) return known.answer
    const answer = find(element)
    found.set(element, { changes: changesOf(element), state: now, answer })
    return answer
  }
}
