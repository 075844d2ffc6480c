// Whose page it is: an account's, or that of one of the sample people.

import { places } from '../chooser/places.ts'
import type {} from '../cloud/boot.ts'
import { clinicRole } from '../doctor/role.rules.ts'
import type { SamplePersonId } from '../sample/people.ts'
import { people } from '../sample/people.ts'
import type { Frame } from './frame.ts'

export function frameOf(kind: 'clinic' | 'lab'): Frame {
  const account = globalThis.TAVACCOUNT
  if (account) {
    const name = account.place.name
    return { name: name ? [name, name] : ['دورفاني', 'Dorvani'], person: { name: account.n } }
  }
  const id = samplePerson(kind)
  const role = staffOf(kind).find(({ person }) => person === id)?.role
  return { name: placeOf(kind).name, person: { name: people[id].n, role } }
}

/** The person that the address names, else the one whose page it is anyway. */
export function samplePerson(kind: 'clinic' | 'lab'): SamplePersonId {
  const query = new URLSearchParams(location.search)
  const staff = staffOf(kind).map(({ person }) => person)
  const named = staff.find((id) => id === query.get('user')?.toLowerCase())
  if (named) return named
  if (kind === 'clinic') return clinicRole(query) === 'sec' ? 'pexa' : 'drolvek'
  return staff.find((id) => id === signedIn()) ?? placeOf(kind).manager
}

/** The person who has signed in in this window. */
export function signedIn() {
  try {
    return sessionStorage.getItem('tavrel.signed')
  } catch {
    return null
  }
}

export const staffOf = (kind: 'clinic' | 'lab') => placeOf(kind).rows.filter((row) => 'person' in row)

function placeOf(kind: 'clinic' | 'lab') {
  const place = places.find((each) => each.kind === kind)
  if (!place) throw new Error(`There is no sample ${kind}`)
  return place
}
