/*
 * Checks the account rules against page storage, a journal and a shell that live in memory. One
 * helper builds a page from given storage entries and a shell status, restores it once and hands
 * back the maps behind it, so a test compares what storage holds afterwards. The shell's status
 * object is shared: a profile or lock call changes it in place, and the next restore reads the
 * changed state.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { AskOffline, Handoff } from '../../../desktop/bridge/calls/offline.ts'
import { createAccount } from '../../../journeys/account.ts'
import { createLocalAccount, type OfflineStatus } from './local-account.rules.ts'
import { memoryStorage } from './page-storage.fixture.ts'
import { openPageStorage } from './page-storage.ts'
import { createSafeStorage } from './safe-storage.rules.ts'

const hashOf = (pin: string) => `hash of ${pin}`

function openPage(stored: Record<string, string>, shell: { status: OfflineStatus; handoff?: Handoff }) {
  const browser = new Map(Object.entries(stored))
  const storage = openPageStorage(() => memoryStorage(browser))
  assert.ok(storage)
  const journal = new Map<string, string | null>()
  const local = createLocalAccount({
    call: ((action: string, data?: unknown) => {
      // A copy, because restore writes the PIN hash into the account it receives; without the
      // clone that would land in the shell's own profile.
      if (action === 'status') return structuredClone(shell.status)
      if (action === 'handoff') return shell.handoff ?? null
      const profile = shell.status as { locked: boolean; account: object | null }
      // Changes the test's own account object, which is how a test can see that the PIN has left
      // the shell.
      if (action === 'profile') Object.assign(profile.account ?? {}, data)
      // With no account in the status, the restore at the end of a lock empties the page's account
      // entry.
      if (action === 'lock') Object.assign(profile, { locked: true, account: null })
      return { ok: true }
    }) as AskOffline,
    storage: createSafeStorage(storage),
    journal: {
      get: (key) => journal.get(key) ?? null,
      // Map.set returns the map, so each write counts as stored.
      setSync: (key, text) => Boolean(journal.set(key, text)),
    },
    isBad: () => false,
    pins: () => ({ isHash: (value) => String(value).startsWith('hash'), keep: hashOf }),
    remember: () => {},
    // Written in base 36 as the new epoch on a lock, 36 gives '10'.
    now: () => 36,
  })
  return { browser, journal, local, found: local.restore() }
}

test('a PC without an offline account stays as it is', () => {
  const { browser, local, found } = openPage({ 'tavrel.auth': 'x' }, { status: null })
  assert.deepEqual([found, local.active, local.handoff], [null, false, null])
  assert.deepEqual([...browser.keys()], ['tavrel.auth'])
})

test('what the pages hold of an offline account that is gone makes room for a new one; a cloud account stays', () => {
  const marks = { 'tavrel.cloud.wp': 'w', 'tavrel.cloud.who': 'u' }
  for (const offline of [true, false]) {
    const stored = {
      'tavrel.account': JSON.stringify(createAccount({ kind: 'pharmacy', account: { offline } }).account),
      ...marks,
    }
    const { browser } = openPage(stored, { status: null })
    // With offline set, all three entries go; without it, the clean-up returns before it removes
    // the first.
    assert.deepEqual([...browser.keys()], offline ? [] : Object.keys(stored))
    // A refusal is not null, so restore returns before it writes anything to storage.
    const unread = openPage(stored, { status: { ok: false, error: 'storage' } })
    assert.ok(unread.browser.has('tavrel.account'))
  }
})

test('an account that the shell cannot read is not an absent one', () => {
  const { browser, local } = openPage({ 'tavrel.auth': 'x' }, { status: { ok: false, error: 'storage' } })
  // Active means that the status was not null, so a refusal counts too.
  assert.equal(local.active, true)
  assert.deepEqual([...browser.keys()], ['tavrel.auth'])
})

test("the account's PIN leaves the shell's profile as a hash, and a locked account leaves the pages", () => {
  const { account, place } = createAccount({ kind: 'clinic', account: { offline: true, pin: '4860' } })
  const status = { locked: false, credential: 'pin' as const, account }
  const { browser, journal, local } = openPage({ 'tavrel.auth': 'x', 'tavrel.cloud.epoch': '0' }, { status })
  const mirrored = () => JSON.parse(browser.get('tavrel.account') ?? 'null')
  assert.equal(mirrored().pin, hashOf('4860'))
  assert.equal(journal.get(`tavrel.pin.${account.uid}`), JSON.stringify(hashOf('4860')))
  assert.equal(account.pin, null)
  assert.equal(browser.has('tavrel.auth'), false)

  // The profile's PIN is null by now, so the hash has to come from the journal or page storage.
  local.restore()
  assert.equal(mirrored().pin, hashOf('4860'))
  // Changes the stored hash alone; the page's account shows it after the next restore.
  assert.equal(local.keepPin('hash of another'), true)
  local.restore()
  assert.equal(mirrored().pin, 'hash of another')

  local.choose(account, place)
  local.lock()
  // The workplace outlives the lock, while the person, the ownership mark and the account go.
  assert.deepEqual(
    ['account', 'cloud.who', 'cloud.own', 'cloud.wp', 'cloud.epoch'].map((key) => browser.get(`tavrel.${key}`)),
    [undefined, undefined, undefined, place.id, '10'],
  )
})

test('the work of an offline workplace follows it to its cloud account', () => {
  const { account } = createAccount({ kind: 'pharmacy' })
  // Accepted because the status is null and `to` equals the uid of the account in page storage.
  const handoff = { place: 'w', from: 'old', to: account.uid }
  const queue = (...by: string[]) => JSON.stringify(by.map((who) => ({ by: who })))
  const { browser, local } = openPage(
    {
      'tavrel.account': JSON.stringify(account),
      'tavrel.cloud.who': account.uid,
      'tavrel.cloud.own': JSON.stringify({ wp: 'w', who: 'old', ep: '0' }),
      'tavrel.pf.out.w.old': queue('old', 'x'),
      'tavrel.cat.out.w.old': queue('old', 'x'),
      [`tavrel.cat.out.w.${account.uid}`]: queue('y', 'x'),
    },
    { status: null, handoff },
  )
  assert.deepEqual(local.handoff, handoff)
  assert.equal(browser.get(`tavrel.pf.out.w.${account.uid}`), queue(account.uid, 'x'))
  // The moved queue becomes [uid, x]; x already waits in the target and is dropped, so just the
  // uid entry is added after y and x.
  assert.equal(browser.get(`tavrel.cat.out.w.${account.uid}`), queue('y', 'x', account.uid))
  assert.equal(JSON.parse(browser.get('tavrel.cloud.own') ?? '').who, account.uid)
  // A source queue is removed once its target has been written.
  assert.equal(
    [...browser.keys()].some((key) => key.endsWith('.old')),
    false,
  )
})
