// A believable Monday of a small clinic.
import type { Pair } from '../../assets/wording/pair.rules.ts'

/**
 * One object per patient, shared by reference: visits and receipts point at the same objects, so a
 * change to a patient shows through them as well.
 */
export interface Patient {
  id: number
  name: Pair
  age: number
  sex: Pair
  phone: string
  /** Days from today. */
  last: number
  visits: number
  /**
   * In Iraqi dinars, as the screens label it; 0 means nothing is owed.
   */
  debt: number
  allergy?: Pair
}

const female: Pair = ['أنثى', 'Female']
const male: Pair = ['ذكر', 'Male']

/**
 * The order matters. Visits and receipts are built from positions in this list, so inserting or
 * moving an entry gives visits to other patients and changes the generated receipts.
 */
export const patients: Patient[] = [
  {
    id: 20418,
    name: ['هديل السامرائي', 'Hadeel Samarrai'],
    age: 41,
    sex: female,
    phone: '0770 214 3390',
    last: -28,
    visits: 6,
    debt: 0,
    allergy: ['بنسلين، أسبرين', 'Penicillin, aspirin'],
  },
  {
    id: 20871,
    name: ['مصطفى العاني', 'Mustafa Ani'],
    age: 33,
    sex: male,
    phone: '0781 556 0412',
    last: 0,
    visits: 1,
    debt: 0,
  },
  {
    id: 18230,
    name: ['أم كلثوم الزيدي', 'Um Kulthum Zaidi'],
    age: 67,
    sex: female,
    phone: '0750 118 7745',
    last: -7,
    visits: 14,
    debt: 0,
    allergy: ['سلفا', 'Sulfa'],
  },
  {
    id: 20903,
    name: ['ليث الطائي', 'Laith Taie'],
    age: 28,
    sex: male,
    phone: '0772 903 1168',
    last: 0,
    visits: 1,
    debt: 25000,
  },
  {
    id: 19544,
    name: ['رُسل البياتي', 'Rusul Bayati'],
    age: 24,
    sex: female,
    phone: '0783 640 2279',
    last: -3,
    visits: 3,
    debt: 0,
  },
  {
    id: 20110,
    name: ['تبارك الحلفي', 'Tabarak Halfi'],
    age: 36,
    sex: female,
    phone: '0771 482 9936',
    last: -60,
    visits: 4,
    debt: 0,
  },
  {
    id: 17702,
    name: ['سيف الدلّي', 'Saif Dalli'],
    age: 52,
    sex: male,
    phone: '0790 335 6021',
    last: -14,
    visits: 9,
    debt: 35000,
  },
  {
    id: 16389,
    name: ['نبأ الساعدي', 'Nabaa Saadi'],
    age: 45,
    sex: female,
    phone: '0773 771 5508',
    last: -90,
    visits: 11,
    debt: 0,
  },
  {
    id: 20677,
    name: ['ياسر النعيمي', 'Yasir Nuaimi'],
    age: 39,
    sex: male,
    phone: '0782 209 4417',
    last: -21,
    visits: 2,
    debt: 10000,
  },
  {
    id: 19025,
    name: ['غفران الحديثي', 'Ghufran Hadithi'],
    age: 31,
    sex: female,
    phone: '0751 864 3302',
    last: -45,
    visits: 5,
    debt: 0,
  },
  {
    id: 20950,
    name: ['عبد الله الجنابي', 'Abdullah Janabi'],
    age: 58,
    sex: male,
    phone: '0774 050 8893',
    last: 0,
    visits: 1,
    debt: 0,
  },
  {
    id: 18866,
    name: ['ميس العزاوي', 'Mays Azzawi'],
    age: 19,
    sex: female,
    phone: '0785 417 2260',
    last: -12,
    visits: 3,
    debt: 0,
  },
]

export interface Visit {
  /**
   * Must be unique, because the queue finds the clicked visit by this value.
   */
  no: string
  patient: Patient
  reason: Pair
  state: VisitState
  note?: Pair
  time?: string
  fee: number
  isPaid: boolean
}

export type VisitState = 'called' | 'waiting' | 'room' | 'settle' | 'booked'

/**
 * The Record type demands an entry for each state, so adding a state without its look and name
 * fails to compile. The look ends up as a class on the state badge.
 */
export const states: Record<VisitState, { look: string; name: Pair }> = {
  called: { look: 'info', name: ['نودي', 'Called'] },
  waiting: { look: 'warn', name: ['ينتظر', 'Waiting'] },
  room: { look: 'ok', name: ['في الغرفة', 'In the room'] },
  settle: { look: 'danger', name: ['للتحصيل', 'To settle'] },
  booked: { look: '', name: ['محجوز', 'Booked'] },
}

const review: Pair = ['مراجعة', 'Follow-up']
const fresh: Pair = ['كشف جديد', 'New visit']

/**
 * Each row is a short tuple whose second value is a position in patients: A-10 has 2, which is
 * file 18230. Here as const keeps the states as literal types and the positions distinct; without
 * it they would widen and not fit Visit. The cast on the patient hides a position outside the list
 * from the compiler.
 */
export const visits: Visit[] = (
  [
    ['A-09', 0, review, 'called', '10:40', 15000, true],
    ['A-10', 2, review, 'waiting', '10:08', 0, true],
    ['A-11', 3, fresh, 'waiting', '10:30', 25000, false],
    ['A-08', 5, fresh, 'room', '10:22', 25000, true],
    ['A-07', 6, fresh, 'settle', '10:31', 35000, false],
    ['A-12', 8, fresh, 'booked', '10:45', 25000, false],
    ['A-13', 9, review, 'booked', '11:00', 15000, false],
    ['A-14', 10, fresh, 'booked', '11:15', 30000, false],
    ['A-15', 11, review, 'booked', '11:30', 15000, false],
  ] as const
).map(([no, at, reason, state, time, fee, isPaid]) => ({
  no,
  patient: patients[at] as Patient,
  reason,
  state,
  time,
  fee,
  isPaid,
}))

/**
 * A payment by one patient; the fees screen filters by day and the reports group by day or way.
 */
export interface Receipt {
  no: string
  patient: Patient
  /** Days from today. */
  day: number
  amount: number
  way: Pair
}

const cash: Pair = ['نقداً', 'Cash']
const card: Pair = ['بطاقة', 'Card']

/**
 * Makes three receipts per patient, 36 in all: one today, one 1 to 4 days back and one at least 9
 * days back. Numbers fall by one per receipt, from 0092 to 0057, so none repeats. For at 4 and
 * turn 1 the day is -1, the number RC-2611-0079, the amount 15000 + 2 * 10000 = 35000, and the way
 * cash, since 5 % 4 is not 0. More than 31 patients would push the counter below zero.
 */
export const receipts: Receipt[] = patients.flatMap((patient, at) =>
  [0, -1 - (at % 4), -9 - at].map((day, turn) => ({
    no: `RC-26${day < -8 ? 10 : 11}-${String(92 - at * 3 - turn).padStart(4, '0')}`,
    patient,
    day,
    amount: 15000 + ((at + turn) % 3) * 10000,
    way: (at + turn) % 4 ? cash : card,
  })),
)
