/*
 * Wires the stock rules of one PC together in memory and checks them on new items, deliveries and
 * records from a second PC. Each test builds its own PCs with openPc, so no state passes from one
 * test to the next. Most wishes go through add, which plans first and applies only a plan that
 * isn't a refusal; the tests then read items, journal and prices directly. Where two PCs take
 * part, the published records are all that passes between them.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import fc from 'fast-check'
import { play } from '../../cloud/live/play.fixture.ts'
import { clean } from '../../cloud/live/screen.rules.ts'
import { createDrugList } from '../../drugs/drug-list.rules.ts'
import { createClock } from '../core/clock.ts'
import { createJournal } from '../counter/journal.rules.ts'
import { createBatchRecords } from './batch-records.rules.ts'
import { catalogueUnits } from './catalogue-units.rules.ts'
import { createCompanies } from './companies.rules.ts'
import { createItems } from './items.rules.ts'
import { createNewItems, MOST, type NewItem } from './new-item.rules.ts'
import { createSalePrices } from './sale-prices.rules.ts'
import { stockUnits } from './units.rules.ts'

/**
 * The clock stands still on 9 November 2026, as months count from 0, so the expiries used in the
 * tests lie ahead of it. Called without a device, two PCs bear the same name, like one PC before
 * and after a restart.
 */
function openPc(device = 'aaaaa') {
  const day = new Date(2026, 10, 9)
  const clock = createClock({ real: true, day, now: () => day, ms: () => day.getTime(), min: () => 0 })
  const items = createItems({ db: createDrugList(() => 'en'), clock, language: () => 'en' })
  const journal = createJournal({ clock, by: () => ['', ''] })
  const prices = createSalePrices({ here: 'main', isSample: false })
  const companies = createCompanies({ language: () => 'en', now: clock.ms })
  // The batches get the same items object as the new items below, so both work on the same records
  // in P.
  const batches = createBatchRecords({
    ...{ clock, items, runTag: () => `${device}run`, isShared: () => true, isManagerAccount: () => true },
  })
  // Where both sets of units had a key in common, the later one would win.
  const units = { ...catalogueUnits({ items, companies, prices }), ...stockUnits({ items, batches }) }
  const newItems = createNewItems({ items, prices, clock, log: journal.log })
  return { ...newItems, items, journal, prices, companies, pc: play(units, { device }) }
}

/**
 * A complete wish that tests change one field at a time. Its 2 strips per pack explain why 10
 * packs become 20 units further down.
 */
const syrup: NewItem = { brand: 'Zarolin', category: 'gi', cost: 4000, strips: 2 }

/** Answers the item's id, or why there is none. */
function add({ plan, apply }: ReturnType<typeof openPc>, wish: Partial<NewItem>) {
  const planned = plan({ ...syrup, ...wish })
  // A refusal goes back as an object and an id as a string, so callers tell them apart by typeof.
  // Nothing has been applied at this point.
  if ('refusal' in planned) return planned
  apply(planned)
  return planned.id
}

/**
 * Mixes tiny numbers, the limit itself and numbers up to twice the limit. For a limit of 1000 that
 * is 0–3, 0–1000, exactly 1000 and 0–2000, so both sides of the limit come up.
 */
const whole = (most: number) =>
  fc.oneof(fc.integer({ min: 0, max: 3 }), fc.nat(most), fc.constant(most), fc.nat(2 * most))

/**
 * Only brand, category and cost are in every wish; the other keys may be missing. Texts can be
 * empty, very long or hold control characters, so part of the wishes get refused.
 */
const wishes: fc.Arbitrary<NewItem> = fc.record(
  {
    brand: fc.string({ unit: 'grapheme', maxLength: 5000 }),
    generic: fc.tuple(fc.string(), fc.string()),
    strength: fc.string({ unit: 'binary' }),
    category: fc.constantFrom('gi', 'abx', 'g:Hormones "new"'),
    barcode: fc.string(),
    shelf: fc.string(),
    unit: fc.nat(12),
    form: fc.record({ form: fc.string(), route: fc.string() }),
    strips: whole(MOST.strips),
    min: whole(MOST.amount),
    cost: whole(MOST.amount),
    typed: fc.record({ pack: whole(MOST.amount), strip: whole(MOST.amount) }, { requiredKeys: [] }),
    opening: fc.record({ no: fc.string(), exp: fc.constant('2027-05'), packs: whole(MOST.units) }),
    ...{ controlled: fc.boolean(), cold: fc.boolean(), rx: fc.boolean() },
  },
  { requiredKeys: ['brand', 'category', 'cost'] },
)

test('whatever can be recorded of an item is there the next morning', () => {
  fc.assert(
    fc.property(wishes, (wish) => {
      const evening = openPc()
      const id = add(evening, wish)
      // Discards wishes that were refused, as they leave nothing to compare. It also narrows id to
      // a string for the lines below.
      fc.pre(typeof id === 'string')
      const records = evening.pc.publish()
      const morning = openPc()
      const outcomes = morning.pc.receive(records, null, 'load')
      // As a set this asks for two things: no record was turned away, and there was at least one,
      // since an empty list would give an empty set.
      assert.deepEqual(new Set(outcomes), new Set(['applied']))
      // What arrives is compared with the cleaned form of what was sent. The clone keeps the
      // evening's own record out of clean's reach.
      assert.deepEqual(morning.items.P[id], clean(structuredClone(evening.items.P[id])))
      assert.deepEqual(morning.items.DB.drug(id), clean(structuredClone(evening.items.DB.drug(id))))
    }),
  )
})

test('an item gets its prices, its first batch and its stock event together', () => {
  const pc = openPc()
  const { items, journal } = pc
  const id = add(pc, {
    opening: { no: 'E2214', exp: '2028-06', packs: 10 },
    typed: { whole: 4250 },
    barcode: '6291041500',
  })
  assert.ok(typeof id === 'string')
  const { price, priceS, price2, sup, man, b, min, loc } = items.P[id] ?? assert.fail()
  // The typed 4250 replaces the wholesale price alone, and man marks that one as set by hand; pack
  // and strip prices are still worked out.
  assert.deepEqual([price, priceS, price2, sup, man, min, loc], [5000, 2750, 4250, -1, { whole: true }, 1, '—'])
  // Batches count in strips: 10 packs of 2 make q 20, while the cost stays that of a pack.
  assert.deepEqual([b, items.packs(id)], [[{ no: 'E2214', exp: '2028-06', q: 20, cost: 4000 }], 10])
  assert.deepEqual(
    journal.EVENTS.map(({ type, packs, ref }) => [type, packs, ref]),
    [['receive', 10, 'E2214']],
  )
  assert.equal(items.items()[0]?.id, id)

  // The same brand again is no obstacle. With one strip per pack there is no strip price, and
  // without a barcode the item is given one of 13 digits that starts with 629.
  const single = add(pc, { strips: 1 })
  assert.ok(typeof single === 'string')
  assert.equal(items.P[single]?.priceS, 0)
  assert.match(items.P[single]?.bc ?? '', /^629\d{10}$/)
})

test('what can’t be recorded is refused at its field, with nothing changed', () => {
  const pc = openPc()
  add(pc, { barcode: '6291041500' })
  // Taken after the first item is in, so the comparison at the end covers its record as well as
  // the lengths of the lists.
  const before = JSON.stringify([pc.items.P, pc.items.DB.drugs.length, pc.journal.EVENTS])
  // Limits are tried one above: 1001 strips, or 1001 packs of 1000 strips. A brand of nothing but
  // brackets and blanks counts as missing.
  const cases: [wish: Partial<NewItem>, field: string, refusal: string][] = [
    [{ brand: ' <> ' }, 'brand', 'Enter the trade name'],
    [{ category: '' }, 'category', 'Choose the category'],
    [{ strips: 1001 }, 'strips', 'Strips per pack: at most 1,000'],
    [{ cost: 0 }, 'cost', 'Enter the purchase price'],
    [{ cost: 1e12 }, 'cost', 'Price: at most 1,000,000,000'],
    [{ barcode: '6291041500' }, 'barcode', 'This barcode already belongs to another item'],
    [{ strips: 1000, opening: { exp: '2027-05', packs: 1001 } }, 'packs', 'Quantity: at most 1,000'],
    [{ opening: { exp: '', packs: 1 } }, 'exp', 'Enter the expiry as MM/YY, for example 05/27'],
  ]
  for (const [wish, field, refusal] of cases) {
    const answer = add(pc, wish)
    // An accepted wish would answer a string, so the left side would be false and the case would
    // fail.
    assert.deepEqual(typeof answer === 'object' && [answer.field, answer.refusal[1]], [field, refusal])
  }
  assert.equal(JSON.stringify([pc.items.P, pc.items.DB.drugs.length, pc.journal.EVENTS]), before)
  // Marks the records directly, without a plan. P may hold undefined under an id, hence the check.
  for (const item of Object.values(pc.items.P)) if (item) item.deleted = true
  assert.equal(typeof add(pc, { barcode: '6291041500' }), 'string', 'a deleted item’s barcode is free')
})

test('a delivery is planned whole: what can’t come in is told in its row, the rest comes in at once', () => {
  const pc = openPc()
  const held = add(pc, { barcode: '6291041500', strips: 2 }) as string
  const more = { id: held, packs: 12, exp: '2028-06', cost: 5000, change: { buy: 6000, cost: 5000, price: 6250 } }
  // The second and third rows share a barcode that no item has yet, so the clash lies within the
  // delivery itself.
  const { refusals, apply } = pc.takeIn([
    more,
    { ...syrup, barcode: '62910415' },
    { ...syrup, barcode: '62910415' },
    { ...syrup, strips: 1001 },
    { ...syrup, cost: 0, isFree: true, typed: { pack: 3000 }, opening: { exp: '2028-06', packs: 1 } },
    { ...more, exp: '' },
    { ...more, id: 'gone' },
  ])
  const fields = refusals.map((one) => one?.field)
  // Refusals keep the place of their row, with undefined for a row that can come in.
  assert.deepEqual(fields, [undefined, undefined, 'barcode', 'strips', undefined, 'exp', 'packs'])
  // Planning alone has moved no stock.
  assert.equal(pc.items.packs(held), 0)
  // The ids come back for accepted rows only, without gaps: rows 0, 1 and 4 came in, so the third
  // id is that of the free item.
  const [, , free = ''] = apply()
  const { b, buy, price } = pc.items.P[held] ?? assert.fail()
  // 12 packs of 2 strips make 24 units. The purchase and sale prices come from the row's change.
  assert.deepEqual([b[0]?.q, b[0]?.cost, buy, price], [24, 5000, 6000, 6250])
  const gift = pc.items.P[free] ?? assert.fail()
  // The typed 3000 serves as pack and wholesale price. At a cost of 0 no strip price is set,
  // though the pack has 2 strips.
  assert.deepEqual([gift.price, gift.priceS, gift.price2, gift.cost], [3000, 0, 3000, 0])
  // One event each for the held item and the free one. The other accepted row brought no opening
  // stock, so it left no event.
  assert.equal(pc.journal.EVENTS.length, 2)
})

test('an item of the drug list keeps its row, in its own strength alone', () => {
  const pc = openPc()
  const { str, brand } = pc.items.DB.drug('warfarin') ?? assert.fail()
  // Another strength is another item, so it gets an id of its own. The next line, with the row's
  // own strength and brand, keeps the id.
  assert.notEqual(add(pc, { drug: 'warfarin', strength: '300 mg' }), 'warfarin')
  assert.equal(add(pc, { drug: 'warfarin', strength: str.en, brand }), 'warfarin')
  assert.notEqual(add(pc, { drug: 'warfarin', strength: str.en }), 'warfarin')
  assert.equal(pc.items.DB.drugs.filter(({ id }) => id === 'warfarin').length, 1)
})

test('makers and margins come back, and damaged ones don’t arrive', () => {
  const [evening, morning] = [openPc(), openPc()]
  // The answer is dropped, so what the morning receives stems from the second publish, after the
  // changes.
  evening.pc.publish()
  const { id } = evening.companies.addCompany('Zaro')
  evening.prices.setMargin({ scope: 'org', category: 'gi', kind: 'pack' }, '12,5', 'org')
  evening.prices.setMargin({ scope: 'main', category: '', kind: 'strip' }, '700', 'branch')
  morning.pc.receive(evening.pc.publish(), null, 'load')
  assert.equal(morning.companies.coName(id), 'Zaro')
  // Compared with what the evening holds, not with the typed texts, so whatever setMargin made of
  // them has to survive the trip.
  assert.deepEqual(morning.prices.PRICING, evening.prices.PRICING)
  // A refused record answers a text that starts with the path of the bad value; the empty string
  // makes the match fail if it was accepted.
  assert.match(morning.pc.arrive('pricing', '0', { org: { pack: 501 }, br: {} }) ?? '', /^\.org\.pack/)
  assert.equal(morning.pc.arrive('drug', 'n1', { id: 'n1', ar: 'ا' }), '.en: missing')
  // Complete in form, so it is turned away only because the drug list has that id itself.
  const row = { id: 'warfarin', ar: 'ا', en: 'A', brand: 'A', str: { ar: '', en: '' } }
  assert.equal(morning.pc.arrive('drug', 'warfarin', row), 'not a row that was added')
})
