// The PCs of a workplace on the local network, and the offline workplace with its pairing.
import { START_PAGE } from '../../origin.ts'
import { event, request, sync } from '../call.ts'
import type { AskOffline } from './offline.ts'
import { cut, list } from './text.ts'

/**
 * Members beyond `ok` and `error` read as unknown, so a caller has to narrow them before use.
 */
export interface LanAnswer {
  ok: boolean
  error?: string
  [member: string]: unknown
}

export interface LanStatus {
  on: boolean
  peers: unknown[]
  [member: string]: unknown
}

const DEVICE = 100
const PIN = 72

/**
 * In `seed`, `put`, `putNet`, `times`, `holds`, `start` and `status` a refusal looks the same as a
 * failure. `unpair` and `newKey` tell them apart: `denied` for a refusal, `shell` for a failure.
 */
export const lan = {
  seed: request<(records: unknown[], netRecords: unknown[]) => Promise<number>>({ refused: 0, neutral: 0 }),
  /** The edit time of each record held, by collection U+0001 key. */
  times: request<() => Promise<Record<string, number>>>({ refused: {}, neutral: {} }),
  holds: request<(records: unknown[]) => Promise<boolean[]>>({
    refused: [],
    neutral: [],
    // Records past the first 2000 are dropped without an error: of 2500, the last 500 are never
    // asked about. A caller with more has to ask in portions. Anything but an array goes as an
    // empty list.
    pass: (records) => [list(records).slice(0, 2000)],
  }),
  unpair: request<(device: string, pin: string) => Promise<LanAnswer>>({
    from: 'top',
    refused: { ok: false, error: 'denied' },
    neutral: { ok: false, error: 'shell' },
    // An absent device or PIN goes as empty text, so the service gets two strings in any case.
    pass: (device, pin) => [cut(device, DEVICE), cut(pin, PIN)],
  }),
  newKey: request<(pin: string) => Promise<LanAnswer>>({
    from: 'top',
    refused: { ok: false, error: 'denied' },
    neutral: { ok: false, error: 'shell' },
    pass: (pin) => [cut(pin, PIN)],
  }),
  start: request<(configuration: object) => Promise<LanAnswer>>({ refused: { ok: false }, neutral: { ok: false } }),
  put: request<(records: unknown[]) => Promise<number>>({ refused: 0, neutral: 0 }),
  putNet: request<(records: unknown[]) => Promise<number>>({ refused: 0, neutral: 0 }),
  status: request<() => Promise<LanStatus>>({
    refused: { on: false, peers: [] },
    neutral: { on: false, peers: [] },
  }),
  stop: request<(wipe?: boolean) => Promise<boolean>>({
    refused: true,
    neutral: false,
    // Any truthy value counts as a wish to wipe, even the text 'false'; a missing one goes as
    // false.
    pass: (wipe) => [Boolean(wipe)],
  }),
  onRecs: event<unknown>(),
  onPeers: event<unknown>(),
}

/** The offline account's profile. The page waits: it stands in for a sign-in. */
export const offline = sync<AskOffline>({ refused: { ok: false, error: 'denied' } })

/**
 * Bound to the start page, so another page gets `denied`. A failure resolves with `lan` and
 * doesn't reject, so callers have to look at `ok`. The types don't tie `data` to its `action`.
 */
export const offlinePairing = request<(action: string, data?: unknown) => Promise<LanAnswer>>({
  from: START_PAGE,
  refused: { ok: false, error: 'denied' },
  neutral: { ok: false, error: 'lan' },
})
