/*
 * Checks how closed shifts become list lines, how they are searched and how they are summed up,
 * with plain objects in place of the clock, the tills and the people. A test builds a record with
 * `close`, hands it to the model that `closed` makes, and compares the answer with the expected
 * one. Lines are first flattened to short English texts, so that a case shows hours, till, person,
 * sales and count at a glance.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Pair } from '../../wording/pair.rules.ts'
import type { ClosedShift, Stretch } from '../branches/branch-record.rules.ts'
import { createClosedShifts, type ListedClose } from './closed-shifts.rules.ts'
import type { TillSpan } from './day-parts.rules.ts'

const NAMES: Record<string, Pair> = { noor: ['نور', 'Noor'], sinan: ['سنان', 'Sinan'], rafal: ['رفل', 'Rafal'] }
/**
 * The first till's name has a part after the dash, which the expected lines leave out: they say
 * "Till 1". This till, D1, is also the one whose count stands for a close without a `dev`.
 */
const tills = (['Till 1 — door', 'Till 2'] as const).map((name, i) => ({
  ...{ id: `D${i + 1}`, unit: 'main', name: [name, name] as Pair },
}))

const span = (dev: string, who: string, from: string, to?: string): TillSpan => ({
  dev,
  who,
  from,
  s: 10,
  n: 1,
  ...(to && { to }),
})
const stretch = (who: string, from: string, to: string): Stretch => ({ who, from, to, s: 10, n: 1 })

/**
 * Spans are given for day -1 alone. "Sun 8 Nov" is that day, since 8 - 9 = -1, so a sample close
 * gets them just when its date is read correctly.
 */
const closed = (real: boolean, spans: TillSpan[] = []) =>
  createClosedShifts({
    clock: { real },
    dayParts: { spansOf: (_branch, day) => (day === -1 ? spans : []) },
    devices: { tillsOf: () => tills, here: () => tills[0] as (typeof tills)[0] },
    who: { whoName: (who) => (typeof who === 'string' ? (NAMES[who] ?? [who, who]) : (who ?? ['—', '—'])) },
  })

/**
 * Short by 1,000 unless the fields say otherwise: 543,500 counted against 544,500 expected.
 */
const close = (fields: Partial<ClosedShift> = {}): ListedClose => ({
  br: 'main',
  v: {
    ...{ day: ['الأحد 8 تشرين الثاني', 'Sun 8 Nov'], hrs: '08:00 – 15:00', by: ['نور', 'Noor'] },
    ...{ sales: 100, exp: 544_500, cnt: 543_500, ...fields },
  },
})

test('a closed shift has a line for each stretch, and the count stands where the drawer was counted', () => {
  const own = [stretch('noor', '08:00', '11:00'), stretch('sinan', '11:00', '15:00')]
  // The last span starts at 15:00, just when the default shift ends, so that shift leaves it out.
  // Sinan's has no end and is closed at 15:00 by the shift itself.
  const onTwo = [
    span('D1', 'noor', '08:00', '11:00'),
    span('D2', 'rafal', '09:00', '14:00'),
    span('D1', 'sinan', '11:00'),
    span('D1', 'rafal', '15:00', '23:00'),
  ]
  // The 100 is what the whole shift sold. A line of one stretch among several would say 10.
  const whole = ['- Till 1 Noor 100 counted']
  // The midnight case takes the last two spans. "15:00 – 00:00" is read as ending at 24:00, so
  // Sinan's open span ends at 23:59, while Rafal's keeps its 23:00 and, as the last on Till 1,
  // carries the count.
  const cases: [name: string, real: boolean, spans: TillSpan[], fields: Partial<ClosedShift>, lines: string[]][] = [
    ['of an account, by one person', true, [], { dev: 'D2' }, ['- Till 2 Noor 100 counted']],
    [
      'with its own stretches',
      true,
      [],
      { dev: 'D2', st: own },
      ['08:00–11:00 Till 2 Noor 10 -', '11:00–15:00 Till 2 Sinan 10 counted'],
    ],
    [
      'of somebody who has left the pharmacy',
      true,
      [],
      { dev: 'D2', who: 'gone', st: [stretch('gone', '08:00', '15:00')] },
      ['- Till 2 Noor 100 counted'],
    ],
    [
      'of the sample, on two tills',
      false,
      onTwo,
      {},
      ['08:00–11:00 Till 1 Noor 10 -', '09:00–14:00 Till 2 Rafal 10 other', '11:00–15:00 Till 1 Sinan 10 counted'],
    ],
    [
      'until midnight',
      false,
      onTwo.slice(2),
      { hrs: '15:00 – 00:00' },
      ['11:00–23:59 Till 1 Sinan 10 -', '15:00–23:00 Till 1 Rafal 10 counted'],
    ],
    ['of a day that the sample doesn’t have', false, onTwo, { day: ['', 'Sun 1 Nov'] }, whole],
    ['without two times', false, onTwo, { hrs: 'all day' }, whole],
  ]
  for (const [name, real, spans, fields, lines] of cases) {
    const found = closed(real, spans).linesOf(close(fields))
    const texts = found.map(({ from, to, tills, by, sales, isCounted, isOther }) =>
      [
        from ? `${from}–${to}` : '-',
        tills.map(([, en]) => en),
        by[1],
        sales,
        isCounted ? 'counted' : isOther ? 'other' : '-',
      ].join(' '),
    )
    assert.deepEqual(texts, lines, name)
  }
})

test('closed shifts are found by day, person, till and outcome, and summed up whatever is asked for', () => {
  const { find, sumUp } = closed(true)
  const short = close({ dev: 'D2', st: [stretch('noor', '08:00', '11:00'), stretch('rafal', '11:00', '15:00')] })
  const exact = close({ cnt: 544_500, day: ['السبت', 'Sat 7 Nov'] })
  const all = [short, exact]
  // The search takes either language and ignores capitals and outer spaces. "sat" with "short"
  // finds nothing, because the Saturday close is exact: text and outcome must both fit.
  const cases: [typed: string, outcome: Parameters<typeof find>[2], found: ListedClose[]][] = [
    ['', 'all', all],
    [' RAFAL ', 'all', [short]],
    ['السبت', 'all', [exact]],
    ['till 2', 'all', [short]],
    ['', 'short', [short]],
    ['sat', 'short', []],
    ['', 'over', []],
  ]
  for (const [typed, outcome, found] of cases) assert.deepEqual(find(all, typed, outcome), found, `${typed} ${outcome}`)
  assert.deepEqual(sumUp(all), { n: 2, sales: 200, ok: 1, short: 1, over: 0, missing: 1000, surplus: 0 })
})
