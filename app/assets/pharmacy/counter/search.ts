// The counter's search: a typed name or a scanned barcode finds items, Enter puts the selected one into the basket.
import { timers } from '../../cloud/timers.ts'
import { draw } from '../../draw.ts'
import type { Hit } from '../../item-search/item-search.rules.ts'
import { html, ico, type Markup } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import type { DrugRow, StockRecord } from '../stock/items.rules.ts'
import { expiry } from './basket.ts'
import { counterListens } from './keys.ts'
import { counter } from './model.ts'
import { say } from './say.ts'
import { readScanner } from './scanner.ts'
import { createSearchPace } from './search-pace.rules.ts'

const MOST = 6

let hits: Hit<DrugRow>[] = []
/** The item that the person highlighted. */
let marked: string | undefined
const pace = createSearchPace(timers, search)

export const searchField = () => PH.$('#posSearch') as HTMLInputElement

export function addSearch() {
  on({
    typing: [['#posSearch', pace.follow]],
    actions: [
      ['[data-hit]', ({ dataset }) => take(dataset.hit ?? '')],
      ['[data-act="searchclear"]', () => clearSearch(true)],
    ],
  })
  searchField().addEventListener('keydown', readKey)
  document.addEventListener('keydown', leadLetter)
  readScanner(searchField, takeCode)
}

export function clearSearch(focus = false) {
  searchField().value = ''
  pace.stop()
  search()
  if (focus) searchField().focus()
}

/** Puts the item into the basket. What found no room there stays in the search, selected. */
export function take(id: string) {
  const { refusal, told } = PH.add(id)
  say(refusal ?? told)
  PH.renderPOS()
  if (!searchField().value) return
  if (refusal) selectText()
  else clearSearch(true)
}

/** Whoever still has a text in the search may take it for sold: says so, and answers whether there is one. */
export function tellUnsold() {
  const text = searchField().value.trim()
  if (!text) return false
  say([`«${text}» ليس في السلة؛ Esc يحذفه`, `“${text}” is not in the basket; Esc removes it`])
  selectText()
  return true
}

function selectText() {
  searchField().focus()
  searchField().select()
}

/** A letter typed on a button or among digits begins the name of the next medicine. */
function leadLetter({ key, target, ctrlKey, metaKey, altKey }: KeyboardEvent) {
  // One key of Arabic keyboards types two letters.
  if (!/^(\p{L}|\p{Script=Arabic}+)$/u.test(key) || ctrlKey || metaKey || altKey || !counterListens()) return
  const isElsewhere = (target as Element).closest('.view:not(#v-pos)')
  if (!isElsewhere && !(target as Element).matches(TEXTS)) searchField().focus()
}

const TEXTS = 'input:not([inputmode="numeric"]), textarea, select'

function search() {
  marked = undefined
  const typed = searchField().value
  hits = typed.trim() ? PH.searchItems(typed).slice(0, MOST) : []
  renderResults()
}

/** What Enter adds: the highlighted item, else the first when it is certain. */
function selected() {
  const [first] = hits
  if (marked) return hits.find(({ item }) => item.id === marked)?.item
  return first?.auto ? first.item : undefined
}

function readKey(event: KeyboardEvent) {
  if (event.isComposing) return
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
  if (step || event.key === 'Enter') pace.catchUp()
  if (event.key === 'Enter') {
    event.preventDefault()
    const item = selected()
    if (item && !event.repeat) take(item.id)
  } else if (event.key === 'Escape') clearSearch()
  else if (step && hits.length) {
    event.preventDefault()
    mark(step)
  }
}

/** Moves the highlight, around the end. */
function mark(step: number) {
  const at = hits.findIndex(({ item }) => item.id === marked)
  const next = at < 0 && step < 0 ? -1 : (at + step) % hits.length
  marked = hits.at(next)?.item.id
  renderResults()
  PH.$('#posHits [aria-selected="true"]')?.scrollIntoView({ block: 'nearest' })
}

/** An unknown barcode stays in the field, selected, so that the next one takes its place. */
function takeCode(code: string) {
  searchField().value = code
  pace.stop()
  search()
  const item = selected()
  if (item) return take(item.id)
  selectText()
}

export function renderResults() {
  const typed = searchField().value
  const isOpen = typed.trim() !== ''
  const list = PH.$('#posHits') as HTMLElement
  const clear = PH.$('[data-act="searchclear"]') as HTMLElement
  const chosen = selected()
  list.hidden = !isOpen
  list.role = hits.length ? 'listbox' : 'status' // a list box has options alone
  clear.hidden = !typed
  searchField().ariaExpanded = String(isOpen)
  searchField().setAttribute('aria-activedescendant', chosen ? `hit-${chosen.id}` : '')
  draw(list, isOpen ? results(chosen) : html``)
}

function results(chosen: DrugRow | undefined): Markup {
  const [first] = hits
  if (!first) {
    return html`<div class="empty" data-key="none"><b>${TAV.t('لا توجد نتائج', 'No results')}</b>
      <button class="btn t" type="button" data-act="other">${TAV.t('بيع كصنف غير مدرج', 'Sell as an unlisted item')}</button></div>`
  }
  return html`${!first.auto && html`<div class="hint" data-key="hint">${hint(first.fuzzy)}</div>`}${hits.map(({ item }) => result(item, item === chosen))}`
}

/** Stands above results of which none is certain. */
const hint = (isSimilar: boolean) =>
  isSimilar
    ? TAV.t('نتائج قريبة من الاسم المكتوب. اختر الصنف لإضافته.', 'Similar names found. Choose the item to add it.')
    : TAV.t('اختر الصنف أو امسح الباركود كاملاً.', 'Choose an item or scan the full barcode.')

function result(row: DrugRow, isChosen: boolean) {
  const item = PH.P[row.id] as StockRecord
  const place = item.loc !== '—' && html` · ${PH.locTxt(item)}`
  return html`<div class="hit" role="option" id="hit-${row.id}" data-key="${row.id}" data-hit="${row.id}" aria-selected="${isChosen}">
    <span class="name"><b>${PH.title(row)}</b><small>${PH.pn(row)} · ${row.form[TAV.lang]}${place}</small></span>
    ${available(row.id, item)}
    <span class="price num">${PH.num(counter.packPrice(row.id))}</span>
    <span class="enter">${isChosen && html`<kbd>Enter</kbd>`}</span>
  </div>`
}

function available(id: string, { min }: StockRecord) {
  const [first] = PH.sellable(id)
  if (!first) {
    const names = (PH.BRANCHES ?? [])
      .filter((branch) => branch.id !== PH.HERE && PH.qtyIn(branch.id, id) > 0)
      .map(({ short }) => PH.T(short))
    return html`<span class="left"><span class="badge danger s">${TAV.t('غير متوفر', 'Out of stock')}</span>
      ${names.length > 0 && html`<small>${names.join(TAV.t('، ', ', '))}</small>`}</span><time></time>`
  }
  const packs = PH.packs(id)
  const stock = html`${TAV.t('المخزون', 'Stock')} <b>${PH.num(packs)}</b>`
  return html`<span class="left">${packs < min ? html`<span class="badge warn s">${ico('triangle-alert')}<span>${stock}</span></span>` : stock}</span>
    <time>${expiry(first.exp)}</time>`
}
