// What the shell keeps of the offline account, and the forms that its records must have.
import { randomBytes, randomUUID } from 'node:crypto'
import type { AccountRecord, Kind } from '../../app/assets/cloud/account.rules.ts'
import type { OfflinePlace } from '../bridge/calls/offline.ts'
import { part } from '../bridge/calls/text.ts'
import type { Tries } from './credential.ts'

/** The row `offline.profile`. */
export interface Profile extends Tries {
  account: OfflineAccount
  /** A locked account is shown to nobody. */
  locked: boolean
  /** Absent in earlier accounts, which have a password. */
  credential?: 'pin' | 'password'
  salt: string
  /** The PIN's hash, sealed by the system's data protection. */
  sealedHash?: string
  /** An earlier account's password. */
  hash?: string
  /** The cloud account that the workplace is moving to, and since when. */
  upgrade?: string
  upgradeAt?: number
}

export interface OfflineAccount extends AccountRecord {
  offline: true
  /** None or one. */
  places: OfflinePlace[]
  /** This PC has joined a workplace that another began. */
  paired: boolean
}

const ROLES: Record<Kind, readonly [string, ...string[]]> = {
  clinic: ['doctor', 'secretary'],
  pharmacy: ['pharmacist'],
  lab: ['lab'],
}

/** The text, trimmed and cut; empty for anything else. */
export const cutText = (value: unknown, longest: number) =>
  typeof value === 'string' ? value.trim().slice(0, longest) : ''

export const isUuid = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/.test(value)

export const isKey = (value: unknown): value is string => typeof value === 'string' && /^[0-9a-f]{64}$/.test(value)

/** Nothing when the name is too short. */
export const readName = (value: unknown) => {
  const name = cutText(value, 120)
  return name.length >= 2 ? name : undefined
}

export function newAccount(name: string, language: unknown): OfflineAccount {
  return {
    v: 1,
    offline: true,
    uid: randomUUID(),
    name,
    lang: language === 'en' ? 'en' : 'ar',
    email: '',
    pin: '',
    current: null,
    places: [],
    paired: false,
  }
}

/** Nothing when the kind or the name won't do. */
export function newPlace(asked: unknown): OfflinePlace | undefined {
  const given = part<OfflinePlace>(asked)
  const roles = rolesOf(given.kind)
  const role = roles?.includes(String(given.role)) ? given.role : roles?.[0]
  return build({ ...given, id: randomUUID(), lanKey: randomBytes(32).toString('hex'), role })
}

/** A workplace that came from another PC, with nothing in it but what belongs there. */
export function readPlace(asked: unknown): OfflinePlace | undefined {
  const given = part<OfflinePlace>(asked)
  return isUuid(given.id) && isKey(given.lanKey) ? build(given) : undefined
}

function build(given: Partial<OfflinePlace>): OfflinePlace | undefined {
  const { id = '', lanKey = '', kind, role } = given
  const name = readName(given.name)
  if (!kind || !role || !name || !rolesOf(kind)?.includes(role)) return undefined
  return {
    ...{ id, net: id, kind, name, role },
    owner: true,
    manager: true,
    city: cutText(given.city, 80),
    specialty: cutText(given.specialty, 80),
    phone: cutText(given.phone, 40),
    lanKey,
    people: [],
    links: [],
    keys: [],
  }
}

const rolesOf = (kind: unknown): readonly string[] | undefined =>
  typeof kind === 'string' && Object.hasOwn(ROLES, kind) ? ROLES[kind as Kind] : undefined
