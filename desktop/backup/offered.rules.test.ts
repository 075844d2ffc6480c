/*
 * Feeds `offered` seven offline copies of two places and one cloud copy: a1 and b1 are chosen
 * first, then a2 to a4 fill the five.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { offered } from './offered.rules.ts'

test('a pharmacy that this PC left long ago is offered beside the many copies of another', () => {
  const copies = ['a1', 'a2', 'a3', 'a4', 'a5', 'b1', 'b2'].map((id) => ({ id, mode: 'offline' }))
  const found = offered([{ id: 'c1', mode: 'cloud' }, ...copies], ({ id }) => id.slice(0, 1))
  assert.deepEqual(
    found.map(({ id }) => id),
    ['a1', 'a2', 'a3', 'a4', 'b1'],
  )
})
