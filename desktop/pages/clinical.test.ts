/*
 * Checks how questions under /api/clinical are answered, with small hand-made libraries and
 * engines. Every request goes through `ask`, which builds a new handler, posts unless told
 * otherwise and checks that the answer forbids caching. `fail` makes lookups that reject with a
 * chosen reason, because the reason's wording decides which answer the page gets.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type ClinicalOptions, createClinical, type Lookups } from './clinical.ts'

const text = '{"ok":true}'
const notReady = (state: string) => ({ ok: false, error: 'clinical database not ready', state })

/**
 * Each row gives what the lookup does, the status and body that the page gets, and the reason that
 * `damaged` must hear; without one, `damaged` must not be called. The long text shows the cut at
 * 300 characters: its words take 23, so 277 of the 400 dots are left.
 */
const outcomes: [name: string, outcome: Lookups['answer'], status: number, body: object, damage?: string][] = [
  ['an answer passes as it is', async () => ({ status: 200, text }), 200, { ok: true }],
  ['so does a refusal', async () => ({ status: 405, text: '{"error":"POST only"}' }), 405, { error: 'POST only' }],
  ['a plain failure of the engine too', async () => ({ status: 500, text: '{"error":"x"}' }), 500, { error: 'x' }],
  [
    'a damaged database is no failure of the page',
    async () => ({ status: 500, text: `Disk Image is MALFORMED${'.'.repeat(400)}` }),
    503,
    notReady('failed'),
    `Disk Image is MALFORMED${'.'.repeat(277)}`,
  ],
  ['damage met by the thread', fail('file is not a database'), 503, notReady('failed'), 'file is not a database'],
  ['a full queue', fail('drugdb: too many lookups at once'), 503, notReady('ready')],
  ['any other failure', fail('out of range'), 500, { ok: false, error: 'out of range' }],
]

for (const [name, outcome, status, body, damage] of outcomes) {
  test(`lookups: ${name}`, async () => {
    const found: string[] = []
    const lookups = { ready: () => true, answer: outcome, damaged: (reason: string) => found.push(reason) }
    // The status follows `found`, so 'failed' in the body proves that the damage was reported
    // before the state was read.
    const library = { status: () => (found.length ? 'failed' : 'ready') as 'failed' | 'ready', lookups: () => lookups }
    assert.deepEqual(await ask({ library, installed: true }), [status, body])
    assert.deepEqual(found, damage ? [damage] : [])
  })
}

test('before the library is ready nothing is asked', async () => {
  // Asking these lookups would end in a 500 with 'asked', so a 503 shows that they were left
  // alone.
  const lookups = { ready: () => false, answer: fail('asked'), damaged: () => {} }
  const library = { status: () => 'preparing' as const, lookups: () => lookups }
  assert.deepEqual(await ask({ library, installed: true }, { method: 'GET' }), [503, notReady('preparing')])
  assert.deepEqual(await ask({ installed: true }), [503, notReady('off')])
  assert.deepEqual(await ask({ installed: false }), [503, { ok: false, error: 'clinical API not loaded' }])
})

test('a question refused by a replaced library goes to the newer one, once', async () => {
  const newer = { ready: () => true, answer: async () => ({ status: 200, text }), damaged: () => {} }
  let current: Lookups = newer
  const older = {
    ready: () => true,
    answer: () => {
      // The swap comes after the handler has picked `older`, so it meets `newer` only by asking
      // the library again after the refusal.
      current = newer
      return fail('drugdb: closed')()
    },
    damaged: () => {},
  }
  current = older
  const library = { status: () => 'ready' as const, lookups: () => current }
  assert.deepEqual(await ask({ library, installed: true }), [200, { ok: true }])
  // Now both refuse, and the second refusal becomes a 503 instead of another try.
  newer.answer = fail('drugdb: closed')
  current = older
  assert.deepEqual(await ask({ library, installed: true }), [503, notReady('ready')])
})

test('a body may have a million characters, in any script', async () => {
  // The engine answers with the length it was given. The limit counts characters, not bytes: a
  // million of these letters take two million bytes in UTF-8 and still pass.
  const engine = { answer: (_path: string, _method: string, body: string) => ({ status: 200, body: [body.length] }) }
  const options = { installed: false, loadEngine: async () => engine }
  assert.deepEqual(await ask(options, { body: 'د'.repeat(1_000_000) }), [200, [1_000_000]])
  assert.deepEqual(await ask(options, { body: 'x'.repeat(1_000_001) }), [413, { ok: false, error: 'too large' }])
})

async function ask(options: ClinicalOptions, request: RequestInit = {}) {
  const serveClinical = createClinical(options)
  const answer = await serveClinical('/api/clinical', new Request('tavrel://app/', { method: 'POST', ...request }))
  assert.equal(answer.headers.get('Cache-Control'), 'no-store')
  return [answer.status, await answer.json()]
}

/**
 * Gives a function and not a promise, so that the rejection arises only when the lookup is asked.
 */
function fail(reason: string) {
  return async () => {
    throw new Error(reason)
  }
}
