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
  const head = headOf(table)
  const hidden = head.map((cell) => (cell.hidden ? 1 : 0)).join('')
  const state = [changesOf(table), lookOf(table), Math.round(width), hidden].join()
  const known = measured.get(table)
  if (known?.state === state) return known
  const widths = { ...measureCopy(table, width), state }
  measured.set(table, widths)
  return widths
}

function measureCopy(table: HTMLTableElement, width: number): Widths {
  const copy = table.cloneNode() as HTMLTableElement
  copy.classList.remove('cd-fit', 'cd-long', 'cd-endact')
  copy.removeAttribute('style')
  for (const part of [table.tHead, ...table.tBodies, table.tFoot]) {
    if (!part) continue
    const rows = part === table.tHead || part === table.tFoot ? [...part.rows] : telling(part)
    const place = part.cloneNode()
    for (const row of rows) place.appendChild(row.cloneNode(true))
    copy.append(place)
  }
  const cells = headOf(copy)
  for (const cell of cells) cell.style.removeProperty('inline-size')

  const frame = document.createElement('div')
  frame.className = 'cd-probe'
  frame.style.inlineSize = `${width}px`
  frame.inert = true
  frame.append(copy)
  table.after(frame)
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

const FEW = 30

/** The rows that can decide a width: the longest of each column, and the last, which may be a total. */
function telling(body: HTMLTableSectionElement) {
  const rows = [...body.rows]
  if (rows.length <= FEW) return rows
  const longest: [length: number, row: HTMLTableRowElement][] = []
  for (const row of rows) {
    for (const [at, length] of lengths(row).entries()) {
      if (length > (longest[at]?.[0] ?? -1)) longest[at] = [length, row]
    }
  }
  const chosen = new Set([...longest.map(([, row]) => row), ...rows.slice(0, 3), ...rows.slice(-2)])
  return rows.filter((row) => chosen.has(row))
}

const lengths = remembered((row: HTMLTableRowElement) => {
  const found: number[] = []
  for (const cell of row.cells) found.push(cell.textContent.length)
  return found
})

/** How much room the shown columns ask for, each at most the cap. */
export function need(table: HTMLTableElement, cap = 240) {
  const width = table.parentElement?.clientWidth ?? 0
  return measure(table, width).natural.reduce((sum, each) => sum + Math.min(each, cap), 0)
}
