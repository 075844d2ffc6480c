// Above the cards: what the head of the table offers.
import { html, ico, type Markup } from '../markup.ts'
import { box, type CardModel, element } from './card.ts'
import { changesOf } from './changes.ts'
import { copyCell, link, remake } from './copies.ts'
import { headOf } from './read.ts'
import { gearOf } from './tools.ts'

/**
 * A head cell counts as sortable by any one of these marks. The list of columns and `chooseSort`
 * rely on a click on such a cell to do the sorting.
 */
const SORTABLE = '[data-rp-sort], [data-sort], .srt'
const SORTED = '.on, [aria-sort]:not([aria-sort="none"])'

interface Bar {
  element: HTMLElement
  head?: Element
  state: string
}

/**
 * Held weakly by the table, so a bar goes when its table does.
 */
const bars = new WeakMap<HTMLTableElement, Bar>()

/**
 * Answers the same element for a table each time and redraws only its content, so the grid can
 * leave the bar in its place.
 */
export function barOf(table: HTMLTableElement, model: CardModel) {
  const bar = bars.get(table) ?? { element: box('cd-bar', []), state: '' }
  bars.set(table, bar)
  const head = table.tHead?.rows[0]
  const state = `${TAV.lang} ${head && changesOf(head)} ${JSON.stringify(model.columns)}`
  // The head row itself is compared besides the text, because a replaced row could produce the
  // same text while the bar's buttons still belong to the old one.
  if (bar.state !== state || bar.head !== head) {
    Object.assign(bar, { state, head })
    remake(bar.element, () => bar.element.replaceChildren(...contentOf(table, model)))
  }
  return bar.element
}

function contentOf(table: HTMLTableElement, { columns, roles }: CardModel) {
  const head = headOf(table)
  const content: HTMLElement[] = []
  // The role may be missing, and its head cell may hold no checkbox; in both cases there is no
  // "Select all".
  const tick = roles.tick && head[roles.tick.at]
  if (tick?.querySelector('input[type="checkbox"]')) {
    const all = copyCell(tick)
    all.append(TAV.t('تحديد الكل', 'Select all'))
    all.classList.add('check')
    content.push(all)
  }
  const sortable = columns.filter(({ at, isShown }) => isShown && head[at]?.matches(SORTABLE))
  const sorted = sortable.find(({ at }) => head[at]?.matches(SORTED))
  if (sortable.length) {
    const choice = (value: unknown, label: string, isOn: boolean) =>
      html`<option value="${value}" ${isOn && 'selected'}>${label}</option>`
    content.push(
      element(html`<select class="in s cd-sort" aria-label="${TAV.t('ترتيب حسب', 'Sort by')}">
        ${!sorted && choice('', TAV.t('ترتيب حسب…', 'Sort by…'), true)}
        ${sortable.map((column) => choice(column.at, column.label || '—', column === sorted))}</select>`),
    )
  }
  const sortedHead = sorted && head[sorted.at]
  if (sortedHead) {
    const reverse = button(TAV.t('عكس الترتيب', 'Reverse the order'), arrowOf(sortedHead))
    link(reverse, sortedHead)
    content.push(reverse)
  }
  content.push(box('sp', []))
  content.push(
    element(html`<button class="btn q i s cd-tg" type="button" data-cd-to="table" title="${TAV.t('عرض كجدول', 'Show as a table')}"
      aria-label="${TAV.t('عرض كجدول', 'Show as a table')}">${ico('table-2')}</button>`),
  )
  const gear = gearOf(table)
  // The gear is mirrored only if it stands inside the table's head. `contains(null)` is false, so
  // a table without a gear gets no mirror either.
  if (table.tHead?.contains(gear)) {
    const mirror = button(gear.title, ico('columns-3'))
    mirror.dataset.cuTbl = ''
    link(mirror, gear)
    content.push(mirror)
  }
  return content
}

/**
 * The content is only an icon, so the name is given twice: as the tooltip and for screen readers.
 */
function button(name: string, content: Markup) {
  return element(html`<button class="btn q i s" type="button" title="${name}" aria-label="${name}">${content}</button>`)
}

/** The page's font has no arrows. */
function arrowOf(head: Element) {
  // Reads the direction from `aria-sort` or from an arrow in the `.ar` element. A cell with "▲"
  // and no `aria-sort` gives `arrow-up`; one with neither gives the double arrow.
  const direction = head.ariaSort ?? ''
  const text = head.querySelector('.ar')?.textContent ?? ''
  if (direction === 'descending' || /[↓▼▾]/.test(text)) return ico('arrow-down')
  return direction === 'ascending' || /[↑▲▴]/.test(text) ? ico('arrow-up') : ico('arrow-up-down')
}

/** Sorts by the column that the list names. */
export function chooseSort(choice: HTMLSelectElement, table: HTMLTableElement) {
  // The value is a column's place as text. "0" is a filled string and so truthy, which keeps the
  // first column selectable; only '' does nothing.
  if (choice.value) headOf(table)[Number(choice.value)]?.click()
}
