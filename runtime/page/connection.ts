// A page's connection to the shell. Written into the page as text, with the other files of this folder.
import { decode, encode, fromBase64 } from './codec.ts'
import type { Message, News, Questions, Reply, Reports, Way } from './message.ts'

// biome-ignore lint/suspicious/noExplicitAny: listeners of any signature
type Listener = (event: object, ...args: any[]) => void

export type Connection = ReturnType<typeof connectShell>

export function connectShell(post: (text: string) => void) {
  const invoked = new Map<number, PromiseWithResolvers<unknown>>()
  const listeners = new Map<string, Set<Listener>>()
  /** The shell puts an answer here while the page stands still. */
  const box: { id?: number; text?: string } = {}
  let count = 0

  function send(to: Message['to'], way: Way, channel: string, args: unknown[]) {
    const id = ++count
    post(encode({ to, way, id, url: location.href, channel, args } satisfies Message))
    return id
  }

  function wait(to: Message['to'], channel: string, args: unknown[]) {
    const id = send(to, 'sync', channel, args)
    // The end of an earlier stop can reach this one and wake the page too soon.
    for (let stops = 0; box.id !== id && stops < 3; stops++) {
      // biome-ignore lint/suspicious/noDebugger: the shell answers the stop
      debugger
    }
    const reply = decode(box.id === id && box.text ? box.text : waitForCookies(id)) as Reply
    if ('reason' in reply) throw new Error(reply.reason)
    return reply.value
  }

  /** A page that is about to go elsewhere doesn't stop, and hears nothing any more but its cookies. */
  function waitForCookies(id: number) {
    send('runtime', 'send', 'answer in cookies', [id])
    const end = Date.now() + 10_000
    while (Date.now() < end) {
      const parts = [...document.cookie.matchAll(/(answer-(\d+)-(\d+)-(\d+))=([\w+/=]*)/g)].filter(
        ([, , of]) => Number(of) === id,
      )
      if (!parts.length || parts.length !== Number(parts[0]?.[4])) continue
      for (const [, name] of parts) document.cookie = `${name}=; max-age=0`
      const text = parts.sort(([, , , a], [, , , b]) => Number(a) - Number(b)).map((part) => part[5])
      return new TextDecoder().decode(fromBase64(text.join('')))
    }
    throw new Error('the shell did not answer')
  }

  function invoke(channel: string, args: unknown[]) {
    const answer = Promise.withResolvers<unknown>()
    invoked.set(send('shell', 'invoke', channel, args), answer)
    return answer.promise
  }

  function receive(text: string) {
    const message = decode(text) as Reply | News
    if ('channel' in message) return tellListeners(message)
    const answer = invoked.get(message.id)
    invoked.delete(message.id)
    if ('reason' in message) answer?.reject(new Error(message.reason))
    else answer?.resolve(message.value)
  }

  function tellListeners({ channel, args }: News) {
    for (const listener of [...(listeners.get(channel) ?? [])]) {
      try {
        listener({}, ...args)
      } catch (reason) {
        reportError(reason)
      }
    }
  }

  return {
    send,
    wait,
    invoke,
    listeners,
    receive,
    ask: <Name extends keyof Questions>(question: Name, ...args: Parameters<Questions[Name]>) =>
      wait('runtime', question, args) as ReturnType<Questions[Name]>,
    report<Name extends keyof Reports>(news: Name, ...args: Parameters<Reports[Name]>) {
      send('runtime', 'send', news, args)
    },
  }
}
