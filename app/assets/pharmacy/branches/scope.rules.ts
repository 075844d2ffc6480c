// The sample pharmacy's branches as units of its organisation, and which of them a scope of it holds.
import type { createOrganisation } from '../../org/organisation.rules.ts'
import type { Unit } from '../../org/records.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { BranchPlace } from './branches.rules.ts'

type Organisation = ReturnType<typeof createOrganisation>

interface Options {
  org: Organisation
  /** This page's own branch. */
  here: string
  places: () => readonly (BranchPlace & { mgr?: Pair })[]
}

export function createBranchScopes({ org, here, places }: Options) {
  const isOpen = (unit: Unit) => places().some(({ id, on }) => id === unit.id && on)
  const branchesIn = (scope: string) =>
    org
      .unitsIn(scope, 'pharmacy')
      .filter(isOpen)
      .map(({ id }) => id)
  const offered = () => org.scopesFor(org.viewer())

  return {
    isOpen,
    branchesIn,

    /** Brings the units in line with the branches, and adds those that are missing. */
    follow() {
      for (const [place, { id, on, name, short, mgr }] of places().entries()) {
        const code = `TAV-PH-0${130 + 10 * place}`
        const unit = org.unit(id) ?? org.addUnit({ id, type: 'pharmacy', name, short, code })
        Object.assign(unit, { name, short, on: Boolean(on) })
        if (!unit.mgr && mgr) unit.mgrN = mgr
      }
    },

    /** The scope for a branch id, or for "all" that the viewer may look at. */
    scopeOf: (branch: string) =>
      branch === 'all' ? (offered().find((scope) => branchesIn(scope).length > 1) ?? org.scope()) : `u:${branch}`,

    /** Where the viewer goes when the scope in view has no branch left, their own till first. */
    nearest: () => [`u:${here}`, ...offered()].find((scope) => offered().includes(scope) && branchesIn(scope).length),
  }
}
