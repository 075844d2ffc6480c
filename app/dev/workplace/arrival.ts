// A form with a field of every kind.
import { addForm } from '../../assets/forms/form.ts'
import { html } from '../../assets/markup.ts'
import { worded } from '../../assets/shell/screens.ts'

/**
 * Used twice: as the fee filled in at the start and as the base of the lowest fee that act
 * accepts.
 */
const FEE = 25_000

export function addArrival() {
  addForm('arrival', () => ({
    title: ['تسجيل وصول', 'Register an arrival'],
    size: 'm',
    fields: {
      patient: {
        kind: 'text',
        label: ['المريض', 'Patient'],
        required: ['اكتب اسم المريض', 'Enter the patient’s name'],
      },
      phone: { kind: 'phone', label: ['الهاتف', 'Phone'] },
      birth: {
        kind: 'date',
        label: ['تاريخ الولادة', 'Date of birth'],
        max: '2026-11-09',
        hint: ['كما في البطاقة', 'As on the identity card'],
      },
      children: { kind: 'whole', label: ['الأطفال', 'Children'], max: 20 },
      doctor: {
        kind: 'select',
        label: ['الطبيب', 'Doctor'],
        required: ['اختر الطبيب', 'Choose the doctor'],
        options: [
          ['', ['اختر…', 'Choose…']],
          ['drolvek', ['د. درولڤيك', 'Dr. Drolvek']],
          ['other', ['طبيب آخر', 'Another doctor']],
        ],
      },
      name: { kind: 'text', label: ['اسم الطبيب الآخر', 'The other doctor’s name'], required: true },
      fee: { kind: 'money', label: ['الأجر', 'Fee'], value: FEE, required: ['أدخل الأجر', 'Enter the fee'] },
      card: { kind: 'month', label: ['نفاد بطاقة التأمين', 'Insurance card expires'] },
      paid: {
        kind: 'choice',
        label: ['كيف دُفع؟', 'How was it paid?'],
        value: 'cash',
        options: [
          ['cash', ['نقداً', 'Cash'], '612,250'],
          ['card', ['بطاقة', 'Card']],
        ],
      },
      why: { kind: 'note', label: ['سبب الزيارة', 'Reason for the visit'], length: 200, wide: true },
      urgent: { kind: 'tick', label: ['حالة مستعجلة', 'Urgent'] },
    },
    // Names the fields to leave out for the present values. The other doctor's name stays only
    // when doctor is 'other'; the empty first choice drops it too.
    without: ({ doctor }) => (doctor === 'other' ? [] : ['name']),
    // The share is 60% of the fee as it stands in the form: 25,000 gives 15,000.
    sum: ({ fee }) => html`<span>${worded(['حصة الطبيب', 'The doctor’s share'])}</span><b>${TAV.money(fee * 0.6)}</b>`,
    submit: ['تسجيل', 'Register'],
    async act({ patient, birth, card, doctor, name, fee }) {
      // Nothing is sent. The wait only makes the answer arrive 300 ms later.
      await new Promise((done) => setTimeout(done, 300))
      // Half of 25,000 is 12,500: a fee of 12,499 is refused and 12,500 passes. The refusal names
      // the field it concerns.
      if (fee < FEE / 2) return { refusal: ['الأجر أقل من النصف', 'The fee is below one half'], field: 'fee' }
      // An undefined or null value becomes an empty place between two dots, so the order of the
      // parts stays the same. Both languages use this one string.
      const said = [patient, birth, card, doctor, name, fee].join(' · ')
      return { told: [`هذه صفحة تجربة: لم يُحفظ شيء من ${said}`, `This is a trial page: nothing of ${said} was saved`] }
    },
  }))
}
