// The people of the sample workplaces. Their PINs guard made-up records only: with an account none of them is asked.
import type { Pair } from '../wording/pair.rules.ts'

/**
 * Holds the names and PINs of the sample people and the names of their workplaces, from which the
 * sample organisations take them. The tables are constants checked against a general shape while
 * keeping their literal keys, so the ids form an exact type and a misspelt one fails to compile.
 * They are made once and shared by whoever reads them, unlike the organisation records, which are
 * built at each call.
 */
export interface SamplePerson {
  /**
   * The Arabic form comes first, then the English one.
   */
  n: Pair
  pin: string
}

/**
 * The key is the person's id throughout the sample data, so renaming one also means changing the
 * plain strings in assignments, units and devices, which the compiler doesn't check. Not everybody
 * here is a member of an organisation: pexa and quor appear as secretaries.
 */
export const people = {
  drolvek: { n: ['د. أوس المرسومي', 'Dr. Aws Marsoumi'], pin: '4860' },
  pexa: { n: ['نور الجادري', 'Noor Jadiri'], pin: '9137' },
  quor: { n: ['رفل الكناني', 'Rafal Kinani'], pin: '6719' },

  velk: { n: ['زينة الشبيبي', 'Zeina Shabibi'], pin: '8064' },
  zorv: { n: ['د. ميادة البدري', 'Dr. Mayada Badri'], pin: '9571' },
  namyr: { n: ['سجى العبيدي', 'Saja Ubaidi'], pin: '4726' },
  toskin: { n: ['كرار الموصلي', 'Karrar Mosuli'], pin: '7039' },
  olvet: { n: ['تبارك الربيعي', 'Tabarak Rubaie'], pin: '3094' },

  fenra: { n: ['د. سلمى الراوي', 'Dr. Salma Rawi'], pin: '8517' },
  liret: { n: ['نبأ التميمي', 'Nabaa Tamimi'], pin: '2936' },
  semra: { n: ['ريام العكيلي', 'Riyam Okaili'], pin: '5148' },
  yusen: { n: ['حسن الساعدي', 'Hassan Saedi'], pin: '7402' },
  tovel: { n: ['د. شهد النقيب', 'Dr. Shahad Naqib'], pin: '6281' },
  dorvik: { n: ['علي الخفاجي', 'Ali Khafaji'], pin: '3975' },
  orven: { n: ['مصطفى العزاوي', 'Mustafa Azzawi'], pin: '9460' },
  havin: { n: ['ديما الزبيدي', 'Dima Zubaidi'], pin: '1857' },

  mirzan: { n: ['د. حيدر القيسي', 'Dr. Haidar Qaisi'], pin: '5293' },
  sarnik: { n: ['ليث الدوري', 'Laith Douri'], pin: '8346' },
  nevri: { n: ['د. هبة السعدي', 'Dr. Hiba Saadi'], pin: '2715' },
  kasdir: { n: ['د. عمر الحيالي', 'Dr. Omar Hayali'], pin: '6038' },
  belsam: { n: ['أنمار الجميلي', 'Anmar Jumaili'], pin: '4592' },
} as const satisfies Record<string, SamplePerson>

/**
 * Grows with the table: adding a person above is enough for person() to accept the new id.
 */
export type SamplePersonId = keyof typeof people

/**
 * The clinic and lab names are used for the units c-olvek and lab-k, while the main branch takes
 * its name from pharmacyNames.branch.
 */
export const workplaces = {
  clinic: ['عيادة ميرال', 'Miral Clinic'],
  lab: ['مختبر زيلان', 'Zilan Laboratory'],
  pharmacy: ['صيدلية نارفين', 'Narvin Pharmacy'],
} as const satisfies Record<string, Pair>

/** What the sample pharmacy calls itself, its main branch and its organisation. */
export const pharmacyNames = {
  branch: ['نارفين — المنصور', 'Narvin — Mansour'],
  short: ['فرع المنصور', 'Mansour'],
  org: ['مجموعة نارفين الطبية', 'Narvin Medical Group'],
  orgShort: ['نارفين الطبية', 'Narvin Medical'],
  address: ['شارع 14 رمضان، المنصور، بغداد', '14 Ramadan Street, Mansour, Baghdad'],
} as const satisfies Record<string, Pair>
