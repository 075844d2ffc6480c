/*
 * Checks that an outbox and a real device database bring each other up to date after windows or
 * the power have gone. Both tests push changes into the outbox, put a different state into the
 * store, call the replay and then compare the two sides. The clock belongs to the fixture and
 * moves only by hand, which decides what counts as old or as newer. The steps within a test build
 * on one another, so their order matters.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createAhead } from './live/ahead.rules.ts'
import type { LiveRecord } from './live/options.rules.ts'
import { createPc } from './outbox.fixture.ts'
import { SEP } from './outbox.rules.ts'
import { createReplay, type ReplayOptions } from './replay.rules.ts'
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
    store: storeOf(stores),
    // Both kinds of news go into one list, so the test also sees that page keys come before
    // records. The spread makes plain arrays for the comparison.
    post: (records) => heard.push(...records.map((record) => [...record])),
    setLocal: (...change) => heard.push(change),
    durable: async () => isOnDisk,
  })
  boot.push('inv', 'INV-1', '{"total":1}')
  boot.push('inv', 'INV-2', '{"total":2}')
  boot.push('_kv', 'tavrel.ph.x', 'on')
  // Only INV-1 is in the store, as if the power had gone before INV-2 got there.
  stores.put(STORE, [['inv', 'INV-1', '{"total":1}']])
  replay.replayOutbox()
  assert.deepEqual(heard, [
    ['tavrel.ph.x', 'on'],
    ['inv', 'INV-2', '{"total":2}', '', 'u1'],
  ])
  assert.deepEqual(stores.texts(STORE, [['inv', 'INV-2']]), ['{"total":2}'])
  replay.replayOutbox()
  // Three, not two: a page key is set again at each replay, while INV-2 is no longer lost and
  // isn't posted twice.
  assert.equal(heard.length, 3)

  isOnDisk = true
  assert.equal(await replay.prune(), 0, 'younger than a minute')
  // Just over the 60,000 ms that a record is kept, so from here on age holds nothing back.
  pc.time += 61_000
  isOnDisk = false
  assert.equal(await replay.prune(), 0, 'not on the disk yet')
  isOnDisk = true
  // The store's text now differs from the outbox's, so INV-2 has to stay although it is old. Only
  // INV-1 matches and goes; the page key isn't in the store at all.
  stores.put(STORE, [['inv', 'INV-2', '{"total":3}']])
  const pruned = replay.prune()
  assert.equal(await pruned, 1)
  assert.deepEqual(Object.keys(boot.out.r), ['inv\u0001INV-2', '_kv\u0001tavrel.ph.x'])

  stores.put(STORE, [['inv', 'INV-2', '{"total":2}']])
  // Not awaited yet: prune has noted the record's time and waits for the disk, so the push below
  // falls in between. The time then differs from the noted one, and the record stays.
  const asked = replay.prune()
  boot.push('inv', 'INV-2', '{"total":4}')
  assert.equal(await asked, 0, 'changed meanwhile')
})

test('what another window wrote last is not replaced by its older text, and gets into the outbox', (t) => {
  const pc = createPc()
  const { boot } = pc.open()
  pc.pass(0)
  const { stores } = openPc(t).open()
  const replay = createReplay({
    ...{ boot, account: 'u1', now: () => pc.time, store: storeOf(stores) },
    ...{ post() {}, setLocal() {}, durable: async () => true },
  })
  const ahead = createAhead((unit, key) => stores.texts(STORE, [[unit, key]])[0] !== null)
  // The note of what was written, and when, goes into the same put as the records. It is all that
  // a replay has to find changes the outbox missed.
  const write = (records: LiveRecord[]) => stores.put(STORE, [...records, ahead.note(records, pc.time, false)])
  write([['qty', 'run', '{"a":-1}']])
  boot.push('qty', 'run', '{"a":-1}', '', true, pc.time)
  pc.time += 500
  // All windows end before the leader hears of the second sale.
  const sale: LiveRecord[] = [
    ['qty', 'run', '{"a":-2}'],
    ['inv', 'INV-2', '{"total":2}'],
  ]
  // No push follows, so the outbox still says -1 for the run and nothing of INV-2. Without the
  // catch-up, the replay would put -1 back over -2.
  write(sale)
  replay.replayOutbox()
  const names = sale.map(([unit, key]) => [unit, key] as const)
  const texts = sale.map(([, , text]) => text)
  assert.deepEqual(stores.texts(STORE, names), texts)
  assert.deepEqual(
    names.map((name) => boot.out.r[name.join(SEP)]?.[0]),
    texts,
  )

  // Noted as newer, but cut off in the middle, so it fails to parse and isn't pushed.
  write([['inv', 'INV-3', '{"tot']])
  replay.replayOutbox()
  assert.equal(boot.out.r[`inv${SEP}INV-3`], undefined, 'a damaged text goes nowhere')

  // What the disk has lost still comes back.
  boot.push('qty', 'run', '{"a":-3}')
  // The outbox's text is no older than the note this time, so the catch-up leaves it alone and -3
  // replaces -2.
  replay.replayOutbox()
  assert.deepEqual(stores.texts(STORE, [['qty', 'run']]), ['{"a":-3}'])
})

const storeOf = (stores: ReturnType<ReturnType<typeof openPc>['open']>['stores']): ReplayOptions['store'] => ({
  texts: (names) => stores.texts(STORE, names),
  rows: (names) => stores.rows(STORE, names),
  merge: (records) => stores.merge(STORE, records),
})
