/*
 * Checks the calendar's wording, the report periods and one account's day figures against fixed
 * expected values. The first two tests use a clock that stands still, so an offset such as -1
 * counts from a known today. The third opens a pharmacy from a fixture and adds invoices, a return
 * and a past day while the day records already exist. Its steps build on each other: later totals
 * rest on invoices pushed earlier, and the past day copies one of them.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { CustomerReturn } from '../branches/branch-record.rules.ts'
import { createClock } from '../core/clock.ts'
import type { Invoice, SoldLine, SoldRecord } from '../counter/invoice.rules.ts'
import { openPharmacy } from '../tills/shifts.fixture.ts'
import { createCalendar } from './calendar.rules.ts'
import { createDayRecords } from './day-records.rules.ts'
import { createPeriods } from './periods.rules.ts'

/**
 * One date serves as both the day and the present moment, so results don't depend on when the
 * tests run. The 600 minutes stand for 10:00.
 */
const clockOf = (day: Date) => createClock({ real: true, day, now: () => day, ms: () => 0, min: () => 600 })

test('days and spans as reports name them, also across a year’s end', () => {
  const { kOf, dmw, dayName, dLong, spanTxt } = createCalendar({
    clock: clockOf(new Date(2026, 10, 9)),
    language: () => 'en',
  })
  const spans = ['2026-11-03 2026-11-09', '2026-10-28 2026-11-09', '2025-12-28 2026-01-02', '2025-03-01 2025-03-01']
  // Both dates of a pair become offsets from 9 November 2026. The years appear once a span crosses
  // a year's end, and a pair of equal dates reads as one day with its weekday.
  assert.deepEqual(
    spans.map((days) => spanTxt(days.split(' ').map(kOf) as [number, number])),
    ['3–9 November', '28 October – 9 November', '28 December – 2 January (2025–2026)', 'Sat 1 March 2025'],
  )
  assert.deepEqual([0, -1, -2].map(dayName), ['Today', 'Yesterday', 'Sat'])
  assert.deepEqual([dmw(kOf('2025-12-28')), dLong(0)], ['28 Dec 2025', '9 November'])
})

test('periods, what they are compared with, and how far back records go', () => {
  const book = { ver: 0, all: [] as { d: string; seed?: 1 }[] }
  const periodsOn = (day: Date) => {
    const clock = clockOf(day)
    const { iso } = createCalendar({ clock, language: () => 'en' })
    const periods = createPeriods({ clock, book: book as never })
    const days = (range: readonly [number, number] | null) => range?.map(iso).join(' ')
    return { ...periods, days }
  }
  // On 1 January the month and quarter both start today, so MS is 0 and the last quarter must roll
  // back into October 2026.
  const { perRange, perPrev, days, MS } = periodsOn(new Date(2027, 0, 1))
  assert.equal(MS, 0)
  assert.equal(days(perRange('lastq')), '2026-10-01 2026-12-31')
  assert.equal(days(perPrev('lastq', perRange('lastq') ?? [0, 0])), '2026-07-01 2026-09-30')
  assert.equal(days(perRange('lastm')), '2026-12-01 2026-12-31')
  const later = periodsOn(new Date(2026, 10, 9))
  // 1 October to 9 November is 40 days, so the comparison takes 40 days from 1 July and ends on 9
  // August, not at the quarter's end.
  assert.equal(later.days(later.perPrev('quarter', later.perRange('quarter') ?? [0, 0])), '2026-07-01 2026-08-09')

  // A seeded entry doesn't count as a record, so the reach stays at its usual -59 and the first
  // day is today.
  book.all = [{ d: '2020-01-01', seed: 1 }]
  assert.deepEqual([later.histK(), later.firstK()], [-59, 0])
  for (const [first, reach, start] of [
    ['2026-10-30', -59, -10],
    ['2020-11-09', -1830, -2191],
  ] as const) {
    // The first entry is remembered for each book version, so replacing the entries shows only
    // once ver goes up. An entry 10 days old leaves the reach at -59; one 2191 days old is capped
    // at -1830 for histK but not for firstK.
    book.all = [{ d: first }]
    book.ver++
    assert.deepEqual([later.histK(), later.firstK()], [reach, start])
  }
})

const line = (id: string, rev: number): SoldLine => ({ id, u: 1, q: 1, unit: 'pack', rev, g: rev, cost: rev / 2 })

/**
 * Builds only the fields these checks need, hence the cast. The total is the sum of the lines'
 * rev, and cashIn is the part paid in cash: 1000 of a mixed 3000 leaves 2000 for the card.
 */
function invoice(no: string, who: string, pay: Invoice['pay'], cashIn: number, lines: SoldLine[]): Invoice {
  const total = lines.reduce((sum, { rev }) => sum + rev, 0)
  const sold = { no, who, pay, total, cashIn, lines, other: [], dev: 'D2', disc: 250 } as unknown as SoldRecord
  return { no, pay, total, items: lines.length, time: '10:15', sold }
}

test('an account’s day, by seller, till, category and way of paying', () => {
  const pharmacy = openPharmacy({ real: true })
  const { tills, branches, devices, clock } = pharmacy
  const past = new Map<string, Invoice[]>()
  const categories: Record<string, string> = { a: 'pain', b: 'gi' }
  const days = createDayRecords({
    ...{ clock, branches, devices, language: () => 'en' },
    days: { past, invV: () => 0 },
    items: { P: new Proxy({}, { get: (_, id: string) => ({ cat: categories[id] }) }) } as never,
    // The seller "gone" is missing from the team, so those sales must land under the others.
    team: () => [{ pid: 'noor', name: ['نور', 'Noor'], on: 1 }],
    who: { whoId: () => 'noor', whoName: () => ['نور', 'Noor'] },
    session: () => ({ who: 'noor', since: '08:00' }),
  })
  // Reading the empty day first shows that the same call later picks up invoices pushed in
  // between.
  assert.deepEqual(days.rec('main', 0).s, 0)

  tills.INVOICES.push(
    invoice('INV-2611-0003', 'noor', 'cash', 3000, [line('a', 2000), line('b', 1000)]),
    invoice('INV-2611-0002', 'gone', 'mixed', 1000, [line('a', 2000), line('b', 1000)]),
    invoice('INV-2611-0001', 'noor', 'mixed', 500, [line('a', 2000)]),
    { no: 'INV-2611-0000', pay: 'credit', total: 700, items: 1 },
  )
  branches.MAIN.ret.push({ date: '09/11/2026', amt: 500, who: 'noor', by: ['', ''] } as unknown as CustomerReturn)
  const day = days.rec('main', 0)
  // Cash is 3000 + 1000 + 500, card 2000 + 1500, credit 700. The return of 500 doesn't lower the
  // sales; it appears in the seller's ret below.
  assert.deepEqual([day.s, day.n, day.pay], [8700, 4, { cash: 4500, card: 3500, credit: 700 }])
  assert.deepEqual(
    day.by.map(({ name, s, n, ret, discN }) => [name[1], s, n, ret, discN]),
    [
      ['Noor', 5000, 2, 500, 2],
      ['Others (not listed now)', 3700, 2, 0, 1],
    ],
  )
  // The credit invoice has no lines to take a category from, so its 700 goes under "~".
  assert.deepEqual([day.cat.pain?.rev, day.cat.gi?.rev, day.cat['~']?.rev], [6000, 2000, 700])
  // The credit invoice has no time either, yet the hours must still add up to the day's sales.
  assert.equal(
    day.hrs.reduce((sum, hour) => sum + hour, 0),
    day.s,
  )
  assert.deepEqual(
    day.dev.map(({ id, s }) => [id, s]),
    [
      ['D1', 0],
      ['D2', 8700],
    ],
  )
  const val = (filter: object) => days.val(day, filter)
  // With cash added to the filter below, the first invoice gives its 2000 of pain and the third
  // its 500 in cash, together 2500. The second is left out with its 2000. The cost becomes NaN,
  // which strict deepEqual treats as equal to NaN.
  assert.deepEqual(val({ cat: 'pain' }), [6000, 3, 3000, 0, 0])
  // Of the invoice with two categories nobody can say which was paid in cash.
  assert.deepEqual(val({ cat: 'pain', pay: 'cash' }), [2500, 2, Number.NaN, 1, 2000])
  assert.deepEqual(val({ dev: 'elsewhere' }), [0, 0, 0, 0, 0])

  // The copy carries a new number and lists a former one in was, by which invFind must still find
  // it. An empty number finds nothing.
  past.set('2026-11-08', [{ ...(tills.INVOICES[0] as Invoice), no: 'INV-2611-0010', was: ['INV-2611-0009'] }])
  assert.deepEqual(
    days.series(['main', 'east'], [-1, 0]).map(({ k, s, n }) => [k, s, n]),
    [
      [-1, 3000, 1],
      [0, 8700, 4],
    ],
  )
  assert.deepEqual([days.invFind('INV-2611-0009')?.k, days.invFind('')], [-1, null])
  assert.deepEqual(
    days.soldToday('main', 'b').map(({ no }) => no),
    ['INV-2611-0003', 'INV-2611-0002'],
  )
})
