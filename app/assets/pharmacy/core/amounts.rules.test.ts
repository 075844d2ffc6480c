/*
 * Checks four pure rules by comparing their results with tables of inputs: amounts as typed, what
 * a total consists of, months in words, and the sex found for a person. No state passes between
 * the tests, so they can run in any order. Where a table is looped over, each entry is asserted by
 * itself.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { breakdown, monthAndYear } from './breakdown.rules.ts'
import { grouped, moveSelection } from './money-fields.rules.ts'
import { sexOf } from './people.rules.ts'

test('typed amounts are grouped, and the caret stays behind its digit', () => {
  const cases: [typed: string, text: string][] = [
    ['1500', '1,500'],
    ['٢٥٠٠', '2,500'],
    ['007', '7'],
    ['000', '0'],
    ['12.5', '12.5'],
    ['12٫5', '12٫5'],
    ['12,34567 IQD', '1,234,567'],
    ['abc', ''],
  ]
  for (const [typed, text] of cases) assert.equal(grouped(typed), text)

  // In "1,5000" the caret at 3 has two digits before it; the text becomes "15,000", where two
  // digits end at 2.
  const carets: [typed: string, caret: number, after: number][] = [
    ['1500', 4, 5],
    ['1,5000', 3, 2],
    ['0012', 3, 1],
    ['1234567', 1, 1],
  ]
  for (const [typed, caret, after] of carets) {
    const moved = moveSelection(typed, grouped(typed), { start: caret, end: caret })
    assert.deepEqual(moved, { start: after, end: after }, typed)
  }
  assert.deepEqual(moveSelection('1500', '1,500', { start: 0, end: 4 }), { start: 0, end: 5 })
})

test('what a total consists of', () => {
  const paid = (cash: unknown, total?: number, zeros = false) =>
    breakdown(
      [
        [['نقد', 'cash'], cash],
        ['card', 0],
      ],
      total,
      { zeros },
      'en',
    )
  assert.equal(paid(5000, 7000), 'cash 5,000 · other 2,000')
  assert.equal(paid(5000, 4250), 'cash 5,000 · other −750')
  // The open 0.2 rounds to 0, so no "other" appears.
  assert.equal(paid(-5000.2, -5000), 'cash −5,000')
  assert.equal(paid('x', undefined, true), 'cash 0 · card 0')
})

test('months in words', () => {
  const cases = { '2026-11': 'Nov 2026', '2026-11-09': 'Nov 2026', '11/2026': 'Nov 2026', '2026': '—', '13/2026': '—' }
  for (const [text, words] of Object.entries(cases)) assert.equal(monthAndYear(text, 'en'), words)
  assert.equal(monthAndYear(new Date(2026, 10, 9), 'ar'), 'تشرين الثاني 2026')
})

test('the first list that knows a person’s sex decides', () => {
  const lists = [
    () => [
      { id: 'a', name: ['سلمى', 'Salma'] as const },
      { id: 'b', sex: 'm' },
    ],
    () => {
      throw new Error('not readable')
    },
    () => [
      { name: 'سلمى', sex: 'f' },
      { id: 'b', sex: 'f' },
    ],
  ]
  // Salma has no sex in the first list, the second throws, and the third answers "f". "b" stays
  // "m" because the first list already knew. Unknown and undefined give "m".
  const answers = ['سلمى', ['سلمى', 'Salma'], 'b', 'nobody', undefined, { id: 'x', name: 'سلمى' }, { sex: 'f' }]
  assert.deepEqual(
    answers.map((somebody) => sexOf(somebody as string, lists as Parameters<typeof sexOf>[1])),
    ['f', 'f', 'm', 'm', 'm', 'f', 'f'],
  )
})
