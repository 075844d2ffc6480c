/*
 * Checks the wording rules against tables of input and expected text, run by Node's own test
 * runner. The functions are called directly, with language and today passed in, so no page is
 * needed. A table's loop stops at its first wrong row, and the rows after it stay unchecked until
 * that one passes.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type Day, daysFrom, toDate, when } from './dates.rules.ts'
import { count, NOUNS } from './nouns.rules.ts'
import { money, num, numBad, parseN } from './numbers.rules.ts'
import { hit } from './search.rules.ts'

/**
 * Months count from 0, so this is 9 November 2026. The day counts and the years left out below
 * depend on it.
 */
const today = new Date(2026, 10, 9)

test('a typed number is read as the person meant it', () => {
  // A third member marks a fraction that parseN drops. "1.250" is grouped thousands, but "0.500"
  // is a fraction, because a group can't begin with 0.
  const cases: [typed: unknown, read: number, fraction?: true][] = [
    ['١٬٢٥٠', 1250],
    ['۱۲۵۰', 1250],
    ['1,250 د.ع', 1250],
    ['1.250', 1250],
    ['12.500.000', 12_500_000],
    ['12.5', 12, true],
    ['١٢٫٥', 12, true],
    ['12.0', 12],
    ['0.500', 0, true],
    ['\u2067٢٬٠٠٠\u2069', 2000],
    ['1.2.3', 1, true],
    ['.5', 5],
    ['none', 0],
    [undefined, 0],
  ]
  for (const [typed, read, fraction = false] of cases) {
    assert.deepEqual([parseN(typed), numBad(typed)], [read, fraction], String(typed))
  }
})

test('numbers and money', () => {
  // Math.round takes halves upwards, so -2.5 becomes -2, and the -0 from -0.4 loses its sign.
  assert.deepEqual([2.5, -2.5, -0.4, 1234567, 'x'].map(num), ['3', '-2', '0', '1,234,567', '0'])
  // Money rounds halves away from zero, so the same -2.5 gives -3 here.
  assert.equal(money(-2.5, 'ar'), '\u200e-3 د.ع')
  assert.equal(money(1234567, 'en'), 'IQD 1,234,567')
})

test('a number and its noun agree', () => {
  // 102 and 1111 show that the last two digits decide, and -2 that the dual is for positive 2
  // alone.
  const cases: [n: number, ar: string, en: string][] = [
    [0, '0 يوم', '0 days'],
    [1, 'يوم واحد', '1 day'],
    [2, 'يومان', '2 days'],
    [10, '10 أيام', '10 days'],
    [11, '11 يوماً', '11 days'],
    [102, '102 يوم', '102 days'],
    [103, '103 أيام', '103 days'],
    [1111, '1,111 يوماً', '1,111 days'],
    [-2, '\u200e-2 أيام', '-2 days'],
  ]
  for (const [n, ar, en] of cases) {
    assert.deepEqual([count(n, NOUNS.day, 'ar'), count(n, NOUNS.day, 'en')], [ar, en])
  }
  assert.equal(count(1, NOUNS.visit, 'ar'), 'زيارة واحدة')
  assert.equal(count(2, NOUNS.item, 'ar', { bare: true }), 'دواءان')
  assert.equal(count(1500, undefined, 'ar'), '1,500')
})

test('days', () => {
  // Undefined stands for text that names no day. "1/1/0085" is one, since Date turns the year 85
  // into 1985 and dayOf notices the difference.
  const cases: [day: Day, days: number | undefined, ar: string][] = [
    [0, 0, 'اليوم'],
    [-1, -1, '8 تشرين الثاني'],
    ['2026-11-09T23:59', 0, 'اليوم'],
    ['3/7', -129, '3 تموز'],
    ['31/12/2025', -313, '31 كانون الأول 2025'],
    ['30/2', undefined, '—'],
    ['\u200f٣/٧/٢٠٢٦', -129, '3 تموز'],
    ['1/1/85', undefined, '—'],
    ['1/1/0085', undefined, '—'],
    ['Ali', undefined, '—'],
    [null, undefined, '—'],
  ]
  for (const [day, days, ar] of cases) {
    // daysFrom answers 0 for no date as well as for today, so toDate is asked first to tell them
    // apart.
    assert.equal(toDate(day, today) && daysFrom(day, today), days, String(day))
    assert.equal(String(when(day, undefined, today, 'ar')), ar)
  }
  assert.equal(String(when(0, '10:40', today, 'ar')), '<span class="ltr">10:40</span>')
  assert.equal(String(when(1, '10:40', today, 'en')), '10 Nov <span class="ltr">10:40</span>')
})

test('a search finds an Arabic word however it is written', () => {
  // The last query is blank and becomes empty once normalised, which matches any text.
  for (const [text, query] of [
    ['أُسامة  الدّليمي', 'اسامه الدليمى'],
    ['مؤيّد', 'مويد'],
    ['Amoxil 500', '٥٠٠'],
    ['كريم علي', 'کریم علی'],
    ['0770 214 3390', '\u202a0770 214'],
    ['anything', ' '],
  ]) {
    assert.ok(hit(text, query), text)
  }
})
