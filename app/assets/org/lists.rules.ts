/*
 * Gives an organisation's stored lists the names that the rest of the model uses, such as
 * `assignments` for `assign`. Only the name pair is copied; the arrays and the matrix remain the
 * very objects of the stored data, so a change made through one is seen through the other.
 */
import type { Pair } from '../wording/pair.rules.ts'
import type {
  Assignment,
  Device,
  Doctor,
  Group,
  Link,
  LogEntry,
  OrganisationData,
  OrganisationRecord,
  Permissions,
  Person,
  Secretary,
  SecretaryPair,
  Unit,
} from './records.rules.ts'

/** The live lists of the current organisation. Pages hold on to them, so their contents change but never they themselves. */
export interface Lists {
  NAME: [ar: string, en: string]
  units: Unit[]
  groups: Group[]
  links: Link[]
  people: Person[]
  assignments: Assignment[]
  perm: Permissions
  log: LogEntry[]
  directory: Unit[]
  docs: Doctor[]
  secs: Secretary[]
  secAssign: SecretaryPair[]
  devices: Device[]
  orgs: OrganisationRecord[]
}

/**
 * `scope` is left out, as it is no list; `createOrganisation` reads it separately.
 */
export function listsOf(name: Pair, data: OrganisationData, orgs: OrganisationRecord[]): Lists {
  return {
    NAME: [...name],
    units: data.units,
    groups: data.groups,
    links: data.links,
    people: data.people,
    assignments: data.assign,
    perm: data.perm,
    log: data.log,
    directory: data.dir,
    docs: data.docs,
    secs: data.secs,
    secAssign: data.sa,
    devices: data.devs,
    orgs,
  }
}
