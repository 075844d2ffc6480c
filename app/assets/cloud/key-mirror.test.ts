/*
 * Plays a device through page starts that share one database, with browser storage that is kept,
 * lost or out of date. Each test opens a page, changes keys through its layered storage, then
 * opens again and compares the mirror's report with what both sides hold. The change count '#n'
 * and the stamp in the browser decide which side wins, so the expected numbers depend on how many
 * writes came before.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { memoryStorage } from './page-storage.fixture.ts'
import { openPc } from './stores.fixture.ts'

const DEVICE = { 'tavrel.account': '{"uid":"u1"}', 'tavrel.auth': 'signed in', 'tavrel.ph.dev': 'abcde' }

/** Every entry of a browser's storage. */
function held(storage: Storage) {
  const keys = Array.from({ length: storage.length }, (_, place) => storage.key(place) ?? '')
  return Object.fromEntries(keys.map((key) => [key, storage.getItem(key)]))
}

test('a device whose browser lost its storage comes back as itself', (t) => {
  const pc = openPc(t, { ...DEVICE, 'tavrel.other': '1' })
  assert.deepEqual(pc.open().stores.mirror, { on: true, did: 'copied', keys: 3 })
  assert.deepEqual(pc.database.kv.all(), { '#n': '1', ...DEVICE })
  assert.deepEqual(pc.open().stores.mirror, { on: true, did: 'none', keys: 0 })

  // Without a stamp and an account the storage counts as lost: three keys come back, and the
  // language, which the database lacks, is sent. That makes 4 keys and raises the count to 2.
  const storage = memoryStorage({ 'tavrel.lang': 'en' })
  assert.deepEqual(pc.open({ storage }).stores.mirror, { on: true, did: 'restored', keys: 4 })
  const back = { 'tavrel.lang': 'en', ...DEVICE, 'tavrel.cloud.full': '1', 'tavrel-mirror.n': '2' }
  assert.deepEqual(held(storage), back)
})

test('every change of a mirrored key reaches the database, and nothing else does', (t) => {
  const pc = openPc(t, DEVICE)
  const { local } = pc.open()
  pc.asked()
  // An equal value isn't sent again, and the next key isn't a mirrored one.
  local.setItem('tavrel.auth', 'signed in')
  local.setItem('tavrel.other', '1')
  assert.deepEqual(pc.asked(), [])
  local.setItem('tavrel.theme', 'dark')
  pc.open({ isFrame: true }).local.removeItem('tavrel.auth')
  const { 'tavrel.auth': _gone, ...left } = DEVICE
  // Opening made count 1, the theme 2 and the removal in the frame 3.
  assert.deepEqual(pc.database.kv.all(), { '#n': '3', 'tavrel.theme': 'dark', ...left })
  assert.equal(pc.browser.getItem('tavrel-mirror.n'), '3')
})

test('storage that is behind takes the newer values; storage that is ahead sends its own', (t) => {
  const pc = openPc(t, DEVICE)
  const { local } = pc.open()
  // Copied at stamp 1; the two changes below raise the count to 3, so this copy is behind.
  const early = memoryStorage(held(pc.browser) as Record<string, string>)
  local.setItem('tavrel.account', 'newer')
  local.removeItem('tavrel.auth')
  assert.deepEqual(pc.open({ storage: early }).stores.mirror, { on: true, did: 'caught up', keys: 2 })
  assert.deepEqual(held(early), { 'tavrel.account': 'newer', 'tavrel.ph.dev': 'abcde', 'tavrel-mirror.n': '3' })

  pc.failing.add('set')
  local.setItem('tavrel.account', 'newest')
  local.removeItem('tavrel.ph.dev')
  pc.failing.clear()
  // The stamp still equals the count, 3, so the page's side wins, and its missing key is sent as a
  // deletion.
  assert.deepEqual(pc.open().stores.mirror, { on: true, did: 'copied', keys: 2 })
  assert.deepEqual(pc.database.kv.all(), { '#n': '4', 'tavrel.account': 'newest' })

  pc.failing.add('all')
  assert.equal(pc.open().stores.mirror.on, false)
})

test('a power cut after the device changed its workplace leaves the new one its records', (t) => {
  const first = { ...DEVICE, 'tavrel.cloud.wp': 'w1', 'tavrel.cloud.own': '{"wp":"w1"}', 'tavrel.ph.open': 'w1' }
  const pc = openPc(t, first)
  const { local, stores } = pc.open()
  const early = memoryStorage(held(pc.browser) as Record<string, string>)
  local.setItem('tavrel.cloud.wp', 'w2')
  stores.put('tavrel.ph.live', [['sales', 's1', '{}', null, null]])

  const back = pc.open({ storage: early })
  // Taking over another workplace first clears the marks of the earlier one.
  assert.equal(early.getItem('tavrel.cloud.wp'), 'w2')
  assert.equal(early.getItem('tavrel.cloud.own'), null, 'nothing calls the records somebody else’s')
  assert.equal(early.getItem('tavrel.ph.open'), null)
  assert.deepEqual(Object.keys(back.stores.read('tavrel.ph.live')?.c ?? {}), ['sales'])
})
