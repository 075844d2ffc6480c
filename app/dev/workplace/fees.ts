// Figures, in-screen tabs and a total row.
import { draw } from '../../assets/draw.ts'
import { html, ltr } from '../../assets/markup.ts'
import { patients, type Receipt, receipts } from './records.ts'

/**
 * Registers the fees screen with two tabs in its own markup, then adds a third, 'debts', under the
 * same id. The two renderers share no table: render fills the figures and the two receipt tabs,
 * while renderDebts looks up the panel named fees:debts.
 */
export function install() {
  PH.addScreen({
    id: 'fees',
    group: 'money',
    icon: 'wallet',
    label: ['الأجور', 'Fees'],
    html: html`
      <div class="ph"><h1 data-en="Fees">الأجور</h1></div>
      <div id="feesFigures" style="display: grid; grid-template-columns: repeat(auto-fit, minmax(14rem, 1fr)); gap: var(--gap)"></div>
      <section class="card fill" style="display: flex; flex-direction: column">
        <div class="tabs" data-tabs="fees" style="padding-inline: var(--pad)">
          <button class="tab active" type="button" data-tab="today" data-en="Today">اليوم</button>
          <button class="tab" type="button" data-tab="month" data-en="This month">هذا الشهر</button>
        </div>
        <div class="panel active tbl-wrap" data-panel="fees:today"><table class="tbl" data-cols="fees"><thead></thead><tbody></tbody></table></div>
        <div class="panel tbl-wrap" data-panel="fees:month"><table class="tbl"><thead></thead><tbody></tbody></table></div>
      </section>`,
    render,
  })
  PH.addTab(
    'fees',
    'debts',
    'clock',
    ['الديون', 'Owed'],
    html`<div class="tbl-wrap"><table class="tbl"><thead></thead><tbody></tbody></table></div>`,
    renderDebts,
  )
}

/**
 * Splits the shared receipts by their day offset and sums each part twice, once for the figures
 * and once in the table's total row, both through total. The debt figure comes from the patients
 * instead, so it does not follow from the receipts: with the sample data it is 25000 + 35000 +
 * 10000 = 70000.
 */
function render() {
  const t = TAV.t
  const today = receipts.filter(({ day }) => day === 0)
  // Keeps offsets -8 to 0, so today's receipts count here too. The cut matches the receipt numbers
  // in records.ts, where a day below -8 gets a different prefix.
  const month = receipts.filter(({ day }) => day > -9)
  draw(
    PH.$('#feesFigures') as Element,
    PH.figs([
      [t('أجور اليوم', 'Today’s fees'), PH.money(total(today)), PH.count(today.length, 'visit')],
      [t('هذا الشهر', 'This month'), PH.money(total(month)), PH.count(month.length, 'visit')],
      [
        t('ديون المرضى', 'Owed by patients'),
        PH.money(patients.reduce((sum, { debt }) => sum + debt, 0)),
        t('لم تُحصّل بعد', 'Not collected yet'),
      ],
    ]),
  )
  // Both tables are filled on every render, whichever tab is showing.
  list('fees:today', today)
  list('fees:month', month)
}

/**
 * The starting 0 makes an empty list total 0; reduce without it would throw.
 */
const total = (some: Receipt[]) => some.reduce((sum, { amount }) => sum + amount, 0)

/**
 * Fills one receipt table, found by its data-panel value. The panel must already be in the page,
 * since the cast to Element hides a missing one from the type checker.
 */
function list(panel: string, some: Receipt[]) {
  const t = TAV.t
  const at = (part: string) => PH.$(`[data-panel="${panel}"] ${part}`) as Element
  draw(
    at('thead'),
    html`<tr><th>${t('الإيصال', 'Receipt')}</th><th>${t('المريض', 'Patient')}</th><th>${t('اليوم', 'Day')}</th><th>${t('الدفع', 'Paid by')}</th><th class="num">${t('المبلغ (د.ع)', 'Amount (IQD)')}</th></tr>`,
  )
  // The total row uses the key "total", which no receipt number equals, and its colspan of 4
  // covers the columns before the amount.
  draw(
    at('tbody'),
    html`${some.map(
      ({ no, patient, day, amount, way }) =>
        html`<tr data-key="${no}"><td class="fig">${ltr(no)}</td><td><b>${PH.T(patient.name)}</b></td><td>${PH.when(day)}</td><td>${PH.T(way)}</td><td class="num">${PH.num(amount)}</td></tr>`,
    )}<tr class="tot" data-key="total"><td colspan="4">${t('المجموع', 'Total')}</td><td class="num">${PH.num(total(some))}</td></tr>`,
  )
}

function renderDebts() {
  const t = TAV.t
  const at = (part: string) => PH.$(`[data-panel="fees:debts"] ${part}`) as Element
  draw(
    at('thead'),
    html`<tr><th>${t('المريض', 'Patient')}</th><th>${t('الهاتف', 'Phone')}</th><th class="num">${t('عليه (د.ع)', 'Owes (IQD)')}</th></tr>`,
  )
  // A debt of 0 is falsy and drops the patient, which leaves three rows from the sample data.
  draw(
    at('tbody'),
    html`${patients
      .filter(({ debt }) => debt)
      .map(
        ({ id, name, phone, debt }) =>
          html`<tr data-key="${id}"><td><b>${PH.T(name)}</b></td><td class="fig">${ltr(phone)}</td><td class="num">${PH.num(debt)}</td></tr>`,
      )}`,
  )
}
