// Whose page it is: an account's, or that of one of the sample people.

import { places } from '../chooser/places.ts'
import type { Kind } from '../cloud/account.rules.ts'
import type {} from '../cloud/boot.ts'
import { clinicRole } from '../doctor/role.rules.ts'
import type { SamplePersonId } from '../sample/people.ts'
import { people, workplaces } from '../sample/people.ts'
import type { Frame } from './frame.ts'

export function frameOf(kind: Kind): Frame {
  const account = globalThis.TAVACCOUNT
  if (account) {
    const name = account.place.name
    return { name: name ? [name, name] : ['دورفاني', 'Dorvani'], person: { name: account.n } }
  }
  const id = samplePerson(kind)
  const role = staffOf(kind).find(({ person }) => person === id)?.role
  return { name: workplaces[kind], person: { name: people[id].n, role } }
}

/** The person that the address names, else the one whose page it is anyway. */
export function samplePerson(kind: Kind): SamplePersonId {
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

export const staffOf = (kind: Kind) => placeOf(kind).rows.filter((row) => 'person' in row)

function placeOf(kind: Kind) {
  const place = places.find((each) => each.kind === kind)
  if (!place) throw new Error(`There is no sample ${kind}`)
  return place
}
