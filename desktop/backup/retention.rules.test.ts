/*
 * Runs the retention rules on made-up copies and compares the ids that stay or go with a written
 * list. `aged` turns ages in hours into copies whose id is their kind and age, so an expected
 * value reads as ages before NOW. NOW is noon of a fixed day, so the weekday on which the tests
 * run changes nothing.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { CopyKind } from './copy.ts'
import { keepers, overLimit, sizeLimit } from './retention.rules.ts'

const HOUR = 60 * 60 * 1000
/** A Wednesday, in local time. */
const NOW = new Date(2026, 3, 15, 12).getTime()

/** Copies of the given ages in hours, named by them. */
const aged = (hours: number[], kind: CopyKind = 'daily', group = 'here') =>
  hours.map((age) => ({ id: `${kind}${age}`, at: NOW - age * HOUR, kind, group, size: 10 }))

const range = (length: number, step: number) => Array.from({ length }, (_, index) => index * step)

/**
 * `kept` holds ids separated by spaces; those of daily copies are the bare age, other kinds keep
 * their word, as in before4.
 */
const cases: Record<string, { copies: ReturnType<typeof aged>; kept: string }> = {
  'of ten copies of one day the newest three': { copies: aged(range(10, 1)), kept: '0 1 2' },
  'of a copy a day the newest seven days, then the newest of each week until there are four': {
    // Two Sundays lie before these days.
    copies: aged(range(60, 24)),
    kept: '0 24 48 72 96 120 144 240 408',
  },
  'days and weeks without a copy are not counted': {
    copies: aged(range(12, 240)),
    kept: '0 240 480 720 960 1200 1440',
  },
  'three of those made before data went and the first of that day, beside the others': {
    copies: [...aged(range(5, 1)), ...aged([0, 1, 2, 3, 4, 24], 'before')],
    kept: '0 1 2 before0 before1 before2 before4',
  },
  'of another workplace only the newest few': {
    copies: [...aged([0]), ...aged(range(5, 24), 'quit', 'other'), ...aged(range(5, 24), 'before', 'other')],
    kept: '0 quit0 quit24 before0 before24 before48',
  },
  'two that a wrong clock dated ahead, beside all that the present clock counts': {
    copies: [...aged([-72, -60, -48, -25]), ...aged([-23, 0, 1, 2, 3])],
    kept: '-72 -60 -23 0 1',
  },
}

for (const [name, { copies, kept }] of Object.entries(cases)) {
  test(`what stays: ${name}`, () => {
    // The copies go in oldest first, so `keepers` has to sort them itself. Both sides are then
    // sorted as text, because only which ids stay matters, not their order.
    const ids = [...keepers(copies.toReversed(), NOW, 'here')].map((id) => id.replace('daily', ''))
    assert.deepEqual(ids.sort(), kept.split(' ').sort())
  })
}

test('over the limit the oldest go first, but never the last two of this workplace nor the last before one was left', () => {
  // Eight copies of 10 bytes make 80, so a limit of 79 costs one copy, and 20 bytes taken
  // elsewhere cost two. At limit 0 daily1, daily2 and before3 still stay, which leaves 30 bytes
  // over the limit.
  const copies = [...aged([1, 2, 5, 9]), ...aged([3, 8], 'before', 'other'), ...aged([4, 7], 'quit', 'other')]
  const gone = (limit: number, taken = 0) => overLimit(copies, limit, taken, 'here').join(' ')
  assert.equal(gone(80), '')
  assert.equal(gone(79), 'daily9')
  assert.equal(gone(80, 20), 'daily9 before8')
  assert.equal(gone(0), 'daily9 before8 quit7 daily5 quit4')
  // As the only one of its group this copy is protected despite its age, so the list of those that
  // go stays the same.
  const left = aged([99], 'before', 'left long ago')
  assert.deepEqual(overLimit([...copies, ...left], 0, 0, 'here').join(' '), gone(0))
})

test('the copies take a fifth of what the disk could give them, and 4 GiB at most', () => {
  const GIB = 1024 ** 3
  // 9 GiB free and 1 in use give 10 / 5 = 2; 901 / 5 would be 180 and is capped; an unknown free
  // space gives the cap.
  assert.deepEqual(
    [sizeLimit(9 * GIB, GIB), sizeLimit(900 * GIB, GIB), sizeLimit(null, 0)],
    [2 * GIB, 4 * GIB, 4 * GIB],
  )
})
