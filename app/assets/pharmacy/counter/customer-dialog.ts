// Whom the current sale is for: the walk-in customer, a customer's file, or a new one.
import { draw } from '../../draw.ts'
import { html, ico, ltr } from '../../markup.ts'
import { dialogHead } from '../../shell/dialog-head.ts'
import { on } from '../../shell/dispatch.ts'
import { worded } from '../../shell/screens.ts'
import { type Customer, WALK_IN } from '../customers/customers.rules.ts'
import { findCustomers, setCustomer } from './customer.rules.ts'
import { onKey } from './keys.ts'
import { say } from './say.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** Opens the patient form with a name; then gets the id of the customer that it saved. */
    newPatient?(name: string, then: (id: string) => void): void
  }
}

/** So many rows are drawn at first, and more as somebody scrolls to them. */
const STEP = 40

let found: string[] = []
let drawn = STEP
/** The one that Enter chooses. */
let marked: string | undefined

const search = () => PH.$('#cSearch') as HTMLInputElement
const list = () => PH.$('#cList') as HTMLElement
const name = () => PH.$('#cName') as HTMLInputElement
const phone = () => PH.$('#cPhone') as HTMLInputElement

export function addCustomerDialog() {
  PH.addDialog(dialogMarkup())
  on({
    typing: [['#cSearch', find]],
    actions: [
      ['[data-act="cust"]', () => PH.openDlg('cust')],
      ['[data-cust]', ({ dataset }) => choose(dataset.cust ?? '')],
      ['#cNewBtn', openNew],
      ['#cAdd', addCustomer],
      ['#cBack', () => showNew(false)],
    ],
  })
  onKey({ cust: () => PH.openDlg('cust') })
  PH.dlg('cust')?.addEventListener('beforetoggle', (event) => {
    if ((event as ToggleEvent).newState === 'open') start()
  })
  PH.dlg('cust')?.addEventListener('keydown', readKey)
  list().addEventListener('scroll', drawMore, { passive: true })
  document.addEventListener('langchange', () => {
    if (PH.dlg('cust')?.open) drawList()
  })
}

function start() {
  for (const field of [search(), name(), phone()]) field.value = ''
  showNew(false)
  find()
}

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
  search().setAttribute('aria-activedescendant', marked ? `cust-${marked}` : '')
  draw(list(), html`${found.slice(0, drawn).map(row)}${found.length === 1 && search().value.trim() && nobody()}`)
}

function row(id: string) {
  const customer = PH.PATIENTS[id] as Customer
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
  if (event.isComposing) return
  const { key, target } = event
  if (key === 'Enter' && !event.repeat && (target === name() || target === phone())) return addCustomer()
  if (target !== search()) return
  if (key === 'Enter' && !event.repeat && marked) choose(marked)
  const step = { ArrowDown: 1, ArrowUp: -1 }[key]
  if (!step) return
  event.preventDefault()
  const place = Math.max(0, Math.min(found.length - 1, found.indexOf(marked ?? '') + step))
  marked = found[place]
  drawn = Math.max(drawn, place + 1)
  drawList()
  showMarked()
}

const showMarked = () => PH.$('[aria-selected="true"]', list())?.scrollIntoView({ block: 'nearest' })

function drawMore() {
  const { scrollTop, clientHeight, scrollHeight } = list()
  if (drawn >= found.length || scrollTop + 2 * clientHeight < scrollHeight) return
  drawn += STEP
  drawList()
}

function choose(id: string) {
  const message = setCustomer(PH.sale(), id)
  PH.closeDlg('cust')
  say(message)
  PH.renderPOS()
}

function openNew() {
  const typed = search().value.trim()
  if (PH.newPatient) {
    PH.closeDlg('cust')
    return PH.newPatient(typed, choose)
  }
  const field = /^[\d\s+-]+$/.test(typed) ? phone() : name()
  field.value = typed
  showNew(true)
  ;(field === name() && typed ? phone() : name()).focus()
}

/** The dialog shows either the list or the new customer's fields. */
function showNew(isNew: boolean) {
  const dialog = PH.dlg('cust') as HTMLElement
  for (const part of PH.$$('[data-new]', dialog)) part.hidden = (part.dataset.new === '1') !== isNew
  if (!isNew) search().focus()
}

function addCustomer() {
  const typed = name().value.trim()
  if (!typed) {
    TAV.toast(TAV.t('اكتب اسم الزبون أولاً', 'Enter the customer’s name first'), 'info')
    return name().focus()
  }
  const { id, file } = PH.nextCustomer('counter')
  PH.PATIENTS[id] = {
    ...{ ar: typed, en: typed, file, phone: phone().value.trim() },
    ...{ meds: [], allergies: [], points: 0, debt: 0, old: 0 },
  }
  choose(id)
}

function dialogMarkup() {
  return html`<dialog class="dlg cust" id="dlg-cust" aria-labelledby="custTitle">
    ${dialogHead('custTitle', ['اختيار الزبون', 'Choose the customer'])}
    <div class="dlg-b" data-new="0">
      <div class="in l">${ico('search')}
        <input id="cSearch" role="combobox" aria-expanded="true" aria-controls="cList" autocomplete="off" dir="auto"
          data-ar-ph="الاسم أو الهاتف أو رقم الملف" data-en-ph="Name, phone or file number"></div>
      <div class="opts" id="cList" role="listbox" aria-labelledby="custTitle"></div>
    </div>
    <div class="dlg-b" data-new="1" hidden>
      <p>${worded(['ملف مريض جديد — يُنشأ ويُختار لهذا البيع', 'New patient file — created and chosen for this sale'])}</p>
      <div class="field"><label for="cName">${worded(['الاسم', 'Name'])}<span class="req">*</span></label>
        <input class="in" id="cName" maxlength="80" autocomplete="off" dir="auto"></div>
      <div class="field"><label for="cPhone">${worded(['الهاتف', 'Phone'])}</label>
        <input class="in" id="cPhone" type="tel" maxlength="24" autocomplete="off"></div>
    </div>
    <div class="dlg-f" data-new="0">
      <button class="btn" type="button" id="cNewBtn">${ico('user-plus')}${worded(['مريض جديد', 'New patient'])}</button>
    </div>
    <div class="dlg-f" data-new="1" hidden>
      <button class="btn" type="button" id="cBack">${worded(['رجوع', 'Back'])}</button>
      <button class="btn p" type="button" id="cAdd">${worded(['إنشاء', 'Create'])}</button>
    </div>
  </dialog>`
}
