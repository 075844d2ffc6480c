/*
 * Runs tables of inputs through the day rules and compares each result with the expected text,
 * number or place. All of it is plain calculation, so no browser is needed. One fixed day serves
 * as now, which keeps entries without a year and the November checks the same whenever the tests
 * run.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { daysOfKey, monthOf, moveMonths, placeCalendar, readDay, writeDay } from './calendar.rules.ts'

/**
 * Months count from 0 here, so 10 is November: this is Monday, 9 November 2026.
 */
const today = new Date(2026, 10, 9)

test('a day is read as people type it', () => {
  // Without a year an entry takes 2026 from the fixed day, which is no leap year: 29/2 is
  // impossible, while 29/2/2028 is a day.
  const cases: [typed: string, read: string | undefined][] = [
    ['05/03/2026', '05/03/2026'],
    ['1-3-2026', '01/03/2026'],
    [' 5 / 3 ', '05/03/2026'],
    ['٥/٣', '05/03/2026'],
    ['\u200f۰۵/۰۳/۲۰۲۵\u200f', '05/03/2025'],
    ['29/2/2028', '29/02/2028'],
    ['29/2', 'impossible'],
    ['31/02/2026', 'impossible'],
    ['5/13/2026', 'impossible'],
    ['5/3/0026', 'impossible'],
    ['01/03/26', 'unreadable'],
    ['5', 'unreadable'],
    ['1/3/20261', 'unreadable'],
    ['tomorrow', 'unreadable'],
    ['  ', undefined],
  ]
  for (const [typed, read] of cases) {
    const day = readDay(typed, today)
    // A Date is written out first, so that days and refusals compare as plain text.
    assert.equal(day instanceof Date ? writeDay(day) : day, read, typed)
  }
})

test('another month has the same day, or its last one', () => {
  const cases: [from: [number, number, number], months: number, to: string][] = [
    [[2026, 3, 31], -1, '28/02/2026'],
    [[2026, 1, 31], 1, '28/02/2026'],
    [[2028, 1, 31], 1, '29/02/2028'],
    [[2026, 12, 9], 1, '09/01/2027'],
    [[2026, 1, 31], -1, '31/12/2025'],
  ]
  for (const [[year, month, date], months, to] of cases) {
    assert.equal(writeDay(moveMonths(new Date(year, month - 1, date), months)), to)
  }
})

test('arrow keys move the way they point', () => {
  const keys = ['ArrowRight', 'ArrowLeft', 'ArrowUp', 'ArrowDown', 'Home']
  assert.deepEqual(
    keys.map((key) => daysOfKey(key, 'en')),
    [1, -1, -7, 7, undefined],
  )
  assert.deepEqual(
    keys.map((key) => daysOfKey(key, 'ar')),
    [-1, 1, -7, 7, undefined],
  )
})

test('a month begins under its weekday, Saturday first', () => {
  // The empty cells are (getDay() + 1) % 7: a Friday is 5, which gives 6, and a Saturday is 6,
  // which gives 0.
  const cases: [month: number, empty: number, days: number][] = [
    [8, 0, 31], // 1 August 2026 is a Saturday
    [5, 6, 31], // 1 May 2026 is a Friday
    [2, 1, 28],
  ]
  for (const [month, empty, days] of cases) {
    const shown = monthOf(new Date(2026, month - 1, 20), 'en')
    assert.deepEqual([shown.empty, shown.days.length], [empty, days])
  }
  const november = monthOf(today, 'ar')
  assert.equal(november.title, 'تشرين الثاني 2026')
  assert.equal(november.days[8]?.label, 'الاثنين، 9 تشرين الثاني 2026')
  assert.equal(monthOf(today, 'en').days[8]?.label, 'Monday, 9 November 2026')
  assert.deepEqual(
    november.days.filter((day) => day.isWeekend).map(({ day }) => day.getDate()),
    [6, 7, 13, 14, 20, 21, 27, 28],
  )
})

test('the calendar stands below its field, or above it, and never outside the window', () => {
  const page = { width: 1000, height: 600 }
  const calendar = { width: 230, height: 300 }
  const cases: [left: number, top: number, language: 'ar' | 'en', place: [left: number, top: number]][] = [
    [100, 100, 'en', [100, 138]],
    [100, 100, 'ar', [20, 138]],
    [900, 100, 'en', [762, 138]],
    [10, 100, 'ar', [8, 138]],
    [100, 400, 'en', [100, 96]],
    [100, 270, 'en', [100, 8]],
  ]
  // The field is 150 wide and 34 high, so below it means 100 + 34 + 4 = 138. With top 270 the
  // calendar would end at 608, past 592, and above the field it would start at -34, so it is held
  // at the edge, 8.
  for (const [left, top, language, place] of cases) {
    const found = placeCalendar({ left, top, right: left + 150, bottom: top + 34 }, calendar, page, language)
    assert.deepEqual([found.left, found.top], place)
  }
})
