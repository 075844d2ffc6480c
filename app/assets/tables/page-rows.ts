// How many rows of a list fit on the screen.

const FEWEST = 10
/** What stands below a list, in px. */
const FOOT = 64
const COMPACT_ROW = 40
const ROW = 54

export function pageRows(element: Element) {
  const view = element.closest<HTMLElement>('main.content > .view')
  if (!view?.offsetHeight) return FEWEST
  // Adding scrollTop makes the top the same however far the view is scrolled. With a clientHeight
  // of 900 and a top of 200, 636 px are left, which holds 11 rows of 54.
  const top = element.getBoundingClientRect().top - view.getBoundingClientRect().top + view.scrollTop
  const room = view.clientHeight - top - FOOT
  return Math.max(FEWEST, Math.floor(room / rowHeight(element, view)))
}

function rowHeight(element: Element, view: Element) {
  const table = element.closest('table') ?? element.querySelector('table')
  // A row of one cell or without height is no measure, so without a better one the constants
  // count.
  for (const row of table?.tBodies[0]?.rows ?? []) {
    if (row.cells.length > 1 && row.offsetHeight) return row.offsetHeight
  }
  const isCompact = document.documentElement.dataset.cuDensity === 'compact' && !view.matches('.cu-comfy')
  return isCompact || view.matches('.cu-compact') ? COMPACT_ROW : ROW
}
