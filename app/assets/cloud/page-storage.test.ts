/*
 * Checks that layers on a storage's shared methods see direct use of it in the right order, and
 * that a refused storage is answered with undefined.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { memoryStorage } from './page-storage.fixture.ts'
import { openPageStorage } from './page-storage.ts'

test('layers see what any code does with the storage, the last one first', () => {
  const browser = memoryStorage({ a: '1' })
  // Has the same prototype as `browser`, so the replaced methods run for it too and must pass it
  // by.
  const window = memoryStorage({}, browser)
  const storage = openPageStorage(() => browser)
  assert.ok(storage)
  const seen: string[] = []
  storage.use({
    read: (key, next) => (key === 'rows' ? 'from the database' : next()),
    write: (key, value, next) => {
      seen.push(`inner ${key}=${value}`)
      next()
    },
  })
  storage.use({
    write: (key, value, next) => {
      seen.push(`outer ${key}=${value}`)
      if (key !== 'refused') next()
    },
  })
  browser.setItem('b', '2')
  browser.setItem('refused', '3')
  window.setItem('c', '4')
  // The outer layer doesn't call `next` for 'refused', so neither the inner layer nor the browser
  // gets it.
  assert.deepEqual(seen, ['outer b=2', 'inner b=2', 'outer refused=3'])
  assert.equal(browser.getItem('rows'), 'from the database')
  assert.equal(browser.getItem('refused'), null)
  assert.equal(storage.raw.getItem('rows'), null)
  assert.equal(window.getItem('c'), '4')
  // 'rows' is missing because a layer makes it up on reading.
  assert.deepEqual(storage.keys(), ['a', 'b'])
})

test('a browser without storage is no fault', () => {
  const refused = openPageStorage(() => {
    throw new DOMException('refused', 'SecurityError')
  })
  assert.equal(refused, undefined)
})
