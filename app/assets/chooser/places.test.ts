/*
 * Checks how a stored device text is turned into a place, and how the rows of a place are ordered.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { placeOf, places, rowsOf } from './places.ts'

test('an unknown or damaged place is asked for again', () => {
  const found = ['{"unit":"lab"}', '{"unit":"ward"}', '{"unit"', 'null', null].map((device) => placeOf(device)?.kind)
  assert.deepEqual(found, ['lab', undefined, undefined, undefined, undefined])
})

test('the person chosen last comes first, the others keep their order', () => {
  const lab = places.find(({ kind }) => kind === 'lab')
  assert.ok(lab)
  const order = (last: string | null) => rowsOf(lab, last).map((row) => 'person' in row && row.person)
  assert.deepEqual(order('toskin'), ['toskin', 'velk', 'zorv', 'namyr', 'olvet'])
  // This person works at the clinic, not the lab, so no row matches and the order stays as listed.
  assert.deepEqual(order('drolvek'), order(null))
})
