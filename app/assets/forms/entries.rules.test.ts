/*
 * Runs `readEntry` over a table of field settings and typed entries, and compares the value and
 * the English reason it gives. The cases cover Arabic digits, empty entries, limits and unreadable
 * input. The day is fixed, so the results don't depend on when the test runs.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type Field, readEntry } from './entries.rules.ts'

test('what is typed is read, or refused with its reason', () => {
  const label = ['مبلغ', 'Amount'] as const
  // A case without a fourth item expects no fault at all.
  const cases: [field: Partial<Field>, typed: string | boolean, value: unknown, fault?: string][] = [
    [{ kind: 'money' }, ' ١٢٬٥٠٠ ', 12_500],
    [{ kind: 'money' }, '', 0],
    [{ kind: 'money' }, '12.5', Number.NaN, 'Type a whole number, without a fraction'],
    [{ kind: 'whole' }, 'two', Number.NaN, 'Type a whole number, without a fraction'],
    [{ kind: 'money', required: true }, '0', 0, '“Amount” is required'],
    [{ kind: 'money', required: true, min: 0 }, '0', 0],
    [{ kind: 'money', required: ['أدخل', 'Enter it'], min: 0 }, ' ', 0, 'Enter it'],
    [{ kind: 'whole', min: 2 }, '1', 1, 'Amount: at least 2'],
    [{ kind: 'whole', min: 2 }, '', 0],
    [{ kind: 'date' }, '9/11/2026', '2026-11-09'],
    [{ kind: 'date' }, '31/2/2026', '', 'Write the date like 25/03/2026'],
    [{ kind: 'date', max: '2026-11-09' }, '10/11/2026', '2026-11-10', 'Amount: not after 09/11/2026'],
    [{ kind: 'date', max: '2026-11-09', wrong: ['لا', 'Not yet'] }, '10/11/2026', '2026-11-10', 'Not yet'],
    [{ kind: 'month' }, '٠٥/٢٧', '2027-05'],
    [{ kind: 'month' }, '5 - 2027', '2027-05'],
    [{ kind: 'month' }, '13/27', '', 'Enter the expiry as MM/YY, for example 05/27'],
    [{ kind: 'select', required: true }, '', '', '“Amount” is required'],
    [{ kind: 'tick', required: true }, false, false, '“Amount” is required'],
    [{ kind: 'text' }, ' a  b ', 'a  b'],
  ]
  for (const [field, typed, value, fault] of cases) {
    // The case's own kind comes last and so replaces 'text'. Months count from 0, so this is 9
    // November 2026.
    const entry = readEntry({ kind: 'text', label, ...field }, typed, new Date(2026, 10, 9))
    // Strict `deepEqual` takes NaN as equal to NaN, which the unreadable numbers need.
    assert.deepEqual([entry.value, entry.fault?.[1]], [value, fault], `${field.kind} ${typed}`)
  }
})
