/*
 * Compares a layer in quick mode with one in plain mode and checks that changes in long lists are
 * found. Page data and the units that read it are built together, numbered edits change that data
 * directly, and the layer has to notice by itself. The first test drives two equal pages through
 * the same random steps and compares their outboxes after each publish. The others build lists of
 * 5,000 things and check what fast, sweep, audit and publish answer, with time moved by hand where
 * it matters.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import fc from 'fast-check'
import { createWorld } from './layers.fixture.ts'
import type { LayerOptions } from './options.rules.ts'
import type { LiveUnit } from './unit.rules.ts'

interface Thing {
  no: string
  n: number
  of?: object | null
  at?: Date
  parts?: { id: number }[]
  here?: number
  hidden?: boolean
}

/**
 * Widens the record type, so that units of different things fit into one record of units.
 */
const unit = <R>(unit: LiveUnit<R>) => unit as LiveUnit
const key = ({ no }: Thing) => no

/** One unit of each form, so that every way to follow a list takes part. */
function createPage() {
  const list: Thing[] = []
  const log: Thing[] = []
  const keyless: Thing[] = []
  const map: Record<string, Thing> = {}
  const days: Thing[][] = [[], [], []]
  const packed: Thing[] = []
  const state = { isManager: true }
  const units: Record<string, LiveUnit> = {
    list: unit<Thing>({ arr: () => list, key, cold: 0, keep: ({ hidden }) => !hidden }),
    log: unit<Thing>({ arr: () => log, key, cold: 0, log: true, front: true, mgr: true }),
    keyless: unit<Thing>({ arr: () => keyless, cold: 0 }),
    map: unit<Thing>({ map: () => map, omit: ['here'] }),
    days: unit<Thing>({
      // The rows are made anew at each call, while the things in them stay the same objects. That
      // is why add and del below have to change the days themselves.
      rows: () => days.flatMap((day) => day.map((thing) => [thing.no, thing] as const)),
      parts: () => days,
      key,
      cold: 0,
      add: (thing) => void days[0]?.push(thing),
      del(thing) {
        for (const day of days) if (day.includes(thing)) day.splice(day.indexOf(thing), 1)
      },
    }),
    packed: unit<Thing>({
      ...{ arr: () => packed, key, mine: true },
      // The record holds less than the object: n = 3 gives twice = 6, and a change of at or hidden
      // leaves the record as it was.
      pack: ({ no, n }) => ({ no, twice: n * 2 }),
      apply: (current) => current ?? undefined,
    }),
    here: {
      // The map unit omits here, so this unit alone carries those amounts. A thing without one
      // counts as 0.
      sum: () => Object.fromEntries(Object.entries(map).map(([name, { here = 0 }]) => [name, here])),
      put(name, value) {
        if (map[name]) map[name].here = value
        return !!map[name]
      },
      many: {
        each(visit, listed) {
          for (const { here = 0 } of listed<Thing>('map').records) visit(here)
        },
        names: (places, listed) => places.map((place) => listed('map').keys[place] ?? ''),
        // Undefined for a name that the map lacks, but 0 for a thing that has no amount yet.
        one: (name) => map[name] && (map[name].here ?? 0),
      },
    },
    total: {
      sum: () => ({ all: list.reduce((sum, { n }) => sum + n, 0) }),
      vals: () => list.map(({ n }) => n),
      put() {},
      cold: 0,
    },
    fresh: unit<{ no: string }>({ rows: () => packed.map(({ no }) => [no, { no }] as const) }),
  }
  // The order matters: open fills lists[1], the log, and edit picks a list by its place among
  // these seven.
  return { units, state, map, lists: [list, log, keyless, packed, ...days] }
}

type Page = ReturnType<typeof createPage>
type Edit = [kind: number, list: number, place: number, name: number, n: number]

/** The same on every page, whatever objects it has. */
function edit({ lists, map, state }: Page, [kind, at, place, name, n]: Edit) {
  const list = lists[at % lists.length] as Thing[]
  // Undefined for an empty list, and then the edits of a single thing do nothing.
  const thing = list.length ? list[place % list.length] : undefined
  const no = `k${name}`
  const edits = [
    () => list.splice(place % (list.length + 1), 0, { no, n }),
    () => list.unshift({ no, n, parts: [{ id: 1 }] }),
    () => list.splice(place % (list.length + 1), n % 3),
    () => thing && Object.assign(thing, { n }),
    () => thing && Object.assign(thing, { no }),
    () => thing && Object.assign(thing, { of: map[no] ?? null }),
    () => thing && Object.assign(thing, { at: new Date(n), hidden: n % 2 === 0 }),
    () => thing?.parts?.push({ id: n }),
    () => thing && delete (thing as Partial<Thing>).parts,
    () => list.reverse(),
    () => (map[no] = { no, n, here: n }),
    () => delete map[no],
    () => map[no] && Object.assign(map[no], { n, here: place }),
    () => (state.isManager = n % 2 === 0),
  ]
  edits[kind % edits.length]?.()
}

function open(options: Partial<LayerOptions>) {
  let state = 1
  // A fixed sequence, so that both worlds draw the same numbers: state goes from 1 to 48271 and
  // then to 182605794. The products stay below 2 ** 53 and are therefore exact.
  const random = () => {
    state = (state * 48_271) % 2_147_483_647
    return state / 2_147_483_647
  }
  const pc = createWorld(random).addPc('aaaaa')
  const page = createPage()
  // isMgr reads the state at each call, since one of the edits switches it while the layer runs.
  const window = pc.open(page.units, { ...options, isMgr: () => page.state.isManager, account: () => ({ uid: 'me' }) })
  for (let place = 0; place < 60; place++) page.lists[1]?.push({ no: `log${place}`, n: place })
  window.layer.start()
  // Deleted and empty records are left out, so a record that was sent and then deleted equals one
  // that was never sent.
  const sent = () =>
    Object.fromEntries(
      [...pc.outbox].flatMap(([id, { data }]) => (data === 'null' || data === '{}' ? [] : [[id, data]])),
    )
  return { page, ...window, sent }
}

test('whatever changes in whatever order, quick mode publishes what plain mode does', () => {
  // Only the names k0 to k3 occur, so that edits and received records often meet at the same key.
  const [small, few] = [fc.nat({ max: 9 }), fc.nat({ max: 3 })]
  const steps = fc.array(
    fc.oneof(
      { weight: 6, arbitrary: fc.tuple(fc.nat({ max: 13 }), small, small, few, small) },
      { weight: 4, arbitrary: fc.constantFrom('fast', 'sweep', 'publish') },
      { weight: 1, arbitrary: fc.record({ unit: fc.constantFrom('list', 'map', 'days', 'log'), name: few, n: small }) },
    ),
    { maxLength: 80, size: 'max' },
  )
  fc.assert(
    fc.property(steps, fc.constantFrom(0, 4_000), (steps, twinMin) => {
      const both = [open({ quick: false }), open({ quick: true, twinMin })] as const
      // The added publish makes each run end with a comparison, even one without steps.
      for (const step of [...steps, 'publish' as const]) {
        for (const { page, layer } of both) {
          if (Array.isArray(step)) edit(page, step as Edit)
          else if (typeof step === 'string') layer[step as 'fast']()
          else {
            const { unit, name, n } = step as { unit: string; name: number; n: number }
            // An n of 0 stands for a deletion: the text is then 'null'. The amounts still carry
            // that 0 under the same name.
            const data = n ? JSON.stringify({ no: `k${name}`, n }) : 'null'
            const amounts = JSON.stringify({ [`k${name}`]: n })
            layer.receive(
              [
                [unit, `k${name}`, data],
                ['here', 'bbbbbrun', amounts],
              ],
              { src: 'lan' },
            )
          }
        }
        // Between two publishes the modes may differ in what they have sent so far, so they are
        // compared only here.
        if (step !== 'publish') continue
        const [plain, quick] = both
        assert.deepEqual(quick.sent(), plain.sent())
        // A second publish right after the first must find nothing left to send in either mode.
        assert.deepEqual([quick.layer.publish(), plain.layer.publish()], [0, 0])
      }
      assert.deepEqual(
        both.map(({ log }) => log),
        [[], []],
      )
    }),
    { numRuns: 150 },
  )
})

test('a sweep or an audit that is interrupted by other changes leaves none out', (context) => {
  let time = 0
  // Each reading moves this clock on by 1 ms, so work that watches it seems slow on a fast machine
  // too. The mock ends with the test.
  context.mock.method(performance, 'now', () => ++time)
  const things = Array.from({ length: 5_000 }, (_, place): Thing => ({ no: `n${place}`, n: 0 }))
  const world = createWorld()
  const pc = world.addPc('aaaaa')
  const { layer } = pc.open({ list: unit<Thing>({ arr: () => things, key, cold: 0 }) })
  layer.start()
  const change = (n: number) => Object.assign(things[100] ?? {}, { n })
  const published = () => pc.outbox.get('list|n100')?.data
  world.pass(121_000)
  assert.equal(layer.stat.audits, 0, 'it is halfway')
  change(1)
  layer.fast()
  world.pass(10_000)
  assert.equal(published(), '{"no":"n100","n":1}')
  layer.fast()
  world.pass(270)
  change(2)
  assert.equal(layer.sweep(), 1)
  // A jump of the mocked clock alone, apart from the time that the world passes.
  time += 20_000
  world.pass(60_000)
  assert.deepEqual([layer.stat.audits, layer.missed()], [1, []])
})

test('a long list: its ends at once, its middle while the page is idle, and what nothing can see by the audit', () => {
  const things = Array.from({ length: 5_000 }, (_, place): Thing => ({ no: `n${place}`, n: 0 }))
  const rates = { dollar: 1 }
  const world = createWorld()
  const pc = world.addPc('aaaaa')
  const { layer } = pc.open({
    list: unit<Thing>({ arr: () => things, key, cold: 0 }),
    packed: unit<Thing>({ arr: () => things.slice(0, 1), key, pack: ({ no }) => ({ no, rate: rates.dollar }) }),
  })
  layer.start()
  const at = (place: number) => things[place] as Thing
  at(3).n = at(4_998).n = at(2_000).n = 1
  // Three things were changed, but only the two near the ends are found at once. Number 2,000
  // follows while time passes.
  assert.equal(layer.fast(), 2)
  world.pass(20_000)
  assert.ok(pc.outbox.has('list|n2000'))
  at(2_000).n = 2
  assert.equal(layer.fast(), 1, 'it was changed lately')
  things.unshift({ no: 'new', n: 0 })
  // After the unshift, place 3,000 holds n2999, so this removes a thing from the middle.
  things.splice(3_000, 1)
  assert.equal(layer.fast(), 2)

  world.pass(20_000)
  // No object of the page changes here, only a number that pack reads, so nothing but packing
  // again can show it.
  rates.dollar = 2
  assert.equal(layer.audit(), 1)
  // The items are evaluated in order: missed is read before the second audit runs, and that one
  // finds nothing new.
  assert.deepEqual([layer.missed(), layer.audit()], [[['packed', 'new', 'content']], 0])
})

test('of thousands of stored records none is sent back, whatever the page made of it, and a later change of each is', () => {
  // Stored texts that the page won't reproduce as they are: other spacing, a field added on
  // arrival, broken JSON, a thing the page turns down, a key that differs from its no, and a
  // reference.
  const odd = {
    spaced: '{ "no": "spaced", "n": 1.0 }',
    written: '{"no":"written","n":0}',
    damaged: '{"no":',
    unwanted: '{"no":"unwanted","n":0}',
    renamed: '{"no":"another","n":0}',
    refers: '{"no":"refers","n":0,"of":{"$r":"list|n7"}}',
  }
  // Two stored keys whose things both answer 'twin' as their key.
  const twins = { twin: '{"no":"twin","n":0}', 'twin#1': '{"no":"twin","n":1}' }
  for (const added of [{}, odd, twins, { ...odd, ...twins }]) {
    const [plain, quick] = [false, true].map((quick) => {
      const pc = createWorld().addPc('aaaaa')
      const many = Array.from({ length: 5_000 }, (_, n) => [`n${n}`, `{"no":"n${n}","n":${n}}`])
      // Merged before the layer opens, so that they are stored records by the time it starts.
      pc.store.merge(Object.entries({ ...Object.fromEntries(many), ...added }).map(([no, text]) => ['list', no, text]))
      const list: Thing[] = []
      const add = (thing: Thing) => {
        if (thing.no === 'written') thing.here = 1
        if (thing.no !== 'unwanted') list.push(thing)
      }
      const { layer } = pc.open({ list: unit<Thing>({ arr: () => list, key, add, cold: 0 }) }, { quick })
      layer.start()
      assert.deepEqual([layer.publish(), layer.audit()], [0, 0])
      for (const thing of list) thing.n += 1
      list.splice(3_000, 1)
      layer.publish()
      return [...pc.outbox].map(([id, { data }]) => [id, data]).sort()
    })
    // Without added records, 4,999 changed things and one removed make exactly 5,000.
    assert.ok((plain?.length ?? 0) >= 5_000)
    assert.deepEqual(quick, plain)
  }
})
