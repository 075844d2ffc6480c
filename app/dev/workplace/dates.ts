// Sick leaves: a range of days that filters a table, and a dialog that asks for days.
import { draw } from '../../assets/draw.ts'
import { html, ico, ltr } from '../../assets/markup.ts'
import { type Patient, patients } from './records.ts'

/**
 * Both dates are dd/mm/yyyy text, and both days belong to the leave.
 */
interface Leave {
  patient: Patient
  from: string
  to: string
}

/**
 * Held in memory only, so leaves added on the page are gone after a reload.
 */
const leaves: Leave[] = [
  { patient: patients[4] as Patient, from: '08/11/2026', to: '12/11/2026' },
  { patient: patients[6] as Patient, from: '02/11/2026', to: '04/11/2026' },
  { patient: patients[8] as Patient, from: '28/10/2026', to: '10/11/2026' },
  { patient: patients[1] as Patient, from: '19/10/2026', to: '20/10/2026' },
]
/**
 * The table's filter. Its two keys are also the values of data-leaves on the inputs, which is how
 * a change finds the end it belongs to.
 */
const range = { from: '01/11/2026', to: '30/11/2026' }

export function install() {
  PH.addScreen({
    id: 'leaves',
    icon: 'calendar-days',
    label: ['الإجازات المرضية', 'Sick leaves'],
    html: html`
      <div class="ph" id="leavesHead"></div>
      <section class="card fill" style="display: flex; flex-direction: column">
        <div class="fbar" id="leavesBar"></div>
        <div class="tbl-wrap"><table class="tbl" data-cols="leaves"><thead id="leavesCols"></thead><tbody id="leavesRows"></tbody></table></div>
      </section>`,
    render,
  })
  PH.addDialog(html`<dialog class="dlg m" id="dlg-leave">
    <div class="dlg-h"><span data-en="New sick leave">إجازة مرضية جديدة</span><button class="btn q i s" type="button" data-close title="×">${ico('x')}</button></div>
    <div class="dlg-b"><div class="form" id="leaveForm"></div></div>
    <div class="dlg-f"><button class="btn" type="button" data-close data-en="Cancel">إلغاء</button><button class="btn p" type="button" id="leaveSave" data-en="Save">حفظ</button></div>
  </dialog>`)
  // Listens on the document because render draws the range inputs anew. The dialog's inputs have
  // no data-leaves, so typing in them leaves the filter alone.
  document.addEventListener('change', ({ target }) => {
    if (!(target instanceof HTMLInputElement)) return
    const end = target.dataset.leaves as keyof typeof range | undefined
    if (!end) return
    // Stored as typed, even when it is no date; start and end below deal with that.
    range[end] = target.value
    render()
  })
  document.addEventListener('click', ({ target }) => {
    if (!(target instanceof Element)) return
    if (target.closest('#leaveNew')) ask()
    if (target.closest('#leaveSave')) save()
  })
}

/**
 * Reads the language and the range afresh on each call, so the handlers only change the data and
 * then call it.
 */
function render() {
  const t = TAV.t
  draw(
    PH.$('#leavesHead') as Element,
    html`<h1>${t('الإجازات المرضية', 'Sick leaves')}</h1><div class="row"><button class="btn p" type="button" id="leaveNew">${ico('plus')}${t('إجازة جديدة', 'New leave')}</button></div>`,
  )
  draw(
    PH.$('#leavesBar') as Element,
    html`<label class="row" data-key="from">${t('من', 'From')} ${field('leaves', 'from', range.from)}</label>
      <label class="row" data-key="to">${t('إلى', 'To')} ${field('leaves', 'to', range.to)}</label>`,
  )
  draw(
    PH.$('#leavesCols') as Element,
    html`<tr><th>${t('المريض', 'Patient')}</th><th>${t('من', 'From')}</th><th>${t('إلى', 'To')}</th><th class="num">${t('الأيام', 'Days')}</th></tr>`,
  )
  // Keeps a leave that touches the range, even in part. For 01/11 to 30/11, the leave from 28/10
  // to 10/11 stays because it ends after the range starts; the one from 19/10 to 20/10 ends before
  // it and drops out.
  const shown = leaves.filter(({ from, to }) => PH.daysFrom(to) >= start() && PH.daysFrom(from) <= end())
  // The row key joins patient and first day, since one patient can have several leaves.
  draw(
    PH.$('#leavesRows') as Element,
    html`${shown.map(
      ({ patient, from, to }) =>
        html`<tr data-key="${patient.id} ${from}"><td><b>${PH.T(patient.name)}</b></td><td class="fig">${ltr(from)}</td><td class="fig">${ltr(to)}</td><td class="num">${daysOf(from, to)}</td></tr>`,
    )}`,
  )
}

/**
 * An empty or unreadable date leaves this side of the range open: every leave passes a comparison
 * with -Infinity. A function, as the range changes while the page is open.
 */
const start = () => (PH.toDate(range.from) ? PH.daysFrom(range.from) : -Infinity)
const end = () => (PH.toDate(range.to) ? PH.daysFrom(range.to) : Infinity)
/**
 * The + 1 counts the first day too: 08/11 to 12/11 is 5 days, a single day is 1, and an end before
 * the start gives 0 or less.
 */
const daysOf = (from: string, to: string) => PH.daysFrom(to) - PH.daysFrom(from) + 1

const field = (use: string, name: string, value: string) =>
  html`<input class="in s" data-${use}="${name}" placeholder="dd/mm/yyyy" value="${value}" style="inline-size: 9.5rem">`

/**
 * Draws the form before the dialog opens, so the names and labels are in the present language.
 */
function ask() {
  const t = TAV.t
  const label = (text: string, input: unknown) =>
    html`<label class="field"><span class="lab">${text}</span>${input}</label>`
  draw(
    PH.$('#leaveForm') as Element,
    html`${label(t('المريض', 'Patient'), html`<select class="in" id="leavePatient">${patients.map(({ id, name }) => html`<option value="${id}">${PH.T(name)}</option>`)}</select>`)}
      ${label(t('تاريخ الولادة', 'Date of birth'), html`<input class="in" id="leaveBirth" placeholder="dd/mm/yyyy">`)}
      ${label(t('من', 'From'), html`<input class="in" id="leaveFrom" data-date placeholder="dd/mm/yyyy">`)}
      ${label(t('إلى', 'To'), html`<input class="in" id="leaveTo" data-date placeholder="dd/mm/yyyy">`)}`,
    { fresh: true },
  )
  PH.openDlg('leave')
}

function save() {
  const value = (id: string) => PH.$<HTMLInputElement>(id)?.value ?? ''
  // An option's value is text, so the id is turned into text before the comparison.
  const patient = patients.find(({ id }) => String(id) === value('#leavePatient'))
  const [from, to] = [value('#leaveFrom'), value('#leaveTo')]
  // The order matters: daysOf runs only once both dates have proved readable. A result below 1
  // means that the last day is before the first. On refusal the dialog stays open with what was
  // typed.
  if (!patient || !PH.toDate(from) || !PH.toDate(to) || daysOf(from, to) < 1) {
    TAV.toast(TAV.t('اكتب أول يوم وآخر يوم من الإجازة', 'Write the first and the last day of the leave'), 'info')
    return
  }
  // Goes to the top whatever its date. The render below still filters, so a leave outside the
  // chosen range is saved but not shown.
  leaves.unshift({ patient, from, to })
  PH.closeDlg('leave')
  render()
}
