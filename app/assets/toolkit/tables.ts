import { csv } from './csv.rules.ts'
import { saveFile } from './save-file.ts'

const BYTE_ORDER_MARK = '\ufeff' // without it Excel misreads Arabic

export function exportTables(container: Element, name: string) {
  const tables = container instanceof HTMLTableElement ? [container] : [...container.querySelectorAll('table')]
  // The cards of a table hold copies of its cells.
  const shown = tables
    .filter((table) => !table.closest('.cd-grid'))
    .map(rowsOf)
    .filter((rows) => rows !== undefined)
  if (!shown.length) return false
  saveFile(`${name}.csv`, new Blob([BYTE_ORDER_MARK + csv(shown)], { type: 'text/csv;charset=utf-8' }))
  return true
}

/** Nothing for a table that the page doesn't show. One that shows as cards is read as the table behind them. */
function rowsOf(table: HTMLTableElement) {
  const asCards = table.parentElement?.matches('.cd-on')
  const isLong = table.matches('.cd-long')
  const { display } = table.style
  // What a cell shows is known only while it is laid out, which a long table does only where it is seen. Nothing is
  // painted in between.
  if (asCards) table.style.display = 'table'
  table.classList.remove('cd-long')
  const rows = table.checkVisibility() ? read(table) : undefined
  if (asCards) table.style.display = display
  table.classList.toggle('cd-long', isLong)
  return rows
}

function read(table: HTMLTableElement) {
  return [...table.rows]
    .filter((row) => row.checkVisibility())
    .map((row) =>
      [...row.cells]
        .filter((cell) => cell.ariaHidden !== 'true' && cell.checkVisibility())
        // A total must stay under its column.
        .flatMap((cell) => [shownText(cell), ...Array<string>(cell.colSpan - 1).fill('')]),
    )
}

/** Also what its fields hold, which is no text of the page. */
function shownText(cell: HTMLElement): string {
  // biome-ignore lint/performance/useDomNodeTextContent: the file holds what is shown
  if (!cell.querySelector('input, select, textarea')) return cell.innerText
  return Array.from(cell.childNodes, (node) => {
    if (!(node instanceof HTMLElement)) return node instanceof Text ? node.data : ''
    if (!node.checkVisibility()) return ''
    if (node instanceof HTMLSelectElement) return node.selectedOptions[0]?.text ?? ''
    if (node instanceof HTMLTextAreaElement) return node.value
    if (node instanceof HTMLInputElement) return /^(text|search|tel|number)$/.test(node.type) ? node.value : ''
    return shownText(node)
  }).join(' ')
}
