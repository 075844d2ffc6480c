// An account's pharmacy in the organisation model: one unit with its members and tills, in place of the sample.
import type { createOrganisation } from '../../org/organisation.rules.ts'
import type { Device } from '../../org/records.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { type Member, OWNER } from './members.rules.ts'
import { currentTill, isOwnTill, SHARED, type TillCache } from './till-cache.rules.ts'

type Organisation = ReturnType<typeof createOrganisation>

interface Pharmacy {
  team: Member[]
  /** The signed-in person. */
  me: string
  tills: TillCache
  name: string
  short: string
  city: string
  email: string
  phone: string
}

/**
 * The member list alone says who is who: what another PC tells of the organisation could make a cashier its owner. The
 * lists stay the same ones, since the page holds on to them.
 */
export function keepOnePharmacy(org: Organisation, pharmacy: Pharmacy) {
  const { team, me, name, short, city } = pharmacy
  const both = (text: string): Pair => [text, text]

  const home = org.orgs.find(({ id }) => id === org.orgId())
  if (home) {
    Object.assign(home, { name: both(name), short: both(short), ...(city && { city: both(city) }) })
    org.orgs.splice(0, org.orgs.length, home)
  }
  org.NAME.splice(0, 2, name, name)
  const unit = org.unit('main')
  if (unit) {
    Object.assign(unit, { name: both(name), short: both(short), area: both(city || '—'), mgr: OWNER })
    org.units.splice(0, org.units.length, unit)
  }
  for (const list of [org.groups, org.links, org.log, org.directory, org.docs, org.secs, org.secAssign]) list.length = 0

  org.devices.splice(0, org.devices.length, ...tillsOf(pharmacy))
  const members = team.map(({ id, name }) => ({ id, name: both(name), sex: 'm' as const }))
  org.people.splice(0, org.people.length, ...members)
  const assignments = team.map(({ id, role, owner }) => ({ pid: id, role, scope: owner ? 'org' : 'u:main', since: '' }))
  org.assignments.splice(0, org.assignments.length, ...assignments)
  // In a pharmacy of its own a manager also sees to the money and to the screens.
  Object.assign(org.perm.umgr, { finance: 1, custom: 1 })
  // Else the model would fall back on the owner where somebody isn't known.
  org.setMe(me, { mail: pharmacy.email, phone: pharmacy.phone || '—' })
  org.setScope('u:main')
}

function tillsOf({ tills, me }: Pharmacy): Device[] {
  const mine = currentTill(tills)
  const own = tills.on ? Object.keys(tills.l).filter(isOwnTill).sort() : []
  const till = (id: string, name: Pair): Device => ({
    id,
    unit: 'main',
    type: 'till',
    name,
    who: id === mine ? me : null,
    st: 'ok',
    sync: '',
    pend: 0,
    ver: '',
    ...(id === mine && { here: 1 }),
  })
  return [
    till(SHARED, ['كاشير 1', 'Till 1']),
    ...own.map((id) => {
      const name = String(tills.l[id] ?? '').slice(0, 40) || 'كاشير'
      return till(id, [name, name])
    }),
  ]
}
