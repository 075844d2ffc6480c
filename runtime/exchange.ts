import { toBrowser, toShell } from './addresses.ts'
import type { Cdp } from './cdp.ts'
import { keepLongText, leaveOutLongTexts } from './long-texts.ts'
import { decode, encode } from './page/codec.ts'
import type { Message, News, Reply } from './page/message.ts'
import { PRELOAD_WORLD, RECEIVE_FROM_SHELL } from './page/scripts.ts'

interface World {
  id: string
  frame: string
}

/** Characters in a cookie, and cookies at a time: a browser takes few more. */
const COOKIE = 3800
const COOKIES = 100

/** The shell's end of a page's connection; the other end is page/connection.ts. */
export class Exchange {
  readonly #cdp: Cdp
  readonly #mainFrame: string
  readonly #answer: (message: Message) => unknown
  /** Where the page's preload scripts run, by the browser's number. */
  readonly #worlds = new Map<number, World>()
  /** What is left of long answers: pieces for a cookie each. */
  readonly #rest = new Map<string, { name: string; value: string }[]>()

  constructor(cdp: Cdp, mainFrame: string, answer: (message: Message) => unknown) {
    this.#cdp = cdp
    this.#mainFrame = mainFrame
    this.#answer = answer
    cdp.on('Runtime.executionContextCreated', ({ context: { id, uniqueId, name, auxData } }) => {
      if (name === PRELOAD_WORLD) this.#worlds.set(id, { id: uniqueId, frame: auxData?.frameId ?? '' })
    })
    cdp.on('Runtime.executionContextDestroyed', ({ executionContextId }) => this.#worlds.delete(executionContextId))
    cdp.on('Runtime.executionContextsCleared', () => this.#worlds.clear())
    cdp.on('Runtime.bindingCalled', ({ payload, executionContextId }) => {
      void this.#receive(decode(toShell(payload)) as Message, this.#worlds.get(executionContextId))
    })
  }

  /** Tells the page's listeners; a page without any misses it. */
  send(channel: string, args: unknown[]) {
    const world = [...this.#worlds.values()].findLast(({ frame }) => frame === this.#mainFrame)
    this.#deliver(encode({ channel, args } satisfies News), world)
  }

  async #receive(message: Message, world: World | undefined) {
    const { way, box, url } = message
    if (way === 'more') return this.#fill(box, url)
    const reply = toBrowser(await this.#reply(message))
    if (way === 'invoke') this.#deliver(reply, world)
    if (way !== 'sync') return
    if (reply.length > COOKIE * COOKIES) {
      keepLongText(box, reply)
      const waits = { url: toBrowser(url), name: `${box}-0-long`, value: '' }
      return void (await this.#cdp.send('Network.setCookies', { cookies: [waits] }).catch(() => {}))
    }
    const text = Buffer.from(reply).toString('base64')
    const pieces = text.match(new RegExp(`.{1,${COOKIE}}`, 'g')) ?? []
    this.#rest.set(
      box,
      pieces.map((value, index) => ({ name: `${box}-${index}`, value })),
    )
    await this.#fill(box, url)
  }

  async #reply(message: Message) {
    const { id, way, box } = message
    try {
      const answer = await this.#answer(message)
      return encode({ id, value: way === 'sync' ? leaveOutLongTexts(answer, box) : answer } satisfies Reply)
    } catch (reason) {
      return encode({ id, reason: reason instanceof Error ? reason.message : String(reason) } satisfies Reply)
    }
  }

  #deliver(text: string, world: World | undefined) {
    if (!world) return
    this.#cdp.tell('Runtime.callFunctionOn', {
      functionDeclaration: `function (text) { ${RECEIVE_FROM_SHELL}(text) }`,
      arguments: [{ value: toBrowser(text) }],
      uniqueContextId: world.id,
    })
  }

  /** Nothing reaches a page that waits, but its cookies. Their names tell it when it has all of them. */
  async #fill(box: string, pageUrl: string) {
    const url = toBrowser(pageUrl)
    const rest = this.#rest.get(box) ?? []
    const cookies = rest.splice(0, COOKIES).map((piece) => ({ url, ...piece }))
    const last = cookies.at(-1)
    if (last) last.name += rest.length ? '-more' : '-done'
    if (!rest.length) this.#rest.delete(box)
    await this.#cdp.send('Network.setCookies', { cookies }).catch(() => {})
  }
}
