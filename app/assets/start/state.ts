import type { AccountRecord, Place } from '../cloud/account.rules.ts'

export type StepName =
  /** Nothing shows until start-up has decided. */
  | 'load'
  | 'welcome'
  | 'accountType'
  | 'who'
  | 'place'
  | 'open'
  | 'account'
  | 'signin'
  | 'signout'
  | 'restore'
  | 'soon'
  | 'dbbad'
  | 'noserver'
  | `local${'Create' | 'Unlock' | 'Forgot' | 'Workplace'}`

/** What somebody is at the workplace that is being made; an organisation's owner creates one as well. */
export type Role = 'doctor' | 'secretary' | 'pharmacy' | 'lab' | 'owner'

export interface Visit {
  step: StepName
  role: Role | ''
  mode: 'create' | 'join'
}

/** One record for the whole page. The modules of the steps read it, and write it through `go`, `set` and `show`. */
export interface StartState extends Visit {
  /** The steps that "Back" returns to, the last on top. */
  hist: Visit[]
  /** The visible panel of the introduction. */
  pan: 0 | 1 | 2
  /** A form is under way: no other may start. */
  busy: boolean
  signed: boolean
  acct: AccountRecord | null
  /** The place that is being created, or that does not open yet. */
  place: Place | null
  /** The id of the workplace that is being opened. */
  openId: string
}

export const newState = (): StartState => ({
  step: 'load',
  hist: [],
  role: '',
  mode: 'create',
  pan: 0,
  busy: false,
  signed: false,
  acct: null,
  place: null,
  openId: '',
})
