// Whose page it is: an account's, or that of one of the sample people.
import { places } from '../chooser/places.ts'
import type { Kind } from '../cloud/account.rules.ts'
import type {} from '../cloud/boot.ts'
import type { SamplePerson, SamplePersonId } from '../sample/people.ts'
import { people, workplaces } from '../sample/people.ts'
import type { Frame } from './frame.ts'

export function frameOf(kind: Kind, person = samplePerson(kind)): Frame {
  const account = globalThis.TAVACCOUNT
  if (account) {
    const name = account.place.name
    return { name: name ? [name, name] : ['دورفاني', 'Dorvani'], person: { name: account.n } }
  }
  const role = staffOf(kind).find((row) => row.person === person)?.role
  return { name: workplaces[kind], person: { name: people[person].n, role } }
}

/** The person that the address names, else who has signed in in this window, else the manager. */
export function samplePerson(kind: Kind): SamplePersonId {
  const signed = signedIn()
  return namedPerson(kind) ?? idsOf(kind).find((id) => id === signed) ?? placeOf(kind).manager
}

/** The one of the staff that the address names. */
export function namedPerson(kind: Kind) {
  const named = new URLSearchParams(location.search).get('user')?.toLowerCase()
  return idsOf(kind).find((id) => id === named)
}

/** The person who has signed in in this window. */
export function signedIn() {
  try {
    return sessionStorage.getItem('tavrel.signed')
  } catch {
    return null
  }
}

/** The staff by their ids, for a page that may change them. */
export const samplePeople = (kind: Kind): Record<string, SamplePerson> =>
  Object.fromEntries(idsOf(kind).map((id) => [id, { ...people[id] }]))

const idsOf = (kind: Kind) => staffOf(kind).map(({ person }) => person)

const staffOf = (kind: Kind) => placeOf(kind).rows.filter((row) => 'person' in row)

function placeOf(kind: Kind) {
  const place = places.find((each) => each.kind === kind)
  if (!place) throw new Error(`There is no sample ${kind}`)
  return place
}
