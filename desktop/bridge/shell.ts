// The shell's side of the bridge, made from the contract: no call can be answered without its sender check.
import type { IpcMain, IpcMainEvent, IpcMainInvokeEvent, WebContents } from 'electron'
import { isNamed, isOurs } from '../origin.ts'
import {
  type Boxed,
  type Call,
  type Calls,
  type Event,
  type Field,
  listCalls,
  type Message,
  type Request,
  type Sync,
} from './call.ts'

/** What arrives is not to be trusted: whoever answers looks at its shape and size first. */
type Asked<P extends unknown[]> = { [K in keyof P]: unknown }

// biome-ignore lint/suspicious/noExplicitAny: matches a call of any signature
type Answered = Request<any> | Sync<any> | Field<any> | Message<any>

export type Answer<C extends Answered> =
  C extends Request<(...args: infer P) => Promise<infer R>>
    ? (sender: WebContents, ...asked: Asked<P>) => R | Promise<R>
    : C extends Sync<(...args: infer P) => infer R> | Message<(...args: infer P) => infer R>
      ? (sender: WebContents, ...asked: Asked<P>) => R
      : C extends Field<infer T>
        ? (sender: WebContents) => T
        : never

export interface ShellBridge {
  /** Puts a service behind a call. Until then the page gets the call's neutral answer. */
  answer<C extends Answered>(call: C, answer: Answer<C>): void
  /** Tells every open page of the application. */
  tell<T>(event: Event<T>, news: T): void
}

export interface BridgeOptions {
  ipc: Pick<IpcMain, 'handle' | 'on'>
  pages: () => WebContents[]
  /** Hears of an answer that failed; the page gets the neutral one. */
  failed: (channel: string, reason: unknown) => void
}

export function createBridge(tables: Calls[], { ipc, pages, failed }: BridgeOptions): ShellBridge {
  // biome-ignore lint/suspicious/noExplicitAny: the public `answer` has checked the signature
  const answers = new Map<string, (...args: any[]) => unknown>()

  function ask(call: Answered, sender: WebContents, asked: unknown[]) {
    const answer = answers.get(call.channel)
    if (!answer) throw new Error(`no service answers ${call.channel}`)
    return answer(sender, ...call.pass(...asked))
  }

  function fail({ channel }: Call, reason: unknown): Boxed {
    if (answers.has(channel)) failed(channel, reason)
    return { failed: String(reason) }
  }

  for (const call of tables.flatMap(listCalls)) {
    if (call.way === 'request') {
      ipc.handle(call.channel, async (event, ...asked): Promise<Boxed> => {
        try {
          return { value: maySend(call, event) ? await ask(call, event.sender, asked) : call.refused }
        } catch (reason) {
          return fail(call, reason)
        }
      })
    } else if (call.way === 'sync' || call.way === 'field') {
      ipc.on(call.channel, (event, ...asked) => {
        try {
          event.returnValue = { value: maySend(call, event) ? ask(call, event.sender, asked) : call.refused }
        } catch (reason) {
          event.returnValue = fail(call, reason)
        }
      })
    } else if (call.way === 'message') {
      ipc.on(call.channel, (event, ...asked) => {
        if (!maySend(call, event) || !answers.has(call.channel)) return
        try {
          ask(call, event.sender, asked)
        } catch (reason) {
          failed(call.channel, reason)
        }
      })
    }
  }

  return {
    answer: (call, answer) => {
      answers.set(call.channel, answer)
    },
    tell: (event, news) => {
      for (const contents of pages()) if (isOurs(contents.getURL())) contents.send(event.channel, news)
    },
  }
}

function maySend({ from }: Call, { senderFrame: frame }: IpcMainEvent | IpcMainInvokeEvent) {
  if (!frame || !isOurs(frame.url)) return false
  return from === 'page' || (frame.parent === null && (from === 'top' || isNamed(from, frame.url)))
}
