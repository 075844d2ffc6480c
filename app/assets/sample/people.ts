// The people of the sample workplaces. Their PINs guard made-up records only: with an account none of them is asked.
import type { Pair } from '../wording/pair.rules.ts'

export interface SamplePerson {
  n: Pair
  pin: string
}

export const people = {
  drolvek: { n: ['د. أوس المرسومي', 'Dr. Aws Marsoumi'], pin: '4860' },
  pexa: { n: ['نور الجادري', 'Noor Jadiri'], pin: '9137' },
  quor: { n: ['رفل الكناني', 'Rafal Kinani'], pin: '6719' },

  velk: { n: ['زينة الشبيبي', 'Zeina Shabibi'], pin: '8064' },
  zorv: { n: ['د. ميادة البدري', 'Dr. Mayada Badri'], pin: '9571' },
  namyr: { n: ['سجى العبيدي', 'Saja Ubaidi'], pin: '4726' },
  toskin: { n: ['كرار الموصلي', 'Karrar Mosuli'], pin: '7039' },
  olvet: { n: ['تبارك الربيعي', 'Tabarak Rubaie'], pin: '3094' },

  fenra: { n: ['سنان الراوي', 'Sinan Rawi'], pin: '8517' },
} as const satisfies Record<string, SamplePerson>

export type SamplePersonId = keyof typeof people

export const workplaces = {
  clinic: ['عيادة ميرال', 'Miral Clinic'],
  lab: ['مختبر زيلان', 'Zilan Laboratory'],
  pharmacy: ['صيدلية نارفين', 'Narvin Pharmacy'],
} as const satisfies Record<string, Pair>
