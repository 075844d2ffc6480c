/*
 * Keeps the listeners that may answer for requests, and tells the browser which requests to hold
 * for them. Setting or removing a rule sends the browser the patterns of all instances again. When
 * a request comes up, before and received match its address against the rule and wait for the
 * listener's answer.
 */
import type {
  CallbackResponse,
  HeadersReceivedResponse,
  OnBeforeRequestListenerDetails,
  OnHeadersReceivedListenerDetails,
  WebRequestFilter,
} from 'electron'
import { knownSchemes, toBrowser } from './addresses.ts'
import { browser } from './browser.ts'
import type { Protocol } from './cdp.ts'

type Listener<Details, Answer> = (details: Details, answer: (answer: Answer) => void) => void
type BeforeRequest = Listener<OnBeforeRequestListenerDetails, CallbackResponse>
type HeadersReceived = Listener<OnHeadersReceivedListenerDetails, HeadersReceivedResponse>

interface Rule<Listener> {
  urls: string[]
  listener: Listener
}

/** Null takes the rule away. */
type Given<Listener> = [filter: WebRequestFilter, listener: Listener | null] | [listener: Listener | null]

export type RequestDetails = Pick<OnBeforeRequestListenerDetails, 'url' | 'method' | 'resourceType'> & {
  referrer?: string
}

/**
 * The browser takes one list for all sessions, so each instance registers here to have its
 * patterns included.
 */
const all: WebRequest[] = []
let count = 0

const ALL = '<all_urls>'

/** What a session's listeners say of its pages' requests. */
export class WebRequest {
  #before: Rule<BeforeRequest> | undefined
  #received: Rule<HeadersReceived> | undefined

  constructor() {
    all.push(this)
  }

  onBeforeRequest(...rule: Given<BeforeRequest>) {
    this.#before = readRule(rule)
    pauseRequests()
  }

  onHeadersReceived(...rule: Given<HeadersReceived>) {
    this.#received = readRule(rule)
    pauseRequests()
  }

  /**
   * Gives undefined when no rule matches, so callers must tell that from a listener's answer.
   */
  before = (request: RequestDetails) => ask(this.#before, { ...describe(request), uploadData: [] })

  received = (request: RequestDetails, answer: { statusCode: number; responseHeaders: Record<string, string[]> }) =>
    ask(this.#received, { ...describe(request), ...answer, statusLine: `HTTP/1.1 ${answer.statusCode}` })

  patterns(): Protocol.Fetch.RequestPattern[] {
    // Socket addresses aren't held by these patterns; sockets.ts asks before() about them itself.
    const before = this.#before?.urls.filter((url) => !url.startsWith('ws')) ?? []
    return [
      ...before.map((url) => ({ urlPattern: browserPattern(url) })),
      ...(this.#received?.urls ?? []).map((url) => ({
        urlPattern: browserPattern(url),
        requestStage: 'Response' as const,
      })),
    ]
  }
}

/** Names the requests that wait for an answer of requests.ts: all others go their way without us. */
export function pauseRequests() {
  // Each call replaces the browser's earlier list, so it must be sent whole. Rules may be set
  // before there is a browser; then nothing is sent.
  browser?.tell('Fetch.enable', {
    patterns: [
      { urlPattern: '*', resourceType: 'Document' },
      ...[...knownSchemes].map((scheme) => ({ urlPattern: `https://*.${scheme}/*` })),
      ...all.flatMap((rules) => rules.patterns()),
    ],
  })
}

function describe({ referrer = '', ...request }: RequestDetails) {
  return { ...request, id: ++count, referrer, timestamp: Date.now() }
}

function readRule<Listener>(given: Given<Listener>): Rule<Listener> | undefined {
  // A listener given alone applies to all addresses.
  const [filter, listener] = given.length === 2 ? given : [{ urls: [ALL] }, given[0]]
  return listener ? { urls: filter.urls, listener } : undefined
}

async function ask<Details extends { url: string }, Answer>(
  rule: Rule<Listener<Details, Answer>> | undefined,
  details: Details,
) {
  if (!rule?.urls.some((pattern) => matches(pattern, details.url))) return undefined
  // The request waits until the listener calls back; only its first answer counts.
  return new Promise<Answer>((answer) => rule.listener(details, answer))
}

function matches(pattern: string, url: string) {
  const parts = pattern.split('*').map((part) => RegExp.escape(part))
  return pattern === ALL || new RegExp(`^${parts.join('.*')}$`).test(url)
}

/**
 * Listeners match addresses as the app writes them, while the browser needs its own form.
 */
const browserPattern = (pattern: string) => (pattern === ALL ? '*' : toBrowser(pattern))
