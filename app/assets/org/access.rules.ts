// Who may do what, and where.
import { ROLES } from './constants.rules.ts'
import type { Lists } from './lists.rules.ts'
import type { createLookups } from './lookups.rules.ts'
import type { Assignment, Group, RoleId, Unit, UnitType } from './records.rules.ts'

export type Scope = { kind: 'org' } | { kind: 'group'; group: Group | null } | { kind: 'unit'; unit: Unit | null }

interface Options {
  lists: Lists
  lookups: ReturnType<typeof createLookups>
  /** Whose view shows, and of what: asked for when a question names no person or scope. */
  current(): { viewer: string; scope: string }
  report(reason: unknown): void
}

export function createAccess({ lists, lookups, current, report }: Options) {
  const assignmentsOf = (person: string) => lists.assignments.filter(({ pid }) => pid === person)

  function parse(scope?: string): Scope {
    if (!scope || scope === 'org') return { kind: 'org' }
    const id = scope.slice(2)
    return scope.startsWith('g:')
      ? { kind: 'group', group: lookups.group(id) }
      : { kind: 'unit', unit: lookups.unit(id) }
  }

  function covers(a: string, b: string) {
    const outer = parse(a)
    if (outer.kind === 'org' || a === b) return true
    const inner = parse(b)
    if (outer.kind !== 'group' || inner.kind !== 'unit' || !inner.unit) return false
    return outer.group?.units.includes(inner.unit.id) ?? false
  }

  function unitsIn(scope: string, type?: UnitType) {
    return unitsOf(parse(scope)).filter((unit) => !type || unit.type === type)
  }

  function unitsOf(place: Scope) {
    if (place.kind === 'org') return lookups.internal()
    if (place.kind === 'unit') return place.unit ? [place.unit] : []
    return (place.group?.units ?? []).map(lookups.unit).filter((unit): unit is Unit => unit?.on === true)
  }

  const allows = (person: string, scope: string) => assignmentsOf(person).some((each) => covers(each.scope, scope))

  /** An assignment inside the asked group or organisation counts too: its holder may do it somewhere there. */
  function takesPart(assignment: Assignment, asked: string) {
    return covers(assignment.scope, asked) || (parse(asked).kind !== 'unit' && covers(asked, assignment.scope))
  }

  function grants(role: RoleId, capability: string, groups: Group[]) {
    if (role === 'owner') return true
    const usual = lists.perm[role]?.[capability] === 1
    if (groups.length === 0) return usual
    // One group that allows it is enough, whatever another group of the same unit says.
    return groups.some((group) => {
      const exceptions = group.over[role] ?? {}
      return Object.hasOwn(exceptions, capability) ? exceptions[capability] === 1 : usual
    })
  }

  /** The groups whose exceptions hold at a scope. */
  function groupsAt(scope: string) {
    const place = parse(scope)
    if (place.kind === 'group') return place.group ? [place.group] : []
    return place.kind === 'unit' && place.unit ? lookups.groupsOf(place.unit.id) : []
  }

  const groupsFor = (assignment: Assignment, asked: string) =>
    groupsAt(parse(assignment.scope).kind === 'group' ? assignment.scope : asked)

  /** A check that fails must not open what it guards. */
  function guarded(check: () => boolean) {
    try {
      return check()
    } catch (reason) {
      report(reason)
      return false
    }
  }

  return {
    parse,
    covers,
    unitsIn,
    allows,
    can(person: string | undefined, capability: string, scope?: string) {
      return guarded(() => {
        const asked = scope || current().scope
        return assignmentsOf(person || current().viewer).some(
          (each) => takesPart(each, asked) && grants(each.role, capability, groupsFor(each, asked)),
        )
      })
    },
    /** What a role may do at a scope, whoever holds it. */
    roleCan: (role: RoleId, capability: string, scope?: string) =>
      guarded(() => grants(role, capability, groupsAt(scope || current().scope))),
    /** The highest role that covers the scope; of all without one. */
    roleOf: (person: string, scope?: string) =>
      highestRole(assignmentsOf(person).filter((each) => !scope || covers(each.scope, scope))),
    topRole: (person: string) => highestRole(assignmentsOf(person)),
    /** The scopes that a person may pick, as the menu lists them. */
    scopesFor(person: string) {
      const everything = allows(person, 'org')
      const groups = lists.groups.map(({ id }) => `g:${id}`).filter((scope) => allows(person, scope))
      const units = lists.units.filter(({ id, on, ext }) => on && (ext ? everything : allows(person, `u:${id}`)))
      return [...new Set([...(everything ? ['org'] : []), ...groups, ...units.map(({ id }) => `u:${id}`)])]
    },
  }
}

export function highestRole(assignments: Assignment[]): RoleId | null {
  const [highest] = assignments.map(({ role }) => role).sort((a, b) => ROLES[b].rank - ROLES[a].rank)
  return highest ?? null
}
