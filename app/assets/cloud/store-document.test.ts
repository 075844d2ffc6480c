/*
 * Checks the change that turns one live store into another, once for correctness and once for
 * size. Random pairs of documents go through a real device database, whose rows must then read as
 * the second document. A fixed table then pins down which rows a change touches, since a change
 * that rewrote everything would pass the first check too.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import fc from 'fast-check'
import { diff, join, split } from './store-document.rules.ts'
import { openPc } from './stores.fixture.ts'

const STORE = 'tavrel.ph.live'

/** Few names, so that two documents share many; some read as array indexes, some are members of every object. */
const key = fc.constantFrom(
  'a',
  'b',
  'c',
  'd',
  'e|f',
  '',
  '0',
  '2',
  '10',
  '4294967295',
  '01',
  '__proto__',
  'constructor',
)
const data = fc.constantFrom('1', '2', 'null')
const entries = fc.uniqueArray(fc.tuple(key, data), { selector: ([name]) => name })
/**
 * Some tags belong to no record, one has a bar within the key, and an empty value has to read as
 * no tag.
 */
const tags = fc.dictionary(
  fc.constantFrom('s|a', 's|b', 's|e|f', 's|0', 't|a', 't|gone'),
  fc.constantFrom('owner', 'u1', ''),
)
const text = fc
  .tuple(
    fc.uniqueArray(fc.tuple(fc.constantFrom('s', 't', '__proto__'), entries), { selector: ([name]) => name }),
    tags,
    tags,
    data,
  )
  .map(([collections, by, w, t]) => {
    // The JSON is put together by hand because assigning `__proto__` to an object would set its
    // prototype instead of adding a field.
    const c = collections.map(([name, records]) => {
      const fields = records.map(([record, value]) => `${JSON.stringify(record)}:${JSON.stringify(value)}`)
      return `${JSON.stringify(name)}:{${fields}}`
    })
    return `{"v":1,"c":{${c}},"by":${JSON.stringify(by)},"w":${JSON.stringify(w)},"t":${t}}`
  })

test('rows of any document, changed into any other, read as the other in its order', (t) => {
  const { database } = openPc(t)
  fc.assert(
    fc.property(text, text, (before, after) => {
      const [from, to] = [split(before), split(after)]
      assert.ok(from && to)
      // The database is shared by all runs, so each starts by removing the store that the last one
      // left.
      database.remove(STORE)
      database.apply(STORE, diff(undefined, from))
      database.apply(STORE, diff(from, to))
      const rows = database.load(STORE)
      const document = { v: 1, c: {} as Record<string, Record<string, string>>, ...JSON.parse(rows?.json ?? '') }
      assert.equal(document.t, JSON.parse(after).t)
      for (const [coll, records] of to.records) {
        const found = rows?.rows.filter((row) => row[0] === coll) ?? []
        // An object lists keys that read as array indexes first, in rising order, as a parsed
        // document does. Rows standing as a, 10, 2 therefore read as 2, 10, a, and only the other
        // keys must stand in their right order.
        const inDocument = Object.keys(Object.fromEntries(found.map((row) => [row[1], ''])))
        assert.deepEqual(inDocument, [...records.keys()])
        for (const row of found) assert.deepEqual(row, records.get(row[1]))
      }
      // The loop above looks only at collections of the new document. The total also catches rows
      // left over from a collection that is gone.
      assert.equal(
        rows?.rows.length,
        [...to.records.values()].reduce((sum, { size }) => sum + size, 0),
      )
      assert.deepEqual(split(join(to)), to)
    }),
    { numRuns: 300 },
  )
})

test('a change costs as much as what changed', () => {
  for (const [what, before, after, put, del] of [
    ['nothing', 'a b 2 10', 'a b 10 2', '', ''],
    ['one at the end', 'a b', 'a b c', 'c', ''],
    ['one before two', 'a b c', 'a x b c', 'x b c', 'b c'],
    ['one removed', 'a b c', 'a c', '', 'b'],
    ['an index among others', 'a b', 'a b 7', '7', ''],
    ['data of one', 'a b c', 'a b=2 c', 'b', ''],
    ['all', 'a b', '', '', 'a b'],
  ] as const) {
    // With x put between a and b, x is new and comes last, so b and c have to be deleted and put
    // again to follow it. The 7 moves nothing, since a document lists it first wherever its row
    // stands.
    const change = diff(listed(before), listed(after))
    assert.equal(change.put.map((row) => row[1]).join(' '), put, what)
    assert.equal(change.del.map(([, name]) => name).join(' '), del, what)
    assert.equal('json' in change, false, what)
  }
})

/**
 * A name may carry its data, as in `b=2`; without it the data is 1. An empty list gives a store
 * without collections.
 */
function listed(names: string) {
  const fields = names.split(' ').filter(Boolean)
  const records = Object.fromEntries(fields.map((field) => [field.split('=')[0], field.split('=')[1] ?? '1']))
  return split(JSON.stringify({ c: { sales: records } })) ?? assert.fail()
}
