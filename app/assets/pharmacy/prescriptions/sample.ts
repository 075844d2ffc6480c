// Prescriptions at the main branch's counter on the sample evening, newest first. Those of the internist are the ones
// that the sample clinic sent.
import { people } from '../../sample/people.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { Prescription, PrescriptionDetails } from '../branches/branch-record.rules.ts'

/**
 * `satisfies` checks the shape but keeps the four keys literal, so `PrescriberId` is a union of
 * them and a misspelt key in `sentBy` doesn't compile.
 */
export const prescribers = {
  olvek: { n: people.drolvek.n },
  nevri: { n: people.nevri.n },
  kasdir: { n: people.kasdir.n },
  zamira: { n: ['د. سناء البكري', 'Dr. Sanaa Bakri'] },
} satisfies Record<string, { n: Pair }>

export type PrescriberId = keyof typeof prescribers

/** New records at each call, since a page changes them. */
export const samplePrescriptions = (): { RX: Prescription[]; rxDetails: Record<string, PrescriptionDetails> } =>
  structuredClone({ RX: list, rxDetails: details })

/**
 * One array serves several items below. `samplePrescriptions` clones it with the rest, so a page
 * that changes its records leaves this one as it was.
 */
const refill: Pair = ['إعادة صرف', 'Refill']

/**
 * Joins the name and the time in both languages: `sentBy('olvek', '20:26')` gives two halves that
 * each end in "· 20:26". It has to stand above `list`, which calls it while the module loads.
 */
const sentBy = (prescriber: PrescriberId, time: string): Pair => {
  const [ar, en] = prescribers[prescriber].n
  return [`${ar} · ${time}`, `${en} · ${time}`]
}

/**
 * Each `no` has its entry in `details`, and a time given to `sentBy` repeats the `at` there, so
 * change both together. The records in `await` and `part` say what holds them up instead, and have
 * their time in `details` only.
 */
const list: Prescription[] = [
  { no: 'RX-2611-0182', pat: ['أنس الجابري', 'Anas Jabiri'], st: 'new', sub: sentBy('olvek', '20:26') },
  { no: 'RX-2611-0181', pat: ['هالة مردان', 'Hala Mardan'], st: 'new', sub: sentBy('olvek', '20:21') },
  {
    no: 'RX-2611-0177',
    pat: ['يمان الحسناوي', 'Yaman Hasnawi'],
    st: 'await',
    sub: ['سؤال عن الجرعة حسب الوزن', 'Asked about the dose for his weight'],
  },
  { no: 'RX-2611-0174', pat: ['طالب الشمّري', 'Talib Shammari'], st: 'prog', sub: sentBy('kasdir', '18:57') },
  {
    no: 'RX-2611-0171',
    pat: ['مهند العبودي', 'Muhannad Aboudi'],
    st: 'part',
    sub: ['صنف واحد من 3 غير متوفر', '1 of 3 items out of stock'],
  },
  { no: 'RX-2611-0168', pat: ['كوثر الدفاعي', 'Kawthar Difai'], st: 'done', sub: sentBy('kasdir', '18:22') },
]

/**
 * Keyed by the `no` of the list. `doc` is a key of `prescribers`, and an item's third place is
 * there only for a refill. Some facts are told twice: the three items of RX-2611-0171 are those of
 * "1 of 3 items", and the weight noted in RX-2611-0177 belongs to the question about the dose.
 */
const details: Record<string, PrescriptionDetails> = {
  'RX-2611-0182': {
    doc: 'olvek',
    pid: 'anas',
    at: '20:26',
    items: [
      ['warfarin', 1, refill],
      ['paracetamol', 2],
    ],
    diag: ['خشونة الركبة ورجفان أذيني', 'Knee osteoarthritis, atrial fibrillation'],
  },
  'RX-2611-0181': {
    doc: 'olvek',
    pid: 'hala',
    at: '20:21',
    items: [
      ['metformin', 2, refill],
      ['omeprazole', 1],
    ],
    diag: ['سكري النوع الثاني وارتجاع مريئي', 'Type 2 diabetes, acid reflux'],
  },
  'RX-2611-0177': {
    doc: 'nevri',
    pid: 'yaman',
    at: '19:38',
    items: [
      ['amox250s', 2],
      ['ibu100s', 1],
    ],
    diag: ['التهاب الأذن الوسطى', 'Middle-ear infection'],
    note: ['الوزن 18 كغ', 'Weight 18 kg'],
  },
  'RX-2611-0174': {
    doc: 'kasdir',
    pid: 'talib',
    at: '18:57',
    items: [
      ['clopidogrel', 1, refill],
      ['simvastatin', 1, refill],
      ['spironolactone', 1, refill],
    ],
    diag: ['قصور قلب وشبكة تاجية', 'Heart failure, coronary stent'],
  },
  'RX-2611-0171': {
    doc: 'olvek',
    pid: 'muhannad',
    at: '18:44',
    items: [
      ['omeprazole', 1],
      ['metformin', 2],
      ['insulin', 5],
    ],
    diag: ['قرحة هضمية وسكري غير منضبط', 'Peptic ulcer, uncontrolled diabetes'],
    note: ['الإنسولين: 12 وحدة مساءً', 'Insulin: 12 units in the evening'],
  },
  'RX-2611-0168': {
    doc: 'kasdir',
    pid: 'kawthar',
    at: '18:22',
    items: [
      ['lisinopril', 1, refill],
      ['aspirin', 1, refill],
    ],
    diag: ['ارتفاع ضغط الدم', 'Hypertension'],
  },
}
