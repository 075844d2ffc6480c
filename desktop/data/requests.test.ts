/*
 * Tests the answers that pages get to their data requests, against a real database and journal in
 * a temporary folder. The function start wires the services to a bridge that merely keeps the
 * handlers in a map, and ask calls a handler directly, as if a page had sent the request. The
 * database object is returned too, so that a test can write what pages may not, or change a store
 * behind a page's back.
 */
import assert from 'node:assert/strict'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import type { WebContents } from 'electron'
import type { Call } from '../bridge/call.ts'
import type { PackedStore, StoreRow } from '../bridge/calls/storage.ts'
import { contract } from '../bridge/contract.ts'
import { packRows } from '../bridge/rows.ts'
import type { ShellBridge } from '../bridge/shell.ts'
import { createDatabase } from './database.ts'
import { createDeviceKey } from './device-key.ts'
import { createJournal } from './journal.ts'
import { readPlace } from './place.ts'
import { answerDataRequests } from './requests.ts'
import { createStorageState } from './storage-state.ts'

const { db } = contract

test('pages write the mirrored keys alone: all pairs of a list or none', (t) => {
  const { ask, database, languages } = start(t)
  const pair = (value: unknown) => ['tavrel.auth', value]
  // Several lists begin with a good pair and end with a bad one, to show that the good one is not
  // written either. 65 pairs are one more than allowed, and a value of exactly 4,000,000
  // characters is already too long.
  for (const [what, list] of [
    ['no list', { 0: pair('x') }],
    ['too many', Array(65).fill(pair('x'))],
    ['the count', [pair('x'), ['#n', '9']]],
    ["a row of the shell's own", [pair('x'), ['offline.profile', '{}']]],
    ['too long', [pair('x'.repeat(4_000_000))]],
    ['not a text', [pair(5)]],
    ['no pair', [['tavrel.auth']]],
  ]) {
    assert.equal(ask(db.kv.set, list), undefined, String(what))
  }
  // Even the count of changes is absent, so none of the refused lists got as far as a write.
  assert.deepEqual(ask(db.kv.all), {})

  database.kv.set([['lan.sec.w1', 'secret']])
  // The shell's own row above was change 1. This list of two pairs counts as one change, hence 2,
  // and the shell's row stays out of what pages see.
  assert.equal(ask(db.kv.set, [pair('x'), ['tavrel.lang', 'en']]), 2)
  assert.deepEqual(ask(db.kv.all), { '#n': '2', 'tavrel.auth': 'x', 'tavrel.lang': 'en' })
  ask(db.kv.set, [['tavrel.lang', null]])
  // Removing the language counts as choosing 'ar', the value for everything but 'en'.
  assert.deepEqual(languages, ['en', 'ar'])
})

test('pages reach the live stores alone, with a change of the right shape', (t) => {
  const { ask, database } = start(t)
  const change = { put: [['sales', 's1', '{"a":1}', null, 'u1'] satisfies StoreRow], json: '{}' }
  assert.equal(ask(db.state), 'ok')
  assert.equal(ask(db.load, 'tavrel.ph.live'), null)
  assert.equal(ask(db.apply, 'tavrel.ph.live', change), 1)
  assert.deepEqual(ask(db.load, 'tavrel.ph.live'), { json: '{}', ver: 1, rows: packRows(change.put) })
  for (const bad of [null, 'x', { put: 'x' }, { put: [['sales', 1, '{}']] }, { del: [null] }]) {
    assert.equal(ask(db.apply, 'tavrel.ph.live', bad), undefined)
  }
  // Still the version from the one good change: the refused ones left no trace.
  assert.equal(ask(db.ver, 'tavrel.ph.live'), 1)

  database.apply('tavrel.wa.local.w1', { json: '{}' })
  // Undefined is a refusal, unlike the null above, which a live store gives while it holds
  // nothing.
  assert.equal(ask(db.load, 'tavrel.wa.local.w1'), undefined)
  assert.equal(ask(db.remove, 'tavrel.wa.local.w1'), false)
  assert.equal(ask(db.remove, 'tavrel.ph.live'), true)
})

test('a store is given part by part, and what was read ahead only while it still stands', async (t) => {
  const { ask, database } = start(t)
  const rows = Array.from({ length: 4000 }, (_, n): StoreRow => ['sales', `s${n}`, '1', null, null])
  database.apply('tavrel.ph.live', { put: rows })
  const read = async () => {
    const texts: string[] = []
    for (let from: number | undefined = 0; from !== undefined; ) {
      const part = ask(db.load, 'tavrel.ph.live', from) as PackedStore
      texts.push(part.rows)
      from = part.next
      // Longer than the 5 ms after which the next part is read ahead, so the following request
      // finds that part waiting.
      await wait(20)
    }
    return texts
  }
  const texts = await read()
  // 4000 rows at 1500 a part: 1500, 1500 and 1000.
  assert.equal(texts.length, 3)
  assert.equal(texts.join('\0'), packRows(rows))

  const { next } = ask(db.load, 'tavrel.ph.live', 0) as PackedStore
  await wait(20)
  // The waiting part was read at version 1 and begins with s1500. This change makes version 2, so
  // the part must be dropped and read again.
  database.apply('tavrel.ph.live', { put: [['sales', 's1500', 'new', null, null]] })
  const { ver, rows: second } = ask(db.load, 'tavrel.ph.live', next) as PackedStore
  // 15 characters are exactly the first row: 5 for the collection, 5 for the key, 3 for the value
  // and 2 separators.
  assert.deepEqual([ver, second.slice(0, 15)], [2, 'sales\0s1500\0new'])
})

test('at most 5000 texts are signed', async (t) => {
  const { ask } = start(t)
  const signatures = (await ask(contract.keys.sign, ['DVX\n', ...Array(5999).fill('x')])) as string[]
  assert.equal(signatures.length, 5000)
  // The first and the last empty signature are both at index 0: the text 'DVX\n' alone is refused,
  // and it keeps its slot so that the others stay aligned with their texts.
  assert.deepEqual([signatures.indexOf(''), signatures.lastIndexOf('')], [0, 0])
  assert.deepEqual(await ask(contract.keys.sign, 'x'), [])
})

test('the place follows the offline profile, else the account', (t) => {
  const { database } = start(t)
  const places = [
    { id: 'w1', name: 'One' },
    { id: 'w2', name: 'Two', owner: true },
  ]
  const account = { uid: 'u', current: 'w2', places }
  const none = { mode: '', may: false }
  const cloud = { mode: 'cloud', wp: 'w2', who: 'u', name: 'Two', may: true }
  // The steps share one database and build on each other, so their order matters. An offline
  // profile of 'null' can't be taken apart and gives no place, although a good account is still
  // stored. The last step names w1, the first place, not the account's current w2.
  for (const [key, value, place] of [
    ['tavrel.cloud.wp', 'w2', none],
    ['tavrel.account', '{', none],
    ['tavrel.account', JSON.stringify(account), cloud],
    ['tavrel.account', JSON.stringify({ ...account, current: null }), { ...cloud, name: '', may: false }],
    ['offline.profile', 'null', none],
    [
      'offline.profile',
      JSON.stringify({ account, locked: true }),
      { mode: 'offline', wp: 'w1', who: 'u', name: 'One', may: false },
    ],
  ] as const) {
    database.kv.set([[key, value]])
    assert.deepEqual(readPlace(database), place, `${key} ${value}`)
  }
})

function start(t: TestContext) {
  const profile = mkdtempSync(join(tmpdir(), 'dorvani-data-'))
  // Any line logged by the database or a handler fails the test.
  const log = (line: string) => assert.fail(line)
  const database = createDatabase({
    dir: join(profile, 'db'),
    fault: (kind) => log(kind),
    empty: () => false,
    expect: () => false,
    log,
    sealing: { seal: (text) => text, open: (text) => text },
  })
  t.after(() => {
    // Closed before its folder is removed, since Windows does not delete files that are open.
    database.close()
    rmSync(profile, { recursive: true, force: true })
  })
  const safe = { isEncryptionAvailable: () => false, encryptString: () => Buffer.of(), decryptString: () => '' }
  const storage = createStorageState({
    tell: () => {},
    ask: async () => 0,
    language: () => 'ar',
    window: () => undefined,
    quiet: true,
  })
  const languages: string[] = []
  const answers = new Map<Call, (...given: unknown[]) => unknown>()
  const bridge = { answer: (call: Call, answer: never) => answers.set(call, answer), tell: () => {} } as ShellBridge
  answerDataRequests(bridge, {
    profile,
    session: { clearCache: async () => {}, clearCodeCaches: async () => {}, clearStorageData: async () => {} },
    deviceKey: createDeviceKey({ folder: profile, safe, note: () => {} }),
    storage,
    journal: createJournal({ folder: join(profile, 'journal'), flush: () => {}, failed: storage.storageIs, log }),
    database,
    setLanguage: (language) => languages.push(language),
    log,
  })
  const page = {} as WebContents
  return { database, languages, ask: (call: Call, ...given: unknown[]) => answers.get(call)?.(page, ...given) }
}
