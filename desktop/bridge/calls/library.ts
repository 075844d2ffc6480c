// The drug library on this PC: its state, its parts, the choice of them.
import { event, request } from '../call.ts'
import { list, text } from './text.ts'

export type LibraryStatus = 'off' | 'preparing' | 'ready' | 'failed'

export interface LibraryState {
  state: LibraryStatus
  ready: boolean
  /** Rises whenever another library answers. */
  rev: number
  online?: boolean
  job?: string
  percent?: number
  reason?: string
  version?: number
  part?: string
  retryAt?: number
  resting?: boolean
  sick?: boolean
  lacks?: string[]
}

/** The answer of the parts: members as the library's own module describes them. */
export interface LibraryAnswer {
  ok?: boolean
  reason?: string
  [member: string]: unknown
}

const denied: LibraryAnswer = { ok: false, reason: 'denied' }

export const clinicalLibrary = {
  status: request<() => Promise<LibraryStatus>>({ refused: 'off', neutral: 'off' }),
  state: request<() => Promise<LibraryState | LibraryAnswer | null>>({ from: 'top', refused: denied, neutral: null }),
  onChange: event<LibraryState>(),
  parts: request<() => Promise<LibraryAnswer>>({ from: 'top', refused: denied, neutral: { ok: false } }),
  choose: request<(parts: string[]) => Promise<LibraryAnswer>>({
    from: 'top',
    refused: denied,
    neutral: { ok: false, reason: 'ipc' },
    pass: (parts) => [list(parts).slice(0, 60).map(text)],
  }),
  /** Looks whether a newer library is offered. */
  check: request<() => Promise<LibraryAnswer>>({ from: 'top', refused: denied, neutral: { reason: 'ipc' } }),
  /** A person asks for another try. */
  retry: request<() => Promise<LibraryAnswer>>({ from: 'top', refused: denied, neutral: { reason: 'ipc' } }),
  /** The choice of parts changed during a download: look again. */
  onAgain: event<void>(),
}
