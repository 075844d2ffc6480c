// A page's connection to the shell. Written into the page as text, with the other files of this folder.
import { decode, encode, fromBase64, swapParts } from './codec.ts'
import type { Message, News, Questions, Reply, Reports, Way } from './message.ts'

// biome-ignore lint/suspicious/noExplicitAny: listeners of any signature
type Listener = (event: object, ...args: any[]) => void

export type Connection = ReturnType<typeof connectShell>

/**
 * Keeps the state of one page's connection in a closure: every message draws its id from the same
 * counter, and the functions returned at the end share the two maps.
 */
export function connectShell(post: (text: string) => void) {
  const invoked = new Map<number, PromiseWithResolvers<unknown>>()
  // Filled and emptied from outside through the returned object; only news reads it here.
  const listeners = new Map<string, Set<Listener>>()
  /** Other pages of the same origin see the same cookies. */
  const page = Math.random().toString(36).slice(2)
  let count = 0

  // A new id is drawn only when none is passed. A request for more passes the id of its question,
  // so the box keeps its name and the next pieces are found under it.
  function send(to: Message['to'], way: Way, channel: string, args: unknown[], id = ++count) {
    post(encode({ to, way, id, box: `${page}-${id}`, url: location.href, channel, args } satisfies Message))
    return id
  }

  // Blocks the page's script in a loop until the answer is complete, and throws if the shell gives
  // a reason instead of a value.
  function wait(to: Message['to'], channel: string, args: unknown[]) {
    if (!location.protocol.startsWith('http')) throw new Error(`a page at ${location.protocol} can wait for no answer`)
    const id = send(to, 'sync', channel, args)
    // One minute for the whole answer; further pieces don't extend it.
    const patience = Date.now() + 60_000
    const text: string[] = []
    // Nothing reaches a page while its script goes on, but its cookies.
    while (Date.now() < patience) {
      const [, last] = document.cookie.match(`${page}-${id}-\\d+-(more|done|long)=`) ?? []
      if (!last) continue
      // The pieces must be gone before more is asked for, or the next round would read the same
      // mark again.
      text.push(...takeCookies(`${page}-${id}`))
      if (last === 'long') return read(decode(fetchNow(`/long-answer/${page}-${id}`)))
      if (last === 'more') send(to, 'more', channel, [], id)
      else return read(decode(new TextDecoder().decode(fromBase64(text.join('')))))
    }
    throw new Error(`the shell did not answer "${channel}"`)
  }

  function fetchNow(path: string) {
    const request = new XMLHttpRequest()
    request.open('GET', path, false)
    request.send()
    return request.responseText
  }

  function takeCookies(box: string) {
    // For box "ab-3", the cookie "ab-3-0-more=QUJD" gives the name "ab-3-0-more", the number 0 and
    // the value "QUJD".
    const cookies = [...document.cookie.matchAll(new RegExp(`(${box}-(\\d+)[^=]*)=([^;]*)`, 'g'))]
    // biome-ignore lint/suspicious/noDocumentCookie: the cookie store answers only when the script has ended
    for (const [, name] of cookies) document.cookie = `${name}=; max-age=0`
    // Sorted as numbers, since as text piece 10 would come before piece 2.
    return cookies.sort(([, , a], [, , b]) => Number(a) - Number(b)).map(([, , , value = '']) => value)
  }

  function read(answer: unknown) {
    const reply = answer as Reply
    if ('reason' in reply) throw new Error(reply.reason)
    // A part that was left out carries the path from which its text is fetched, again while the
    // page waits.
    return swapParts(reply.value, (part) => {
      const isLeftOut = typeof part === 'object' && part !== null && '\0text' in part
      return isLeftOut ? fetchNow(String(part['\0text'])) : part
    })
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
    // Goes through a copy, so a listener added meanwhile first hears the next news.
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
