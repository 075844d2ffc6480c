/*
 * Routes a page's message by its channel, in one of three ways. A 'send' goes to the event
 * listeners, an 'invoke' to the channel's one handler, whose result is awaited, and anything else
 * waits until a listener sets `returnValue` on the event. Listeners and handlers are kept apart,
 * both in the shared `ipcMain`.
 */
import { EventEmitter } from 'node:events'
import type { WebContents } from './contents.ts'
import type { Message } from './page/message.ts'

// biome-ignore lint/suspicious/noExplicitAny: what arrives is of any type
type Handler = (event: any, ...args: any[]) => unknown

class IpcMain extends EventEmitter {
  readonly #handlers = new Map<string, Handler>()

  handle(channel: string, handler: Handler) {
    if (this.#handlers.has(channel)) throw new Error(`Attempted to register a second handler for '${channel}'`)
    this.#handlers.set(channel, handler)
  }

  removeHandler(channel: string) {
    this.#handlers.delete(channel)
  }

  handler(channel: string) {
    const handler = this.#handlers.get(channel)
    if (!handler) throw new Error(`No handler registered for '${channel}'`)
    return handler
  }
}

export const ipcMain = new IpcMain()

/** Hands a page's message to the shell's listeners. */
export async function answerPage(sender: WebContents, { way, channel, args, url }: Message): Promise<unknown> {
  const event = {
    sender,
    senderFrame: { url, parent: null },
    reply: (answer: string, ...news: unknown[]) => sender.send(answer, ...news),
  }
  if (way === 'send') return emit(channel, event, args)
  if (way === 'invoke') {
    try {
      return await ipcMain.handler(channel)(event, ...args)
    } catch (reason) {
      // A missing handler ends up here too. An Error('full') on 'save' becomes "Error invoking
      // remote method 'save': Error: full".
      throw new Error(`Error invoking remote method '${channel}': ${reason}`)
    }
  }
  const { promise, resolve } = Promise.withResolvers<unknown>()
  // The setter turns an assignment into the answer, even one made after emit has returned. A
  // second assignment changes nothing.
  const listened = emit(channel, Object.defineProperty(event, 'returnValue', { set: resolve }), args)
  if (!listened) throw new Error(`no listener answered '${channel}'`)
  return promise
}

/** An error of a listener is the shell's own, not the page's. */
function emit(channel: string, event: object, args: unknown[]) {
  try {
    return ipcMain.emit(channel, event, ...args)
  } catch (reason) {
    // Thrown outside this call, it becomes an uncaught exception of the process, while the caller
    // goes on with false.
    process.nextTick(() => {
      throw reason
    })
    return false
  }
}
