import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createPc } from './outbox.fixture.ts'
import { createReplay } from './replay.rules.ts'
import { openPc } from './stores.fixture.ts'

const STORE = 'tavrel.ph.live'

test('after a power cut the outbox gives the store what it lost, and lets go only of what is on the disk', async (t) => {
  const pc = createPc()
  const { boot } = pc.open()
  pc.pass(0)
  const { stores } = openPc(t).open()
  const heard: unknown[][] = []
  let isOnDisk = false
  const replay = createReplay({
    ...{ boot, account: 'u1', now: () => pc.time },
    store: { texts: (names) => stores.texts(STORE, names), merge: (records) => stores.merge(STORE, records) },
    post: (records) => heard.push(...records.map((record) => [...record])),
    setLocal: (...change) => heard.push(change),
    durable: async () => isOnDisk,
  })
  boot.push('inv', 'INV-1', '{"total":1}')
  boot.push('inv', 'INV-2', '{"total":2}')
  boot.push('_kv', 'tavrel.ph.x', 'on')
  stores.put(STORE, [['inv', 'INV-1', '{"total":1}']])
  replay.replayOutbox()
  assert.deepEqual(heard, [
    ['tavrel.ph.x', 'on'],
    ['inv', 'INV-2', '{"total":2}', '', 'u1'],
  ])
  assert.deepEqual(stores.texts(STORE, [['inv', 'INV-2']]), ['{"total":2}'])
  replay.replayOutbox()
  assert.equal(heard.length, 3)

  isOnDisk = true
  assert.equal(await replay.prune(), 0, 'younger than a minute')
  pc.time += 61_000
  isOnDisk = false
  assert.equal(await replay.prune(), 0, 'not on the disk yet')
  isOnDisk = true
  stores.put(STORE, [['inv', 'INV-2', '{"total":3}']])
  const pruned = replay.prune()
  assert.equal(await pruned, 1)
  assert.deepEqual(Object.keys(boot.out.r), ['inv\u0001INV-2', '_kv\u0001tavrel.ph.x'])

  stores.put(STORE, [['inv', 'INV-2', '{"total":2}']])
  const asked = replay.prune()
  boot.push('inv', 'INV-2', '{"total":4}')
  assert.equal(await asked, 0, 'changed meanwhile')
})
