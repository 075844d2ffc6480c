// What stands on the card of one row, and on the lines between cards.
import { elements } from '../draw.ts'
import { html, type Markup } from '../markup.ts'
import { type CardCell, cardLayout, shownFields, type TransferWords } from './card.rules.ts'
import type { Column, Roles } from './columns.rules.ts'
import { copyCell } from './copies.ts'
import { BADGE, isDisplayed, textOf } from './read.ts'

export interface CardModel {
  columns: Column[]
  roles: Roles
  transfer: TransferWords
}

export function transferWords(): TransferWords {
  const { KIND } = (PH as { book?: { KIND?: Partial<Record<string, [ar: string, en: string]>> } }).book ?? {}
  return {
    transfer: TAV.t('تحويل', 'Transfer'),
    kinds: ['xfer', 'float', 'deposit'].flatMap((kind) => KIND?.[kind] ?? []),
  }
}

const CONTROLS = 'button, a, input, select'

export function fillCard(card: HTMLElement, row: HTMLTableRowElement, model: CardModel, isExpanded: boolean) {
  const { roles } = model
  const facts: CardCell[] = Array.from(row.cells, (cell) => ({
    text: textOf(cell),
    hasMark: Boolean(cell.querySelector(`input, select, ${BADGE}`)),
  }))
  const { key, keyLabel, isNeutral, status, fields } = cardLayout(roles, facts, model.transfer)
  const cellOf = (column?: Column) => (column && row.cells[column.at]) ?? undefined
  const copy = (column: Column | undefined, look = '') => {
    const cell = cellOf(column)
    return cell ? [looking(copyCell(cell), look)] : []
  }
  const count = isExpanded ? fields.length : shownFields(fields.length)

  const hasMeta = Boolean(roles.meta && facts[roles.meta.at]?.text)
  const head = box('cd-h', [
    ...copy(roles.tick),
    box('cd-t', [...copy(roles.title), ...(hasMeta ? copy(roles.meta, 'cd-m') : [])]),
    ...copy(status, 'cd-s'),
  ])
  const figures = [
    ...(key ? [field(keyLabel ?? key.label, copy(key), isNeutral ? 'cd-k cd-neutral' : 'cd-k')] : []),
    ...fields.slice(0, count).map((column) => field(column.label, copy(column))),
  ]
  const actions = roles.actions.filter((column) => cellOf(column)?.querySelector(CONTROLS))
  card.replaceChildren(
    head,
    ...(figures.length ? [box('cd-f', figures)] : []),
    ...(fields.length > count || (isExpanded && fields.length > shownFields(fields.length))
      ? [moreButton(isExpanded, fields.length - count)]
      : []),
    ...(actions.length
      ? [
          box(
            'cd-a',
            actions.flatMap((column) => copy(column)),
          ),
        ]
      : []),
  )
}

export function field(label: string, content: Node[], look = '') {
  const name = document.createElement('small')
  name.textContent = label || '—'
  return box(look, [name, ...content])
}

export function box(look: string, content: Node[]) {
  const element = document.createElement('div')
  if (look) element.className = look
  element.append(...content)
  return element
}

function looking(element: HTMLElement, look: string) {
  if (look) element.classList.add(look)
  return element
}

function moreButton(isExpanded: boolean, hidden: number) {
  return element(
    html`<button class="btn t s cd-more" type="button" aria-expanded="${isExpanded}">${
      isExpanded ? TAV.t('أقل', 'Less') : html`${TAV.t('المزيد', 'More')} (${hidden})`
    }</button>`,
  )
}

export const element = (markup: Markup) => elements(markup).firstElementChild as HTMLElement

/** A row without columns of its own: the details of the row above, a message, or the heading of a group. */
export function fillWide(line: HTMLElement, row: HTMLTableRowElement) {
  const cells = [...row.cells].filter(isDisplayed)
  const [first, ...others] = cells
  if (row.matches('.rp-dr') || row.querySelector('table')) {
    line.className = 'cd-wide'
    line.replaceChildren(...cells.map(copyCell))
    return
  }
  line.className = `cd-line ${row.className}`
  line.classList.remove('tbl')
  if (first && !others.length && first.matches('.empty')) {
    line.className = 'cd-line empty'
    line.textContent = textOf(first)
    return
  }
  line.replaceChildren(...cells.map(copyCell))
}

/** A total names each of its figures by its column. */
export function fillTotal(line: HTMLElement, row: HTMLTableRowElement, { columns }: CardModel) {
  line.className = 'cd-line cd-sum'
  const [first, ...others] = row.cells
  const name = document.createElement('b')
  name.textContent = textOf(first) || TAV.t('الإجمالي', 'Total')
  let at = (first?.colSpan ?? 1) - 1
  const figures = others.flatMap((cell) => {
    at += cell.colSpan
    const column = columns[at]
    return column?.isShown && !cell.hidden && textOf(cell) ? [field(column.label, [copyCell(cell)])] : []
  })
  line.replaceChildren(name, ...figures)
}
