// The day list with the patient beside it, as the doctor has it open all day.
import { draw } from '../../assets/draw.ts'
import { html, ico, ltr } from '../../assets/markup.ts'
import { addArrival } from './arrival.ts'
import { states, type Visit, visits } from './records.ts'

/**
 * These names are also the keys of filters and the values of the buttons drawn in render, so a new
 * one has to be added in all three places.
 */
type Filter = 'open' | 'settle' | 'all'

let filter: Filter = 'open'
let query = ''
/**
 * Holds the visit object itself, not its number, because row compares by identity. It starts as
 * the first visit and becomes undefined if a clicked key matches none.
 */
let chosen = visits[0]

/**
 * Open means anything but settle, so booked visits count as open: 8 of the 9 sample visits, with
 * A-07 alone under settle.
 */
const filters: Record<Filter, (visit: Visit) => boolean> = {
  open: ({ state }) => state !== 'settle',
  settle: ({ state }) => state === 'settle',
  all: () => true,
}

/**
 * Registers the screen and wires its controls. The search field gets its own listener as part of
 * the fixed markup; the filter buttons and rows are redrawn, so their clicks are caught on the
 * document.
 */
export function install() {
  PH.addScreen({
    id: 'queue',
    icon: 'list-ordered',
    label: ['قائمة اليوم', 'Today’s list'],
    html: html`
      <div class="ph" id="queueHead"></div>
      <div class="row fill" style="align-items: stretch; gap: var(--gap)">
        <section class="card fill" style="display: flex; flex-direction: column">
          <div class="fbar">
            <label class="in search">${ico('search')}<input type="search" id="queueSearch" placeholder="اسم أو رقم أو هاتف…" data-en-ph="Name, number or phone…"></label>
            <div class="seg" data-single id="queueFilter"></div>
          </div>
          <div class="tbl-wrap"><table class="tbl" data-cols="queue"><thead id="queueCols"></thead><tbody id="queueRows"></tbody></table></div>
        </section>
        <aside class="card detail" id="queueDetail"></aside>
      </div>`,
    render,
    // Counts just the visits in the waiting state, two in the sample data (A-10 and A-11), not
    // those called or booked.
    count: () => visits.filter(({ state }) => state === 'waiting').length,
  })
  addArrival()
  PH.$('#queueSearch')?.addEventListener('input', ({ target }) => {
    query = (target as HTMLInputElement).value
    render()
  })
  document.addEventListener('click', ({ target }) => {
    if (!(target instanceof Element)) return
    const button = target.closest<HTMLElement>('[data-queue-filter]')
    // Inside this listener row is the clicked table row and hides the function row further down.
    // The selector takes body rows, so a click on the column heads chooses nothing.
    const row = target.closest<HTMLElement>('#queueRows > tr')
    if (button) filter = button.dataset.queueFilter as Filter
    if (row) chosen = visits.find(({ no }) => no === row.dataset.key)
    // Clicks elsewhere on the page reach this listener too and must not cause a redraw.
    if (button || row) render()
  })
}

/**
 * Redraws the whole screen from filter, query and chosen. The heading counts all visits of the
 * day, not the rows found.
 */
function render() {
  const t = TAV.t
  const found = visits.filter(
    (visit) =>
      filters[filter](visit) && PH.hit(`${visit.patient.name.join(' ')} ${visit.no} ${visit.patient.phone}`, query),
  )
  draw(
    PH.$('#queueHead') as Element,
    html`<h1>${t('قائمة اليوم', 'Today’s list')} <small>${PH.when(0)} · ${PH.count(visits.length, 'patient')}</small></h1>
      <div class="row">${PH.more([html`<button type="button" role="menuitem" data-toast="أُرسلت القائمة إلى الطابعة|The list was sent to the printer">${ico('printer')}${t('طباعة القائمة', 'Print the list')}</button>`], { cust: true })}
        <button class="btn p" type="button" data-dlg="arrival">${ico('user-plus')}${t('تسجيل وصول', 'Register an arrival')}</button></div>`,
  )
  // Counts over all visits without the search text, so the numbers on the buttons stay put while
  // someone types.
  const of = (name: Filter) => visits.filter(filters[name]).length
  draw(
    PH.$('#queueFilter') as Element,
    PH.segBtns('queue-filter', filter, [
      ['open', t('لم ينتهِ', 'Open'), of('open')],
      ['settle', t('للتحصيل', 'To settle'), of('settle')],
      ['all', t('الكل', 'All')],
    ]),
  )
  draw(
    PH.$('#queueCols') as Element,
    html`<tr><th>${t('الرقم', 'No.')}</th><th>${t('المريض', 'Patient')}</th><th>${t('الحالة', 'State')}</th><th class="num">${t('الأجر (د.ع)', 'Fee (IQD)')}</th></tr>`,
  )
  draw(PH.$('#queueRows') as Element, html`${found.map(row)}`)
  // The chosen visit stays in the side panel even when the filter or search has removed its row
  // from the table.
  draw(PH.$('#queueDetail') as Element, chosen ? detail(chosen) : html``)
}

/**
 * Builds one table row; data-key carries the visit number that the click listener uses to find the
 * visit again.
 */
function row(visit: Visit) {
  const { no, patient, reason, state, time, fee, isPaid } = visit
  const { look, name } = states[state]
  // A fee of 0 reads as free and gets no payment note, whatever isPaid says: A-10 has fee 0 and
  // isPaid true and shows just the word for free. The test fee > 0 yields a boolean, where fee
  // alone would hand the number 0 to the template.
  return html`<tr data-key="${no}" tabindex="0" class="${visit === chosen && 'sel'}">
    <td><b>${ltr(no)}</b></td>
    <td class="two"><b>${PH.T(patient.name)}</b> ${patient.allergy && html`<span class="badge danger">${TAV.t('حساسية', 'Allergy')}</span>`}<small>${PH.T(reason)}</small></td>
    <td><span class="badge ${look}">${PH.T(name)}</span> <small>${time && ltr(time)}</small></td>
    <td class="num two"><b>${fee ? PH.num(fee) : TAV.t('مجانية', 'Free')}</b>${fee > 0 && html`<small>${isPaid ? TAV.t('مدفوع', 'Paid') : TAV.t('لم يدفع', 'Not paid')}</small>`}</td>
  </tr>`
}

/**
 * Builds the side panel for the visit that render passes in. The allergy alert appears only for
 * patients who have one, and the count under the fold comes from the patient record, not from
 * today's list.
 */
function detail({ no, patient, reason, fee }: Visit) {
  const t = TAV.t
  return html`<header><b>${PH.T(patient.name)}</b><small>${ltr(no)} · ${PH.T(patient.sex)}${t('،', ',')} ${PH.count(patient.age, 'year')} · ${t('ملف', 'File')} ${patient.id}</small></header>
    ${patient.allergy && html`<div class="alert danger">${ico('triangle-alert')}<span><b>${t('حساسية:', 'Allergy:')}</b> ${PH.T(patient.allergy)}</span></div>`}
    <dl class="kv"><dt>${t('الهاتف', 'Phone')}</dt><dd>${ltr(patient.phone)}</dd><dt>${t('الزيارة', 'Visit')}</dt><dd>${PH.T(reason)}</dd>
      <dt>${t('آخر زيارة', 'Last visit')}</dt><dd>${PH.when(patient.last)}</dd><dt>${t('الأجر', 'Fee')}</dt><dd>${PH.money(fee)}</dd></dl>
    ${PH.fold('queue-history', t('الزيارات السابقة', 'Earlier visits'))}
    <div class="box">${PH.count(patient.visits, 'visit')}</div>`
}
