/** What a page tells the shell or the runtime. */
export interface Message {
  to: 'shell' | 'runtime'
  way: Way
  /** Names the message in its reply. */
  id: number
  /** Names the cookies in which a waiting page finds the answer. */
  box: string
  /** The page's address. */
  url: string
  channel: string
  args: unknown[]
}

/** One way; answered later; answered while the page waits; or asking for the next piece of a long answer. */
export type Way = 'send' | 'invoke' | 'sync' | 'more'

/** What the shell tells a page: the outcome of a message, or news on a channel. */
export type Reply = { id: number } & ({ value: unknown } | { reason: string })

export interface News {
  channel: string
  args: unknown[]
}

/** What a page asks of the runtime. Each answers whether, or how, the page may go on. */
export interface Questions {
  /** Before the page sees a key. */
  key(key: Key): boolean
  /** Whether the window may close. */
  close(): boolean
  /** The features of the new window; nothing when it must not open. */
  open(url: string, name: string, features: string): string | undefined
  /** Before a web socket connects. */
  connect(url: string): unknown
  /** Before an address leaves for another program. */
  leave(url: string): boolean
}

export interface Key {
  type: 'keyDown'
  key: string
  code: string
  isAutoRepeat: boolean
  isComposing: boolean
  shift: boolean
  control: boolean
  alt: boolean
  meta: boolean
  location: number
}

/** What a page reports to the runtime. */
export interface Reports {
  painted(): void
  focus(focused: boolean): void
  resize(): void
}
