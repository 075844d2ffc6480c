// Whose view of the organisation shows, of which part of it, and where this device stands.
import { type createAccess, highestRole } from './access.rules.ts'
import type { OrganisationEvents } from './events.rules.ts'
import type { Lists } from './lists.rules.ts'
import type { createLookups } from './lookups.rules.ts'
import type { OrganisationAccount, OrganisationRecord, UnitType } from './records.rules.ts'

export interface Home {
  type: UnitType
  unit: string
  org: string | null
}

/** What is looked at, and by whom. */
export interface View {
  /** The signed-in person. */
  me: string
  /** The person whose view shows. */
  viewer: string
  /** The person whose view `viewAs` returns to. */
  base: string
  scope: string
  /** The signed-in person's scope while another person's view shows. */
  remembered: string | null
  home: Home
  /** The current organisation. */
  org: string
  /** The organisation of a home that names none. */
  firstOrg: string
}

interface Options {
  view: View
  lists: Lists
  lookups: ReturnType<typeof createLookups>
  access: ReturnType<typeof createAccess>
  account: OrganisationAccount
  emit<Name extends keyof OrganisationEvents>(name: Name, payload: OrganisationEvents[Name]): void
}

export function createViewing({ view, lists, lookups, access, account, emit }: Options) {
  const { parse, scopesFor } = access

  function viewAs(person?: string | null) {
    const next = lookups.person(person ?? '')?.id ?? view.base
    if (next === view.viewer) return
    if (view.viewer === view.me) view.remembered = view.scope
    view.viewer = next
    view.scope = (next === view.me && view.remembered) || scopeFitting(next)
    emit('viewer', next)
    emit('scopechange', { scope: view.scope, was: null })
  }

  function scopeFitting(person: string) {
    const offered = scopesFor(person)
    if (offered.includes(view.scope)) return view.scope
    const isAtHome = (scope: string) => {
      const place = parse(scope)
      return place.kind !== 'unit' || place.unit?.type === view.home.type
    }
    return offered.find(isAtHome) ?? offered[0] ?? view.scope
  }

  function nameOf(scope: string, isShort: boolean) {
    const place = parse(scope)
    if (place.kind === 'org') return lookups.t('كل المؤسسة', 'Whole organisation')
    if (place.kind === 'group') return lookups.T(place.group?.name)
    return (isShort && lookups.T(place.unit?.short)) || lookups.T(place.unit?.name)
  }

  const orgUnits = ({ id, data }: OrganisationRecord) =>
    (id === view.org ? lists.units : (data?.units ?? [])).filter((unit) => unit.on && !unit.ext)

  /** The signed-in person's assignments in any organisation of the account. */
  const assignmentsIn = ({ id, data }: OrganisationRecord) =>
    (id === view.org ? lists.assignments : (data?.assign ?? [])).filter(({ pid }) => pid === view.me)

  return {
    scope: () => view.scope,
    /** False when the scope doesn't exist or the viewer may not pick it. */
    setScope(scope: string, quiet = false) {
      if (!scopesFor(view.viewer).includes(scope)) return false
      const was = view.scope
      view.scope = scope
      if (!quiet) emit('scopechange', { scope, was })
      return true
    },
    scopeName: (scope = view.scope) => nameOf(scope, false),
    scopeShort: (scope = view.scope) => nameOf(scope, true),

    viewer: () => view.viewer,
    viewing: () => view.viewer !== view.me,
    /** Somebody looks at another person's view. A colleague who works on this PC sees their own. */
    previewing: () => view.viewer !== view.base,
    viewAs,
    /** For a host that knows who uses the page without making them the signed-in person. */
    signIn(person?: string | null) {
      view.base = lookups.person(person ?? '')?.id ?? view.me
      if (view.base === view.viewer) emit('viewer', view.viewer)
      else viewAs(view.base)
    },
    signedIn: () => view.base,
    setMe(person: string, fields: Partial<OrganisationAccount> = {}) {
      if (!lookups.person(person)) return false
      Object.assign(view, { me: person, viewer: person, base: person, remembered: null })
      const { mail = account.mail, phone = account.phone, since = account.since } = fields
      Object.assign(account, { pid: person, mail, phone, since })
      const offered = scopesFor(person)
      const home = `u:${view.home.unit}`
      view.scope = offered.includes(home) ? home : (offered[0] ?? view.scope)
      return true
    },

    setHome(type: UnitType, unit: string, org: string = view.firstOrg) {
      view.home = { type, unit, org }
      if (lookups.unit(unit) && view.viewer === view.me) view.scope = `u:${unit}`
    },
    home: () => view.home,
    atHome: () => view.org === (view.home.org ?? view.firstOrg),

    orgId: () => view.org,
    org: () => lists.orgs.find(({ id }) => id === view.org) ?? null,
    orgUnits,
    roleIn: (organisation: OrganisationRecord) => highestRole(assignmentsIn(organisation)),
    myUnits(organisation: OrganisationRecord) {
      const scopes = assignmentsIn(organisation).map(({ scope }) => scope)
      const groups = organisation.id === view.org ? lists.groups : (organisation.data?.groups ?? [])
      const reached = groups.filter(({ id }) => scopes.includes(`g:${id}`)).flatMap(({ units }) => units)
      return orgUnits(organisation).filter(
        ({ id }) => scopes.includes('org') || scopes.includes(`u:${id}`) || reached.includes(id),
      )
    },
  }
}
