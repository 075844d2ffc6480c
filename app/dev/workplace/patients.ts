/*
 * Shows the patient register as a table that can be narrowed by a search text and by whether money
 * is owed. Both conditions live in module variables: the listeners set them and call render, which
 * filters the shared patients list again and redraws the heading, filter, columns and rows. The
 * search box belongs to the fixed markup, while the checkbox is redrawn from the stored state each
 * time.
 */
import { draw } from '../../assets/draw.ts'
import { html, ico, ltr } from '../../assets/markup.ts'
import { patients } from './records.ts'

/**
 * Kept outside render so that the text still applies when another control causes a redraw.
 */
let query = ''
let owing = false

export function install() {
  PH.addScreen({
    id: 'patients',
    icon: 'users',
    label: ['ملفات المرضى', 'Patients'],
    html: html`
      <div class="ph" id="patientsHead"></div>
      <section class="card fill" style="display: flex; flex-direction: column">
        <div class="fbar">
          <label class="in search">${ico('search')}<input type="search" id="patientsSearch" placeholder="اسم أو هاتف أو رقم الملف…" data-en-ph="Name, phone or file number…"></label>
          <span class="sp"></span><span id="patientsFilter"></span>
        </div>
        <div class="tbl-wrap"><table class="tbl" data-cols="patients"><thead id="patientsCols"></thead><tbody id="patientsRows"></tbody></table></div>
      </section>`,
    render,
    // Counts the whole register, whereas the heading in render counts the rows found.
    count: () => patients.length,
  })
  // Looked up after addScreen has been given the markup that holds the field. If the field is not
  // in the page, the optional call attaches nothing and raises no error.
  PH.$('#patientsSearch')?.addEventListener('input', ({ target }) => {
    query = (target as HTMLInputElement).value
    render()
  })
  // Listens on the document because render draws the checkbox anew; a listener on the element
  // itself could be lost with it. The name check lets changes from other fields pass.
  document.addEventListener('change', ({ target }) => {
    if (!(target instanceof HTMLInputElement) || target.name !== 'owing') return
    owing = target.checked
    render()
  })
}

function render() {
  const t = TAV.t
  // Both names, the phone and the file number are joined into one text, so a search works in
  // either language. With owing set, files 20903, 17702 and 20677 are left before the text is
  // matched.
  const found = patients.filter(
    (patient) =>
      (!owing || patient.debt > 0) && PH.hit(`${patient.name.join(' ')} ${patient.phone} ${patient.id}`, query),
  )
  draw(
    PH.$('#patientsHead') as Element,
    html`<h1>${t('ملفات المرضى', 'Patients')} <small>${PH.count(found.length, 'patient')}</small></h1>
      <div class="row"><button class="btn p" type="button" data-dlg="arrival">${ico('user-plus')}${t('مريض جديد', 'New patient')}</button></div>`,
  )
  // The checkbox takes its mark from owing, so a redraw keeps the choice; the last argument is 1
  // while that filter is on.
  draw(
    PH.$('#patientsFilter') as Element,
    PH.filt(
      html`<label class="check"><input class="ck" type="checkbox" name="owing" ${owing && 'checked'}>${t('عليه مبلغ', 'Owes money')}</label>
        <button class="btn" type="button" data-dcs-close>${t('تم', 'Done')}</button>`,
      owing ? 1 : 0,
    ),
  )
  draw(
    PH.$('#patientsCols') as Element,
    html`<tr><th data-col="id">${t('الملف', 'File')}</th><th data-col="name">${t('المريض', 'Patient')}</th><th data-col="phone">${t('الهاتف', 'Phone')}</th>
      <th data-col="last">${t('آخر زيارة', 'Last visit')}</th><th class="num" data-col="visits">${t('الزيارات', 'Visits')}</th><th class="num" data-col="debt">${t('عليه (د.ع)', 'Owes (IQD)')}</th></tr>`,
  )
  // A debt of 0 shows as a dash rather than a number.
  draw(
    PH.$('#patientsRows') as Element,
    html`${found.map(
      ({ id, name, age, sex, phone, last, visits, debt }) => html`<tr data-key="${id}" tabindex="0">
        <td class="fig">${id}</td><td class="two"><b>${PH.T(name)}</b><small>${PH.T(sex)}${t('،', ',')} ${PH.count(age, 'year')}</small></td><td class="fig">${ltr(phone)}</td>
        <td>${PH.when(last)}</td><td class="num">${visits}</td><td class="num">${debt ? html`<b>${PH.num(debt)}</b>` : '—'}</td></tr>`,
    )}`,
  )
}
