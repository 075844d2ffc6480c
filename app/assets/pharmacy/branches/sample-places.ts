// The sample pharmacy's three branches, and the packs that the two others hold.
import { sampleOrganisations } from '../../sample/organisation.ts'
import { people, pharmacyNames } from '../../sample/people.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { BranchPlace } from './branches.rules.ts'

export interface SamplePlace extends BranchPlace {
  /** Begins the batch numbers of stock that leaves the branch. */
  code: string
  addr: Pair
  phone: string
  mgr: Pair
  hours: string
  /** The main branch's are read from its own records. */
  staff: Pair[]
  /** Expired batches that still hold stock. */
  expired: [item: string, batch: string][]
}

export function samplePlaces(): SamplePlace[] {
  const units = sampleOrganisations()[0]?.data?.units ?? []
  return places.map((place) => {
    const { name, short } = units.find(({ id }) => id === place.id) ?? { name: ['', ''], short: ['', ''] }
    return { ...structuredClone(place), name, short, on: 1 }
  })
}

const places: Omit<SamplePlace, 'name' | 'short' | 'on'>[] = [
  {
    id: 'main',
    code: 'MN',
    addr: pharmacyNames.address,
    phone: '0770 555 0142',
    mgr: people.fenra.n,
    hours: '08:00 – 23:00',
    staff: [],
    expired: [],
  },
  {
    id: 'karvesh',
    code: 'KR',
    addr: ['شارع الكرادة داخل، بغداد', 'Inner Karrada Street, Baghdad'],
    phone: '0770 555 0163',
    mgr: people.tovel.n,
    hours: '08:00 – 00:00',
    staff: [people.tovel.n, people.dorvik.n, ['رند الصفار', 'Rand Saffar']],
    expired: [],
  },
  {
    id: 'tolvan',
    code: 'AD',
    addr: ['شارع عمر بن عبد العزيز، الأعظمية، بغداد', 'Omar Bin Abdulaziz Street, Adhamiya, Baghdad'],
    phone: '0770 555 0187',
    mgr: people.orven.n,
    hours: '09:00 – 23:00',
    staff: [people.orven.n, people.havin.n],
    expired: [
      ['cetirizine', 'AD-CT066'],
      ['ibuprofen', 'AD-B1107'],
    ],
  },
]

/** In packs, by branch and item. New maps at each call, since a page changes them. */
export const sampleBranchStock = (): Record<string, Record<string, number>> => ({
  karvesh: Object.fromEntries(branchStock.map(([id, packs]) => [id, packs])),
  tolvan: Object.fromEntries(branchStock.map(([id, , packs]) => [id, packs])),
})

const branchStock: [item: string, karvesh: number, tolvan: number][] = [
  ['warfarin', 24, 16],
  ['aspirin', 96, 58],
  ['ibuprofen', 61, 44],
  ['paracetamol', 150, 112],
  ['amoxiclav', 33, 21],
  ['clarithromycin', 14, 9],
  ['simvastatin', 38, 26],
  ['omeprazole', 47, 18],
  ['clopidogrel', 22, 12],
  ['metformin', 71, 49],
  ['lisinopril', 52, 17],
  ['spironolactone', 29, 15],
  ['ciprofloxacin', 25, 19],
  ['calcium', 31, 20],
  ['salbutamol', 18, 13],
  ['insulin', 11, 6],
  ['cetirizine', 43, 36],
  ['para120s', 39, 28],
]
