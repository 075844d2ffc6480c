/*
 * Covers which workplaces and roles a build opens, and whether a stored consent still holds. Every
 * test works on storage kept in memory. Several create a second release over the same storage, as
 * another window or a later start would, to show what is remembered there and not in the object.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { AccountRecord, Kind } from './account.rules.ts'
import { memoryStorage } from './page-storage.fixture.ts'
import { openPageStorage } from './page-storage.ts'
import { createConsent, createRelease } from './release.rules.ts'
import { createSafeStorage } from './safe-storage.rules.ts'

const clinic = (id: string) => ({ id, kind: 'clinic' as const, role: 'doctor' })
const account = (uid: string, ids: string[], offline = false): AccountRecord => ({
  v: 1,
  uid,
  offline,
  places: ids.map(clinic),
})

test('a workplace that a device holds goes on opening, whatever its build opens', () => {
  // Each of the four ids stands in a different place: the current workplace, two kinds of outbox
  // key, and the account. `tavrel.cloud.own` names no workplace and adds none, and the broken JSON
  // under `dorvani.kept` must not stop the others from being found.
  const storage = openStorage({
    'tavrel.cloud.wp': 'w1',
    'tavrel.cloud.out.w2.u1': '{}',
    'tavrel.pf.out.W-3.u1': '{}',
    'tavrel.cloud.own': '{}',
    'tavrel.account': JSON.stringify(account('u1', ['w4'])),
    'dorvani.kept': '{"ids":1',
  })
  const release = createRelease({ storage, build: 'desktop', dev: false })
  assert.equal(release.open('clinic'), false)
  assert.equal(release.opens({ id: 'new', kind: 'pharmacy' }), true)
  for (const id of ['w1', 'w2', 'W-3', 'w4']) assert.equal(release.opens(clinic(id)), true, id)

  // `u1` already counts as taken in, so its new place `w5` isn't added.
  assert.equal(release.keep(account('u1', ['w4', 'w5'])), false, 'a cloud account is taken in once')
  assert.equal(release.kept('w5'), false)
  const otherWindow = createRelease({ storage, build: 'desktop', dev: false })
  assert.equal(otherWindow.keep(account('u2', ['w6'])), true)
  // An offline account may add places later; only a call that brings nothing new answers false.
  assert.equal(release.keep(account('local', ['w7'], true)), true)
  assert.equal(release.keep(account('local', ['w7', 'w8'], true)), true)
  assert.equal(release.keep(account('local', ['w7', 'w8'], true)), false)
  // `w6` came through the other window and is still here after `release` saved again, so neither
  // overwrites the other's additions.
  assert.deepEqual(JSON.parse(storage.read('dorvani.kept') ?? ''), {
    v: 1,
    ids: ['w1', 'w2', 'W-3', 'w4', 'w6', 'w7', 'w8'],
    uids: ['u1', 'u2', 'local'],
  })
})

test('only a development run opens every kind', () => {
  const kinds: Kind[] = ['pharmacy', 'clinic', 'lab']
  const storage = openStorage({ 'dorvani.apps': 'all' })
  // Every call makes a new release, so a choice given in `apps` lasts only through storage.
  const opened = (dev: boolean, apps?: string) =>
    kinds.filter(createRelease({ storage, build: 'desktop', dev, apps }).open).length
  // The stored "all" has no effect outside a development run.
  assert.equal(opened(false), 1)
  assert.equal(opened(true), 3)
  // "release" is ignored here too: the next development run still opens all three.
  assert.equal(opened(false, 'release'), 1)
  assert.equal(opened(true), 3)
  assert.equal(opened(true, 'release'), 1)
  assert.equal(opened(true, 'all'), 3)

  const web = createRelease({ storage: openStorage(), build: 'web', dev: false })
  // `lab` has no entry among the roles and is looked up as a kind itself; `nurse` is neither.
  for (const role of ['doctor', 'secretary', 'owner', 'lab']) assert.equal(web.roleOpen(role), true)
  assert.equal(web.roleOpen('nurse'), false)
})

test('a consent counts for the terms that were accepted', () => {
  const storage = openStorage()
  // The same object stays in use, so raising `v` below acts like new terms, and the consent to
  // version 1 no longer counts.
  const terms = { v: '1', terms: '', privacy: '' }
  const options = { storage, now: () => 0, language: () => 'en-GB', release: { terms, consentField: 'terms' } }
  const consent = createConsent(options)
  assert.deepEqual([consent.ok(), consent.meta()], [false, {}])
  assert.equal(consent.accept(), true)
  assert.equal(consent.ok(), true)
  assert.deepEqual(consent.meta(), { terms: { v: '1', at: '1970-01-01T00:00:00.000Z', lang: 'en' } })
  terms.v = '2'
  assert.equal(consent.ok(), false)
})

function openStorage(entries: Record<string, string> = {}) {
  const storage = openPageStorage(() => memoryStorage(entries))
  assert.ok(storage)
  return createSafeStorage(storage)
}
