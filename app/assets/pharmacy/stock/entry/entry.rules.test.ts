/*
 * Checks the rules behind the delivery table without a page: reading an expiry, suggesting a
 * price, finding faults and taking rows into stock. `open` builds items, prices and journal around
 * a fixed day and takes in one known item, and `row` fills in what a case leaves out. Most cases
 * then go through `plan(...).apply()`, which changes the same `P` that the assertions read.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createDrugList } from '../../../drugs/drug-list.rules.ts'
import { createClock } from '../../core/clock.ts'
import { createJournal } from '../../counter/journal.rules.ts'
import { createItems } from '../items.rules.ts'
import { createNewItems } from '../new-item.rules.ts'
import { createSalePrices } from '../sale-prices.rules.ts'
import { createEntry, type EntryRow } from './entry.rules.ts'
import { helpExpiry, isWrongExpiry, readExpiry, type Typing } from './expiry.rules.ts'

test('an expiry is read however it is typed or pasted', () => {
  // Feeds the helped text back in with each further key, as a field does: "5" gives "05/", then
  // "2" gives "05/2".
  const type = (keys: string) => [...keys].reduce((text, key) => helpExpiry(text + key), '')
  const typed: [keys: string, text: string][] = [
    ['5', '05/'],
    ['527', '05/27'],
    ['1', '1'],
    ['12', '12/'],
    ['1/27', '01/27'],
    ['13', '13'],
    ['٠٥٢٧', '05/27'],
    ['05/2027', '05/27'],
    ['5/2031', '05/31'],
    ['05279', '05/27'],
  ]
  for (const [keys, text] of typed) assert.equal(type(keys), text, `typed ${keys}`)
  // These arrive as a whole. While deleting, "05" gets no slash back, or Backspace could never get
  // past it.
  const others: [from: string, text: string, typing: Typing][] = [
    ['5-2027', '05/27', { isPaste: true }],
    ['٠٥/٢٠٢٧', '05/27', { isPaste: true }],
    ['05/1999', '05/1999', { isPaste: true }],
    ['05', '05', { isDeleting: true }],
  ]
  for (const [from, text, typing] of others) assert.equal(helpExpiry(from, typing), text, from)
  assert.deepEqual(['05/27', '05/2027', '13/27'].map(readExpiry), ['2027-05', undefined, undefined])
  // With `false` an entry that more keys can still complete isn't wrong yet: "05/202" may go on,
  // while "13" can't become a month.
  assert.deepEqual(
    ['13', '05/1999', '05/', '05/202'].map((text) => isWrongExpiry(text, false)),
    [true, true, false, false],
  )
})

function open(off: string[] = []) {
  const day = new Date(2026, 10, 9)
  const clock = createClock({ real: true, day, now: () => day, ms: () => day.getTime(), min: () => 0 })
  const items = createItems({ db: createDrugList(() => 'en'), clock, language: () => 'en' })
  const journal = createJournal({ clock, by: () => ['', ''] })
  const prices = createSalePrices({ here: 'main', isSample: false })
  const newItems = createNewItems({ items, prices, clock, log: journal.log })
  // Taken in through the same `takeIn` that `plan` uses; `apply` answers with the ids. At a cost
  // of 4000 a pack sells for 5000.
  const [known = ''] = newItems.takeIn([{ brand: 'Zarolin', category: 'gi', cost: 4000, strips: 2 }]).apply()
  const entry = createEntry({ items, prices, newItems, isOn: (field) => !off.includes(field) })
  return { ...entry, P: items.P, journal, known, items }
}

const row = (more: Partial<EntryRow>): EntryRow => ({
  no: 'R-1',
  name: 'Amrol',
  bc: '',
  cat: 'gi',
  exp: '05/28',
  ...more,
})

test('the suggested price follows what a pack really costs', () => {
  const { suggested, known, P } = open()
  // Ten packs at 6000 with 2 free ones cost 60000 / 12 = 5000 each, hence 6250 and not 7500. For a
  // known item, free packs alone leave the price at 5000.
  const cases: [row: Partial<EntryRow>, price: number | undefined][] = [
    [{}, undefined],
    [{ q: 10, cost: 6000 }, 7500],
    [{ q: 10, bonus: 2, cost: 6000 }, 6250],
    [{ q: 0, bonus: 2, cost: 6000 }, undefined],
    [{ id: known, q: 1, cost: 4000 }, 5000],
    [{ id: known, q: 1, cost: 2000 }, 2500],
    [{ id: known, q: 0, bonus: 3 }, 5000],
    [{ id: known, bonus: 3, cost: 2000 }, 5000],
  ]
  for (const [fields, price] of cases) assert.equal(suggested(row(fields)), price, JSON.stringify(fields))
  // A pack price marked as set by hand stays, although a cost of 2000 would suggest 2500.
  Object.assign(P[known] ?? {}, { man: { pack: true } })
  assert.equal(suggested(row({ id: known, q: 1, cost: 2000 })), 5000)
})

test('what is wrong is told at its field, and the rest of the delivery comes in at once', () => {
  const { plan, known, P, journal, items, notInStock } = open()
  const good = { q: 10, bonus: 2, cost: 6000 }
  // Each row has one thing wrong at most, named by its field. The 1001 strips pass `faultOf` and
  // are refused by `takeIn`, so that case also covers how `plan` maps a refusal back to its row.
  const cases: [row: Partial<EntryRow>, field: string | undefined][] = [
    [{ ...good, id: known }, undefined],
    [{ ...good, id: 'gone' }, 'q'],
    [{ ...good, name: ' ' }, 'name'],
    [{ ...good, isTyped: true, bc: '12' }, 'bc'],
    [{ ...good, cat: '' }, 'cat'],
    [{}, 'q'],
    [{ q: 1 }, 'cost'],
    [{ ...good, exp: '05/202' }, 'exp'],
    [{ ...good, exp: '05/20' }, 'exp'],
    [{ ...good, exp: '05/20', confirmed: '2020-05' }, undefined],
    [{ bonus: 1 }, 'price'],
    [{ bonus: 1, price: 3000 }, undefined],
    [{ ...good, price: 5000, floor: 6000 }, 'floor'],
    [{ ...good, strips: 1001 }, 'strips'],
  ]
  // Every row needs its own number, since `notInStock` tells by it which ones have arrived.
  const rows = cases.map(([fields], place) => row({ no: `R-${place}`, ...fields }))
  const { faults, taken, apply } = plan(rows)
  assert.deepEqual(
    faults.map((fault) => fault?.field),
    cases.map(([, field]) => field),
  )
  // Ids come in the order of the rows taken: the known item, the confirmed expired one, then the
  // free pack.
  const [, , free = ''] = apply()
  assert.equal(taken.length, 3)
  const { buy, cost, price, priceS, b } = P[known] ?? assert.fail()
  // `buy` keeps the invoice's 6000 while `cost` is spread over the bonus. 12 packs of 2 strips
  // make a batch of 24.
  assert.deepEqual(
    [buy, cost, price, priceS, b],
    [6000, 5000, 6250, 3500, [{ no: 'R-0', exp: '2028-05', q: 24, cost: 5000 }]],
  )
  assert.deepEqual([P[free]?.price, P[free]?.priceS, P[free]?.cost, items.packs(free)], [3000, 0, 0, 1])
  assert.equal(journal.EVENTS.length, 3)
  assert.deepEqual(
    notInStock(rows),
    rows.filter((one) => !taken.includes(one)),
    'never twice',
  )
})

test('a kept pack price leaves neither strips nor wholesale under their new cost', () => {
  const { plan, known, P } = open()
  // The pack price equals the old one, but the cost rises from 4000 to 4800, so strip and
  // wholesale prices are worked out anew; half a pack now costs 2400.
  plan([row({ id: known, q: 1, cost: 4800, price: 5000 })]).apply()
  const { price, priceS = 0, price2 = 0 } = P[known] ?? assert.fail()
  assert.deepEqual([price, priceS >= 2400, price2 >= 4800], [5000, true, true])
})

test('a column that is switched off is not read', () => {
  const { plan, P } = open(['strips', 'loc', 'whole', 'floor', 'min'])
  const more = { strips: 5, loc: 'A-1', whole: 1, floor: 9_999_999, min: 7 }
  const [cheap = ''] = plan([row({ q: 1, cost: 4000, price: 4250 })]).apply()
  assert.equal(P[cheap]?.price2, 4250, 'wholesale is never above the pack')
  // The same fields that would set strips, shelf, wholesale, floor and minimum are filled here,
  // yet the item gets the defaults, as `isOn` answers no for them.
  const [id = ''] = plan([row({ q: 1, cost: 4000, ...more })]).apply()
  const { strips, loc, price2, discountFloor, min } = P[id] ?? assert.fail()
  assert.deepEqual([strips, loc, price2, discountFloor, min], [1, '—', 4500, undefined, 1])
})
