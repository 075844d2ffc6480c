/*
 * Checks that derivePin gives a hash for well-formed input and the empty text for input that
 * breaks one of its rules.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { derivePin } from './pin.ts'

test('only a PIN, a salt and a bearable count are derived', () => {
  const salt = '00112233445566778899aabbccddeeff'
  // 32 derived bytes make 64 hex digits.
  assert.equal(derivePin('1234', salt, 1).length, 64)
  for (const asked of [
    ['12345', salt, 1],
    [1234, salt, 1],
    ['1234', salt.toUpperCase(), 1],
    ['1234', `${salt}00`, 1],
    ['1234', salt, 0],
    ['1234', salt, 1.5],
    ['1234', salt, 1_000_001],
    ['1234', salt, Number.NaN],
    ['1234', salt, '1'],
  ]) {
    assert.equal(derivePin(asked[0], asked[1], asked[2]), '', String(asked))
  }
})
