/*
 * Checks how records are judged, merged and published by playing pages as plain objects. `play`
 * puts units around such an object, `arrive` hands over one record and answers its fate as text,
 * and `publish` answers what has changed since the last look. The tests change the objects
 * directly and then ask what is published. Publishing and applying both note what counts as sent,
 * so the order of calls matters. The rules for shapes and received values are tested without a
 * player.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { meet, play } from './play.fixture.ts'
import { canon, clean, replace } from './screen.rules.ts'
import { type Shape, shape } from './shape.rules.ts'
import type { LiveUnit } from './unit.rules.ts'

test('records that are never deleted here aren’t deleted from elsewhere either', () => {
  const page = { a: { id: 'a' } }
  const pc = play({ unit: { map: () => page, dels: false } })
  // `arrive` turns null into the text "null", the mark of a deletion.
  assert.equal(pc.arrive('unit', 'a', null, 'boss'), 'records of this kind are not deleted')
  assert.deepEqual(page, { a: { id: 'a' } })
})

test('a shape tells what is wrong first, and where', () => {
  const item: Shape = { cat: 's', 'min?': 'n+', 'b?': [{ no: 's' }] }
  // The limits are tried on both sides: 1e12 - 1 passes as `n` and 1e12 does not. In the last case
  // the value merely inherits `toString`, which must not count as having the field.
  const cases: [value: unknown, shape: Shape, fault: string][] = [
    [{ cat: '', min: null }, item, ''],
    [{ cat: '', min: -1 }, item, '.min: not n+'],
    [{ cat: 5 }, item, '.cat: not s'],
    [{ min: 1 }, item, '.cat: missing'],
    [{ cat: '', b: [{ no: 'A' }, { no: 7 }] }, item, '.b[1].no: not s'],
    [{ cat: '', b: {} }, item, '.b: not a list'],
    [[], item, ': not an object'],
    [['a', 'b'], 'p', ''],
    [['a'], 'p', ': not p'],
    [['a', 1], 'p', ': not p'],
    [0, 'b', ''],
    ['1', 'b', ': not b'],
    [1e12, 'n', ': not n'],
    [1e12 - 1, 'n', ''],
    [5, (value: number) => value < 5, ': refused'],
    [{}, JSON.parse('{"toString":"s"}'), '.toString: missing'],
  ]
  for (const [value, expected, fault] of cases) assert.equal(shape(value, expected), fault, JSON.stringify(value))
})

test('received values become safe to show, comparable, and keep the identity of what they replace', () => {
  // JSON.parse makes `__proto__` an own key, which an object literal would not, and reads 1e999 as
  // Infinity. Both unsafe names vanish, and Infinity becomes 0.
  const received = JSON.parse('{"a":"<b>","constructor":1,"__proto__":{"x":1},"n":1e999,"l":["\\""]}')
  assert.deepEqual(clean(received), { a: '‹b›', n: 0, l: ['”'] })
  // `nested(2)` is [[1]], so 16 lists within one another still pass and 17 are refused.
  const nested = (depth: number): unknown => (depth ? [nested(depth - 1)] : 1)
  assert.ok(clean(nested(16)))
  assert.throws(() => clean(nested(17)), /too large/)
  // Neither the order of fields nor an undefined field makes a difference, and undefined within a
  // list equals null.
  assert.equal(canon({ b: [1, undefined], a: { d: undefined, c: 'x' } }), canon({ a: { c: 'x' }, b: [1, null] }))
  const list = [1, 2, 3]
  // The old list itself is refilled and returned, so whoever holds it sees the new content.
  assert.equal(replace(list, [4]), list)
  assert.deepEqual(list, [4])
})

test('a record on its way: each unit decides, and the first thing wrong ends it', () => {
  const page: Record<string, { id: string; n?: number; secret?: string }> = { a: { id: 'a', n: 1, secret: 'kept' } }
  const asked: string[] = []
  const unit: LiveUnit<{ id: string; n?: number; secret?: string }> = {
    map: () => page,
    mgr: true,
    omit: ['secret'],
    shape: { id: 's' },
    // May change the record before it is judged: the 7 that arrives below is stored as 8.
    fix(record) {
      asked.push('fix')
      if (record.n === 7) record.n = 8
    },
    hold: (record) => record.id === 'late' && !page.a,
    ok(record, current) {
      asked.push('ok')
      // Three kinds of answer: false gives the plain "refused", a text becomes the reason, and
      // true lets the record in.
      return record.n === 0 ? false : record.n === -1 ? 'below zero' : !current || current.id === record.id
    },
  }
  // The first publish notes the page's present state as sent, so that later ones tell only what is
  // new.
  const pc = play({ unit }, { managers: ['boss'] })
  pc.publish()
  const cases: [key: string, record: unknown, writer: string | null, outcome: string][] = [
    ['a', { id: 5 }, null, '.id: not s'],
    ['a', { id: 'a', n: 0 }, null, 'refused'],
    ['a', { id: 'a', n: -1 }, null, 'below zero'],
    ['a', { id: 'a', n: 2 }, 'clerk', 'written by an account that is not a manager'],
    ['<a', { id: 'a' }, null, 'key'],
    ['a', 'text', null, ': not an object'],
    ['a', { id: 'a', n: 7 }, 'boss', 'applied'],
  ]
  for (const [key, record, writer, outcome] of cases) assert.equal(pc.arrive('unit', key, record, writer), outcome)
  // `secret` is in `omit`: the arriving record lacks it, and the page's own value survives the
  // replacement.
  assert.deepEqual(page.a, { id: 'a', n: 8, secret: 'kept' })
  assert.deepEqual(asked.slice(-2), ['fix', 'ok'])
  assert.deepEqual(pc.publish(), [], 'what was applied is not published back')
  assert.equal(pc.arrive('unit', 'a', null), 'applied')
  assert.deepEqual(page, {})
  // `hold` wants `a` on the page, and it was just deleted. The arrival of `a` below tries the
  // waiting record again within the same batch.
  assert.equal(pc.arrive('unit', 'late', { id: 'late' }), 'waits for another record')
  assert.equal(pc.arrive('unit', 'a', { id: 'a' }), 'applied')
  assert.deepEqual([Object.keys(page), pc.held()], [['a', 'late'], []])
})

test('a list keeps its objects where records move, and tells equal keys apart', () => {
  const rows = [
    { no: 'A', parts: [{ id: 1 }, { id: 2 }] },
    { no: 'A', parts: [] },
  ]
  const pc = play({ list: { arr: () => rows, key: ({ no }: { no: string }) => no, front: true } })
  // Both rows have the key A, so the second one travels as "A#1".
  assert.deepEqual(
    pc.publish().map(([, key]) => key),
    ['A', 'A#1'],
  )
  // Kept to compare by identity: the parts are matched by `id`, not by place, so part 2 moves to
  // the front as the same object and gains `x`.
  const [first, second] = rows[0]?.parts ?? []
  pc.arrive('list', 'A', { no: 'A', parts: [{ id: 2, x: 1 }, { id: 3 }, { id: 1 }] })
  assert.deepEqual([rows[0]?.parts[0], rows[0]?.parts[2]], [second, first])
  assert.deepEqual(second, { id: 2, x: 1 })
  assert.equal(pc.arrive('list', 'A', []), 'kind')
  rows.pop()
  // The removed twin is published as deleted once; the next look finds "null" already sent.
  assert.deepEqual(pc.publish(), [['list', 'A#1', 'null']])
  assert.deepEqual(pc.publish(), [])
})

test('records refer to one another, also before the other has arrived', () => {
  const open = () => {
    const people: Record<string, { name: string }> = {}
    const visits: { no: string; of: { name: string } | null }[] = []
    const units = { visits: { arr: () => visits, key: ({ no }: { no: string }) => no }, people: { map: () => people } }
    return { people, visits, units }
  }
  const [here, there] = [open(), open()]
  const anas = { name: 'Anas' }
  here.people.anas = anas
  here.visits.push({ no: '1', of: anas })
  const [sender, receiver] = [play(here.units), play(there.units, { device: 'bbbbb' })]
  sender.publish()
  // The visit comes before the person it names. Its reference stays null until the person arrives,
  // and then points to the receiver's own object.
  receiver.arrive('visits', '1', { no: '1', of: { $r: 'people|anas' } })
  assert.equal(there.visits[0]?.of, null)
  receiver.arrive('people', 'anas', anas)
  assert.equal(there.visits[0]?.of, there.people.anas)
})

test('what PCs add to a counter adds up, once, and waits for counters that are not there yet', () => {
  const pcs = ['aaaaa', 'bbbbb', 'ccccc'].map((device) => {
    const amounts: Record<string, number> = device === 'ccccc' ? {} : { cash: 10 }
    const unit: LiveUnit = {
      sum: () => amounts,
      // A counter that the page doesn't have is not created here, so what arrives for it on the
      // third PC has to wait.
      put(name, value, isNew) {
        if (!isNew) amounts[name] = value
      },
      lim: 1000,
    }
    return { amounts, pc: play({ unit }, { device }) }
  })
  const [a, b, c] = pcs as [(typeof pcs)[0], (typeof pcs)[0], (typeof pcs)[0]]
  // In floating point this sum is not exactly 0.3 above 10, yet the published amount is.
  a.amounts.cash = 10 + 0.1 + 0.2
  assert.deepEqual(a.pc.publish(), [['unit', 'aaaaarun', '{"cash":0.3}']])
  a.amounts.cash = 12
  b.amounts.cash = 15
  const published = a.pc.publish()
  // A record holds the run's total, here 2, and not a step to add. Hearing it twice therefore
  // still adds 2 once: 10 + 2 + 5 = 17.
  for (let twice = 0; twice < 2; twice++) for (const { pc } of [b, c]) pc.receive(published)
  meet(a.pc, b.pc, c.pc)
  assert.deepEqual([a.amounts, b.amounts, c.amounts], [{ cash: 17 }, { cash: 17 }, {}])
  // Now the counter exists, and even an empty batch tries the waiting amounts again: 0 + 2 + 5 =
  // 7.
  c.amounts.cash = 0
  c.pc.receive([])
  assert.deepEqual(c.amounts, { cash: 7 })
  assert.deepEqual(c.pc.publish(), [])
  assert.equal(a.pc.arrive('unit', 'x', { cash: 1, toString: 1001 }), 'not numbers within 1000')
  // Deleting the record of the second PC's run takes its 5 back out: 17 - 5 = 12.
  assert.equal(a.pc.arrive('unit', 'bbbbbrun', null), 'applied')
  assert.equal(a.amounts.cash, 12)
})

test('rising numbers only rise, and only whole ones that are known here', () => {
  const numbers = { inv: 57 }
  const unit: LiveUnit = { max: () => numbers, up: (name, value) => Object.assign(numbers, { [name]: value }) }
  const pc = play({ unit })
  // Refused in turn: a lower number, a fraction, a negative one, one above 1e9, names unknown
  // here, and a list.
  for (const received of [{ inv: 41 }, { inv: 60.5 }, { inv: -1 }, { inv: 1e9 + 1 }, { ret: 9, toString: 99 }, []]) {
    pc.arrive('unit', 'bbbbb', received)
    assert.deepEqual(numbers, { inv: 57 })
  }
  pc.arrive('unit', 'bbbbb', { inv: 80 })
  assert.deepEqual([numbers, pc.publish()], [{ inv: 80 }, []])
  numbers.inv++
  assert.deepEqual(pc.publish(), [['unit', 'aaaaa', '{"inv":81}']])
})
