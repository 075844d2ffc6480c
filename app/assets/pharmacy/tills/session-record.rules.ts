// What one PC remembers of its working day.
import type { Pair } from '../../wording/pair.rules.ts'

export interface Session {
  /** This PC's till. */
  dev: string
  /** The current user's person id; none while the PC is locked. */
  who: string | null
  role: string | null
  /** hh:mm, when the current entry began. */
  since: string
  /** Today's entries, oldest first. */
  log: SessionEntry[]
  /** Whose drawer the locked PC holds. */
  lockBy?: string | null
  lockAt?: string
}

export interface SessionEntry {
  who: string
  /** hh:mm */
  from: string
  /** Empty while the entry is current. */
  to?: string | null
  /** A shift opened; a drawer counted and handed over; a change of user on the same drawer; a shift closed. */
  kind: 'open' | 'handover' | 'switch' | 'close'
  /** Cash counted, and by how much it differed from what was expected. */
  count?: number
  diff?: number
  conf?: string | null
  witness?: string | null
  /** Who answers for the difference. */
  charged?: string | null
  /** 1 when the previous holder was away. */
  away?: 0 | 1
  /** 1 when whoever had locked the PC came back. */
  back?: 0 | 1
  /** 1 when it ended with a lock. */
  locked?: 0 | 1
  /** The till that the user moved to. */
  moved?: string
  /** Sales made before the page was opened: dinars and number. */
  s0?: number
  n0?: number
  seed?: 1
}

export type SessionEntrySales = SessionEntry & { s: number; n: number }

/** A record of another day or of an older page may lack any field. */
export type StoredSession = Partial<Session> & { day?: string }

/** Time, who, area and what; with an account also the branch, the day and the writer's account. */
export type ActivityRow = [
  time: string,
  who: Pair,
  area: Pair,
  text: Pair,
  branch?: string | null,
  day?: string,
  writer?: string,
]
