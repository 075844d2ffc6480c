// What is in view of the organisation decides whose branches' records the page shows, and what its viewer may do.
import type { Organisation } from '../../org/org.ts'
import { addScopeChip } from '../../org/scope-chip.ts'
import { mayPreview, seesAnything } from '../../org/scopes.rules.ts'
import { offer, replace } from '../../shell/offer.ts'
import { afterStart } from '../core/start.ts'
import { createBranchScopes } from './scope.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** The branches of a group that is in view. */
    readonly scopeSet?: readonly string[] | null
  }
}

export function install() {
  const org = ORG
  if (!org) return
  // The sample's log gets a clock of its own; elsewhere the entries take the page's date and time.
  org.clock = PH.DEMO ? sampleClock() : () => ({ d: PH.CLK.dmy, h: PH.CLK.hm() })
  if (PH.DEMO) followScope(org)
}

/** An account's pharmacy is one branch, which stays in view whoever signs in. */
function followScope(org: Organisation) {
  const scopes = createBranchScopes({ org, here: PH.HERE, places: () => PH.BRANCHES ?? [] })
  const { branchesIn, isOpen } = scopes
  let set: readonly string[] | null = null
  // The `setScope` from below the replacement. `apply` calls this one, since `PH.setScope` would
  // lead back to the organisation instead of showing the branches.
  let showBranches = PH.setScope

  offer({
    get scopeSet() {
      return set
    },
    scopeLabel() {
      const place = org.parse(org.scope())
      if (place.kind !== 'group' || !place.group) return ''
      return `${org.T(place.group.name)} · ${branchesIn(org.scope()).map(PH.brShort).join(TAV.t('، ', ', '))}`
    },
  })
  // A request takes a detour: `PH.setScope('tolvan')` asks the organisation for `u:tolvan`, and
  // its `scopechange` event then runs `apply`, which shows the branch. If the organisation
  // refuses, nothing changes but the message.
  replace('setScope', (below) => {
    showBranches = below
    return (id) => {
      const scope = scopes.scopeOf(id)
      if (scope === org.scope() || org.setScope(scope)) return
      TAV.toast(TAV.t('هذا النطاق خارج صلاحيات هذا الدور', 'That scope is outside this role’s access'), 'info')
    }
  })
  // Whoever takes over works on this branch's till, whatever was looked at before.
  replace('changeUser', (below) => () => {
    // The preview ends first, because the person previewed may have no access to this till's
    // branch.
    if (PH.scope !== PH.HERE) {
      org.viewAs()
      PH.setScope(PH.HERE)
    }
    below()
  })
  org.on('scopechange', apply)
  replace('renderAll', (below) => (full) => {
    // Units are brought up to date before the scope is checked, and drawing comes last, so that it
    // shows the scope chosen when a branch has closed.
    scopes.follow()
    if (!branchesIn(org.scope()).length) leaveClosed()
    below(full)
  })

  const sales = (branches: string[]) => {
    const v = PH.num(branches.reduce((sum, id) => sum + PH.bd(id).day.sales, 0))
    return { v, l: TAV.t('اليوم', 'today'), t: TAV.t('مبيعات اليوم', 'Sales today') }
  }
  Object.assign(org.host, {
    toast: TAV.toast,
    statLabel: () => TAV.t('مبيعات اليوم', 'Sales today'),
    hereLabel: () => TAV.t('هذا الجهاز', 'This till'),
    shows: isOpen,
    unitStat: (unit) => (isOpen(unit) ? sales([unit.id]) : null),
    groupStat: ({ id }) => sales(branchesIn(`g:${id}`)),
    orgStat: () => sales(branchesIn('org')),
  } satisfies Organisation['host'])

  // The units must exist before the chip is built on them.
  scopes.follow()
  const menu = addScopeChip(org, PH.$('#branchChip') as HTMLElement)
  document.addEventListener('DOMContentLoaded', () => followAddress())

  function apply() {
    const branches = branchesIn(org.scope())
    const [only = PH.HERE] = branches
    // Just a group with several open branches gets a set. With both open, `g:g2` gives karvesh and
    // tolvan and shows "all"; with karvesh closed it gives null and shows tolvan. The whole
    // organisation also shows "all", but without a set.
    set = branches.length > 1 && org.scope().startsWith('g:') ? branches : null
    showBranches(branches.length > 1 ? 'all' : only, true)
  }

  /** The branch in view was switched off. */
  function leaveClosed() {
    // If no scope with an open branch is left to a previewed person, the preview itself ends.
    const next = scopes.nearest()
    if (next) org.setScope(next)
    else if (org.previewing()) org.viewAs()
  }

  function followAddress() {
    const query = new URLSearchParams(location.search)
    const person = query.get('as')
    // The person comes before the scope, since the viewer decides which scopes are allowed.
    if (person && mayPreview(org) && seesAnything(org, person)) org.viewAs(person)
    const scope = query.get('sc')
    // A scope that is unknown or has no open branch is ignored.
    if (scope && branchesIn(scope).length) org.setScope(scope)
    afterStart.push(() => {
      if (query.has('brmenu')) menu.open(false)
      if (query.has('brmenu') && query.has('asmenu') && mayPreview(org)) menu.showPeople()
    })
  }
}

/** The sample day stands still; its log must not. */
function sampleClock() {
  let minute = 30
  return () => {
    // The first entry reads 20:31, each later one a minute more, up to 20:59, where it stays.
    minute = Math.min(59, minute + 1)
    return { d: '09/11/2026', h: `20:${minute}` }
  }
}
