/*
 * Checks live stores over a browser's page storage and over rows of a device database, and how
 * each behaves when that database fails. Each `open()` on the same `pc` acts as another window
 * sharing one browser and one database, `deliver()` lets the windows hear each other's news, and a
 * call named in `failing` fails until it is cleared. The cases use both ways into a store: the
 * record operations of `stores` and the text that `local` reads and writes under the same key.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { memoryStorage } from './page-storage.fixture.ts'
import { openPageStorage } from './page-storage.ts'
import { openPc } from './stores.fixture.ts'
import { createLiveStores, type LiveStores } from './stores.ts'

const STORE = 'tavrel.ph.live'
/**
 * `sales|gone` has no record in `c`, so it is lost once the text becomes rows; later comparisons
 * expect `by` to hold `sales|s1` alone.
 */
const OLD = JSON.stringify({
  v: 1,
  c: { sales: { s1: '1' } },
  by: { 'sales|s1': 'owner', 'sales|gone': 'owner' },
  t: 5,
})
const QUOTA = { name: 'QuotaExceededError' }

test('records are kept alike in a browser and in the device database', (t) => {
  const inBrowser = createLiveStores({
    storage: openPageStorage(() => memoryStorage()),
    database: undefined,
    isFrame: false,
    // Without a database neither callback has a use, so a call to one fails the test.
    healthChanged: () => assert.fail(),
    connect: () => assert.fail(),
  })
  for (const stores of [inBrowser, openPc(t).open().stores]) {
    // The trip through JSON gives plain objects, because a strict comparison also compares
    // prototypes.
    const plain = () => JSON.parse(JSON.stringify(stores.read(STORE)))
    assert.equal(stores.on, stores !== inBrowser)
    assert.deepEqual([stores.read(STORE), stores.kept(STORE), stores.has(STORE)], [null, null, false])
    // Deleting from an empty store succeeds, and a value that isn't a string is passed over
    // without failing the call, so the store still doesn't exist afterwards.
    assert.equal(stores.del(STORE, [['sales', 's1']]), true)
    assert.equal(stores.put(STORE, [['sales', 's1', 5]]), true)
    assert.equal(stores.has(STORE), false)

    // `__proto__` has to work as an ordinary collection name, or the record would end up on a
    // prototype.
    assert.ok(
      stores.put(STORE, [
        ['sales', 's1', '1', 'owner', 'u1'],
        ['sales', 's2', '2'],
        ['__proto__', 'x', '3'],
      ]),
    )
    // A merge leaves alone what it isn't given: s1 gets the value 4 but keeps `owner` and `u1`.
    // The empty string for s2 adds no `by` entry.
    assert.ok(
      stores.merge(STORE, [
        ['sales', 's1', '4'],
        ['sales', 's2', '5', '', 'u2'],
      ]),
    )
    // `toString` was never stored; finding the inherited function instead of a collection would
    // break this.
    assert.ok(
      stores.del(STORE, [
        ['__proto__', 'x'],
        ['toString', 'x'],
      ]),
    )
    // `c` and `by` belong to the records, so `rest` ignores them here and takes only `t`.
    assert.ok(stores.rest(STORE, { t: 7, c: 'no', by: 'no' }))
    assert.deepEqual(plain(), {
      c: { sales: { s1: '4', s2: '5' } },
      by: { 'sales|s1': 'owner' },
      w: { 'sales|s1': 'u1', 'sales|s2': 'u2' },
      rest: { v: 1, t: 7 },
    })
    // Unlike a merge, a put replaces the whole record: s1 loses its `by` and `w` entries even
    // though its value stays 4.
    assert.ok(stores.put(STORE, [['sales', 's1', '4']]))
    assert.deepEqual([plain().by, plain().w], [{}, { 'sales|s2': 'u2' }])

    const given = stores.read(STORE)
    if (given?.c.sales) given.c.sales.s1 = 'changed by the caller'
    assert.equal(plain().c.sales.s1, '4')
    for (const name of ['read', 'put', 'merge', 'del', 'rest', 'kept', 'has'] satisfies (keyof LiveStores)[]) {
      assert.ok(!stores[name]('tavrel.account', []), name)
    }
  }
})

test('a store from before there were rows moves into them, and stays where it is until it has', (t) => {
  const steps: [string, (stores: LiveStores, local: Storage) => unknown][] = [
    ['read', (stores) => stores.read(STORE)],
    ['text', (_stores, local) => local.getItem(STORE)],
    ['put', (stores) => stores.put(STORE, [['sales', 's2', '2']])],
    ['del', (stores) => stores.del(STORE, [['sales', 's2']])],
  ]
  // Any of these steps moves the old text, even deleting a record that isn't there. While `apply`
  // fails the text must stay in the browser, since it is the only copy; the same step then
  // succeeds and removes it.
  for (const [what, step] of steps) {
    const pc = openPc(t, { [STORE]: OLD })
    const { stores, local } = pc.open()
    pc.failing.add('apply')
    step(stores, local)
    assert.equal(pc.browser.getItem(STORE), OLD, what)
    assert.equal(stores.read(STORE)?.c.sales?.s1, '1', what)
    pc.failing.clear()
    step(stores, local)
    assert.equal(pc.browser.getItem(STORE), null, what)
    assert.deepEqual(pc.database.load(STORE)?.rows[0], ['sales', 's1', '1', 'owner', null], what)
  }
})

test('the text of a store is its rows', (t) => {
  const pc = openPc(t)
  const { stores, local } = pc.open()
  local.setItem(STORE, OLD)
  assert.equal(pc.browser.getItem(STORE), null)
  local.setItem(STORE, OLD)
  // The text read back lacks `sales|gone`, yet it describes the same rows, so the version stays at
  // 1.
  local.setItem(STORE, local.getItem(STORE) ?? '')
  assert.equal(pc.database.ver(STORE), 1, 'the same again is no change')
  assert.deepEqual(JSON.parse(pc.open().local.getItem(STORE) ?? ''), {
    ...JSON.parse(OLD),
    by: { 'sales|s1': 'owner' },
  })

  // Text that can't become rows is kept word for word, with -1 as the version of a store without
  // rows. The next put starts a fresh document in its place.
  local.setItem(STORE, 'no document')
  assert.deepEqual([pc.database.ver(STORE), local.getItem(STORE), stores.read(STORE)], [-1, 'no document', null])
  stores.put(STORE, [['sales', 's3', '3']])
  assert.deepEqual(JSON.parse(local.getItem(STORE) ?? ''), { v: 1, c: { sales: { s3: '3' } } })
  local.removeItem(STORE)
  assert.deepEqual([local.getItem(STORE), stores.has(STORE), pc.database.ver(STORE)], [null, false, -1])
})

test('windows see what the others write, without loading every record again', (t) => {
  const pc = openPc(t)
  const [a, b] = [pc.open().stores, pc.open().stores]
  const sales = (stores: LiveStores) => Object.keys(stores.read(STORE)?.c.sales ?? {}).join(' ')
  a.put(STORE, [['sales', 's1', '1']])
  assert.deepEqual([sales(a), sales(b)], ['s1', 's1'])

  a.put(STORE, [['sales', 's2', '2']])
  pc.deliver()
  // Empties the list of calls, so that the next one shows only what b's read asked for: a version
  // check and no load.
  pc.asked()
  assert.equal(sales(b), 's1 s2')
  assert.deepEqual(pc.asked(), ['ver'])

  a.put(STORE, [['sales', 's3', '3']])
  assert.equal(sales(b), 's1 s2 s3', 'before it has heard')
  // Both windows write before either has heard the other, so each has to end up with its own
  // record and the other's.
  a.put(STORE, [['sales', 's4', '4']])
  b.put(STORE, [['sales', 's5', '5']])
  pc.deliver()
  assert.deepEqual([sales(a), sales(b)], ['s1 s2 s3 s4 s5', 's1 s2 s3 s4 s5'])

  // Made again at the very version that the other window expects next.
  pc.database.remove(STORE)
  // Were this news simply added to b's copy, s1 to s5 would still show beside `new`.
  a.put(STORE, [['sales', 'new', '1']])
  pc.deliver()
  assert.deepEqual([sales(a), sales(b)], ['new', 'new'])
})

test('a text that was read before another window wrote does not undo what that window wrote', (t) => {
  const pc = openPc(t, { [STORE]: OLD })
  const [a, b] = [pc.open(), pc.open()]
  const document = JSON.parse(a.local.getItem(STORE) ?? '')
  b.stores.put(STORE, [['sales', 's2', '2']])
  pc.deliver()
  // This document was parsed before s2 existed. Writing it back must count as adding s3 to what a
  // had read, not as deleting s2.
  document.c.sales.s3 = '3'
  a.local.setItem(STORE, JSON.stringify(document))
  for (const { stores } of [a, b]) assert.deepEqual({ ...stores.read(STORE)?.c.sales }, { s1: '1', s2: '2', s3: '3' })
})

test('a store that changes while it is read part by part is still read as it stands', (t) => {
  const pc = openPc(t)
  const keys = ['s1', 's2', 's3', 's4', 's5']
  pc.database.apply(STORE, { put: keys.map((key) => ['sales', key, '1', null, null]) })
  assert.deepEqual(Object.keys(pc.open().stores.read(STORE)?.c.sales ?? {}), keys)

  const { load } = pc.database
  pc.database.load = (store, part) => {
    const content = load(store, part)
    // Strikes once the first part is already in hand: joining it to the later parts would still
    // show s1, which is gone by then.
    if (part?.after === 0) pc.database.apply(STORE, { del: [['sales', 's1']], put: [['sales', 's6', '1', null, null]] })
    return content
  }
  assert.deepEqual(Object.keys(pc.open().stores.read(STORE)?.c.sales ?? {}), [...keys.slice(1), 's6'])
})

test('a store that cannot be read is never taken for an empty one', (t) => {
  const pc = openPc(t)
  const writer = pc.open()
  writer.stores.put(STORE, [['sales', 's1', '1']])
  const { stores, local, events } = pc.open()
  pc.failing.add('load')
  assert.deepEqual([stores.read(STORE), stores.hurt, stores.sound(STORE)], [null, true, false])
  // A put on a store that can't be read is refused, as it would otherwise build on nothing. Three
  // calls fail here, but the health callback fires once, and again only when reading works.
  assert.equal(stores.put(STORE, [['sales', 's1', '2']]), false)
  assert.throws(() => local.setItem(STORE, OLD), QUOTA)
  assert.deepEqual(events, [false], 'told once')

  pc.failing.clear()
  assert.equal(stores.put(STORE, [['sales', 's2', '2']]), true)
  assert.deepEqual([events, stores.hurt], [[false, true], false])

  writer.stores.put(STORE, [['sales', 's3', '3']])
  pc.failing.add('load').add('apply').add('remove')
  // This window read s1 and s2 before the failure, so it goes on showing them without the writer's
  // s3. Its writes are still refused, and the three rows stay as they were.
  assert.deepEqual({ ...stores.read(STORE)?.c.sales }, { s1: '1', s2: '2' }, 'from its own copy')
  assert.equal(stores.put(STORE, [['sales', 's4', '4']]), false)
  assert.throws(() => local.setItem(STORE, '{}'), QUOTA)
  assert.throws(() => local.removeItem(STORE), QUOTA)
  assert.equal(pc.database.load(STORE)?.rows.length, 3)
})

test('without its database a device works only from a browser that has always held its data', (t) => {
  const pc = openPc(t, { [STORE]: OLD })
  // Both checks that decide whether the database is usable now fail. With no mirror stamp and an
  // old text present, the browser's copy counts as complete and is used.
  pc.failing.add('state').add('ver')
  const early = pc.open()
  assert.deepEqual([early.stores.on, early.stores.bad, early.stores.read(STORE)?.rest.t], [false, false, 5])

  // With this key set, the device counts as having had rows, so the old text may be out of date
  // and is no longer shown.
  pc.browser.setItem('tavrel-mirror.n', '3')
  const { stores, local } = pc.open()
  assert.deepEqual([stores.bad, stores.read(STORE), stores.has(STORE), stores.sound(STORE)], [true, null, false, false])
  assert.equal(stores.put(STORE, [['sales', 's1', '2']]), false)
  assert.equal(local.getItem(STORE), null)
  assert.throws(() => local.setItem(STORE, OLD), QUOTA)
  // Removing a store's key does nothing here and doesn't throw, so the old text survives; other
  // keys pass straight through.
  local.removeItem(STORE)
  local.setItem('other', '1')
  assert.deepEqual([pc.browser.getItem(STORE), local.getItem('other')], [OLD, '1'])
})
