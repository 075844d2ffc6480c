/*
 * Checks the pricing rules with small baskets whose figures can be worked out by hand, then with
 * random ones. Most tests open a counter from the fixture, build a sale with `saleOf` or `worth`,
 * pass it to `calc` and compare the figures, or match the English text that `block` returns.
 * Counters are opened inside the tests, so changes to stock or customers stay within one test. The
 * last test replaces examples with sums that must hold for whatever basket is drawn.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import fc from 'fast-check'
import { createWho } from '../signin/who.rules.ts'
import { line, openCounter, saleOf } from './counter.fixture.ts'
import { price2 } from './pricing.rules.ts'
import { creditAccount, type Discount, type Sale } from './sale.rules.ts'

/** A basket of unlisted items alone: nothing but their price counts. */
const worth = (price: number, fields: Partial<Sale> = {}) =>
  saleOf({ other: [{ name: 'Comb', price, q: 1 }], ...fields })

// For 10,000 the reduction of 8 % gives 9,200, cut down to 9,000. A cost of 9,300 is rounded up to
// 9,500 and wins over it; a cost of 12,000 would win too, but retail holds the price at 10,000. A
// wholesale price of 0 counts as a gift only with `man.whole`; without it the price is worked out
// as if none were set.
test('Wholesale prices stay between cost and retail', () => {
  const cases: [item: Parameters<typeof price2>[0], expected: number][] = [
    [{ price: 10_000, cost: 9_000 }, 9_000],
    [{ price: 10_000, cost: 9_300 }, 9_500],
    [{ price: 10_000, cost: 12_000 }, 10_000],
    [{ price: 10_000, cost: 9_000, price2: 8_000 }, 8_000],
    [{ price: 10_000, cost: 9_000, price2: 0 }, 9_000],
    [{ price: 10_000, cost: 9_000, price2: 0, man: { whole: true } }, 0],
  ]
  for (const [item, expected] of cases) assert.equal(price2(item), expected, JSON.stringify(item))
})

// A third of 10,000 is 3,333.3, rounded up to 3,500. At wholesale the pack costs 9,000, so a strip
// is 3,000.
test('A strip has its own price at retail, and a part of the pack otherwise', () => {
  const { unitPrice, items } = openCounter({ stock: { warfarin: { price: 10_000, cost: 7_000, strips: 3 } } })
  const strip = line('warfarin', { u: 'strip' })
  const prices = () => [unitPrice(strip, saleOf({})), unitPrice(strip, saleOf({ tier: 'w' }))]
  assert.deepEqual(prices(), [3_500, 3_000])
  // The counter reads its stock at each call, so the change shows at once. A strip's own price
  // counts at retail only: the wholesale figure stays at 3,000.
  Object.assign(items.P.warfarin ?? {}, { priceS: 4_000 })
  assert.deepEqual(prices(), [4_000, 3_000])
})

// The cap of 6,000 on 40,000 is 15 %. An approval of 8,000 covers a request of exactly 8,000, but
// one of 8,250 falls back to the cap, not to the approved amount. Rounding takes the remainder
// after points: 12,750 less 500 leaves 12,250, of which 250 goes. In the last row the request of
// 9,000 is first cut to the 4,000 that the basket is worth, and 15 % of that, 600, becomes a cap
// of 500.
test('A discount is rounded, and held back by the role unless a manager approved it', () => {
  const approved = { by: 'semra', amt: 8_000, any: false }
  const cases: [base: number, disc: Discount, fields: Partial<Sale>, want: number, disc: number, overCap: number][] = [
    [10_200, { type: 'pct', v: 10 }, {}, 1_000, 1_000, 0],
    [12_750, { type: 'round', v: 1_000 }, {}, 750, 750, 0],
    [12_000, { type: 'round', v: 1_000 }, {}, 0, 0, 0],
    [12_750, { type: 'round', v: 1_000 }, { redeem: 500 }, 250, 250, 0],
    [40_000, { type: 'pct', v: 20 }, {}, 8_000, 6_000, 2_000],
    [40_000, { type: 'pct', v: 20 }, { discOk: approved }, 8_000, 8_000, 2_000],
    [40_000, { type: 'amt', v: 8_250 }, { discOk: approved }, 8_250, 6_000, 2_250],
    [4_000, { type: 'amt', v: 9_000 }, { discOk: { ...approved, amt: 9_000 } }, 4_000, 4_000, 3_500],
  ]
  const { calc, block } = openCounter()
  for (const [base, asked, fields, want, disc, overCap] of cases) {
    const sale = worth(base, { disc: asked, ...fields })
    const figures = calc(sale)
    const message = JSON.stringify([base, asked, fields])
    assert.deepEqual([figures.want, figures.disc, figures.overCap], [want, disc, overCap], message)
    // `overCap` stays above 0 after an approval, so it cannot tell alone whether the payment
    // stops; `discOk` has to be read with it.
    assert.equal(/role’s limit/.test(block(sale)), overCap > 0 && !figures.discOk, message)
  }
  // The cap is cut down to a multiple of 250 even at 100 %: of 10,200 it leaves 10,000.
  const manager = openCounter({ discountCap: () => 100 })
  assert.equal(manager.calc(worth(10_200)).cap, 10_000)
})

test('Only who may give discounts above the limit has none', () => {
  // `roleOf` gives everybody the same role, so between the two named users only `can` makes a
  // difference. Without a current user the cap is 15 as well, although the holder has the
  // capability.
  const organisation = () => ({
    ...{ people: [], assignments: [], person: () => null, covers: () => true, roleOf: () => 'umgr' },
    can: (person: string, capability: string) => person === 'mirzan' && capability === 'discount',
  })
  const capOf = (user?: string) =>
    createWho({
      real: true,
      language: () => 'en',
      holder: 'mirzan',
      organisation,
      currentUser: () => user,
    }).discountCap()
  assert.deepEqual([capOf('mirzan'), capOf('semra'), capOf()], [100, 15, 15])
})

// Warfarin may lose 1,000 of its 10,000, a tenth. That share applies to the whole basket of
// 20,000, so 2,000 may come off although aspirin has no lowest price. The role's cap is set to 100
// to keep it out of the result.
test('The lowest price of one item limits the discount of the whole basket', () => {
  const { calc, block } = openCounter({
    stock: { warfarin: { price: 10_000, discountFloor: 9_000 }, aspirin: { price: 5_000 } },
    discountCap: () => 100,
  })
  const sale = saleOf({ lines: [line('warfarin'), line('aspirin', { q: 2 })], disc: { type: 'amt', v: 2_250 } })
  const { itemCap, disc, total } = calc(sale)
  assert.deepEqual([itemCap, disc, total], [2_000, 2_000, 18_000])
  assert.match(block(sale), /minimum price/)
})

// After the discount of 1,000 only 3,000 is left for points. Calcium at 7,500 loses a tenth as its
// offer, and the profit is counted after that: 6,750 less 5,500.
test('Points pay no more than what is left, and supplements have their offer', () => {
  const { calc } = openCounter({ discountCap: () => 100 })
  assert.deepEqual(calc(worth(4_000, { disc: { type: 'amt', v: 1_000 }, redeem: 5_000 })).redeem, 3_000)
  const { sub, offer, total, cost, profit } = calc(saleOf({ lines: [line('calcium')] }))
  assert.deepEqual([sub, offer, total, cost, profit], [7_500, 750, 6_750, 5_500, 1_250])
})

test('A credit sale keeps to the limit of its account, and an approval to the account it was given for', () => {
  const account = { name: ['شركة', 'Company'] as const, bal: 900_000 }
  const { customers, overLimit, block, approveLimit, isLimitApproved } = openCounter({
    neighbours: { account: (id) => (id === 'open' ? account : { ...account, limit: 500_000 }) },
  })
  Object.assign(customers.PATIENTS.hala ?? {}, { limit: 50_000, debt: 40_000 })
  Object.assign(customers.PATIENTS.kawthar ?? {}, { limit: 50_000, debt: 50_000 })
  const sale = worth(20_000, { pid: 'hala', pay: { type: 'credit', rec: null } })
  // The debt of 40,000 and the sale of 20,000 pass the limit of 50,000 by 10,000. Paying that much
  // now brings the excess to 0.
  assert.equal(overLimit(sale), 10_000)
  assert.equal(overLimit({ ...sale, pay: { type: 'credit', rec: 10_000 } }), 0)
  assert.equal(overLimit({ ...sale, pay: { type: 'cash', rec: null } }), 0)
  // A corporate account takes the customer's place: without a limit of its own nothing is checked,
  // even though the customer has one. With a limit it is 900,000 + 20,000 − 500,000.
  assert.equal(overLimit({ ...sale, org: 'open' }), 0)
  assert.equal(overLimit({ ...sale, org: 'limited' }), 420_000)

  // `approveLimit` writes into `sale` itself, so the copies spread from it below carry the
  // approval with them.
  approveLimit(sale, creditAccount(sale), overLimit(sale), { by: 'semra', any: false })
  assert.equal(block(sale), '')
  // The excess is now 10,250, above the approved 10,000. Taking 250 now brings it back to exactly
  // 10,000, which the approval still covers.
  const grown = { ...sale, other: [{ name: 'Comb', price: 20_250, q: 1 }] }
  assert.match(block(grown), /credit limit/, 'an approval holds for the excess that the manager saw')
  assert.equal(block({ ...grown, pay: { type: 'credit', rec: 250 } }), '')
  // The copies keep `limOk` and `limFor`, but `creditAccount` names another account for them.
  // Their excess is larger too: 20,000 and 420,000.
  for (const other of [{ pid: 'kawthar' }, { org: 'limited' }]) {
    const next = { ...sale, ...other }
    assert.deepEqual([isLimitApproved(next), /credit limit/.test(block(next))], [false, true], JSON.stringify(other))
  }
})

// Several cases break more than one rule on purpose, to fix the order: a closed shift comes before
// an empty basket, that before a fraction, and a fraction before too little cash. Change of 49,750
// passes and 50,000 does not. The discount of 1,250 on 1,000 is also above the role's cap, yet is
// told as more than the sale is worth.
test('The first reason that stops a payment is told', () => {
  const isClosed = openCounter({ isShiftOpen: () => false })
  assert.match(isClosed.block(saleOf({})), /open the shift/)
  const { block } = openCounter()
  const cases: [sale: Sale, reason: RegExp][] = [
    [saleOf({ pay: { type: 'cash', rec: null, bad: true } }), /cart is empty/],
    [worth(1_000, { pay: { type: 'cash', rec: 1, bad: true } }), /whole dinars/],
    [worth(1_000, { pay: { type: 'cash', rec: 750 } }), /less than the total/],
    [worth(1_000, { pay: { type: 'credit', rec: null } }), /registered customer/],
    [worth(1_000, { pay: { type: 'credit', rec: null }, emp: 'tovel' }), /deduction from pay/],
    [worth(1_000, { pay: { type: 'mixed', rec: 5_000 } }), /^$/],
    // No note comes back whole, whatever the type of the payment.
    [worth(1_000, { pay: { type: 'cash', rec: 50_750 } }), /^$/],
    [worth(1_000, { pay: { type: 'cash', rec: 51_000 } }), /check the amount/],
    [worth(1_000, { pay: { type: 'mixed', rec: 51_000 } }), /check the amount/],
    [worth(1_000, { pid: 'hala', pay: { type: 'credit', rec: 51_000 } }), /check the amount/],
    [worth(1_000, { disc: { type: 'amt', v: 1_250 } }), /more than the sale comes to/],
    [worth(1_000), /^$/],
    [worth(999_999_999, { pay: { type: 'card', rec: null } }), /^$/],
    // A phone number typed as the price.
    [worth(7_701_234_567, { pid: 'hala', pay: { type: 'credit', rec: null } }), /more than one sale can record/],
  ]
  for (const [sale, reason] of cases) assert.match(block(sale), reason)
})

// Rounding each share alone can miss the total. Three items of 250 sold for 500 in all get 167
// each, which is 501, so the first gives back 1.
test('What the lines bring in adds up to the total, whatever the basket and its discount', () => {
  const { calc, shares, items } = openCounter({ discountCap: () => 100 })
  const ids = Object.keys(items.P)
  // Baskets may be empty, prices 0 and discounts or points larger than the sale. `v` is drawn from
  // two ranges so that plausible percentages come up often beside large amounts. Each id appears
  // once at most.
  const basket = fc.record({
    lines: fc.uniqueArray(
      fc.record({
        id: fc.constantFrom(...ids),
        q: fc.integer({ min: 1, max: 40 }),
        u: fc.constantFrom('pack' as const, 'strip' as const),
      }),
      { selector: ({ id }) => id },
    ),
    other: fc.array(
      fc.record({ name: fc.constant('Comb'), price: fc.nat(50_000), q: fc.integer({ min: 1, max: 9 }) }),
      { maxLength: 4 },
    ),
    disc: fc.record({
      type: fc.constantFrom('pct' as const, 'amt' as const, 'round' as const),
      v: fc.oneof(fc.nat(100), fc.nat(200_000)),
    }),
    tier: fc.constantFrom('r' as const, 'w' as const),
    redeem: fc.nat(50_000),
  })
  fc.assert(
    fc.property(basket, (fields) => {
      const sale = saleOf(fields)
      const figures = calc(sale)
      const sum = shares(sale, figures).reduce((all, share) => all + share, 0)
      assert.equal(sum, figures.total)
      assert.ok(figures.total >= 0 && figures.disc <= figures.itemCap)
      // Whatever leaves the subtotal must appear in exactly one of the offer, the discount and the
      // points. Were one of them not held to what is left, the total would fall below 0.
      assert.equal(figures.sub, figures.total + figures.offer + figures.disc + figures.redeem)
    }),
  )
})
