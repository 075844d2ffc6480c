// The records of an organisation. Days are "09/11/2026", times "20:30", and a flag is 1 or absent.
import type { Pair } from '../wording/pair.rules.ts'

export type UnitType = 'pharmacy' | 'clinic' | 'lab'
export type RoleId = 'owner' | 'gmgr' | 'umgr' | 'pharm' | 'cash'
export type ShareKind = 'rx' | 'msg' | 'lab' | 'stock' | 'file'
export type LinkState = 'active' | 'pending' | 'paused'
export type LogKind = 'struct' | 'link' | 'role' | 'device'
export type Shares = Partial<Record<ShareKind, 1>>
/** What each role may do; what is absent is not allowed. */
export type Permissions = Record<RoleId, Partial<Record<string, 1>>>

export interface Unit {
  id: string
  type: UnitType
  name: Pair
  short: Pair
  mgr: string | null
  on: boolean
  /** Owned by someone else, or of another organisation of the same owner. */
  ext: boolean
  owner?: Pair
  /** The name of a manager without a person record. */
  mgrN?: Pair
  area?: Pair
  spec?: Pair
  /** Key of a clinic's principal doctor. */
  doc?: string
  code?: string
  /** The owner's other organisation that the unit belongs to. */
  sister?: string
  /** Figures of a unit whose records this page does not hold. */
  fig?: { sales?: number; inv?: number; rx?: number; res?: number }
  silent?: 1
}

export interface Group {
  id: string
  name: Pair
  mgr: string | null
  units: string[]
  /** Where the group differs from the permission matrix. */
  over: Partial<Record<RoleId, Partial<Record<string, 0 | 1>>>>
}

export interface Link {
  id: string
  a: string
  b: string
  st: LinkState
  share: Shares
  since: string
  /** Who made or accepted it; null for a request from outside. */
  by: string | null
  /** The unit that asked, while the link is pending. */
  from?: string | null
}

export interface Person {
  id: string
  name: Pair
  sex?: 'f' | 'm'
  /** Known by name only, not yet invited. */
  pend?: 1
}

export interface Assignment {
  pid: string
  role: RoleId
  /** "org", "g:" and a group's id, or "u:" and a unit's id. */
  scope: string
  since: string
}

export interface LogEntry {
  d: string
  h: string
  who: string | null
  kind: LogKind
  txt: Pair
}

export interface Doctor {
  id: string
  name: Pair
  unit: string
  spec: Pair
  /** The doctor's id in the clinic page's records. */
  key?: string
}

export interface Secretary {
  id: string
  name: Pair
  phone: string
  /** 1 for a man. */
  m?: 0 | 1
}

export interface SecretaryPair {
  sec: string
  doc: string
  perm: Partial<Record<'appt' | 'bill' | 'rx' | 'lab' | 'notes', 1>>
  since: string
}

export interface Device {
  id: string
  unit: string
  type: 'till' | 'desktop' | 'tablet' | 'phone'
  name: Pair
  /** A person's id, or the name of someone without a record. */
  who: string | Pair | null
  st: 'ok' | 'sync' | 'off' | 'pair'
  sync: string
  /** Changes not yet sent. */
  pend: number
  /** Offline since. */
  off?: string
  ver: string
  use?: 'stock' | 'sale'
  /** The pairing code of a device that waits for it. */
  code?: string
  /** The device that the page runs on. */
  here?: 1
}

/** The lists of one organisation, under the names by which it is stored. */
export interface OrganisationData {
  units: Unit[]
  groups: Group[]
  links: Link[]
  people: Person[]
  assign: Assignment[]
  log: LogEntry[]
  dir: Unit[]
  docs: Doctor[]
  secs: Secretary[]
  sa: SecretaryPair[]
  devs: Device[]
  perm: Permissions
  /** The scope last used there. */
  scope: string
}

export interface OrganisationRecord {
  id: string
  name: Pair
  short: Pair
  city: Pair
  since: string
  /** The owner's name where the owner is not among its people. */
  ownerN?: Pair
  /** Null while the organisation is the current one, whose lists are live. */
  data: OrganisationData | null
}

export interface OrganisationAccount {
  pid: string
  mail: string
  phone: string
  since: string
}
