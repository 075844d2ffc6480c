// How wide the columns of a table are. Measured on a copy with its longest rows, since laying out thousands of rows
// takes longer than a frame.
import { changesOf, remembered } from './changes.ts'
import { headOf } from './read.ts'

export interface Widths {
  /** Of each column without wrapping, in whole px; 0 for a hidden one. */
  natural: number[]
  /** Of each column in the width that the table has. */
  laidOut: number[]
  /** Of the table in the width that it has. */
  table: number
}

interface Measured extends Widths {
  state: string
  rows: Set<HTMLTableRowElement>
}

const measured = new WeakMap<HTMLTableElement, Measured>()

/** Rises when the fonts have arrived. */
let fonts = 0
document.fonts.addEventListener('loadingdone', () => {
  fonts++
  PH.ui.later()
})

/** What the widths of a table depend on beside its content. */
export function lookOf(table: HTMLTableElement) {
  const { lang, dataset } = document.documentElement
  const view = table.closest('.view')
  const density = view?.classList.contains('cu-compact') ? 'c' : view?.classList.contains('cu-comfy') ? 'r' : ''
  return [lang, dataset.cuDensity, dataset.cuFont, density, fonts].join()
}

export function measure(table: HTMLTableElement, width: number): Widths {
  const hidden = headOf(table).map((cell) => (cell.hidden ? 1 : 0))
  const known = measured.get(table)
  // A list that is searched in keeps its columns in place, and a key in the search costs no measuring.
  const { steady } = table.dataset
  const steadyState = steady && [lookOf(table), Math.round(width), ...hidden, steady].join()
  if (steadyState && known?.state === steadyState) return known
  const parts = [table.tHead, ...table.tBodies, table.tFoot].filter((part) => part !== null)
  const rows = new Set(parts.flatMap(telling))
  const state = steadyState || [lookOf(table), Math.round(width), ...hidden, ...Array.from(rows, changesOf)].join()
  if (!steadyState && known?.state === state && known.rows.symmetricDifference(rows).size === 0) return known
  const widths = { ...measureCopy(table, parts, rows, width), state, rows }
  measured.set(table, widths)
  return widths
}

function measureCopy(
  table: HTMLTableElement,
  parts: HTMLTableSectionElement[],
  rows: Set<HTMLTableRowElement>,
  width: number,
): Widths {
  const copy = table.cloneNode() as HTMLTableElement
  copy.classList.remove('cd-fit', 'cd-long', 'cd-endact')
  copy.removeAttribute('style')
  for (const part of parts) {
    const place = part.cloneNode()
    for (const row of part.rows) if (rows.has(row)) place.appendChild(row.cloneNode(true))
    copy.append(place)
  }
  const cells = headOf(copy)
  for (const cell of cells) cell.style.removeProperty('inline-size')

  const frame = document.createElement('div')
  frame.className = 'cd-probe'
  frame.inert = true
  frame.append(copyPlace(table, copy, width))
  document.body.append(frame) // beside the table every row would be laid out again
  try {
    const widthsNow = () => cells.map((cell) => Math.ceil(cell.getBoundingClientRect().width - 0.01))
    const laidOut = widthsNow()
    const whole = copy.offsetWidth
    frame.classList.add('cd-natural')
    return { natural: widthsNow(), laidOut, table: whole }
  } finally {
    frame.remove()
  }
}

/** The elements around the table, since styles go by them. */
function copyPlace(table: Element, copy: Element, width: number) {
  let place = copy
  for (let around = table.parentElement; around; around = around.parentElement) {
    const next = around.cloneNode() as HTMLElement
    next.classList.remove('cd-on', 'cd-md')
    if (around === table.parentElement) next.style.inlineSize = `${width}px`
    next.append(place)
    place = next
    if (around.matches('.view')) break
  }
  return place
}

const FEW = 30

/** The rows that can decide a width: the longest of each column, and the last, which may be a total. */
function telling(part: HTMLTableSectionElement) {
  const rows = [...part.rows]
  if (rows.length <= FEW) return rows
  const longest: [length: number, row: HTMLTableRowElement][] = []
  for (const row of rows) {
    for (const [at, length] of lengths(row).entries()) {
      if (length > (longest[at]?.[0] ?? -1)) longest[at] = [length, row]
    }
  }
  const chosen = new Set([...longest.map(([, row]) => row), ...rows.slice(-1)])
  return [...chosen]
}

const lengths = remembered((row: HTMLTableRowElement) => {
  const found: number[] = []
  // A list of cells is slower to make than to walk.
  for (let cell = row.firstElementChild; cell; cell = cell.nextElementSibling) found.push(cell.textContent.length)
  return found
})

/** How much room the shown columns ask for, each at most the cap. */
export function need(table: HTMLTableElement, cap = 240) {
  const width = table.parentElement?.clientWidth ?? 0
  return measure(table, width).natural.reduce((sum, each) => sum + Math.min(each, cap), 0)
}
