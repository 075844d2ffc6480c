// Speaks the browser's DevTools protocol through a pipe, so that no port is open.
import { EventEmitter } from 'node:events'
import type { Readable, Writable } from 'node:stream'
import type { Protocol } from '../node_modules/playwright-core/types/protocol.d.ts'

export type { Protocol }

type Commands = Protocol.CommandParameters
type Answers = Protocol.CommandReturnValues
type Events = { [Name in keyof Protocol.Events]: [Protocol.Events[Name]] }

interface Waiting {
  method: string
  done: (answer: never) => void
  failed: (reason: Error) => void
}

interface Incoming {
  id?: number
  sessionId?: string
  method: keyof Events
  params: never
  result: never
  error?: { message: string; data?: string }
}

/** One end of the protocol: the browser itself, or one of its pages. */
export class Cdp extends EventEmitter<Events> {
  readonly #post: (cdp: Cdp, method: string, params: unknown) => number
  readonly #waiting = new Map<number, Waiting>()
  readonly sessionId: string | undefined

  constructor(post: (cdp: Cdp, method: string, params: unknown) => number, sessionId?: string) {
    super()
    this.setMaxListeners(0)
    this.#post = post
    this.sessionId = sessionId
  }

  send<Method extends keyof Commands>(method: Method, params?: Commands[Method]): Promise<Answers[Method]> {
    return new Promise((done, failed) => {
      this.#waiting.set(this.#post(this, method, params), { method, done, failed })
    })
  }

  /** For commands whose answer changes nothing, since the page may have gone meanwhile. */
  tell<Method extends keyof Commands>(method: Method, params?: Commands[Method]) {
    this.send(method, params).catch(() => {})
  }

  answered({ id = 0, result, error }: Incoming) {
    const waiting = this.#waiting.get(id)
    this.#waiting.delete(id)
    if (error) waiting?.failed(new Error(`${waiting.method}: ${error.message} ${error.data ?? ''}`.trim()))
    else waiting?.done(result)
  }

  /** Fails what was still waiting. */
  end() {
    for (const { method, failed } of this.#waiting.values()) failed(new Error(`${method}: the page has closed`))
    this.#waiting.clear()
  }
}

/** Answers the browser's own end, and a way to that of a page. */
export function connect(output: Writable, input: Readable) {
  const pages = new Map<string, Cdp>()
  const browser = new Cdp(post)
  let count = 0

  function post({ sessionId }: Cdp, method: string, params: unknown) {
    output.write(`${JSON.stringify({ id: ++count, sessionId, method, params })}\0`)
    return count
  }

  function page(sessionId: string) {
    const known = pages.get(sessionId) ?? new Cdp(post, sessionId)
    pages.set(sessionId, known)
    return known
  }

  function receive(message: Incoming) {
    const cdp = message.sessionId ? page(message.sessionId) : browser
    if (message.id) cdp.answered(message)
    else cdp.emit(message.method, message.params)
  }

  browser.on('Target.detachedFromTarget', ({ sessionId }) => {
    pages.get(sessionId)?.end()
    pages.delete(sessionId)
  })
  // Written to after the browser has ended; its end is noticed elsewhere.
  output.on('error', () => {})
  input.on('close', () => {
    for (const cdp of [browser, ...pages.values()]) cdp.end()
  })
  input.on('data', splitMessages(receive))
  return { browser, page }
}

/** Messages end with a zero byte and may arrive in pieces. */
function splitMessages(receive: (message: Incoming) => void) {
  let pieces: Buffer[] = []
  return (data: Buffer) => {
    let start = 0
    for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, start)) {
      pieces.push(data.subarray(start, end))
      const message = Buffer.concat(pieces).toString()
      pieces = []
      start = end + 1
      receive(JSON.parse(message))
    }
    if (start < data.length) pieces.push(data.subarray(start))
  }
}
