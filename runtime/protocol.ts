import type { CustomScheme } from 'electron'
import { addScheme, toBrowser, toShell } from './addresses.ts'
import { browser } from './browser.ts'
import type { Protocol as DevTools } from './cdp.ts'

type Handler = (request: Request) => Response | Promise<Response>
type PausedRequest = DevTools.Fetch.requestPausedPayload

/** Requests that a handler answers just now, by the name that the asking page has for them. */
const answering = new Map<string, AbortController>()

/** Nobody waits for the answer any more. */
export function giveUp(requestId: string) {
  answering.get(requestId)?.abort()
}

/** Answers the addresses of the application's own schemes, for the pages of one session. */
export class Protocol {
  readonly #handlers = new Map<string, Handler>()

  /** The schemes get every privilege. */
  registerSchemesAsPrivileged(schemes: CustomScheme[]) {
    for (const { scheme } of schemes) addScheme(scheme)
  }

  handle(scheme: string, handler: Handler) {
    this.#handlers.set(scheme, handler)
  }

  unhandle(scheme: string) {
    this.#handlers.delete(scheme)
  }

  /**
   * Ends early when the page has gone. A browser can't be given an answer piece by piece: it gets the whole at once.
   */
  async answer({ requestId, request, networkId = requestId }: PausedRequest, pageGone?: AbortSignal) {
    const url = toShell(request.url)
    const handler = this.#handlers.get(url.slice(0, url.indexOf(':')))
    const abort = new AbortController()
    answering.set(networkId, abort)
    const signal = AbortSignal.any([abort.signal, ...(pageGone ? [pageGone] : [])])
    try {
      const response = (await handler?.(readRequest(url, request, signal))) ?? Response.error()
      const body = Buffer.from(await response.arrayBuffer()).toString('base64')
      if (response.type === 'error') browser.tell('Fetch.failRequest', { requestId, errorReason: 'Failed' })
      else browser.tell('Fetch.fulfillRequest', { requestId, ...writeHead(response), body })
    } catch (reason) {
      browser.tell('Fetch.failRequest', { requestId, errorReason: 'Failed' })
      if (!signal.aborted) console.error(`No answer to ${request.method} ${url}:`, reason)
    } finally {
      answering.delete(networkId)
    }
  }
}

function readRequest(url: string, { method, headers, postDataEntries }: DevTools.Network.Request, signal: AbortSignal) {
  // The whole text of a body would damage bytes.
  const body = postDataEntries?.map(({ bytes = '' }) => Buffer.from(bytes, 'base64'))
  const shellHeaders = Object.entries(headers).map(([name, value]): [string, string] => [name, toShell(value)])
  return new Request(url, { method, headers: shellHeaders, body: body && Buffer.concat(body), signal })
}

function writeHead({ status, headers }: Response) {
  return {
    responseCode: status,
    responseHeaders: [...headers].map(([name, value]) => ({ name, value: toBrowser(value) })),
  }
}
