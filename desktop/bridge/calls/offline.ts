// What the pages ask of the offline account, which the shell keeps on this PC.
import type { AccountRecord, Kind, Place } from '../../../app/assets/cloud/account.rules.ts'

export interface OfflineProfile {
  locked: boolean
  /** Older accounts have a password. */
  credential: 'pin' | 'password'
  /** Null while locked. */
  account: AccountRecord | null
}

/** The account's one workplace. */
export interface OfflinePlace extends Place {
  /** The same as `id`. */
  net: string
  city: string
  specialty: string
  phone: string
  /** Shared by the PCs of the workplace: 32 bytes in hex. */
  lanKey: string
  links: unknown[]
  keys: unknown[]
}

/** An offline workplace that moved to a cloud account. */
export interface Handoff {
  place: string
  /** Account ids. */
  from: string
  to: string
}

export interface OfflineRefusal {
  ok: false
  error: OfflineFault
}

export type OfflineFault =
  | 'pin'
  | 'password'
  | 'wait'
  /** The system no longer opens the PIN's hash: another Windows account, for instance. */
  | 'sealed'
  | 'storage'
  | 'exists'
  | 'invalid'
  | 'missing'
  | 'locked'
  | 'invite'
  | 'token'
  | 'code'
  | 'upgrade'
  | 'windows'
  | 'denied'
  /** The page could not reach the shell. */
  | 'shell'

type Done = { ok: true }
type Changed = Done & OfflineProfile

/** Each action with what it takes and answers; any of them may be refused. */
export interface OfflineActions {
  status(): OfflineProfile | null
  handoff(): Handoff | null
  create(data: { name: string; pin: string; lang?: string }): Changed
  unlock(data: { pin: string } | { password: string }): Changed
  lock(): Done
  recoveryInfo(): Done & {
    device: string
    /** What support signs a code for; empty where none would be taken. */
    challenge: string
    /** Whether a recovery password was set for this PC's backups. */
    code: boolean
  }
  /** A new PIN, allowed by a support code (`token`) or by the recovery password (`code`). */
  recover(data: { pin: string; token?: string; code?: string }): Changed
  createPlace(data: {
    kind: Kind
    name: string
    role?: string
    city?: string
    specialty?: string
    phone?: string
  }): Changed
  /** Changes what is given. `pin` is the workplace's PIN for its screens, not the one that signs in. */
  profile(data: { name?: string; phone?: string; lang?: string; pin?: string | null }): Changed
  place(data: { name?: string; phone?: string; city?: string; specialty?: string }): Changed
  bindUpgrade(data: { uid: string }): Done & { started: number }
  finish(data: { account: unknown; session: unknown }): Done
  /** Only the pairing gives and takes invitations. */
  invite(): Done & { invite: string }
  join(data: { invite: string }): Changed
}

export type OfflineAction = keyof OfflineActions

export type AskOffline = <A extends OfflineAction>(
  action: A,
  ...data: Parameters<OfflineActions[A]>
) => ReturnType<OfflineActions[A]> | OfflineRefusal
