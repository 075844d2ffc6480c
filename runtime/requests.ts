/*
 * Settles the requests that the browser pauses, by the rules of the session whose page asked. A
 * request can pause twice: before it is sent, and again when its answer or error is in. `lead`
 * tells these apart and tries its cases in order; the first that fits replies to the browser, and
 * without a reply the request would hang.
 */
import { toBrowser, toShell } from './addresses.ts'
import { browser } from './browser.ts'
import type { Protocol } from './cdp.ts'
import { findLongText } from './long-texts.ts'
import { session } from './session.ts'
import { pauseRequests, type RequestDetails, type WebRequest } from './web-request.ts'
import { allWindows } from './window.ts'

type Paused = Protocol.Fetch.requestPausedPayload

/** Leads every request that the shell wants to know of to whoever decides about it. */
export function watchRequests() {
  browser.on('Fetch.requestPaused', (paused) => void lead(paused))
  pauseRequests()
}

/**
 * Isn't awaited by its caller, so a slow decision about one request doesn't hold up the others.
 */
async function lead(paused: Paused) {
  const { requestId, request, frameId, resourceType, redirectedRequestId } = paused
  const url = toShell(request.url)
  const longText = findLongText(request.url)
  if (longText) return browser.tell('Fetch.continueRequest', { requestId, url: await longText })
  // The main frame of a page bears the id of its target. A frame within a page matches no window,
  // and its session has to be looked up.
  const contents = allWindows().find(({ targetId }) => targetId === frameId)?.webContents
  const { webRequest, protocol } = contents?.session ?? (await findSession(frameId))
  const details = { url, method: request.method, resourceType: RESOURCES[resourceType] ?? 'other' }

  if (paused.responseErrorReason) return browser.tell('Fetch.continueRequest', { requestId })
  if (paused.responseHeaders) return changeHeaders(paused, details, webRequest)
  if (resourceType === 'Document' && contents?.mustBeginBlank(url)) {
    return browser.tell('Fetch.fulfillRequest', { requestId, responseCode: 200, responseHeaders: HTML })
  }
  // A redirected request was let go at its first address, so `mayGo` isn't asked again.
  if (resourceType === 'Document' && !redirectedRequestId && contents?.mayGo(url) === false) {
    return browser.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
  }
  const { cancel, redirectURL } = (await webRequest.before(details)) ?? {}
  if (cancel) return browser.tell('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' })
  if (redirectURL) {
    // Status 307 makes the browser repeat the request with the same method and body.
    const responseHeaders = [{ name: 'Location', value: toBrowser(redirectURL) }]
    return browser.tell('Fetch.fulfillRequest', { requestId, responseCode: 307, responseHeaders })
  }
  if (url !== request.url && resourceType === 'Other' && new URL(url).pathname === '/favicon.ico') {
    // The browser's own wish, unknown to Electron.
    return browser.tell('Fetch.fulfillRequest', { requestId, responseCode: 204 })
  }
  if (url !== request.url) return protocol.answer(paused, contents?.gone.signal)
  browser.tell('Fetch.continueRequest', { requestId })
}

/** The session of a frame within a page. Only the pages of partitions are asked for theirs. */
async function findSession(frameId: string) {
  // Asks one page after another, and falls back to the default session when none has the frame.
  for (const { webContents } of allWindows()) {
    if (webContents.session !== session.defaultSession && (await webContents.hasFrame(frameId))) {
      return webContents.session
    }
  }
  return session.defaultSession
}

async function changeHeaders(paused: Paused, details: RequestDetails, webRequest: WebRequest) {
  const { requestId, responseHeaders = [], responseStatusCode = 200 } = paused
  const headers: Record<string, string[]> = {}
  // Gathers repeated headers: two of Set-Cookie, a and b, become one entry with ['a', 'b']. Below,
  // each value gets a line of its own again.
  for (const { name, value } of responseHeaders) headers[name] = [...(headers[name] ?? []), value]
  const answer = await webRequest.received(details, { statusCode: responseStatusCode, responseHeaders: headers })
  if (answer?.cancel) return browser.tell('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' })
  const changed = Object.entries(answer?.responseHeaders ?? headers).flatMap(([name, values]) =>
    [values].flat().map((value) => ({ name, value })),
  )
  browser.tell('Fetch.continueResponse', { requestId, responseCode: responseStatusCode, responseHeaders: changed })
}

const HTML = [{ name: 'Content-Type', value: 'text/html' }]

const RESOURCES: { [Type in Protocol.Network.ResourceType]?: RequestDetails['resourceType'] } = {
  Document: 'mainFrame',
  Stylesheet: 'stylesheet',
  Script: 'script',
  Image: 'image',
  Font: 'font',
  Media: 'media',
  XHR: 'xhr',
  Fetch: 'xhr',
  Ping: 'ping',
  CSPViolationReport: 'cspReport',
}
