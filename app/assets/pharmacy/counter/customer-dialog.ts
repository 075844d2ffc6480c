// Whom the current sale is for: the walk-in customer, a customer's file, or a new one.
import { draw } from '../../draw.ts'
import { html, ico, ltr } from '../../markup.ts'
import { dialogHead } from '../../shell/dialog-head.ts'
import { on } from '../../shell/dispatch.ts'
import { worded } from '../../shell/screens.ts'
import { type Customer, WALK_IN } from '../customers/customers.rules.ts'
import { findCustomers, setCustomer } from './customer.rules.ts'
import { onKey } from './keys.ts'
import { addNewCustomer } from './new-customer.ts'
import { say } from './say.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** Opens the patient form with a name; then gets the id of the customer that it saved. */
    newPatient?(name: string, then: (id: string) => void): void
  }
}

/** So many rows are drawn at first, and more as somebody scrolls to them. */
const STEP = 40

/**
 * All ids that match, with the walk-in customer first. Only the first "drawn" of them are in the
 * page, and the marked one must be among those to be scrolled to.
 */
let found: string[] = []
let drawn = STEP
/** The one that Enter chooses. */
let marked: string | undefined

const search = () => PH.$('#cSearch') as HTMLInputElement
const list = () => PH.$('#cList') as HTMLElement
let openNewCustomer: (searched: string) => void

/**
 * The dialog has to be in the page before the list and its listeners are set up, since the lookups
 * take its elements for granted.
 */
export function addCustomerDialog() {
  PH.addDialog(dialogMarkup())
  openNewCustomer = addNewCustomer()
  on({
    typing: [['#cSearch', find]],
    actions: [
      ['[data-act="cust"]', () => PH.openDlg('cust')],
      ['[data-cust]', ({ dataset }) => choose(dataset.cust ?? '')],
      ['#cNewBtn', openNew],
    ],
  })
  onKey({ cust: () => PH.openDlg('cust') })
  // Fires before the dialog shows, so the last search is never seen again.
  PH.dlg('cust')?.addEventListener('beforetoggle', (event) => {
    if ((event as ToggleEvent).newState === 'open') start()
  })
  PH.dlg('cust')?.addEventListener('keydown', readKey)
  list().addEventListener('scroll', drawMore, { passive: true })
  document.addEventListener('langchange', () => {
    // A closed dialog needs no drawing here, because each opening draws the list anew.
    if (PH.dlg('cust')?.open) drawList()
  })
}

function start() {
  search().value = ''
  find()
}

/**
 * With something typed, Enter takes the first match; if there is none, nothing is marked and Enter
 * does nothing. The walk-in customer stays in the list but isn't marked by a search. With the
 * field blank, the mark is on the customer of the current sale.
 */
function find() {
  const typed = search().value
  const ids = findCustomers(PH.PATIENTS, typed).map(([id]) => id)
  found = [WALK_IN, ...ids]
  drawn = STEP
  marked = typed.trim() ? ids[0] : PH.sale().pid
  drawList()
  // A customer far down the list is not worth drawing all before.
  if (!PH.$('[aria-selected="true"]', list())) list().scrollTop = 0
  else showMarked()
}

function drawList() {
  // The focus stays in the field while the arrows move the mark, so assistive technology learns of
  // the marked row from this attribute.
  search().setAttribute('aria-activedescendant', marked ? `cust-${marked}` : '')
  // A length of one means that only the walk-in customer is left, so the search matched nobody.
  draw(list(), html`${found.slice(0, drawn).map(row)}${found.length === 1 && search().value.trim() && nobody()}`)
}

function row(id: string) {
  const customer = PH.PATIENTS[id] as Customer
  // The customer whom the sale already has, which may be another than the marked one.
  const isChosen = PH.sale().pid === id
  return html`<div class="opt" role="option" id="cust-${id}" data-key="${id}" data-cust="${id}" aria-selected="${id === marked}">
    <span class="name"><b>${PH.pn(customer)}</b><small>${details(id, customer)}</small></span>
    ${customer.allergies.length > 0 && html`<span class="badge danger">${TAV.t('حساسية', 'Allergy')}</span>`}
    ${customer.debt > 0 && html`<span class="badge warn">${TAV.t('دين', 'Debt')} ${PH.num(customer.debt)}</span>`}
    ${isChosen && html`<span class="badge acc">${ico('check')}${TAV.t('المختار', 'Chosen')}</span>`}
    <kbd>Enter</kbd>
  </div>`
}

function details(id: string, { file, phone }: Customer) {
  if (id === WALK_IN) return TAV.t('بيع دون ملف', 'Sale without a file')
  return html`${file && ltr(file)}${file && phone && ' · '}${phone && ltr(phone)}`
}

const nobody = () =>
  html`<div class="empty" data-key="none"><b>${TAV.t('لا يوجد زبون بهذا الاسم أو الرقم', 'No customer has this name or number')}</b></div>`

function readKey(event: KeyboardEvent) {
  // While an input method is composing, Enter and the arrows belong to it.
  if (event.isComposing) return
  const { key, target } = event
  if (target !== search()) return
  // A held Enter is ignored, so the press that opened the dialog can't choose a customer as well.
  if (key === 'Enter' && !event.repeat && marked) choose(marked)
  const step = { ArrowDown: 1, ArrowUp: -1 }[key]
  if (!step) return
  // Otherwise the arrows would also move the caret in the field.
  event.preventDefault()
  // Stops at both ends. With nothing marked, indexOf gives -1, so either arrow leads to the first
  // row.
  const place = Math.max(0, Math.min(found.length - 1, found.indexOf(marked ?? '') + step))
  marked = found[place]
  // The row must be drawn before it can be scrolled to: a step to place 40 draws 41 rows.
  drawn = Math.max(drawn, place + 1)
  drawList()
  showMarked()
}

const showMarked = () => PH.$('[aria-selected="true"]', list())?.scrollIntoView({ block: 'nearest' })

function drawMore() {
  const { scrollTop, clientHeight, scrollHeight } = list()
  // Draws more once less than one height of the list is left below. With a height of 300 and 2000
  // of content, that is from a scroll position of 1400 on.
  if (drawn >= found.length || scrollTop + 2 * clientHeight < scrollHeight) return
  drawn += STEP
  drawList()
}

/**
 * Also the way back from the patient form, which calls it with the id it saved. There is a message
 * only if the change detached a prescription.
 */
function choose(id: string) {
  const message = setCustomer(PH.sale(), id)
  PH.closeDlg('cust')
  say(message)
  PH.renderPOS()
}

function openNew() {
  // What was searched for becomes the new customer's name, so it needn't be typed twice.
  const typed = search().value.trim()
  PH.closeDlg('cust')
  if (PH.newPatient) PH.newPatient(typed, choose)
  else openNewCustomer(typed)
}

function dialogMarkup() {
  return html`<dialog class="dlg cust" id="dlg-cust" data-cap="sales" aria-labelledby="custTitle">
    ${dialogHead('custTitle', ['اختيار الزبون', 'Choose the customer'])}
    <div class="dlg-b">
      <div class="in l">${ico('search')}
        <input id="cSearch" role="combobox" aria-expanded="true" aria-controls="cList" autocomplete="off" dir="auto"
          data-ar-ph="الاسم أو الهاتف أو رقم الملف" data-en-ph="Name, phone or file number"></div>
      <div class="opts" id="cList" role="listbox" aria-labelledby="custTitle"></div>
    </div>
    <div class="dlg-f">
      <button class="btn" type="button" id="cNewBtn">${ico('user-plus')}${worded(['مريض جديد', 'New patient'])}</button>
    </div>
  </dialog>`
}
