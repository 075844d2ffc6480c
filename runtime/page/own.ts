// The page's own world: what the preload script puts there, and calls that the shell must hear of first.
// Written into the page as text, with the other files of this folder.
import { type CallAcross, createLink } from './link.ts'

// biome-ignore lint/suspicious/noExplicitAny: a function of any signature
type Callable = (...args: any[]) => any

/** The functions are those that the preload script runs here, by their text. */
export function awaitPreload(functions: Map<string, Callable>) {
  const join = (event: Event) => joinPreload((event as MouseEvent).relatedTarget as Element, functions)
  document.addEventListener('preload', join, { once: true })
}

export function joinPreload(channel: Element, functions: Map<string, Callable>) {
  const callPreload = createLink(channel, 'page', {
    run(text: string, ...args: unknown[]) {
      const run = functions.get(text)
      if (!run) throw new Error('executeInMainWorld takes only a function that is written in its place')
      return run(...args)
    },
    expose(name: string, api: unknown) {
      Object.defineProperty(window, name, { value: freeze(api), enumerable: true })
    },
  })
  announceWindows(callPreload)
  announceSockets(callPreload)
}

export function freeze(value: unknown): unknown {
  if (typeof value !== 'object' || value === null || ArrayBuffer.isView(value)) return value
  for (const part of Object.values(value)) freeze(part)
  return Object.freeze(value)
}

/** The shell decides whether a window opens, and how large it is. */
export function announceWindows(callPreload: CallAcross) {
  const { open } = window
  window.open = (url = '', name = '', features = '') => {
    const address = url === '' ? 'about:blank' : URL.parse(url, document.baseURI)?.href
    // An address that cannot be read is refused by the browser itself.
    const given = address === undefined ? features : callPreload('open', address, name, features)
    return typeof given === 'string' ? open.call(window, url, name, given) : null
  }
}

/** The browser tells nobody of a web socket before it connects. */
export function announceSockets(callPreload: CallAcross) {
  window.WebSocket = new Proxy(WebSocket, {
    construct(socket, args, target) {
      const address = URL.parse(args[0], document.baseURI)?.href.replace(/^http/, 'ws')
      if (address) callPreload('connect', address)
      return Reflect.construct(socket, args, target)
    },
  })
}
