/*
 * Shows the appointments of a chosen day, derived from the one shared list of visits instead of a
 * list per day. The day field sets a module variable and calls render, which decides whether the
 * clinic is open, picks visits by a fixed pattern and draws either rows or an empty notice.
 */
import { draw } from '../../assets/draw.ts'
import { html, ico, ltr } from '../../assets/markup.ts'
import { visits } from './records.ts'

let day = '09/11/2026'

export function install() {
  PH.addScreen({
    id: 'schedule',
    icon: 'calendar',
    label: ['المواعيد', 'Appointments'],
    html: html`
      <div class="ph" id="scheduleHead"></div>
      <section class="card fill" style="display: flex; flex-direction: column">
        <div class="fbar"><input class="in" id="scheduleDay" value="${day}"></div>
        <div class="tbl-wrap"><table class="tbl" data-cols="schedule"><thead id="scheduleCols"></thead><tbody id="scheduleRows"></tbody></table></div>
      </section>`,
    render,
  })
  PH.$('#scheduleDay')?.addEventListener('change', ({ target }) => {
    day = (target as HTMLInputElement).value
    render()
  })
}

/**
 * A day that PH.toDate turns into null or undefined falls back to 5, Friday, and so counts as
 * closed.
 */
function render() {
  const t = TAV.t
  ;(PH.$('#scheduleDay') as HTMLElement).ariaLabel = t('اليوم', 'Day')
  // The sample clinic is closed on Fridays and Saturdays.
  const isOpen = ![5, 6].includes(PH.toDate(day)?.getDay() ?? 5)
  // Leaves out about one visit in four, shifting with the day. When PH.daysFrom gives 0, positions
  // 1 and 5 drop out and 7 of 9 remain; when it gives 2, positions 3 and 7 do.
  const shown = isOpen ? visits.filter((_, at) => (at + PH.daysFrom(day)) % 4 !== 1) : []
  draw(PH.$('#scheduleHead') as Element, html`<h1>${t('المواعيد', 'Appointments')} <small>${PH.when(day)}</small></h1>`)
  draw(
    PH.$('#scheduleCols') as Element,
    html`<tr><th>${t('الوقت', 'Time')}</th><th>${t('المريض', 'Patient')}</th><th>${t('السبب', 'Reason')}</th><th>${t('الهاتف', 'Phone')}</th></tr>`,
  )
  draw(
    PH.$('#scheduleRows') as Element,
    shown.length
      ? html`${shown.map(
          ({ no, time, patient, reason }) =>
            html`<tr data-key="${no}"><td class="fig">${ltr(time)}</td><td><b>${PH.T(patient.name)}</b></td><td>${PH.T(reason)}</td><td class="fig">${ltr(patient.phone)}</td></tr>`,
        )}`
      : html`<tr><td colspan="4"><div class="empty">${ico('calendar')}<b>${t('لا مواعيد في هذا اليوم', 'No appointments on this day')}</b></div></td></tr>`,
  )
}
