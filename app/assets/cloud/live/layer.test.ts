/*
 * Runs real layers in the windows of a simulated PC and checks what reaches the page, the store,
 * the outbox and the other windows. `open` makes a world with one PC and a first window, and
 * `another` adds windows that share its store. Nothing arrives and no timer fires until a test
 * calls `settle` or `pass`, so the order of events is fixed. Each step out of a window is recorded
 * by name, which lets tests compare whole sequences or end a window between two steps.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { NOTES, readNote } from './ahead.rules.ts'
import { createWorld, STORE } from './layers.fixture.ts'
import type { LayerOptions } from './options.rules.ts'
import type { ListUnit, LiveUnit } from './unit.rules.ts'

interface Item {
  id: string
  n: number
}

/**
 * The layer works on these very objects, so tests change `items` and `cash` directly and later
 * look at the same ones. `more` overrides the item unit's description, for instance with a shape
 * or a stamp.
 */
function createPage(more: Partial<ListUnit<Item>> = {}) {
  const items: Item[] = []
  const cash = { till: 0 }
  const put = (name: string, value: number) => Object.assign(cash, { [name]: value })
  const item: LiveUnit<Item> = { arr: () => items, key: ({ id }) => id, cold: 0, ...more }
  return { items, cash, units: { item: item as LiveUnit, cash: { sum: () => cash, put, cold: 0 } satisfies LiveUnit } }
}

function open(more?: Partial<ListUnit<Item>>, options?: Partial<LayerOptions>) {
  const world = createWorld()
  const pc = world.addPc('aaaaa')
  const steps: string[] = []
  pc.step = (name: string) => steps.push(name)
  // A further window on the same PC, with objects of its own. The first window opened leads; those
  // opened beside it don't.
  const another = () => {
    const page = createPage(more)
    const window = pc.open(page.units, options)
    window.layer.start()
    return { ...page, ...window }
  }
  // `steps` empties the list as it reads it, so each call tells only what happened since the last.
  return { world, pc, steps: () => steps.splice(0).join(' '), another, ...another() }
}

test('a sale is one publish: one save of the outbox, one write to the store, one message', () => {
  const { world, pc, another, steps, items, cash, layer } = open()
  const other = another()
  items.push({ id: 'a', n: 1 }, { id: 'b', n: 2 })
  cash.till = 500
  // Two items and the till make three changes, hence three pushes but a single save, put and post.
  assert.equal(layer.fast(), 3)
  assert.equal(steps(), 'push push push save put post')
  world.settle()
  assert.deepEqual([other.items, other.cash], [items, cash])
  // This window heard no message; it has everything from the store.
  const next = another()
  assert.deepEqual([next.items, next.cash], [items, cash])
  // Taking 'b' off the list counts as one change, and the first window then loses it too.
  other.items.pop()
  assert.equal(other.layer.publish(), 1)
  world.settle()
  assert.deepEqual(items, [{ id: 'a', n: 1 }])
  assert.equal(steps(), 'push put post', 'a window that does not lead leaves the outbox to the leader')
  const noted = pc.store.texts(NOTES).map((note) => readNote(note).map(([unit, key]) => `${unit} ${key.slice(0, 5)}`))
  assert.deepEqual(noted, [['item a', 'item b', 'cash aaaaa'], ['item b']], 'the store notes what the outbox may lack')
})

test('a window that ends between any two steps of a sale leaves it whole or not at all', () => {
  // A sale has six steps: three pushes, save, put and post. Runs 0 to 5 end the window just before
  // the step of that number, counted from 0, and run 6 lets all of them happen.
  const outcomes = Array.from({ length: 7 }, (_, last) => {
    const { world, pc, another, ...here } = open()
    const other = another()
    here.items.push({ id: 'a', n: 8 }, { id: 'b', n: 1 })
    here.cash.till = 500
    let left = last
    // `left--` gives the value before the subtraction: with `last` 3 the three pushes pass and the
    // fourth step, the save, meets 0 and ends the window.
    pc.step = () => void (left-- || here.kill())
    here.layer.fast()
    pc.step = () => {}
    world.settle()
    const heard = other.items.length
    // What the next start does before the store is read.
    pc.store.merge(Array.from(pc.journal, ([id, data]) => [...id.split('|'), data] as [string, string, string]))
    const { items, cash } = another()
    // Another window must not have heard of a sale that the next start doesn't find.
    assert.ok(heard <= items.length)
    return `${items.length} ${cash.till}`
  })
  // Up to run 3 the journal has nothing, so the whole sale is lost. From run 4 on it was saved,
  // and merging the journal restores it even where the put never happened.
  assert.deepEqual(outcomes, ['0 0', '0 0', '0 0', '0 0', '2 500', '2 500', '2 500'])
})

test('what the store refuses waits, is tried again, and the page is told once each way', () => {
  const { world, pc, another, items, layer, events } = open()
  pc.refuses = true
  items.push({ id: 'a', n: 1 })
  layer.publish()
  // A second refusal, which must not announce the trouble again: only one event with `ok: false`
  // is expected below.
  items.push({ id: 'b', n: 2 })
  layer.publish()
  assert.deepEqual([layer.ok(), layer.check()], [false, ['the store did not take a write']])
  pc.refuses = false
  // Long enough for the queue to try again by itself; no further publish is made.
  world.pass(5_000)
  assert.deepEqual(events, [
    ['tavsave', { ok: false, waiting: 1 }],
    ['tavsave', { ok: true, waiting: 0 }],
  ])
  assert.equal(another().items.length, 2)

  pc.refuses = true
  layer.note('seen', 7)
  assert.equal(layer.ok(), false)
  pc.refuses = false
  world.pass(5_000)
  assert.deepEqual([layer.ok(), another().layer.note('seen')], [true, 7], 'so is what stands beside the records')
})

test('a refused change leaves page and store as they were, and a refused new record stays in the store', () => {
  const { pc, items, layer } = open({ shape: { id: 's', n: 'n+' } })
  items.push({ id: 'a', n: 1 })
  layer.publish()
  // Puts the wrong record into the store directly, as if it had been merged there before the
  // window hears of it.
  pc.store.merge([['item', 'a', '{"id":"a","n":-1}']])
  const arrived = ['a', 'b'].map((id) => ['item', id, JSON.stringify({ id, n: -1 })] as const)
  layer.receive(arrived, { src: 'lan' })
  assert.deepEqual(items, [{ id: 'a', n: 1 }])
  // 'a' has a good version on the page, which goes back into the store. 'b' has none, so its text
  // stays as it came.
  assert.deepEqual([pc.store.read()?.c.item?.a, layer.raw('item', 'b')], ['{"id":"a","n":1}', '{"id":"b","n":-1}'])
  assert.deepEqual(
    layer.bad().map(([, key, why]) => [key, why]),
    [
      ['a', '.n: not n+'],
      ['b', '.n: not n+'],
    ],
  )
  // A good version of 'b' takes it off the list of wrong ones, so only 'a' is left there.
  layer.receive([['item', 'b', '{"id":"b","n":1}', '', 'u2']], { src: 'cloud' })
  assert.deepEqual([items.length, layer.bad().length, layer.author('item', 'b')], [2, 1, 'u2'])
})

test('a change of the page that was not sent goes out before a record replaces it', () => {
  const { pc, items, layer } = open()
  items.push({ id: 'a', n: 1 })
  layer.publish()
  // Changed on the page but not published: the outbox must get n 2 before the arriving n 3 takes
  // its place.
  Object.assign(items[0] ?? {}, { n: 2 })
  layer.receive([['item', 'a', '{"id":"a","n":3}']], { src: 'tab' })
  assert.deepEqual([pc.outbox.get('item|a')?.data, items], ['{"id":"a","n":2}', [{ id: 'a', n: 3 }]])
  assert.equal(layer.publish(), 0)
})

test('quick publishes look at the hot units, idle sweeps at the others, and a stamp can keep a change here', () => {
  // `cold: 1` leaves the items to the sweeps, and the stamp refuses to send any item whose n is 7.
  const { world, items, layer, steps } = open({ cold: 1, stamp: ({ n }) => n !== 7 })
  items.push({ id: 'a', n: 7 }, { id: 'b', n: 1 })
  layer.soon()
  // After 90 the quick publish has found nothing to send; after 340 in all a sweep has sent 'b'.
  // The single push shows that 'a' stayed here, though it counts as seen and not as changed.
  world.pass(90)
  assert.equal(steps(), '')
  world.pass(250)
  assert.equal(steps(), 'push save put post')
  assert.deepEqual([layer.publish(), layer.seen('item', 'a'), layer.dirty('item', 'a')], [0, true, false])
  Object.assign(items[1] ?? {}, { n: 2 })
  assert.equal(layer.dirty('item', 'b'), true)
  // `mark` makes the changed 'b' count as sent, so nothing goes out; `touch` undoes that, and it
  // is sent once.
  layer.mark('item', 'b')
  assert.equal(layer.publish(), 0)
  layer.touch('item', 'b')
  assert.equal(layer.publish(), 1)
})

test('once its workplace is gone a page fills the outbox only', () => {
  const { pc, items, layer, live, boot, steps } = open()
  items.push({ id: 'a', n: 1 })
  boot.gone = () => true
  // An ordinary publish takes no step at all now. `lastOut` still pushes and saves, but neither
  // puts into the store nor posts.
  assert.deepEqual([layer.publish(), steps()], [0, ''])
  assert.deepEqual([live.lastOut(), steps(), pc.outbox.size], [1, 'push save', 1])
})

test('a writer whom nobody vouches for is remembered beside the records, with the notes of all windows', () => {
  const asked: unknown[] = []
  const { another, layer, pc } = open({ ok: (_record, _current, _key, writer) => void asked.push(writer) })
  const other = another()
  const record = ['item', 'a', '{"id":"a","n":1}'] as const
  pc.store.merge([[...record, '', '?']])
  layer.receive([record], { src: 'lan' })
  layer.receive([record], { src: 'tab' })
  // The records arrive without a writer. From the lan the check is given the '?' that the store
  // has, from a tab '?ok'.
  assert.deepEqual(asked, ['?', '?ok'])
  // Each window notes a field of its own, and the later save must keep the one from the other
  // window.
  other.layer.note('seen', 5)
  layer.note('day', '2026-01-01')
  assert.deepEqual(pc.store.kept(), { v: 1, t: {}, seen: 5, day: '2026-01-01' })
  assert.equal(another().layer.note('seen'), 5)
})

test('a layer exists once for its store, with an id of its PC that stays', () => {
  // An explicit undefined replaces the device that the fixture would give, so the layer has to
  // make an id and store it.
  const { world, live, layer, pc } = open({}, { dev: undefined as never })
  // The other options make no difference: the key is known, so the first layer comes back.
  assert.equal(live.create({ key: STORE, listen: true }), layer)
  assert.throws(() => live.create({} as LayerOptions), /TAVLIVE.create: no store key/)
  assert.equal(pc.texts.get('tavrel.ph.dev'), layer.dev)
  assert.match(layer.tag, new RegExp(`^${layer.dev}...$`))
  assert.ok(world)
})
