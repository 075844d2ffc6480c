// Shorthands for the records of the sample organisations.
import type {
  Assignment,
  Device,
  Link,
  LogEntry,
  LogKind,
  Person,
  RoleId,
  ShareKind,
  Shares,
  Unit,
  UnitType,
} from '../org/records.rules.ts'
import type { Pair } from '../wording/pair.rules.ts'
import { people, type SamplePersonId } from './people.ts'

/**
 * Turns short positional arguments into full records, so that the sample lists state little more
 * than what differs from one entry to the next. The shorthands for units, links and devices set
 * their defaults first and spread `more` last, so a field given there wins. Ids are passed through
 * unchecked, except by person(), which takes only a key of people.
 */
export function unit(id: string, type: UnitType, name: Pair, code: string, more: Partial<Unit>): Unit {
  const prefix = { pharmacy: 'PH', clinic: 'CL', lab: 'LB' }[type]
  // A lab with '0310' gets the code TAV-LB-0310. The short name is the full one unless `more`
  // brings its own.
  return { id, type, name, short: name, mgr: null, on: true, ext: false, code: `TAV-${prefix}-${code}`, ...more }
}

/**
 * The name is the very pair held in people, not a copy, so replace it rather than edit it in
 * place.
 */
export const person = (id: SamplePersonId, sex: 'f' | 'm'): Person => ({ id, name: people[id].n, sex })

export const assignment = (pid: string, role: RoleId, scope: string, since: string): Assignment => ({
  pid,
  role,
  scope,
  since,
})

/** What is shared is written as "rx msg". */
export function link(id: string, a: string, b: string, shared: string, since: string, more: Partial<Link> = {}): Link {
  // 'rx msg' becomes { rx: 1, msg: 1 }. The cast hides a misspelt kind from the compiler.
  const share: Shares = Object.fromEntries(shared.split(' ').map((kind) => [kind as ShareKind, 1]))
  return { id, a, b, st: 'active', share, since, by: 'fenra', ...more }
}

export const entry = (d: string, h: string, who: string | null, kind: LogKind, ar: string, en: string): LogEntry => ({
  d,
  h,
  who,
  kind,
  txt: [ar, en],
})

type DeviceDetails = Partial<Device> & Pick<Device, 'sync'>

export function device(id: string, unit: string, type: Device['type'], name: Pair, more: DeviceDetails): Device {
  // A device with nothing but a sync time counts as unassigned, in order, with nothing pending, on
  // 3.4.1.
  return { id, unit, type, name, who: null, st: 'ok', pend: 0, ver: '3.4.1', ...more }
}
