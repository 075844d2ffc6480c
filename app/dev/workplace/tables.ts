// A long price list, and invoices with filters whose chosen one shows beside them on a wide screen.
import { draw } from '../../assets/draw.ts'
import { html, ico, ltr } from '../../assets/markup.ts'
import type { Pair } from '../../assets/wording/pair.rules.ts'
import { patients } from './records.ts'

/**
 * The builder of items takes the position modulo 8, the length of this list; change both together,
 * and likewise the 3 used for suppliers.
 */
const medicines: Pair[] = [
  ['أوميبرازول', 'Omeprazole'],
  ['باراسيتامول', 'Paracetamol'],
  ['سيتريزين', 'Cetirizine'],
  ['ميتفورمين', 'Metformin'],
  ['سيفكسيم', 'Cefixime'],
  ['لوراتادين', 'Loratadine'],
  ['أموكسيسيلين', 'Amoxicillin'],
  ['أملوديبين', 'Amlodipine'],
]
const suppliers: Pair[] = [
  ['توريدات تمار', 'Tamar Supply'],
  ['مذخر الرافد', 'Rafid Store'],
  ['مذخر النور', 'Noor Store'],
]

/** Drawn at every start: the long list is there for who asks for it, `?long`. */
const count = new URLSearchParams(location.search).has('long') ? 2000 : 100

/**
 * Derives each item from its position, so every load gives the same list. Position 9 becomes
 * M0426, Paracetamol 20 mg, expiry 10/2027, stock 333 % 260 = 73 and price 750 + 2250 = 3000.
 * Names repeat after 56 items (8 medicines by 7 strengths), so the id is what tells rows apart.
 * Price and isChosen are later changed in place by change.
 */
const items = Array.from({ length: count }, (_, at) => {
  const [ar, en] = medicines[at % 8] as Pair
  const strength = [5, 10, 20, 250, 400, 500, 850][at % 7]
  return {
    id: `M${String(at + 417).padStart(4, '0')}`,
    name: [`${ar} ${strength} ملغ`, `${en} ${strength} mg`] as Pair,
    supplier: suppliers[at % 3] as Pair,
    expiry: `${String((at % 12) + 1).padStart(2, '0')}/${2027 + (at % 3)}`,
    stock: (at * 37) % 260,
    price: 750 + ((at * 250) % 14000),
    isChosen: false,
  }
})

type Item = (typeof items)[number]
/**
 * Sort names must be fields of Item, and all but name must be numeric, since renderPrices
 * subtracts them.
 */
type Sort = 'name' | 'stock' | 'price'
let sort: Sort = 'name'
let isDown = false

/**
 * Forty invoices, numbered down from INV-1840, six to a day. Position 13 gives INV-1827, two days
 * back, with a total of 12250 + 100750 % 96000 = 17000, and is unpaid because 13 % 3 is 1. The
 * modulo on patients.length needs at least one patient.
 */
const bills = Array.from({ length: 40 }, (_, at) => ({
  no: `INV-${1840 - at}`,
  patient: patients[at % patients.length] as (typeof patients)[number],
  day: -Math.floor(at / 6),
  total: 12_250 + ((at * 7_750) % 96_000),
  paid: at % 3 !== 1,
  by: (at % 2 ? ['رفل الكناني', 'Rafal Kinani'] : ['نور الجادري', 'Noor Jadiri']) as Pair,
  way: (at % 4 ? ['نقداً', 'Cash'] : ['بطاقة', 'Card']) as Pair,
}))
/**
 * Either 'all' or 'open'; renderBills treats anything but 'all' as unpaid only.
 */
let shown = 'all'
let query = ''

/**
 * Registers two screens that share this module but redraw separately. Clicks and changes are
 * caught on the document and handed to press and change, because the rows, column heads and filter
 * buttons are redrawn.
 */
export function install() {
  PH.addScreen({
    id: 'prices',
    icon: 'package',
    label: ['الأسعار', 'Prices'],
    html: html`<div class="ph" id="pricesHead"></div>
      <section class="card fill" style="display: flex; flex-direction: column">
        <div class="tbl-wrap"><table class="tbl"><thead id="pricesCols"></thead><tbody id="pricesRows"></tbody><tfoot id="pricesSum"></tfoot></table></div>
      </section>`,
    render: renderPrices,
    count: () => items.length,
  })
  PH.addScreen({
    id: 'bills',
    icon: 'file-text',
    label: ['الفواتير', 'Invoices'],
    html: html`<div class="ph" id="billsHead"></div>
      <section class="card fill" style="display: flex; flex-direction: column">
        <div class="fbar"><label class="in search">${ico('search')}<input type="search" id="billsSearch" placeholder="رقم أو اسم…" data-en-ph="Number or name…"></label>
          <div class="seg" id="billsFilter"></div></div>
        <div class="tbl-wrap"><table class="tbl"><thead id="billsCols"></thead><tbody id="salesBody"></tbody></table></div>
      </section>`,
    render: renderBills,
  })
  PH.$('#billsSearch')?.addEventListener('input', ({ target }) => {
    query = (target as HTMLInputElement).value
    renderBills()
  })
  document.addEventListener('click', ({ target }) => {
    if (target instanceof HTMLElement) press(target)
  })
  document.addEventListener('change', ({ target }) => {
    if (target instanceof HTMLInputElement) change(target)
  })
}

/**
 * Works out what was clicked from the nearest matching ancestor and acts on the first match. The
 * print button sits inside an invoice row, so it has to be tested before the row; otherwise
 * printing would show the plain invoice message.
 */
function press(target: HTMLElement) {
  const column = target.closest<HTMLElement>('#pricesCols [data-sort]')?.dataset.sort as Sort | undefined
  const filter = target.closest<HTMLElement>('[data-bills]')?.dataset.bills
  const bill = target.closest<HTMLElement>('#salesBody > tr')?.dataset.key
  if (column) {
    // Must run before sort is overwritten, as it compares with the old column. A second click on
    // the same column flips the direction, while a new column starts ascending.
    isDown = column === sort && !isDown
    sort = column
    renderPrices()
  } else if (filter) {
    shown = filter
    renderBills()
  } else if (target.closest('[data-print]')) TAV.toast(TAV.t('تُطبع الفاتورة', 'Printing the invoice'))
  else if (bill) TAV.toast(TAV.t(`فاتورة ${bill}`, `Invoice ${bill}`))
}

/**
 * Handles every change event of the page. A field in a price row leads to its item by the row key;
 * the select-all box lies in the table head, so it finds no item and is known by its id.
 */
function change(field: HTMLInputElement) {
  const id = field.closest<HTMLElement>('#pricesRows > tr')?.dataset.key
  const item = items.find((each) => each.id === id)
  // Within a row the checkbox marks the item and the other field sets its price. Changes from
  // other screens end in the return, without a redraw.
  if (item && field.type === 'checkbox') item.isChosen = field.checked
  else if (item) item.price = PH.parseN(field.value)
  else if (field.id === 'pricesAll') for (const each of items) each.isChosen = field.checked
  else return
  // Redraws everything, since one change can alter the selected count, the select-all mark and,
  // when sorted by price, the row order.
  renderPrices()
}

function renderPrices() {
  const t = TAV.t
  const chosen = items.filter((item) => item.isChosen).length
  // Puts aria-sort and the arrow on the active column alone; data-sort is what press reads back.
  const head = (name: Sort, label: string, look = '') => html`<th class="${look}" data-sort="${name}"
    ${sort === name && html`aria-sort="${isDown ? 'descending' : 'ascending'}"`}>${label} ${sort === name && ico(isDown ? 'arrow-down' : 'arrow-up')}</th>`
  // Names are compared as PH.T gives them, so their order follows the wording shown.
  const by = (a: Item, b: Item) => (sort === 'name' ? PH.T(a.name).localeCompare(PH.T(b.name)) : a[sort] - b[sort])
  // Descending order swaps the arguments instead of reversing the result, so items that compare
  // equal keep their original order both ways. The sort works on a copy and leaves items
  // untouched.
  const sorted = items.toSorted((a, b) => (isDown ? by(b, a) : by(a, b)))
  draw(
    PH.$('#pricesHead') as Element,
    html`<h1>${t('الأسعار', 'Prices')} <small>${PH.num(items.length)}${chosen > 0 && html` · ${t('المحدد', 'selected')} ${PH.num(chosen)}`}</small></h1>`,
  )
  draw(
    PH.$('#pricesCols') as Element,
    html`<tr><th><input class="ck" type="checkbox" id="pricesAll" ${chosen === items.length && 'checked'} aria-label="${t('تحديد الكل', 'Select all')}"></th>
      ${head('name', t('الصنف', 'Item'))}<th>${t('التشغيلة', 'Batch')}</th><th>${t('الصلاحية', 'Expiry')}</th><th>${t('المورّد', 'Supplier')}</th><th>${t('الحالة', 'Status')}</th>
      ${head('stock', t('المخزون', 'Stock'), 'num')}${head('price', t('السعر (د.ع)', 'Price (IQD)'), 'num')}</tr>`,
  )
  draw(PH.$('#pricesRows') as Element, html`${sorted.map(itemRow)}`)
  // Adds up stock over all items, not just the selected ones. The cells span 1 + 5 + 1 + 1 = 8
  // columns, as in the head.
  draw(
    PH.$('#pricesSum') as Element,
    html`<tr class="tot"><td></td><td colspan="5">${t('الإجمالي', 'Total')}</td><td class="num">${PH.num(items.reduce((sum, item) => sum + item.stock, 0))}</td><td></td></tr>`,
  )
}

function itemRow({ id, name, supplier, expiry, stock, price, isChosen }: Item) {
  const t = TAV.t
  // Zero is tested first because it is also below 20. Stock 19 gives the warning and 20 counts as
  // in stock.
  const [look, state] =
    stock === 0
      ? ['danger', t('نفد', 'Sold out')]
      : stock < 20
        ? ['warn', t('تحت الحد', 'Below min.')]
        : ['ok', t('متوفر', 'In stock')]
  // A selected row shows as selected even when it is sold out; the crit class is left for sold-out
  // rows that are not selected.
  return html`<tr data-key="${id}" class="${isChosen ? 'sel' : look === 'danger' && 'crit'}">
    <td><input class="ck" type="checkbox" ${isChosen && 'checked'} aria-label="${t('تحديد', 'Select')}"></td><td><b>${PH.T(name)}</b></td><td class="fig">${ltr(id)}</td>
    <td class="fig">${ltr(expiry)}</td><td>${PH.T(supplier)}</td><td><span class="badge ${look}">${state}</span></td><td class="num">${PH.num(stock)}</td>
    <td class="num"><input class="in s" inputmode="numeric" dir="ltr" style="inline-size: 6rem" value="${PH.num(price)}" aria-label="${t('السعر', 'Price')}"></td></tr>`
}

/**
 * Draws the invoices that pass both the paid filter and the search over number and patient names.
 * The heading counts these matches.
 */
function renderBills() {
  const t = TAV.t
  const found = bills.filter(
    (bill) => (shown === 'all' || !bill.paid) && PH.hit(`${bill.no} ${bill.patient.name.join(' ')}`, query),
  )
  // Counted over all invoices, so the filter buttons show 40 and 13 whatever the search holds.
  const open = bills.filter((bill) => !bill.paid).length
  draw(
    PH.$('#billsHead') as Element,
    html`<h1>${t('الفواتير', 'Invoices')} <small>${PH.num(found.length)}</small></h1>`,
  )
  draw(
    PH.$('#billsFilter') as Element,
    PH.segBtns('bills', shown, [
      ['all', t('الكل', 'All'), bills.length],
      ['open', t('للتحصيل', 'To settle'), open],
    ]),
  )
  draw(
    PH.$('#billsCols') as Element,
    html`<tr><th>${t('التاريخ', 'Date')}</th><th>${t('الرقم', 'Number')}</th><th>${t('المريض', 'Patient')}</th><th>${t('الدفع', 'Payment')}</th><th>${t('المحصّل', 'Cashier')}</th>
      <th>${t('الحالة', 'Status')}</th><th class="num">${t('المبلغ (د.ع)', 'Amount (IQD)')}</th><th></th></tr>`,
  )
  // With no match, a single cell across all eight columns says so. Otherwise each row carries its
  // number as data-key, which press uses for the invoice message.
  draw(
    PH.$('#salesBody') as Element,
    found.length
      ? html`${found.map(
          ({
            no,
            patient,
            day,
            total,
            paid,
            by,
            way,
          }) => html`<tr data-key="${no}" tabindex="0"><td>${PH.when(day)}</td><td class="fig">${ltr(no)}</td>
          <td class="two"><b>${PH.T(patient.name)}</b><small>${ltr(patient.phone)}</small></td><td>${PH.T(way)}</td><td>${PH.T(by)}</td>
          <td><span class="badge ${paid ? 'ok' : 'danger'}">${paid ? t('مدفوعة', 'Paid') : t('للتحصيل', 'To settle')}</span></td><td class="num"><b>${PH.num(total)}</b></td>
          <td><button class="btn s" type="button" data-print>${ico('printer')}${t('طباعة', 'Print')}</button></td></tr>`,
        )}`
      : html`<tr><td class="empty" colspan="8">${t('لا فواتير بهذا البحث', 'No invoices match')}</td></tr>`,
  )
}
