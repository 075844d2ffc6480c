// What stands on the card of one row, and on the lines between cards.
import { elements } from '../draw.ts'
import { html, type Markup } from '../markup.ts'
import { type CardCell, cardLayout, shownFields, type TransferWords } from './card.rules.ts'
import type { Column, Roles } from './columns.rules.ts'
import { copyCell } from './copies.ts'
import { BADGE, textOf } from './read.ts'

export interface CardModel {
  columns: Column[]
  roles: Roles
  transfer: TransferWords
}

/**
 * The kinds hold the names in both languages, because `flatMap` opens each pair: three known kinds
 * give six words. A row is thus recognised whichever language its kind is written in. Without
 * `PH.book` the list is empty, and only a row with money both in and out counts as a transfer.
 */
export function transferWords(): TransferWords {
  const { KIND } = (PH as { book?: { KIND?: Partial<Record<string, [ar: string, en: string]>> } }).book ?? {}
  return {
    transfer: TAV.t('تحويل', 'Transfer'),
    kinds: ['xfer', 'float', 'deposit'].flatMap((kind) => KIND?.[kind] ?? []),
  }
}

const CONTROLS = 'button, a, input, select'

/**
 * Reads every cell first, lets `cardLayout` decide what goes where, and then replaces the whole
 * content of the card with copies. The row itself stays as it is.
 */
export function fillCard(card: HTMLElement, row: HTMLTableRowElement, model: CardModel, isExpanded: boolean) {
  const { roles } = model
  // Hidden cells are included, so that `column.at` means the same place in `facts` as in
  // `row.cells`.
  const facts: CardCell[] = Array.from(row.cells, (cell) => ({
    text: textOf(cell),
    hasMark: Boolean(cell.querySelector(`input, select, ${BADGE}`)),
  }))
  const { key, keyLabel, isNeutral, status, fields } = cardLayout(roles, facts, model.transfer)
  const cellOf = (column?: Column) => (column && row.cells[column.at]) ?? undefined
  // Answers a list of one or none, so that a missing column or cell simply vanishes when the list
  // is spread.
  const copy = (column: Column | undefined, look = '') => {
    const cell = cellOf(column)
    return cell ? [looking(copyCell(cell), look)] : []
  }
  // Six fields all show. With eight, `shownFields` gives 5 and the button says "More (3)", so it
  // never stands for a single field.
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
  // `classList.add('')` throws, so an empty look has to be skipped.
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
  // Columns that are switched off in the table are left out here too.
  const cells = [...row.cells].filter((cell) => !cell.hidden)
  const [first, ...others] = cells
  if (row.matches('.rp-dr') || row.querySelector('table')) {
    line.className = 'cd-wide'
    line.replaceChildren(...cells.map(copyCell))
    return
  }
  // The row's own classes are carried over to the line, unlike for details above, which get
  // `cd-wide` alone.
  line.className = `cd-line ${row.className}`
  // A message is a single visible cell marked `empty`; only its text is taken, not a copy of the
  // cell.
  if (first && !others.length && first.matches('.empty')) {
    line.className = 'cd-line empty'
    line.textContent = textOf(first)
    return
  }
  line.replaceChildren(...cells.map(copyCell))
}

/** A total names each of its figures by its column. A cell that spans columns belongs to the last of them. */
export function fillTotal(line: HTMLElement, row: HTMLTableRowElement, { columns }: CardModel) {
  line.className = 'cd-line cd-sum'
  let next = 0
  const cells = Array.from(row.cells, (cell) => {
    // Counts columns, not cells. If the first cell spans three, `next` is 3 and the cell belongs
    // to column 2; a single cell after it belongs to column 3. The filter must come afterwards,
    // since a cell that is left out still takes up its columns.
    next += cell.colSpan
    return { cell, column: columns[next - 1] }
  }).filter(({ cell, column }) => column?.isShown && !cell.hidden && textOf(cell))
  const name = document.createElement('b')
  // The name may stand after an empty cell below the ticks.
  name.textContent = cells[0]?.column?.isNumeric
    ? TAV.t('الإجمالي', 'Total')
    : textOf(cells.shift()?.cell) || TAV.t('الإجمالي', 'Total')
  line.replaceChildren(name, ...cells.map(({ cell, column }) => field(column?.label ?? '', [copyCell(cell)])))
}
