// How a call between page and shell is described. contract.ts lists the calls themselves.

// biome-ignore lint/suspicious/noExplicitAny: a member may have any signature; it is kept by inference
type Member = (...args: any[]) => any

interface Described<F extends Member> {
  /** The channel beneath the member; filled in from its place in the contract. */
  channel: string
  /** Which senders may ask: any frame of a page of the application, only a top-level document, or only that of one page. */
  from: 'page' | 'top' | `${string}.html`
  /**
   * Turns what the page gave into what the shell is asked, and cuts it to length. The shell does it once more to
   * what arrives, so that doing it twice must change nothing.
   */
  pass: (...given: unknown[]) => unknown[]
  /** Never set: carries the member's signature. */
  member?: F
}

/** Answered later, while the page goes on. */
export interface Request<F extends Member> extends Described<F> {
  way: 'request'
  refused: Awaited<ReturnType<F>>
  /** What the page gets when the shell fails or has no such service. Left out: the failure itself. */
  neutral?: Awaited<ReturnType<F>>
}

/** The page waits for the answer. */
export interface Sync<F extends Member> extends Described<F> {
  way: 'sync'
  refused: ReturnType<F>
  neutral?: ReturnType<F>
}

/** Asked once, synchronously, when the page loads. */
export interface Field<T> extends Described<() => T> {
  way: 'field'
  refused: T
  neutral: T
}

/** One way: no answer. */
export interface Message<F extends Member> extends Described<F> {
  way: 'message'
}

/** Sent by the shell to every page that listens; subscribing answers how to stop. */
export interface Event<T> extends Described<(listener: (news: T) => void) => void> {
  way: 'event'
  news?: T
}

/** A value that never changes. */
export interface Constant<T> extends Described<() => T> {
  way: 'constant'
  value: T
}

// biome-ignore lint/suspicious/noExplicitAny: stands for a call of any signature
export type Call = Request<any> | Sync<any> | Field<any> | Message<any> | Event<any> | Constant<any>

/**
 * How an answer travels, so that "no value" and a failure both reach the page as what they are.
 * A failure that the runtime carried would stand in the error log once more.
 */
export type Boxed = { value: unknown } | { failed: string }

export interface Calls {
  [name: string]: Call | Calls
}

/** What a page sees of a table of calls. */
export type Members<T> = {
  readonly [K in keyof T]: T[K] extends Constant<infer V> | Field<infer V>
    ? V
    : T[K] extends Request<infer F> | Sync<infer F> | Message<infer F>
      ? F
      : T[K] extends Event<infer N>
        ? (listener: (news: N) => void) => () => void
        : Members<T[K]>
}

type Options<C> = Partial<Pick<Described<Member>, 'from' | 'pass'>> &
  ('refused' extends keyof C ? Pick<C, 'refused'> : unknown) &
  ('neutral' extends keyof C ? Partial<Pick<C, 'neutral'>> : unknown)

const plain = { channel: '', from: 'page' as const, pass: (...given: unknown[]) => given }

export const request = <F extends Member>(options: Options<Request<F>>): Request<F> => ({
  way: 'request',
  ...plain,
  ...options,
})

export const sync = <F extends Member>(options: Options<Sync<F>>): Sync<F> => ({
  way: 'sync',
  ...plain,
  ...options,
})

export const message = <F extends Member>(options: Options<Message<F>> = {}): Message<F> => ({
  way: 'message',
  ...plain,
  ...options,
})

export const event = <T>(): Event<T> => ({ way: 'event', ...plain })

export const field = <T>(neutral: T): Field<T> => ({
  way: 'field',
  ...plain,
  refused: neutral,
  neutral,
})

export const constant = <const T>(value: T): Constant<T> => ({ way: 'constant', ...plain, value })

export const isCall = (entry: Call | Calls): entry is Call => typeof entry.way === 'string'

/** Every call of a table, each named after its place: `db.kv.set` is asked on `tavrel:db:kv:set`. */
export function nameCalls<T extends Calls>(calls: T, place = 'tavrel'): T {
  for (const [name, entry] of Object.entries(calls)) {
    if (isCall(entry)) entry.channel = `${place}:${name}`
    else nameCalls(entry, `${place}:${name}`)
  }
  return calls
}

export function listCalls(calls: Calls): Call[] {
  return Object.values(calls).flatMap((entry) => (isCall(entry) ? [entry] : listCalls(entry)))
}
