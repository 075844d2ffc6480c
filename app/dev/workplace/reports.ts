/*
 * Sums the shared receipts into a table with one row per day or per way of paying, and exports
 * that table on request. The grouping is a module variable: a click on a tab changes it and calls
 * render, which adds everything up again. The tabs and the save button are themselves drawn by
 * render, so one listener on the document serves both.
 */
import { draw } from '../../assets/draw.ts'
import { html, ico } from '../../assets/markup.ts'
import { receipts } from './records.ts'

/**
 * Render tests for 'day'; any other value groups by way of paying.
 */
let group = 'day'

export function install() {
  PH.addScreen({
    id: 'reports',
    group: 'money',
    icon: 'chart-column',
    label: ['التقارير', 'Reports'],
    html: html`
      <div class="ph" id="reportsHead"></div>
      <section class="card fill" style="display: flex; flex-direction: column">
        <div class="fbar" id="reportsBar"></div>
        <div class="tbl-wrap" id="reportsTable"><table class="tbl" data-cols="reports"><thead></thead><tbody></tbody></table></div>
      </section>`,
    render,
  })
  document.addEventListener('click', ({ target }) => {
    if (!(target instanceof Element)) return
    const tab = target.closest<HTMLElement>('[data-report-group]')
    if (tab) {
      group = tab.dataset.reportGroup ?? group
      render()
    }
    if (target.closest('#reportsSave')) TAV.exportTables(PH.$('#reportsTable') as Element, 'fees')
  })
}

function render() {
  const t = TAV.t
  const sums = new Map<string, { visits: number; amount: number }>()
  // Sorting a copy leaves the shared receipts in order. A Map keeps insertion order, so days come
  // out newest first and payment ways by first appearance: Card with 9 receipts and 225000, then
  // Cash with 27 and 675000.
  for (const { day, way, amount } of receipts.toSorted((a, b) => b.day - a.day)) {
    // Groups by the displayed text, so days with the same wording would share a row.
    const name = group === 'day' ? String(PH.when(day)) : PH.T(way)
    const sum = sums.get(name) ?? { visits: 0, amount: 0 }
    sums.set(name, { visits: sum.visits + 1, amount: sum.amount + amount })
  }
  draw(
    PH.$('#reportsHead') as Element,
    html`<h1>${t('التقارير', 'Reports')}</h1><div class="row"><button class="btn" type="button" id="reportsSave">${ico('download')}${t('حفظ الجدول', 'Save the table')}</button></div>`,
  )
  draw(
    PH.$('#reportsBar') as Element,
    PH.stabs('report-group', group, [
      ['day', t('بحسب اليوم', 'By day')],
      ['way', t('بحسب الدفع', 'By payment')],
    ]),
  )
  const at = (part: string) => PH.$(`#reportsTable ${part}`) as Element
  draw(
    at('thead'),
    html`<tr><th>${group === 'day' ? t('اليوم', 'Day') : t('الدفع', 'Payment')}</th><th class="num">${t('الزيارات', 'Visits')}</th><th class="num">${t('المبلغ (د.ع)', 'Amount (IQD)')}</th></tr>`,
  )
  // Names are Map keys, hence unique as row keys.
  draw(
    at('tbody'),
    html`${[...sums].map(
      ([name, { visits, amount }]) =>
        html`<tr data-key="${name}"><td><b>${name}</b></td><td class="num">${visits}</td><td class="num">${PH.num(amount)}</td></tr>`,
    )}`,
  )
}
