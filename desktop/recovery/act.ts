// What the recovery page and the shell say to one another.
import type { SavedFile } from '../bridge/calls/paper.ts'
import type { Language } from '../wording.ts'

export const CHANNEL = 'dorvani:recovery:act'

/** A copy of the data that is kept on this PC. */
export interface Copy {
  id: string
  /** When it was made, ms since 1970. */
  at: number
  /** How many records it holds. */
  records: number
  mode: 'cloud' | 'offline' | ''
  /** The workplace's name. */
  place: string
}

/** What stands in the way, and what could be restored. */
export interface Situation {
  /** The state of the data. "key": the device key exists and cannot be read. */
  reason: string
  /** Left out when there is nothing that could restore a copy or a file. */
  copies?: Copy[]
}

/** What the page is given when it opens. */
export interface Given extends Situation {
  language: Language
}

export type Action = 'quit' | 'retry' | 'logs' | 'newkey' | 'fresh' | 'restore' | 'file'

export interface ActionData {
  id?: string
  /** The recovery password. */
  code?: string
  /** Whether the page speaks English. */
  en?: boolean
}

/** Nothing when the window closes: the problem is gone, or the application starts again. */
export type Answer = undefined | { cancelled: true } | { error: string } | Situation | SavedFile

/** What the page reaches as `dvRecovery`. */
export interface RecoveryBridge {
  act(action: Action, data?: ActionData): Promise<Answer>
}
