// The organisation that a workplace belongs to: its units and groups, its people with their roles, and the links
// through which units share data. Nothing of it is stored here: the page restores what it keeps.
import type { Language } from '../wording/pair.rules.ts'
import { createAccess } from './access.rules.ts'
import { CAPS, DTYPE, ROLES, SECP, SHARE, STAT, TYPES } from './constants.rules.ts'
import { createEdits } from './edits.rules.ts'
import { createEvents } from './events.rules.ts'
import { listsOf } from './lists.rules.ts'
import { createLookups } from './lookups.rules.ts'
import type {
  Group,
  LogKind,
  OrganisationAccount,
  OrganisationData,
  OrganisationRecord,
  Unit,
  UnitType,
} from './records.rules.ts'
import { createViewing, type View } from './viewing.rules.ts'

export interface OrganisationOptions {
  /** The account's organisations; the first one is current, and its lists become the live ones. */
  orgs: OrganisationRecord[]
  account: OrganisationAccount
  /** The unit of this device. */
  home: { type: UnitType; unit: string }
  language(): Language
  report(reason: unknown): void
}

/** What the page does for the organisation's screens. Each is optional. */
export interface OrganisationHost {
  toast?(text: string): void
  hereLabel?(): string
  statLabel?(): string
  orgsInline?: true
  /** Whether the page can show a unit; every one when absent. */
  shows?(unit: Unit): boolean
  unitStat?(unit: Unit): HostFigure | null
  groupStat?(group: Group): HostFigure | null
  orgStat?(): HostFigure | null
  showOrg?(): void
  showAccount?(): void
  showDevices?(): void
  showLinks?(): void
  showRoles?(): void
  devStat?(device: string): TillState | null
  devMove?(device: string): void
  devReport?(device: string): void
  createUnit?(type: UnitType): void
}

export interface HostFigure {
  /** As it reads. */
  v?: unknown
  /** Shorter, for the menu. */
  m?: string
  l?: string
  t?: string
}

export interface TillState {
  sales: number
  inv: number
  open: boolean
  state: 'open' | 'closed' | 'locked'
  who: readonly [ar: string, en: string] | string | null
  expected: number | null
  since: string
}

export type Stamp = { d: string; h: string }

const SAMPLE_STAMP: Stamp = { d: '09/11/2026', h: '20:30' }

export function createOrganisation({ orgs, account, home, language, report }: OrganisationOptions) {
  const first = orgs[0]
  if (!first?.data) throw new Error('The first organisation has no lists')
  const lists = listsOf(first.name, first.data, orgs)
  const view = viewOf(first.id, account.pid, home, first.data)
  first.data = null

  const { on, emit } = createEvents(report)
  const lookups = createLookups(lists, language)
  const access = createAccess({ lists, lookups, current: () => view, report })
  const viewing = createViewing({ view, lists, lookups, access, account, emit })
  const host: OrganisationHost = {}
  const edits = createEdits({ lists, lookups, emit, addLog: (...entry) => organisation.addLog(...entry) })

  const organisation = {
    ...lists,
    ...{ TYPES, ROLES, SHARE, STAT, CAPS, SECP, DTYPE },
    account,
    host,
    /** The page's day and time for every stamp. */
    clock: undefined as (() => Stamp) | undefined,
    /** The signed-in person. */
    get me() {
      return view.me
    },
    on,
    emit,
    ...lookups,
    ...access,
    ...viewing,
    ...edits,
    /** Written under the person whose view shows. Raises no event: the edit raises its own. */
    addLog(kind: LogKind, ar: string, en: string): void {
      const { d, h } = organisation.clock?.() ?? SAMPLE_STAMP
      lists.log.unshift({ d, h, who: view.viewer, kind, txt: [ar, en] })
    },
  }
  return organisation
}

function viewOf(org: string, me: string, home: { type: UnitType; unit: string }, { scope }: OrganisationData): View {
  return {
    me,
    viewer: me,
    base: me,
    scope,
    remembered: null,
    home: { ...home, org: null },
    org,
    firstOrg: org,
  }
}
