// What the pharmacy's PCs tell of their day: each keeps its own record, and all write one activity log.
import { liveKey } from '../../cloud/live/live-key.rules.ts'
import type { ListUnit, ValueUnit } from '../../cloud/live/unit.rules.ts'
import type { ActivityRow, SessionModel, StoredSession } from './session.rules.ts'

export interface SessionUnitOptions {
  session: Pick<SessionModel, 'LOG' | 'toStore' | 'resume' | 'follow'>
  /** The page has loaded: what arrives now comes from another window of this PC. */
  isRunning: () => boolean
  /** What drawers are worked out from has changed. */
  moneyMoved: () => void
}

export function sessionUnits({ session, isRunning, moneyMoved }: SessionUnitOptions) {
  const ses: ValueUnit<StoredSession> = {
    cold: 0,
    mine: true,
    val: session.toStore,
    set: (stored) => (isRunning() ? session.follow(stored) : session.resume(stored)),
    after: moneyMoved,
  }
  const log: ListUnit<ActivityRow> = {
    arr: () => session.LOG,
    key: liveKey,
    front: true,
    cold: 0,
    log: true,
    bulk: true,
    dels: false,
    ok: (row) => Array.isArray(row) && typeof row[0] === 'string' && [1, 2, 3].every((at) => Array.isArray(row[at])),
  }
  return { ses, log }
}
