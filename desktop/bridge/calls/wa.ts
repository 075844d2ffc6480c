// WhatsApp through the number that is linked to this PC.
import { constant, event, request } from '../call.ts'
import { cut, list, part, text } from './text.ts'

export interface WaAnswer {
  ok: boolean
  error?: string
  [member: string]: unknown
}

export interface WaStatus {
  state: 'unavailable' | 'none' | 'linking' | 'connecting' | 'connected' | 'disconnected'
  [member: string]: unknown
}

const PHONE = 32
/**
 * The longest message id that `cancel` sends on.
 */
const MESSAGE = 80
/** A workplace's id, or its sender secret. */
const HOLDER = 64

/**
 * Shared by `link`, `unlink` and `send`, as `failed` is: the error word tells a page that may not
 * ask from a shell that didn't answer.
 */
const denied = { ok: false, error: 'denied' }
const failed = { ok: false, error: 'ipc' }

export const wa = {
  /** The shell takes sends of one workplace and keeps its opt-outs apart. */
  scopedStops: constant(true),
  /** `unlink` can end a linking under way and leave an existing link alone. */
  linkCancellation: constant(true),
  local: request<(action: string, payload?: unknown) => Promise<{ ok: boolean; code?: string }>>({
    refused: { ok: false, code: 'denied' },
    neutral: { ok: false, code: 'shell' },
    // Only null or undefined becomes `{}`; a payload of 0, false or '' goes as given. The action
    // isn't turned into text here.
    pass: (action, payload) => [action, payload ?? {}],
  }),
  status: request<() => Promise<WaStatus>>({ refused: { state: 'unavailable' }, neutral: { state: 'unavailable' } }),
  checkContact: request<(phone: string) => Promise<unknown>>({ refused: null, neutral: null }),
  link: request<(how: { mode: 'code' | 'qr'; phone?: string }) => Promise<WaAnswer>>({
    refused: denied,
    neutral: failed,
    pass: (how) => {
      const { mode, phone } = part<{ mode: string; phone: string }>(how)
      // Any mode but 'code' falls back to 'qr', and the phone is always text: `link()` sends `{
      // mode: 'qr', phone: '' }`, and `{ mode: 'code' }` without a phone still goes out, with an
      // empty one.
      return [{ mode: mode === 'code' ? 'code' : 'qr', phone: cut(phone, PHONE) }]
    },
  }),
  unlink: request<(how?: { onlyLinking?: boolean }) => Promise<WaAnswer>>({
    refused: denied,
    neutral: failed,
    // Only a strict true counts: 1, 'true' or a missing argument goes as false, which asks for
    // more than ending a linking under way. A caller that means to spare an existing link has to
    // pass exactly true.
    pass: (how) => [{ onlyLinking: part<{ onlyLinking: boolean }>(how).onlyLinking === true }],
  }),
  send: request<(message: object) => Promise<WaAnswer>>({ refused: denied, neutral: failed }),
  results: request<(ids: string[]) => Promise<Record<string, unknown>>>({
    refused: {},
    neutral: {},
    // Each id is made text, but neither their number nor their length is limited here.
    pass: (ids) => [list(ids).map(text)],
  }),
  cancel: request<(id: string) => Promise<{ ok: boolean; cancelled: boolean; status?: string }>>({
    refused: { ok: false, cancelled: false, status: 'unknown' },
    neutral: { ok: false, cancelled: false, status: 'unknown' },
    // An id over 80 characters arrives shortened, and so no longer matches the one the caller
    // holds.
    pass: (id) => [cut(id, MESSAGE)],
  }),
  optouts: request<(unit?: string) => Promise<string[]>>({
    refused: [],
    neutral: [],
    // A value that isn't text is not converted: 7 goes as '', not as '7'. The empty text is also
    // what `ackOptouts` sends for no workplace.
    pass: (unit) => [typeof unit === 'string' ? unit : ''],
  }),
  ackOptouts: request<(unit: string | string[], phones?: string[]) => Promise<number>>({
    refused: 0,
    neutral: 0,
    // Called with the phones alone, it means those of no workplace.
    pass: (unit, phones) => (Array.isArray(unit) ? ['', unit] : [unit, phones]),
  }),
  /** The workplace's sender secret, kept sealed by the shell. */
  holder: {
    get: request<(unit: string) => Promise<{ secret: string; old: string[] } | null>>({
      refused: null,
      neutral: null,
      // `get`, `set` and `drop` cut the unit at the same length, so an overlong id still names the
      // same holder in all three. Changing one alone would part them.
      pass: (unit) => [cut(unit, HOLDER)],
    }),
    set: request<(unit: string, secret: string) => Promise<boolean>>({
      refused: false,
      neutral: false,
      pass: (unit, secret) => [cut(unit, HOLDER), cut(secret, HOLDER)],
    }),
    drop: request<(unit: string, secret?: string) => Promise<boolean>>({
      refused: false,
      neutral: false,
      // Without a secret the service receives '', not undefined.
      pass: (unit, secret) => [cut(unit, HOLDER), cut(secret, HOLDER)],
    }),
  },
  onEvent: event<{ type: string; [member: string]: unknown }>(),
}
