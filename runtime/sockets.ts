import type { Cdp } from './cdp.ts'
import type { WebRequest } from './web-request.ts'

/** Web sockets pass no other check: the network of a page is told which origins it cannot reach. */
export function guardSockets(cdp: Cdp, rules: WebRequest) {
  const refused = new Set<string>()

  return async function connect(url: string) {
    const answer = await rules.before({ url, method: 'GET', resourceType: 'webSocket' })
    const isRefused = answer?.cancel === true
    const origin = URL.parse('/*', url)?.href
    if (!origin || isRefused === refused.has(origin)) return
    if (isRefused) refused.add(origin)
    else refused.delete(origin)
    await cdp.send('Network.emulateNetworkConditionsByRule', {
      matchedNetworkConditions: [...refused].map((urlPattern) => ({ urlPattern, ...CUT_OFF })),
    })
  }
}

const CUT_OFF = { offline: true, latency: 0, downloadThroughput: -1, uploadThroughput: -1 }
