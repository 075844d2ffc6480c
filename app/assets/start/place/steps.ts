// The two steps that lead to a new workplace, as they are drawn: who somebody is, and what the workplace is called.
import { html } from '../../markup.ts'
import { worded } from '../../worded.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { field } from '../fields.ts'
import { message, row } from '../pieces.ts'
import { cityEntry } from './city-list.ts'
import type { Role } from './place.rules.ts'
import { SPECIALTIES } from './specialties.rules.ts'

/**
 * The order here is the order on the page among roles that are equally open. `satisfies` checks
 * each entry against Role and Pair while `as const` keeps the icon names exact enough for row().
 */
const ROLES = [
  [
    'doctor',
    'stethoscope',
    ['طبيب', 'Doctor'],
    ['المراجعون، الزيارات، الوصفات وطلبات التحاليل', 'Patients, visits, prescriptions and lab orders'],
  ],
  [
    'secretary',
    'clipboard-list',
    ['سكرتير/ة — الاستقبال', 'Secretary — front desk'],
    ['الحجوزات، قائمة الانتظار والحسابات', 'Bookings, the waiting list and payments'],
  ],
  [
    'pharmacy',
    'pill',
    ['صيدلية', 'Pharmacy'],
    ['البيع، المخزون والوصفات الواردة', 'Sales, stock and incoming prescriptions'],
  ],
  ['lab', 'flask-conical', ['مختبر', 'Lab'], ['طلبات التحاليل ونتائجها', 'Test orders and their results']],
] as const satisfies readonly (readonly [Role, string, Pair, Pair])[]

/**
 * A function rather than a finished text, because the rows ask TAVRELEASE and the options ask TAV
 * for their language at the time of drawing. It also lets who, form and PLAIN be declared further
 * down, as long as nobody calls it while the module loads.
 */
export const placeSteps = () => html`${who()}${form()}`

const SOON: Pair = ['قريباً', 'Coming soon']

const who = () => html`
  <section class="st-form" data-step="who" hidden>
    <h1>${worded(['من أنت؟', 'Which one are you?'])}</h1>
    ${whoRows()}
    ${message('form')}
  </section>`

/** What this build doesn't open yet comes last. */
function whoRows() {
  const opens = (role: string) => TAVRELEASE.roleOpen(role)
  // The row that gets data-af: the doctor's if it opens, otherwise the pharmacy's.
  const first = opens('doctor') ? 'doctor' : 'pharmacy'
  // Subtracting the flags puts open roles first, and the sort is stable. If only the pharmacy
  // opens, the result is pharmacy, doctor, secretary, lab. toSorted returns a copy, so ROLES keeps
  // its order for the next drawing. A role that doesn't open shows "Coming soon" instead of its
  // description and loses its arrow.
  return ROLES.toSorted(([one], [other]) => Number(opens(other)) - Number(opens(one))).map(
    ([role, icon, title, line]) =>
      row({
        icon,
        title: worded(title),
        line: worded(opens(role) ? line : SOON),
        leads: opens(role),
        attributes: html`data-role="${role}" ${role === first && 'data-af'} ${!opens(role) && html`aria-disabled="true"`}`,
      }),
  )
}

/**
 * The heading and the button are drawn empty, and the pharmacy's labels are only a start:
 * paintPlace fills in the words for the chosen role and hides the specialty fields outside a
 * clinic. Each `fault` matches a name in Fault, except that "form" takes what the server refuses.
 * The empty first option makes "nothing chosen" an empty value, which readPlace reports for a
 * clinic.
 */
const form = () => html`
  <form class="st-form" id="fPlace" data-step="place" novalidate hidden>
    <h1 id="plHeading"></h1>
    ${field(
      { id: 'plName', label: ['اسم الصيدلية', 'Pharmacy name'], fault: 'name' },
      html`<input class="in" id="plName" maxlength="120" ${PLAIN} data-auto data-af>`,
    )}
    ${field(
      { id: 'plSpec', label: ['الاختصاص', 'Specialty'], fault: 'spec' },
      html`<select class="in" id="plSpec">
        ${option('', ['اختر…', 'Choose…'])}
        ${SPECIALTIES.map(([code, name]) => option(code, name))}
        ${option('other', ['اختصاص آخر', 'Another specialty'])}
      </select>`,
    )}
    ${field(
      { id: 'plOther', label: ['اختصاصك', 'Your specialty'], fault: 'other' },
      html`<input class="in" id="plOther" maxlength="80" ${PLAIN} data-auto>`,
    )}
    ${field({ id: 'plCity', label: ['المدينة', 'City'], fault: 'city' }, cityEntry)}
    ${field(
      { id: 'plPhone', label: ['هاتف الصيدلية', 'Pharmacy phone'], fault: 'phone', note: ['اختياري', 'optional'] },
      html`<input class="in" id="plPhone" type="tel" maxlength="40" ${PLAIN}>`,
    )}
    ${message('form')}
    <button class="btn p" id="plOk" type="submit"></button>
  </form>`

/**
 * Shared by the text fields of this form; the city brings its own attributes with cityEntry.
 */
const PLAIN = html`autocomplete="off" spellcheck="false"`

/**
 * Carries both languages as data beside the text of the current one. The value is what readPlace
 * receives, so "other" and the empty value must stay as they are.
 */
const option = (value: string, [ar, en]: Pair) =>
  html`<option value="${value}" data-ar="${ar}" data-en="${en}">${TAV.t(ar, en)}</option>`
