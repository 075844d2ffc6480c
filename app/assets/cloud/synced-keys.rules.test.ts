/*
 * Drives synced keys through a page storage that has their layer in place, recording what is
 * pushed to other PCs and what is announced to this window.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { memoryStorage } from './page-storage.fixture.ts'
import { openPageStorage } from './page-storage.ts'
import { createSyncedKeys } from './synced-keys.rules.ts'

test('a synced key goes out when this PC changes it, not when it came from another', () => {
  const browser = memoryStorage({ 'tavrel.cloud.kvkeys': '["tavrel.a"]' })
  const storage = openPageStorage(() => browser)
  assert.ok(storage)
  const pushed: string[] = []
  const heard: unknown[] = []
  const boot = { gone: () => false, push: (...record: unknown[]) => void pushed.push(record.join()) }
  const { members, layer } = createSyncedKeys({
    boot,
    storage,
    isDataKey: () => true,
    announce: (...change) => heard.push(change),
  })
  storage.use(layer)
  members.kv('tavrel.a', 'tavrel.b')
  assert.equal(browser.getItem('tavrel.cloud.kvkeys'), '["tavrel.a","tavrel.b"]')
  // Only this write is pushed: `tavrel.c` was never registered, and removals aren't sent.
  browser.setItem('tavrel.b', '1')
  browser.setItem('tavrel.c', '1')
  browser.removeItem('tavrel.b')
  // The removal makes the earlier value null. Repeating the same value returns early, so one
  // change is announced.
  members.setLocal('tavrel.b', '2')
  members.setLocal('tavrel.b', '2')
  assert.deepEqual(pushed, ['_kv,tavrel.b,1'])
  assert.deepEqual(heard, [['tavrel.b', null, '2']])
  // Every key counts as data here, so once the workplace is gone the value 3 is dropped.
  boot.gone = () => true
  members.setLocal('tavrel.b', '3')
  assert.equal(browser.getItem('tavrel.b'), '2')
})
