/*
 * Checks what guardSession sets on a session, without starting Electron. The fake session keeps
 * each handler it is given in `asked`, and the tests then call those handlers as the browser would
 * and compare the answers. Every test makes its own fake, so the count of closed connections
 * starts at zero.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Session } from 'electron'
import { guardSession } from './session.ts'

const CLOUD = 'https://one.example'

test('a page gets no more than the clipboard, the full screen and notices', () => {
  const { asked, session } = fakeSession()
  // With no cloud only the permission handlers are set, and there is no switch to hand back.
  assert.equal(guardSession(session, { cloud: '', offline: false }).cutOff, undefined)
  for (const [permission, granted] of [
    ['notifications', true],
    ['media', false],
    ['clipboard-read', false],
  ] as const) {
    assert.equal(asked.check?.(null, permission), granted)
    asked.request?.(null, permission, (answer) => assert.equal(answer, granted))
  }
})

test("the cloud's answers are never kept", () => {
  const { asked, session } = fakeSession()
  guardSession(session, { cloud: CLOUD, offline: false })
  // Two spellings of one header: both must go, or an old value would stand beside "no-store". ETag
  // shows that other headers survive.
  const responseHeaders = { 'cache-control': ['max-age=60'], 'CACHE-Control': ['public'], ETag: ['"1"'] }
  assert.deepEqual(asked.headers?.filter, { urls: [`${CLOUD}/*`] })
  asked.headers?.listener({ responseHeaders }, (answer) =>
    assert.deepEqual(answer, { responseHeaders: { ETag: ['"1"'], 'Cache-Control': ['no-store'] } }),
  )
})

test('the switch cuts the pages off from the cloud and lets them back', async () => {
  const { asked, session } = fakeSession()
  const { cutOff } = guardSession(session, { cloud: CLOUD, offline: true })
  // Web sockets need their own pattern, as the https one does not match them.
  assert.deepEqual(asked.before?.filter, { urls: [`${CLOUD}/*`, 'wss://one.example/*'] })
  asked.before?.listener?.({}, (answer) => assert.deepEqual(answer, { cancel: true }))
  // Already 1 although nothing was awaited: an async function runs at once up to its first await,
  // and the closing is called before that.
  assert.equal(asked.closed, 1)
  assert.equal(await cutOff?.(false), false)
  // A null listener takes the block away. Letting the pages back closes nothing, so the count goes
  // from 1 to 2 only with the next cut.
  assert.equal(asked.before?.listener, null)
  assert.equal(await cutOff?.(true), true)
  assert.equal(asked.closed, 2)
})

type Listener = (details: object, answer: (answer: object) => void) => void

/** Remembers what the guard set. */
function fakeSession() {
  const asked: {
    closed: number
    check?: (page: null, permission: string) => boolean
    request?: (page: null, permission: string, answer: (granted: boolean) => void) => void
    headers?: { filter: object; listener: Listener }
    before?: { filter: object; listener: Listener | null }
  } = { closed: 0 }
  // Has just the members that guardSession calls, hence the cast below.
  const session = {
    setPermissionCheckHandler: (check: typeof asked.check) => {
      asked.check = check
    },
    setPermissionRequestHandler: (request: typeof asked.request) => {
      asked.request = request
    },
    closeAllConnections: async () => {
      asked.closed++
    },
    webRequest: {
      onHeadersReceived: (filter: object, listener: Listener) => {
        asked.headers = { filter, listener }
      },
      onBeforeRequest: (filter: object, listener: Listener | null) => {
        asked.before = { filter, listener }
      },
    },
  }
  return { asked, session: session as unknown as Session }
}
