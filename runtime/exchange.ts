import { toBrowser, toShell } from './addresses.ts'
import type { Cdp } from './cdp.ts'
import { decode, encode } from './page/codec.ts'
import type { Message, News, Reply } from './page/message.ts'
import { PRELOAD_WORLD, RECEIVE_FROM_SHELL } from './page/scripts.ts'

interface World {
  id: string
  frame: string
  isPreload: boolean
}

/** A page that stands still until its question is answered. */
interface Stop {
  id: number
  reply: PromiseWithResolvers<string>
  over: PromiseWithResolvers<void>
}

/** Characters; a browser refuses longer cookies. */
const MOST_IN_COOKIE = 3800

/** The shell's end of a page's connection; the other end is page/connection.ts. */
export class Exchange {
  readonly #cdp: Cdp
  readonly #mainFrame: string
  readonly #answer: (message: Message) => unknown
  readonly #worlds = new Map<number, World>()
  #stop: Stop | undefined

  constructor(cdp: Cdp, mainFrame: string, answer: (message: Message) => unknown) {
    this.#cdp = cdp
    this.#mainFrame = mainFrame
    this.#answer = answer
    cdp.on('Runtime.executionContextCreated', ({ context: { id, uniqueId, name, auxData } }) => {
      const { frameId, type } = auxData as { frameId: string; type: string }
      const isPreload = name === PRELOAD_WORLD
      if (isPreload || type === 'default') this.#worlds.set(id, { id: uniqueId, frame: frameId, isPreload })
    })
    cdp.on('Runtime.executionContextDestroyed', ({ executionContextId }) => this.#worlds.delete(executionContextId))
    cdp.on('Runtime.executionContextsCleared', () => this.end())
    cdp.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
      const world = this.#worlds.get(executionContextId)
      if (world) this.#receive(decode(toShell(payload)) as Message, world)
    })
    cdp.on('Debugger.paused', ({ callFrames }) => this.#endStop(callFrames[0]?.callFrameId ?? ''))
  }

  /** Tells the page's listeners; a page without any misses it. */
  send(channel: string, args: unknown[]) {
    const text = encode({ channel, args } satisfies News)
    const world = this.#mainWorld(true)
    if (world) void this.#deliver(text, world)
  }

  /** Runs a script in the page's own world, also while the page waits for an answer. */
  run(expression: string) {
    return this.#cdp.send('Runtime.evaluate', { expression, uniqueContextId: this.#mainWorld(false)?.id })
  }

  /** Whether the world with this number belongs to a frame within the page. */
  isInFrame(world = 0) {
    const { frame = this.#mainFrame } = this.#worlds.get(world) ?? {}
    return frame !== this.#mainFrame
  }

  /** While a page waits for an answer, none of its other scripts may run. */
  async free() {
    await this.#stop?.over.promise
  }

  /** The page has gone. */
  end() {
    this.#worlds.clear()
    this.#stop?.over.resolve()
  }

  #mainWorld(isPreload: boolean) {
    // The page before this one may not have gone yet.
    return [...this.#worlds.values()].findLast(
      (world) => world.frame === this.#mainFrame && world.isPreload === isPreload,
    )
  }

  async #receive(message: Message, world: World) {
    if (message.channel === 'answer in cookies') return this.#answerInCookies(toBrowser(message.url))
    // A page that speaks doesn't stand still any more.
    this.#stop?.over.resolve()
    const reply = Promise.withResolvers<string>()
    // What the shell sends while it works on the answer must come after it.
    if (message.way === 'sync') this.#stop = { id: message.id, reply, over: Promise.withResolvers() }
    reply.resolve(await this.#reply(message))
    if (message.way === 'invoke') await this.#deliver(await reply.promise, world)
  }

  async #reply(message: Message) {
    const { id } = message
    try {
      return encode({ id, value: await this.#answer(message) } satisfies Reply)
    } catch (reason) {
      return encode({ id, reason: reason instanceof Error ? reason.message : String(reason) } satisfies Reply)
    }
  }

  async #deliver(text: string, world: World) {
    await this.free()
    this.#cdp.tell('Runtime.callFunctionOn', {
      functionDeclaration: `function (text) { ${RECEIVE_FROM_SHELL}(text) }`,
      arguments: [{ value: toBrowser(text) }],
      uniqueContextId: world.id,
    })
  }

  /** For a page that didn't stop, because it is about to go elsewhere. */
  async #answerInCookies(url: string) {
    const stop = this.#stop
    if (!stop) return
    const text = Buffer.from(toBrowser(await stop.reply.promise)).toString('base64')
    const parts = text.match(new RegExp(`.{1,${MOST_IN_COOKIE}}`, 'g')) ?? []
    const cookies = parts.map((value, index) => ({ url, name: `answer-${stop.id}-${index}-${parts.length}`, value }))
    await this.#cdp.send('Network.setCookies', { cookies }).catch(() => {})
    stop.over.resolve()
  }

  /** The answer must lie in its place before the page goes on: a `resume` can overtake it. */
  async #endStop(callFrameId: string) {
    const stop = this.#stop
    if (stop) {
      const text = JSON.stringify(toBrowser(await stop.reply.promise))
      const expression = `box.text = ${text}; box.id = ${stop.id}; 0`
      await this.#cdp.send('Debugger.evaluateOnCallFrame', { callFrameId, expression, silent: true }).catch(() => {})
    }
    await this.#cdp.send('Debugger.resume').catch(() => {})
    stop?.over.resolve()
  }
}
