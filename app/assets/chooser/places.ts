/*
 * Holds the sample workplaces with the rows that each offers, and answers two questions about
 * them. placeOf() turns the stored device text into one of the places, or nothing, and rowsOf()
 * then orders the rows of that place for display. Both only read the shared lists, so they can be
 * called again at any time with the same result.
 */
import type { Kind } from '../cloud/account.rules.ts'
import type { IconName } from '../icons.ts'
import { type SamplePersonId, workplaces } from '../sample/people.ts'
import type { Pair } from '../wording/pair.rules.ts'

export interface Place {
  kind: Kind
  icon: IconName
  name: Pair
  type: Pair
  /**
   * The person whose PIN is asked for before the device can be moved elsewhere.
   */
  manager: SamplePersonId
  rows: Row[]
}

/** Who, or without a person what, works on a device of the place, and the page that it opens. */
export type Row = { role: Pair; opens: string } & ({ person: SamplePersonId } | { name: Pair; icon: IconName })

const clinic: Row[] = [
  {
    person: 'drolvek',
    role: ['باطنية · مدير العيادة', 'Internal medicine · clinic manager'],
    opens: 'clinic-doctor.html?user=drolvek#queue',
  },
  {
    person: 'pexa',
    role: ['الاستقبال · حاسوب الاستقبال', 'Reception · Reception PC'],
    opens: 'clinic-doctor.html?user=pexa#desk',
  },
  {
    person: 'quor',
    role: ['الاستقبال · لوح الاستقبال', 'Reception · reception tablet'],
    opens: 'clinic-doctor.html?user=quor#desk',
  },
  {
    name: ['شاشة الانتظار', 'Waiting-room screen'],
    icon: 'monitor',
    role: ['تلفاز صالة الانتظار', 'The TV in the waiting room'],
    opens: 'clinic-doctor.html?display=c-olvek',
  },
]

const lab: Row[] = [
  { person: 'velk', role: ['مديرة المختبر', 'Lab manager'], opens: 'lab.html?user=velk' },
  { person: 'zorv', role: ['طبيبة المختبر', 'Lab doctor'], opens: 'lab.html?user=zorv' },
  { person: 'namyr', role: ['الاستقبال', 'Lab reception'], opens: 'lab.html?user=namyr' },
  { person: 'toskin', role: ['فنّي مختبر', 'Lab technician'], opens: 'lab.html?user=toskin' },
  { person: 'olvet', role: ['فنّية مختبر', 'Lab technician'], opens: 'lab.html?user=olvet' },
]

const pharmacy: Row[] = [{ person: 'fenra', role: ['المالك', 'Owner'], opens: 'pharmacy.html?user=fenra' }]

/**
 * The order here is the order on screen. Each kind appears once, which matters because placeOf()
 * takes the first match.
 */
export const places: Place[] = [
  {
    kind: 'clinic',
    icon: 'stethoscope',
    name: workplaces.clinic,
    type: ['العيادة', 'Clinic'],
    manager: 'drolvek',
    rows: clinic,
  },
  {
    kind: 'lab',
    icon: 'flask-conical',
    name: workplaces.lab,
    type: ['المختبر', 'Laboratory'],
    manager: 'velk',
    rows: lab,
  },
  {
    kind: 'pharmacy',
    icon: 'pill',
    name: [`${workplaces.pharmacy[0]} · الفرع الرئيسي`, `${workplaces.pharmacy[1]} · main branch`],
    type: ['الصيدلية', 'Pharmacy'],
    manager: 'fenra',
    rows: pharmacy,
  },
]

/** The place that "tavrel.device" names. */
export function placeOf(device: string | null) {
  try {
    // Without a stored text the empty object leaves unit undefined, which no kind equals. The text
    // "null" parses well, but taking unit out of null throws and ends in the catch.
    const { unit } = JSON.parse(device ?? '{}') as { unit?: string }
    return places.find(({ kind }) => kind === unit)
  } catch {
    return undefined
  }
}

/** The person chosen last comes first. */
export function rowsOf(place: Place, last: string | null) {
  // A row without a person can never be the last one chosen, so it stays among the others.
  const isLast = (row: Row) => 'person' in row && row.person === last
  // Both filters build new arrays, so the shared rows keep their own order. If nobody matches, the
  // first part is empty and the list comes out as it stands.
  return [...place.rows.filter(isLast), ...place.rows.filter((row) => !isLast(row))]
}
