// What the menu of the scope chip lists: the parts of the organisation that the viewer may look at, and the people whose
// view its owner may take. Only what the page can show counts.
import type { Pair } from '../wording/pair.rules.ts'
import type { createOrganisation } from './organisation.rules.ts'
import type { Group, Person, Unit } from './records.rules.ts'

type Organisation = ReturnType<typeof createOrganisation>

export interface ListedGroup {
  group: Group
  /** All that the viewer may look at. */
  units: Unit[]
  found: Unit[]
}

export interface ScopeList {
  /** The units of the whole organisation, for a viewer who may look at it. */
  whole?: Unit[]
  groups: ListedGroup[]
  /** In none of these groups. */
  others: Unit[]
}

export function listScopes(org: Organisation, query = ''): ScopeList {
  const offered = new Set(org.scopesFor(org.viewer()))
  const finds = search(query)
  const isOpen = (unit: Unit) => offered.has(`u:${unit.id}`) && isShown(org, unit)
  const managerOf = (unit: Unit) => org.person(unit.mgr ?? '')?.name ?? unit.mgrN

  const groups = org.groups.filter(({ id }) => offered.has(`g:${id}`))
  const grouped = new Set((offered.has('org') ? org.groups : groups).flatMap(({ units }) => units))
  const hasWhole = offered.has('org') && finds(org.org()?.name, ['كل المؤسسة', 'Whole organisation'])
  return {
    whole: hasWhole ? org.internal().filter((unit) => isShown(org, unit)) : undefined,
    groups: groups
      .map((group) => {
        const units = org.unitsIn(`g:${group.id}`).filter(isOpen)
        const isFound = finds(group.name, org.person(group.mgr ?? '')?.name)
        const found = isFound ? units : units.filter((unit) => finds(unit.name, unit.short, managerOf(unit)))
        return { group, units, found }
      })
      .filter(({ found }) => found.length > 0),
    others: org.internal().filter((unit) => !grouped.has(unit.id) && isOpen(unit) && finds(unit.name, unit.short)),
  }
}

/** Only the owner looks at what others see. */
export const mayPreview = (org: Organisation) => org.topRole(org.signedIn()) === 'owner'

/** Each once, with all that they are. */
export function listPeople(org: Organisation, query = ''): { person: Person; roles: string[] }[] {
  const finds = search(query)
  return org.people
    .filter(({ id }) => seesAnything(org, id))
    .map((person) => ({ person, roles: rolesOf(org, person.id) }))
    .filter(({ person, roles }) => finds(person.name, roles))
}

/** "Cashier · Mansour" */
export const rolesOf = (org: Organisation, person: string) =>
  org.assignments
    .filter(({ pid }) => pid === person)
    .map(({ role, scope }) => `${org.T(org.ROLES[role].n)} · ${org.scopeShort(scope)}`)

/** Whether the page has something to show to a person. */
export const seesAnything = (org: Organisation, person: string) =>
  org.scopesFor(person).some((scope) => org.unitsIn(scope).some((unit) => isShown(org, unit)))

const isShown = (org: Organisation, unit: Unit) => org.host.shows?.(unit) ?? true

function search(query: string) {
  const wanted = query.trim().toLowerCase()
  return (...names: (Pair | readonly string[] | undefined)[]) => names.flat().join(' ').toLowerCase().includes(wanted)
}
