// The stock screen's list of batches, where expired ones are written off.
import { timers } from '../../cloud/timers.ts'
import { draw } from '../../draw.ts'
import { html, ico, ltr, type Markup } from '../../markup.ts'
import { allowed } from '../../shell/capability.ts'
import { on } from '../../shell/dispatch.ts'
import { offer } from '../../shell/offer.ts'
import { worded } from '../../shell/screens.ts'
import { num, num2 } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { BatchRow } from '../branches/branches.rules.ts'
import { growingList } from '../core/growing-list.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { createSearchPace } from '../counter/search-pace.rules.ts'
import { type BatchFilter, countBatches, createBatchSearch, passes } from './batch-list.rules.ts'
import type { Disposals } from './disposals.rules.ts'

/**
 * Adds DISPOSALS to the type of the page shell. The value itself is handed over by offer in
 * addBatchList.
 */
declare module '../../shell/ph.ts' {
  interface PageShell extends Pick<Disposals, 'DISPOSALS'> {}
}

/**
 * The buttons stand in this order, and each key must also be a key of what countBatches answers,
 * since its count is looked up by it. The ranges in days overlap: a batch with 20 days left counts
 * under 30, 90 and 180.
 */
const FILTERS: [filter: BatchFilter, label: Pair][] = [
  ['all', ['الكل', 'All']],
  ['expired', ['منتهية', 'Expired']],
  ['30', ['خلال 30 يوماً', 'Within 30 days']],
  ['90', ['خلال 90 يوماً', 'Within 90 days']],
  ['180', ['خلال 180 يوماً', 'Within 180 days']],
]

/** In days. */
const SOON = 90
/**
 * Must stay below SOON, or the milder badge would never show.
 */
const VERY_SOON = 30

/**
 * Set by addBatchList together with the search, so that must run before anything is drawn.
 */
let model: Model
let search: ReturnType<typeof createBatchSearch>
let filter: BatchFilter = 'all'
/**
 * The batches as the last renderBatches took them. A key or another filter goes through these
 * again without gathering them anew.
 */
let all: BatchRow[] = []
/**
 * Those of them that pass both the filter and the search, in the same order.
 */
let found: BatchRow[] = []
let counts = countBatches([])

const parts =
  () => html`<div class="seg"><button type="button" class="active" data-tabgo="invb:bat">${worded(['التشغيلات', 'Batches'])}</button><button
  type="button" data-tabgo="invb:waste">${worded(['سجل الإتلاف', 'Write-offs'])}</button></div>`

/**
 * Only the frame: findBatches fills the filter buttons and the rows. The buttons that switch
 * between batches and write-offs are made only when there is a second panel to switch to.
 */
export const batchListPanel = (writeOffs?: Markup) => html`
  <div class="inv-q"><label class="in l">${ico('search')}<input id="batQ" type="search" autocomplete="off" dir="auto"
    data-ar-ph="ابحث باسم الصنف أو رقم التشغيلة…" data-en-ph="Search by item name or batch number…"></label></div>
  <div class="fbar"><div class="seg" id="batF" data-tabonly="invb:bat"></div><span class="sp"></span>${writeOffs && parts()}</div>
  <div class="tbl-wrap panel active" data-panel="invb:bat" id="batList"><table class="tbl cu-skip" data-cd="off"><thead><tr>
    <th>${worded(['الصنف', 'Item'])}</th><th>${worded(['التشغيلة', 'Batch'])}</th><th class="num">${worded(['الصلاحية', 'Expiry'])}</th>
    <th class="num">${worded(['الأيام المتبقية', 'Days left'])}</th><th class="num">${worded(['العلب', 'Packs'])}</th>
    <th class="num" data-cap="cost">${worded(['القيمة بالكلفة (د.ع)', 'Value at cost (IQD)'])}</th><th></th></tr></thead>
    <tbody id="batRows"></tbody></table></div>${writeOffs}`

/**
 * Connects the list with the model and the page. The handlers name attributes rather than
 * elements, because the buttons for filters and write-offs are drawn again with each search.
 */
export function addBatchList(theModel: Model) {
  model = theModel
  search = createBatchSearch(model.items)
  offer({ DISPOSALS: model.disposals.DISPOSALS })
  on({
    typing: [['#batQ', createSearchPace(timers, findBatches).follow]],
    actions: [
      [
        '[data-bat-f]',
        ({ dataset }) => {
          // The cast holds because the buttons are drawn from FILTERS.
          filter = dataset.batF as BatchFilter
          findBatches()
        },
      ],
      // The next batch moves up under the pointer: a double click must not take it too.
      [
        '[data-writeoff]',
        ({ dataset }, click) =>
          (click as MouseEvent).detail > 1 || writeOff(dataset.writeoff ?? '', dataset.batch ?? ''),
      ],
    ],
  })
  // Either event may bring the list into view; renderBatches finds out for itself whether it did.
  document.addEventListener('tabchange', renderBatches)
  document.addEventListener('viewchange', renderBatches)
}

/** Thousands of batches are gone through only for somebody who looks at them. */
export function renderBatches() {
  if (!PH.shown('inventory') || !PH.tabOn('inv:batches')) return
  all = PH.scBatches()
  counts = countBatches(all)
  // Must come before findBatches, which would otherwise search the names remembered from the last
  // time.
  search.forget()
  findBatches()
}

/** What a key in the search asks for. */
function findBatches() {
  // Read from the field each time, so that a redraw after a sale or a write-off keeps what was
  // typed.
  const typed = (PH.$('#batQ') as HTMLInputElement).value
  const matches = search.matching(typed)
  // The counts on the buttons come from all batches, not from these: typing leaves them as they
  // are.
  found = all.filter(({ d, b, dl }) => passes(dl, filter) && matches(d, b.no))
  draw(
    PH.$('#batF') as Element,
    html`${FILTERS.map(
      ([each, label]) =>
        html`<button type="button" class="${each === filter && 'active'}" aria-pressed="${each === filter}" data-bat-f="${each}">${PH.T(label)}
        <span class="n ${each === 'expired' && counts.expired > 0 && 'bad'}">${num(counts[each])}</span></button>`,
    )}`,
  )
  // Tells the list what was asked for. A redraw with the same filter, text and scope gives the
  // same string, while a change of any of them gives another.
  list.draw(JSON.stringify([filter, typed, PH.scope]))
}

/**
 * Draws no more rows than it is told to, but answers how many were found, so that the list can
 * tell whether more are left.
 */
const list = growingList(
  () => PH.$('#batList') as Element,
  (most) => {
    // Spans the seven columns of the head; a column more or less there must change it too.
    const none = html`<tr data-key="none"><td colspan="7"><div class="empty"><b>${TAV.t('لا توجد تشغيلات في هذا النطاق', 'No batches in this range')}</b></div></td></tr>`
    draw(PH.$('#batRows') as Element, html`${found.length ? found.slice(0, most).map(batchRow) : none}`)
    return found.length
  },
)

function batchRow({ d, b, dl, br }: BatchRow): Markup {
  const item = model.items.P[d.id]
  // The quantity is in strips: 25 strips of an item with 10 to the pack are 2.5 packs. An unknown
  // item, or one without a number of strips, counts as 1 to the pack.
  const packs = b.q / (item?.strips || 1)
  const supplier = PH.SUP[item?.sup ?? -1]
  // The branch is named only where several are listed together; otherwise the first entry is false
  // and is filtered out below.
  const details = [PH.scope === 'all' && PH.brShort(br), supplier ? PH.T(supplier) : '—']
  // The branch belongs in the key, since two branches may hold the same batch of an item. The
  // expiry is turned round for reading: 2026-11-09 becomes 09/11/2026.
  return html`<tr data-key="${br}|${d.id}|${b.no}"><td class="two"><b>${PH.title(d)}</b><small>${details.filter(Boolean).join(' · ')}</small></td>
    <td>${ltr(b.no)}</td><td class="num two">${ltr(b.exp.split('-').reverse().join('/'))}${state(dl, b.hold)}</td>
    <td class="num ${dl < 0 && 'low'}">${ltr(num(dl))}</td><td class="num"><b>${num2(packs)}</b></td>
    <td class="num" data-cap="cost">${num(packs * model.items.batCost(d.id, b))}</td><td>${actions({ d, b, dl, br })}</td></tr>`
}

/**
 * The first that applies wins: a batch on hold says so even when it has also expired. Of the rest,
 * 29 days left looks like danger, 30 to 89 like a warning, and from 90 there is no badge.
 */
function state(days: number, isHeld?: boolean) {
  const badge = (look: string, [ar, en]: Pair) =>
    html`<small class="line"><span class="badge ${look}">${TAV.t(ar, en)}</span></small>`
  if (isHeld) return badge('danger', ['موقوفة عن البيع', 'On hold'])
  if (days < 0) return badge('danger', ['منتهية', 'Expired'])
  return days < SOON && badge(days < VERY_SOON ? 'danger' : 'warn', ['تنتهي قريباً', 'Expiring soon'])
}

function actions({ d, b, dl, br }: BatchRow) {
  // Disposals find a batch by item and number alone, without a branch, so a batch from elsewhere
  // gets a hint instead of a button.
  if (br !== PH.HERE) return dl < SOON && html`<small>${TAV.t('تُعالَج في الفرع', 'Handled at the branch')}</small>`
  return (
    dl < 0 &&
    html`<button class="btn s" type="button" data-writeoff="${d.id}" data-batch="${b.no}" data-cap="stock">${TAV.t('إتلاف', 'Write off')}</button>`
  )
}

function writeOff(id: string, no: string) {
  // Asked again here, whatever the button showed when it was drawn.
  if (!allowed('stock')) return
  // Nothing comes back when the batch is gone, empty or not yet expired, for instance because
  // another PC was quicker.
  const disposal = model.disposals.writeOff(id, no)
  if (disposal) PH.live.fast?.()
  // Also when nothing was written off: the row that was clicked may be out of date.
  PH.renderAll()
  if (!disposal) return
  const { batch, loss } = disposal
  const lost = num(loss)
  // The loss would give away the cost, so only those who may see costs are told it.
  TAV.toast(
    PH.can('cost')
      ? TAV.t(`أُتلفت التشغيلة ${batch} — خسارة ${lost} د.ع`, `Batch ${batch} written off — IQD ${lost} lost`)
      : TAV.t(`أُتلفت التشغيلة ${batch}`, `Batch ${batch} written off`),
  )
}
