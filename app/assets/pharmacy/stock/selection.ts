// The ticks of the stock list, and the bar that acts on the ticked items in place of the filters.
import { draw } from '../../draw.ts'
import { addForm } from '../../forms/form.ts'
import { html, ico, type Markup } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { offer } from '../../shell/offer.ts'
import { worded } from '../../shell/screens.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type {} from '../barcodes/barcodes.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { createSelection } from './selection.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** The ticked items of the stock list. */
    invSel: Record<string, boolean>
    renderInvSelection(): void
  }
}

/**
 * Set by addSelection, as are the two below; nothing here that reads the ticks works before it has
 * run.
 */
let selection: ReturnType<typeof createSelection>
let askToDelete: (ids: readonly string[]) => void
/** The items that the list finds, drawn or not. */
let listed: () => string[]

/**
 * Asked anew at each use, since the branch in view can change: only this PC's own branch can be
 * edited, and only with the right to the catalogue.
 */
export const mayEditCatalogue = () => PH.scope === PH.HERE && PH.can('catalog')

export const selectionBar = () => html`<div class="fbar" id="invSelBar" hidden></div>`

export const tickOfAll = (): Markup =>
  html`<th class="tick"><input class="ck" type="checkbox" id="invSelAll" aria-label="${TAV.t('تحديد الكل', 'Select all')}"></th>`

/**
 * Reads the shared ticks, so a row that is drawn again after a filter or a full redraw comes back
 * ticked.
 */
export const tickOf = (id: string, name: string): Markup =>
  html`<td class="tick"><input class="ck" type="checkbox" data-inv-sel="${id}" aria-label="${TAV.t('تحديد', 'Select')} ${name}" ${PH.invSel[id] && 'checked'}></td>`

/**
 * Joins the ticks to the page: the rules get the items and branches, the page shell gets the ticks
 * and the redraw of the bar, and the list's boxes and the bar's buttons get their handlers.
 * `found` is kept as a function, so "select all" takes what the list finds at the time of the
 * click.
 */
export function addSelection({ items, branches }: Model, found: () => string[]) {
  listed = found
  selection = createSelection({ items, branches, mayEdit: mayEditCatalogue })
  offer({ invSel: selection.invSel, renderInvSelection })
  askToDelete = addForm('invdel', deletion)
  on({
    choices: [
      ['[data-inv-sel]', ({ dataset, checked }) => select([dataset.invSel ?? ''], checked)],
      ['#invSelAll', ({ checked }) => select(listed(), checked)],
    ],
    actions: [
      ['#invSelPrint, #invLabels', (button) => void printSelected(button as HTMLButtonElement)],
      ['#invSelDelete', invDeletePrompt],
      ['#invSelClear', clear],
    ],
  })
}

/**
 * The ids may include items that aren't drawn, so the ticks are changed first and each drawn box
 * and its row are then set from them. The list itself isn't drawn again.
 */
function select(ids: readonly string[], isOn: boolean) {
  selection.select(ids, isOn)
  for (const box of PH.$$<HTMLInputElement>('[data-inv-sel]')) {
    box.checked = !!selection.invSel[box.dataset.invSel ?? '']
    box.closest('tr')?.classList.toggle('sel', box.checked)
  }
  renderInvSelection()
}

function clear() {
  // Goes over the raw keys rather than selected(), which leaves out items deleted meanwhile; their
  // ticks would otherwise remain.
  selection.select(Object.keys(selection.invSel), false)
  PH.renderAll()
}

/**
 * Brings the bar and the "select all" box in line with the ticks. Either may be absent from the
 * page, and then its part is skipped.
 */
function renderInvSelection() {
  const bar = PH.$('#invSelBar')
  if (!bar) return
  const ids = selection.selected()
  bar.hidden = !ids.length
  if (ids.length) draw(bar, barOf(ids.length))
  const all = PH.$<HTMLInputElement>('#invSelAll')
  if (!all) return
  // With nothing ticked the list needn't be searched, and the box ends up empty.
  const found = ids.length ? listed() : []
  const ticked = found.filter((id) => selection.invSel[id]).length
  // Counts only what the list finds now, while the bar counts ticks hidden by a filter too. With 5
  // found and 2 of them ticked the box is half set, with 5 of 5 it is ticked. The test above zero
  // keeps it empty when nothing is found.
  all.checked = ticked > 0 && ticked === found.length
  all.indeterminate = ticked > 0 && ticked < found.length
}

const barOf = (count: number) => html`
  <b role="status">${TAV.t('المحدد:', 'Selected:')} ${PH.count(count, 'item')}</b><span class="sp"></span>
  <button class="btn" type="button" id="invSelPrint" data-cap="catalog">${ico('printer')}${worded(['طباعة الباركود', 'Print barcodes'])}</button>
  ${mayEditCatalogue() && html`<button class="btn" type="button" id="invSelDelete">${ico('trash-2')}${worded(['حذف المحدد', 'Delete selected'])}</button>`}
  <button class="btn q" type="button" id="invSelClear">${worded(['إلغاء التحديد', 'Clear'])}</button>`

/**
 * Also serves a button outside the bar, which can be pressed with nothing ticked; hence the hint.
 */
async function printSelected(button: HTMLButtonElement) {
  if (!PH.can('catalog')) return
  const ids = selection.selected()
  if (!ids.length) {
    const none = TAV.t('حدّد الأصناف التي تريد طباعة باركودها', 'Select the items whose barcodes you want to print')
    TAV.toast(none, 'info')
    return
  }
  // Keeps a second click from starting another print; the button comes back even when printing
  // fails.
  button.disabled = true
  const isPrinted = await PH.printLabels(ids).finally(() => {
    button.disabled = false
  })
  // The ticks stay when nothing was printed, so the user can try again.
  if (!isPrinted) return
  selection.select(ids, false)
  PH.renderAll()
}

/**
 * Checks the right again at the click, as the bar may have been drawn before the branch in view
 * changed.
 */
function invDeletePrompt() {
  const ids = selection.selected()
  if (ids.length && mayEditCatalogue()) askToDelete(ids)
}

/**
 * Builds the dialog from what may be deleted at this moment. With 5 ticked and 2 deletable it
 * announces 2 items and adds why the others stay; with none it says so and can't be submitted.
 */
function deletion(ids: readonly string[] = selection.selected()) {
  const offered = selection.deletableItems(ids)
  return {
    title: ['حذف الأصناف المحددة', 'Delete selected items'] satisfies Pair,
    fields: {},
    body: () => html`<p>${offered.length ? html`${worded(LEAVES)} <b>${PH.count(offered.length, 'item')}</b>` : worded(NONE)}</p>
      ${offered.length < ids.length && html`<p class="msg">${worded(STAYS)}</p>`}`,
    isReady: () => offered.length > 0,
    submit: ['حذف', 'Delete'] satisfies Pair,
    cap: 'catalog',
    // Passes on the list that the user was shown, not a new one, so nothing is deleted that the
    // dialog didn't count.
    act: () => invDeleteSelected(ids, offered),
  }
}

/**
 * Stock may have come in while the dialog was open. The removal then changes nothing, and the
 * dialog opens again for all the ids first asked about, with a new count. On success only the
 * deleted items lose their ticks; those that had to stay remain ticked.
 */
function invDeleteSelected(ids: readonly string[], offered: readonly string[]) {
  if (!selection.remove(offered)) {
    askToDelete(ids)
    return { refusal: 'told' as const }
  }
  PH.live?.fast?.()
  const count = PH.count(offered.length, 'item')
  return { told: [`حُذف من قائمة المخزون: ${count}`, `Deleted from the inventory list: ${count}`] satisfies Pair }
}

const LEAVES: Pair = ['أصناف ستُحذف من قائمة المخزون:', 'Items to delete from the inventory list:']
const NONE: Pair = ['لا يمكن حذف أي من الأصناف المحددة', 'None of the selected items can be deleted']
const STAYS: Pair = [
  'الأصناف التي لها رصيد أو طلب شراء أو تحويل مفتوح تبقى في المخزون.',
  'Items with a stock balance or an open purchase order or transfer stay in inventory.',
]
