// What an account's pharmacy has recorded of its stock, to look up: movements, write-offs and what a pack holds.
import { draw } from '../../draw.ts'
import { html, ico, ltr, type Markup } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import type { TabKey } from '../../shell/ph.ts'
import { type Tab, worded } from '../../shell/screens.ts'
import { num, num2 } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { growingList } from '../core/growing-list.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import type { StockEvent } from '../counter/journal.rules.ts'
import { createBatchSearch, createNumberTest } from './batch-list.rules.ts'
import type { Disposal } from './disposals.rules.ts'
import type { DrugRow } from './items.rules.ts'

/**
 * drawMovements draws at most this many rows. The note beside the search appears only above it, so
 * 100 matches show no note and 141 show "First 100 results of 141".
 */
const MOST_MOVEMENTS = 100

/**
 * The keys are the type values of journal events. A type that isn't listed here is still shown,
 * because movementRow falls back to OTHER.
 */
const TYPES: Record<string, Pair> = {
  sale: ['بيع', 'Sale'],
  return: ['مرتجع زبون', 'Customer return'],
  receive: ['شراء', 'Purchase'],
  stocktake: ['تسوية جرد', 'Stock-take adjustment'],
  writeoff: ['إتلاف', 'Write-off'],
  expire: ['منتهية', 'Expired'],
  transfer: ['تحويل', 'Transfer'],
  supreturn: ['إرجاع للمورّد', 'Supplier return'],
}
const OTHER: Pair = ['حركة أخرى', 'Other movement']

const ITEM: Pair = ['الصنف', 'Item']
const PACKS: Pair = ['العلب', 'Packs']

/**
 * The look becomes the heading's class and the cap its data-cap. Body cells don't inherit either,
 * so the row functions below must repeat them.
 */
type Column = [label: Pair, look?: 'num', cap?: string]

/**
 * Gives an empty table. drawRows later finds its body through the id, so the id here and the one
 * passed to drawRows must be the same.
 */
const list = (id: string, columns: Column[], panel?: TabKey) =>
  html`<div class="tbl-wrap ${panel && 'panel'}" ${panel && html`data-panel="${panel}"`} id="${id}"><table class="tbl cu-skip" data-cd="off"><thead><tr>${columns.map(
    ([label, look, cap]) => html`<th class="${look}" ${cap && html`data-cap="${cap}"`}>${worded(label)}</th>`,
  )}</tr></thead><tbody></tbody></table></div>`

const movements = () => html`
  <div class="inv-q"><label class="in l">${ico('search')}<input id="scQ" type="search" autocomplete="off" dir="auto"
    data-ar-ph="ابحث بالصنف أو المرجع" data-en-ph="Search by item or reference"><small id="scCount" role="status"></small></label></div>
  ${list('scMoves', [[['التاريخ', 'Date']], [ITEM], [['النوع', 'Type']], [['المرجع', 'Reference']], [PACKS, 'num'], [['سجّله', 'By']]])}`

/**
 * Exported apart from recordTabs because it stands inside the batches tab, as the panel
 * invb:waste, and not in a tab of its own.
 */
export const writeOffsList = () =>
  list(
    'scWaste',
    [[ITEM], [['التشغيلة', 'Batch']], [PACKS, 'num'], [['الخسارة (د.ع)', 'Loss (IQD)'], 'num', 'cost']],
    'invb:waste',
  )

export const recordTabs = (): Tab[] => [
  ['move', '', ['حركة المنتجات', 'Product movement'], movements()],
  [
    'pack',
    '',
    ['تعبئة الأدوية', 'Pack units'],
    list('scPacks', [[ITEM], [['الباركود', 'Barcode']], [['الأشرطة في العلبة', 'Strips per pack'], 'num']]),
  ],
]

/**
 * Both are set by addStockRecords. The functions below read them without a check, so nothing here
 * may draw before it has run.
 */
let model: Model
let search: ReturnType<typeof createBatchSearch>

export function addStockRecords(theModel: Model) {
  model = theModel
  search = createBatchSearch(model.items)
  on({ typing: [['#scQ', drawMovements]] })
  // It stands above the batches and the write-offs.
  PH.$('#batQ')?.addEventListener('input', drawWriteOffs)
  // renderRecords skips the tabs that aren't open, so opening a tab or the screen has to draw
  // again.
  document.addEventListener('tabchange', renderRecords)
  document.addEventListener('viewchange', renderRecords)
}

export function renderRecords() {
  if (!PH.shown('inventory')) return
  // Movements and write-offs both filter through this one search, so it is told to forget before
  // either is drawn from changed items.
  search.forget()
  const lists: [key: TabKey, show: () => void][] = [
    ['inv:move', drawMovements],
    ['invb:waste', drawWriteOffs],
    ['inv:pack', () => packs.draw(PH.scope)],
  ]
  for (const [key, show] of lists) if (PH.tabOn(key)) show()
}

/** Other branches' records aren't on this PC. */
const ofHere = <Row>(rows: readonly Row[]) => (PH.scope === PH.HERE ? rows : [])

/**
 * The one row of an empty list spans six columns, as many as the widest table here, the movements,
 * has.
 */
function drawRows(id: string, rows: Markup[]) {
  const none = html`<tr data-key="none"><td colspan="6"><div class="empty"><b>${TAV.t('لا سجلات في هذا النطاق', 'No records in this scope')}</b></div></td></tr>`
  draw(PH.$(`#${id} tbody`) as Element, html`${rows.length ? rows : none}`)
}

/**
 * The callback gets how many rows to show and returns how many there are. Markup is built just for
 * the rows shown, and the records are read again at each draw.
 */
const growing = <Row>(id: string, all: () => readonly Row[], row: (row: Row) => Markup) =>
  growingList(
    () => PH.$(`#${id}`) as Element,
    (most) => {
      const rows = ofHere(all())
      drawRows(id, rows.slice(0, most).map(row))
      return rows.length
    },
  )

const writeOffs = growing('scWaste', findWriteOffs, writeOffRow)
const packs = growing('scPacks', () => model.items.items(), packRow)

const typedAbove = () => (PH.$('#batQ') as HTMLInputElement).value
/**
 * The text handed over changes with the scope and with what is typed. The packs have no search, so
 * they hand over the scope alone.
 */
const drawWriteOffs = () => writeOffs.draw(`${PH.scope} ${typedAbove()}`)

function findWriteOffs() {
  const matches = search.matching(typedAbove())
  return model.disposals.DISPOSALS.filter(({ id, batch }) => matches(model.items.DB.drug(id), batch))
}

/**
 * A record can outlive its item in the list, and then the id stands in for the name.
 */
function nameOf(id: string) {
  const row = model.items.DB.drug(id)
  return row ? PH.title(row) : html`${id}`
}

/**
 * A missing date or name is dropped before the parts are joined, so a dot stands only between two
 * parts that exist.
 */
function writeOffRow({ id, batch, packs, loss, date, by }: Disposal) {
  const when = [date && PH.when(date), by && PH.T(by)].filter(Boolean)
  return html`<tr><td class="two"><b>${nameOf(id)}</b><small>${when.map((part, i) => html`${i > 0 && ' · '}${part}`)}</small></td><td>${ltr(batch)}</td>
    <td class="num">${num2(packs)}</td><td class="num" data-cap="cost">${num(loss)}</td></tr>`
}

function packRow(row: DrugRow) {
  const { bc, strips } = model.items.P[row.id] ?? {}
  return html`<tr data-key="${row.id}"><td><b>${PH.title(row)}</b></td><td>${bc ? ltr(bc) : '—'}</td><td class="num">${num(strips)}</td></tr>`
}

/** What a key in the search asks for. */
function drawMovements() {
  const typed = (PH.$('#scQ') as HTMLInputElement).value.trim()
  const found = findMovements(typed)
  const most = num(MOST_MOVEMENTS)
  const all = num(found.length)
  const told = TAV.t(`أول ${most} نتيجة من ${all}`, `First ${most} results of ${all}`)
  ;(PH.$('#scCount') as HTMLElement).textContent = found.length > MOST_MOVEMENTS ? told : ''
  drawRows('scMoves', found.slice(0, MOST_MOVEMENTS).map(movementRow))
}

/**
 * Nothing typed gives every movement of this branch. Otherwise a movement is found by its item's
 * name or id, or by its reference.
 */
function findMovements(typed: string) {
  const events = ofHere(model.journal.EVENTS)
  if (!typed) return events
  const matches = search.matching(typed)
  const isNumber = createNumberTest(typed)
  /** A year has many movements of each item. */
  const named = new Map<string, boolean>()
  function isNamed(id: string) {
    // A stored false is an answer too, so only undefined leads to a new search. With 140 sales of
    // one item, its name is tested once.
    let is = named.get(id)
    if (is === undefined) {
      // A movement names no batch here, so the batch part of the search gets an empty text; a
      // written-off batch's number is found through the reference.
      is = isNumber(id) || matches(model.items.DB.drug(id), '')
      named.set(id, is)
    }
    return is
  }
  return events.filter(({ id, ref }) => isNamed(id) || isNumber(ref))
}

function movementRow({ type, id, packs, ref, d, t, by }: StockEvent) {
  // The time is added only to today's movements; older ones show the day alone.
  const day = d ? PH.when(d, d === PH.CLK.iso ? t : undefined) : html`<small>${TAV.t('بلا تاريخ', 'undated')}</small>`
  return html`<tr><td>${day}</td><td><b>${nameOf(id)}</b></td><td>${PH.T(TYPES[type] ?? OTHER)}</td><td>${ref ? ltr(ref) : '—'}</td>
    <td class="num">${ltr(num2(packs).replace('-', '−'))}</td><td>${by ? PH.T(by) : '—'}</td></tr>`
}
