// The counter, where a pharmacy sells: the open sales, the search, the basket, and the panel beside them.
import './counter.css'
import './dialogs.css'
import './payment.css'
import './layout.css'
import './beside.css'
import { beforePaint } from '../../before-paint.ts'
import { html, ico, type Markup } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { offer } from '../../shell/offer.ts'
import { itemOf, worded } from '../../shell/screens.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { afterStart } from '../core/start.ts'
import { isPair } from '../signin/who.rules.ts'
import { arrangeCounter } from './arrange.ts'
import { renderCart, toggleProfit } from './basket.ts'
import { prepareCustomers } from './customer.rules.ts'
import { addCustomerDialog } from './customer-dialog.ts'
import { addDiscount } from './discount.ts'
import { addFinish } from './finish.ts'
import { counterListens, onKey, readKeys } from './keys.ts'
import { addKeysDialog } from './keys-dialog.ts'
import { addLabels } from './labels.ts'
import { counter, openCounter } from './model.ts'
import { addNote } from './note.ts'
import { addPanel, panel, renderPay } from './panel.ts'
import { addQuick, quickBox, renderQuick } from './quick.ts'
import { addReceipt } from './receipt.ts'
import { addSafety } from './safety.ts'
import { renderTabs } from './sale-tabs.ts'
import { say } from './say.ts'
import { addSearch, clearSearch, renderResults, searchField, tellUnsold } from './search.ts'
import { refuseStrayPresses } from './second-press.ts'
import { addUnlistedDialog } from './unlisted.ts'

/**
 * Adds the three drawing functions to the type of the shared shell, so that other modules can call
 * PH.renderPOS() and have it checked.
 */
declare module '../../shell/ph.ts' {
  interface PageShell extends Drawing {}
}

/**
 * Taken from the object itself, so the type can't fall behind what is offered.
 */
type Drawing = typeof drawing

const drawing = { renderPOS, renderQuick, renderPay }

/**
 * Sets up the counter once. The model comes first, and the screen is added before anything looks
 * for its elements: the observer at the end would throw if .pos-main weren't in the page.
 */
export function install(model: Model) {
  openCounter(model)
  offer(drawing)
  readKeys()
  PH.addScreen({
    id: 'pos',
    icon: 'shopping-basket',
    label: ['نقطة البيع', 'Point of sale'],
    cap: 'sales',
    html: screen(),
    render() {
      nameButtons()
      fitHintSoon()
      renderQuick()
      renderResults()
      renderPOS()
    },
  })
  // Puts the point of sale at the top of the side navigation.
  PH.$('.side-nav')?.prepend(itemOf('pos') as Element)
  addSearch()
  addQuick()
  addSafety()
  addPanel()
  addDiscount()
  addCustomerDialog()
  addUnlistedDialog()
  addNote()
  addKeysDialog()
  addReceipt()
  addLabels()
  addFinish(model)
  arrangeCounter()
  followAddress()
  readControls()
  readBasketKeys()
  refuseStrayPresses()
  // The hint depends on the width, which changes without a new drawing when the window or the
  // panel does. The observer also reports once when it starts.
  new ResizeObserver(fitHint).observe(PH.$('.pos-main') as Element)
}

/** The page's address may ask for an empty basket, or a customer's. */
function followAddress() {
  const query = new URLSearchParams(location.search)
  // The listener has to be added before the event fires; afterwards it would never run. The basket
  // is emptied first, so the customer goes onto the sale that is current by then.
  document.addEventListener('DOMContentLoaded', () => {
    if (query.get('cart') === 'empty') counter.startEmpty()
    const customer = query.get('cust') ?? ''
    // An id that isn't among the customers is ignored.
    if (PH.PATIENTS[customer]) PH.sale().pid = customer
  })
  // These only warm up what the first search would otherwise read at once, so they wait until the
  // start is over.
  afterStart.push(() => {
    takeWhileIdle(counter.prepareSearch())
    takeWhileIdle(prepareCustomers(PH.PATIENTS))
  })
}

/**
 * Works through an iterator in the browser's idle time. A step can't be interrupted, so each must
 * be short. When a millisecond or less is left, the same iterator goes on in the next idle period
 * from where it stopped. Example: 45 customers in steps of twenty take three calls of next(), the
 * third of which reports the end.
 */
function takeWhileIdle(steps: Iterator<unknown>) {
  requestIdleCallback((idle) => {
    while (idle.timeRemaining() > 1) if (steps.next().done) return
    takeWhileIdle(steps)
  })
}

/** The open sales, the basket and what it comes to. */
function renderPOS() {
  renderTabs()
  renderCart()
  renderPay()
}

/**
 * The frame of the screen, with its lists and sums empty: the render functions find them by id and
 * fill them. A button does nothing by itself; its data-act or data-dlg attribute is what the click
 * handling looks for, so both have to change together.
 */
const screen = () => html`<div class="ctr fill">
  <section class="pos-main card">
    <div class="pos-top">
      <div class="sale-tabs" id="saleTabs" role="group"></div>
      <button class="btn q" type="button" data-act="safety">${ico('shield-plus')}${worded(['السلامة', 'Safety'])}<kbd>F10</kbd></button>
      ${iconButton('quick', ico('layout-grid'))}
      <button class="btn q i" type="button" data-dlg="keys">${ico('keyboard')}</button>
    </div>
    <div class="pos-find">
      <div class="in l">${ico('search')}<input id="posSearch" type="text" role="combobox" autocomplete="off" spellcheck="false"
          aria-controls="posHits" aria-expanded="false" aria-autocomplete="list">
        ${iconButton('searchclear', ico('x'))}<kbd></kbd></div>
      <div class="hits pop" id="posHits" role="listbox" aria-labelledby="posSearch" hidden></div>
    </div>
    ${quickBox()}
    <div class="safety" id="safetyStrip" role="status" hidden></div>
    <div class="cartc">
      <div class="chead" id="cartHead" aria-hidden="true"></div>
      <ol class="clist" id="cartList"></ol>
    </div>
    <div class="pos-foot">
      <span class="sums" id="cartSums"></span>
      <button class="btn" type="button" data-act="park">${ico('pause')}${worded(['تعليق', 'Hold'])}<kbd></kbd></button>
      ${iconButton('undo', ico('undo-2'), 'تراجع|Undo')}
      ${iconButton('clear', ico('trash-2'))}
      <span class="dcs-mw">
        <button class="btn q i" type="button" id="posMore" data-dcs-more aria-haspopup="menu" aria-expanded="false">${ico('ellipsis')}</button>
        <div class="dcs-menu pop menu" role="menu" popover="manual" hidden>
          ${entry('labels', ico('tag'), ['ملصقات الجرعات', 'Dose labels'])}
          ${entry('note', ico('file-text'), ['ملاحظة على البيع', 'Note on the sale'])}
          ${entry('other', ico('plus'), ['صنف غير مدرج', 'Unlisted item'])}
          ${entry('last', ico('printer'), ['إعادة طباعة آخر إيصال', 'Reprint the last receipt'])}
        </div>
      </span>
    </div>
  </section>
  ${panel()}
</div>`

/**
 * The button shows no text, so its name for a tooltip and a screen reader comes from elsewhere:
 * nameButtons sets it at each rendering of the screen. A label given here holds both languages,
 * divided by a bar.
 */
const iconButton = (act: string, icon: Markup, label?: string) =>
  html`<button class="btn q i" type="button" data-act="${act}" ${label && html`data-cu-l="${label}"`}>${icon}</button>`

const entry = (act: string, icon: Markup, label: Pair) =>
  html`<button type="button" role="menuitem" data-act="${act}" data-dcs-close>${icon}${worded(label)}</button>`

/** Tooltips don't turn with the language by themselves. */
function nameButtons() {
  // A button with only an icon needs an entry here, or it has no name. The selectors are looked up
  // within this screen, and one that finds nothing is skipped.
  const names: [selector: string, ar: string, en: string][] = [
    ['.pos-top [data-act="safety"]', 'السلامة الدوائية (F10)', 'Medication safety (F10)'],
    ['[data-act="quick"]', 'قوائم سريعة', 'Quick lists'],
    ['[data-dlg="keys"]', 'الاختصارات (F1)', 'Shortcuts (F1)'],
    ['[data-act="searchclear"]', 'مسح', 'Clear'],
    ['.pos-foot [data-act="park"]', 'تعليق', 'Hold'],
    ['[data-act="undo"]', 'تراجع عن آخر تغيير في السلة (Ctrl+Z)', 'Undo the last cart change (Ctrl+Z)'],
    ['[data-act="clear"]', 'مسح السلة', 'Clear the cart'],
    ['#posMore', 'المزيد', 'More'],
    ['[data-dock-arrange]', 'ترتيب', 'Arrange'],
    ['[data-quick-by="-1"]', 'السابق', 'Previous'],
    ['[data-quick-by="1"]', 'التالي', 'Next'],
  ]
  for (const [selector, ar, en] of names) {
    const button = PH.$(`#v-pos ${selector}`)
    if (button) button.title = button.ariaLabel = TAV.t(ar, en)
  }
}

const fitHintSoon = beforePaint(fitHint)

/** What the search says of itself, as far as there is room. */
function fitHint() {
  // A hidden screen has a width of zero. Nothing is set then; the observer calls again once the
  // screen has a size.
  const width = PH.$('.pos-main')?.clientWidth
  if (!width) return
  // Up to 420 pixels get the shortest hint, 421 to 640 the middle one, and more the full one.
  const [ar, en] =
    width <= 420
      ? ['دواء أو باركود…', 'Medicine or barcode…']
      : width <= 640
        ? ['ابحث بالاسم أو الباركود…', 'Search by name or barcode…']
        : ['ابحث عن دواء بالاسم، الاسم العلمي، أو الباركود…', 'Search a medicine by name, generic name or barcode…']
  // The field has no visible label, so the hint is its accessible name as well.
  searchField().placeholder = searchField().ariaLabel = TAV.t(ar, en)
}

/**
 * Ties the attributes in the markup to the rules of the counter. The attributes carry the
 * arguments: data-qty="aspirin" with data-by="-1" calls changeQty('aspirin', -1), and the basket
 * is drawn again afterwards.
 */
function readControls() {
  /** Draws what the change did, and tells what it did otherwise. */
  const after = (message?: unknown) => {
    // The rules return a pair only when there is something to tell, so anything else passes
    // silently.
    if (isPair(message)) say(message)
    renderPOS()
  }
  // Attributes are text, while the sales and unlisted lines are addressed by index.
  const number = (text: string | undefined) => Number(text)
  on({
    actions: [
      ['[data-sale]', ({ dataset }) => select(number(dataset.sale))],
      ['[data-sale-x]', ({ dataset }) => after(counter.closeSale(number(dataset.saleX)))],
      ['[data-act="park"]', park],
      ['[data-act="undo"]', () => after(counter.undo())],
      ['[data-act="clear"]', () => after(counter.clearCart())],
      ['[data-act="profit"]', toggleProfit],
      ['[data-qty]', ({ dataset }) => after(counter.changeQty(dataset.qty ?? '', number(dataset.by)))],
      ['[data-unit]', ({ dataset }) => after(counter.setUnit(dataset.of ?? '', dataset.unit as 'pack' | 'strip'))],
      ['[data-rm]', ({ dataset }) => after(counter.removeLine(dataset.rm ?? ''))],
      ['[data-oqty]', ({ dataset }) => after(counter.changeUnlistedQty(number(dataset.oqty), number(dataset.by)))],
      ['[data-orm]', ({ dataset }) => after(counter.removeUnlisted(number(dataset.orm)))],
    ],
    choices: [['[data-batch]', pickBatch]],
  })
  /** The list doesn't keep the focus: the digits of the next scan would choose from it. */
  function pickBatch({ dataset, value }: HTMLInputElement) {
    after(counter.pickBatch(dataset.batch ?? '', value))
    searchField().focus()
  }
  onKey({ search: () => searchField().focus(), hold: park })
  // The close event of a dialog doesn't bubble, so the document hears it only while capturing.
  document.addEventListener('close', keepFocus, true)
}

/** What opened the dialog may be gone by now: the next key is meant for the search. */
function keepFocus({ target }: Event) {
  const focused = document.activeElement
  // When the focused element leaves the page, the browser falls back on the body. The focus may
  // also still be inside the dialog that just closed.
  const isLost = focused === document.body || (target as Element).contains(focused)
  if (isLost && counterListens()) searchField().focus()
}

/**
 * What was typed was meant for the sale before, so the search is cleared along with the change.
 */
function select(index: number) {
  counter.openSale(index)
  clearSearch()
  renderQuick()
  renderPOS()
}

function park() {
  // It would be missing from the sale that somebody comes back for.
  if (tellUnsold()) return
  // A refusal leaves the sale and the search as they are, so the typed text isn't lost.
  const refusal = counter.park()
  if (refusal) return say(refusal)
  clearSearch(true)
  renderQuick()
  renderPOS()
}

const FIELDS = 'input, textarea, select'

/** Keys that mean something in a field stay the field's. The empty search, where the focus mostly is, has no use for them. */
function readBasketKeys() {
  document.addEventListener('keydown', (event) => {
    const { target, key } = event
    // Keys count only while the counter listens.
    if (!counterListens() || !(target instanceof Element)) return
    if (target.matches(FIELDS) && (target !== searchField() || searchField().value)) return
    const isCommand = event.ctrlKey || event.metaKey
    // On an Arabic keyboard the Z key types ئ, so undo has to know both. With Shift held, the
    // shortcut is left to the browser.
    if (isCommand && !event.shiftKey && /^[zئ]$/i.test(key)) say(counter.undo())
    else if (isCommand || event.altKey) return
    else if ('+=-'.includes(key)) say(counter.changeLastQty(key === '-' ? -1 : 1))
    else if (key === 'Delete') return removeFocused(target)
    else return
    // Reached only after an undo or a change of quantity. Without it the plus or minus would also
    // be typed into the empty search.
    event.preventDefault()
    renderPOS()
  })
}

/** The focus goes on to the line that takes the place of the removed one. */
function removeFocused(target: Element) {
  const line = target.closest('.cline')
  // Delete outside a basket line, as in the empty search, removes nothing.
  if (!line) return
  // The place is noted before the click, because the click removes the line and draws the list
  // anew. That is also why the lines are looked up again below.
  const place = PH.$$('.cline').indexOf(line as HTMLElement)
  PH.$('.c-x', line)?.click()
  const lines = PH.$$('.cline')
  // Removing the third of three lines gives place 2 with two lines left, so the focus goes to
  // index 1. With no line left the index is -1, nothing is found, and the search gets the focus.
  const next = lines[Math.min(place, lines.length - 1)]
  const button = next && PH.$('.c-x', next)
  ;(button ?? searchField()).focus()
}
