// The PCs of a workplace on the local network, and the offline workplace with its pairing.
import { event, request, sync } from '../call.ts'
import { text } from './text.ts'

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

export const lan = {
  seed: request<(records: unknown[], netRecords: unknown[]) => Promise<number>>({ refused: 0, neutral: 0 }),
  /** The edit time of each record held, by collection U+0001 key. */
  times: request<() => Promise<Record<string, number>>>({ refused: {}, neutral: {} }),
  holds: request<(records: unknown[]) => Promise<boolean[]>>({ refused: [], neutral: [] }),
  unpair: request<(device: string, pin: string) => Promise<LanAnswer>>({
    from: 'top',
    refused: { ok: false, error: 'denied' },
    neutral: { ok: false, error: 'shell' },
    pass: (device, pin) => [text(device), text(pin)],
  }),
  newKey: request<(pin: string) => Promise<LanAnswer>>({
    from: 'top',
    refused: { ok: false, error: 'denied' },
    neutral: { ok: false, error: 'shell' },
    pass: (pin) => [text(pin)],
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
    pass: (wipe) => [Boolean(wipe)],
  }),
  onRecs: event<unknown>(),
  onPeers: event<unknown>(),
}

/** The offline account's profile. The page waits: it stands in for a sign-in. */
export const offline = sync<(action: string, data?: unknown) => unknown>({ refused: { ok: false, error: 'denied' } })

export const offlinePairing = request<(action: string, data?: unknown) => Promise<LanAnswer>>({
  from: 'top',
  refused: { ok: false, error: 'denied' },
  neutral: { ok: false, error: 'lan' },
})
