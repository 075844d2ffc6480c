/*
 * Puts typed entries through `readUnlisted` and folds each answer into one string, so that price,
 * quantity and rounding are compared together.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { readUnlisted } from './unlisted.rules.ts'

test('what may be sold by name and price', () => {
  const cases: [name: string, price: number, q: number, isSample: boolean, said: string][] = [
    ['ضماد', 1_100, 2, true, '1000 × 2 rounded'],
    ['ضماد', 1_100, 2, false, '1100 × 2'],
    ['ضماد', 1_500, 0, true, '1500 × 1'],
    ['ضماد', 0, 1, true, 'no'],
    ['ضماد', 100, 1, true, 'no'],
    ['ضماد', 0, 1, false, 'no'],
    ['ضماد', Number.NaN, 1, false, 'no'],
    ['ضماد', 1_000, Number.NaN, false, 'no'],
    ['', 1_000, 1, true, 'no'],
  ]
  for (const [name, price, q, isSample, said] of cases) {
    const { item, isValid, isRounded } = readUnlisted({ name, price, q }, isSample)
    // 1,100 becomes 1,000 in the sample alone; 1,500 is a multiple of 250 already and isn't called
    // rounded.
    const answer = isValid ? `${item.price} × ${item.q}${isRounded ? ' rounded' : ''}` : 'no'
    assert.equal(answer, said, `${name} ${price} ${q}`)
  }
})
