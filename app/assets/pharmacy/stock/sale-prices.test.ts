/*
 * Checks how margins become prices, how typed margins are kept per branch and category, and how a
 * repricing treats prices set by hand. Each test builds its own pricing from the sample data, in
 * which "karvesh" has margins of its own and "main" follows the organisation, so a change made in
 * one test can't reach the next.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createSalePrices, marginOf, type PriceKind, percent, reprice } from './sale-prices.rules.ts'

const pricing = () => createSalePrices({ here: 'main', isSample: true })

test('sale prices follow the margins, rounded up to notes', () => {
  const { priceFor, PRICING } = pricing()
  // Cost 4000 in 2 strips at "main": the pack is 4000 × 1.25 = 5000, a strip 2000 × 1.3 = 2600,
  // rounded up to 2750, and wholesale 4480, rounded up to 4500. The last row uses names that every
  // object inherits; they must fall through to the organisation's margins.
  const cases: [cost: number, strips: number, category: string, branch: string, prices: number[]][] = [
    [4000, 2, 'pain', 'main', [5000, 2750, 4500]],
    [4000, 2, 'pain', 'karvesh', [5250, 2750, 4500]],
    [4000, 1, 'pain', 'main', [5000, 5000, 4500]],
    [0, 3, 'pain', 'main', [250, 250, 250]],
    [1000, 10, 'pain', 'main', [1250, 250, 1250]],
    [4000, 1, 'abx', 'main', [5000, 5000, 4500]],
    [4000, 2, 'supp', 'main', [5500, 3000, 4750]],
    [4000, 2, 'constructor', 'toString', [5000, 2750, 4500]],
  ]
  for (const [cost, strips, category, branch, expected] of cases) {
    const { pack, strip, whole } = priceFor(cost, strips, category, branch)
    assert.deepEqual([pack, strip, whole], expected, `${cost} ${strips} ${category} ${branch}`)
  }
  // With steps of 1000 the exact 5000 stays, while 4100 × 1.25 = 5125 goes up to 6000.
  PRICING.org.round = 1000
  assert.deepEqual([priceFor(4000, 1).pack, priceFor(4100, 1).pack], [5000, 6000])
  assert.deepEqual(
    [5000, 2750 * 2, 4500].map((price) => percent(marginOf(price, 4000))),
    ['25%', '37.5%', '12.5%'],
  )
})

test('a typed margin belongs to its branch and category, and an empty one gives it back', () => {
  const { setMargin, priceRule, ownSet, follow, PRICING } = pricing()
  const type = (scope: string, category: string, kind: PriceKind, typed: string) =>
    setMargin({ scope, category, kind }, typed, 'branch')
  // A blank text returns before the organisation's margins are copied, so the branch goes on
  // following.
  type('main', 'gi', 'pack', ' ')
  assert.equal(ownSet('main'), undefined, 'nothing typed makes no margins of its own')
  type('main', 'gi', 'pack', '١٢٫٥')
  // 700 is capped at 500, and "x", which is no number, counts as 0.
  type('main', '', 'strip', '700')
  type('main', '', 'whole', 'x')
  type('main', '', 'pack', '')
  assert.deepEqual(priceRule('main', 'gi'), { pack: 12.5, strip: 500, whole: 0, round: 250 })
  assert.deepEqual(priceRule('main', 'abx').pack, 22, 'a copy of the organisation’s')
  type('main', 'abx', 'pack', '30')
  type('main', 'gi', 'pack', '')
  // Clearing the only margin of "gi" removes the category itself. The organisation's 22 survives
  // the branch's 30 because the copy takes each category's margins too.
  assert.deepEqual([Object.keys(ownSet('main')?.cats ?? {}), PRICING.org.cats.abx?.pack], [['abx', 'supp'], 22])
  follow('main')
  assert.equal(priceRule('main').strip, 30)
})

test('typed prices stay when the others are worked out anew', () => {
  const item = { cost: 4000, strips: 2, cat: 'pain', price: 1, priceS: 1, price2: 1 }
  const P = { a: { ...item }, b: { ...item, man: { pack: true, whole: true } }, c: { ...item, price: 5000 } }
  const items = () => Object.keys(P).map((id) => ({ id }))
  // Only "a" counts: the pack price of "b" was typed, and "c" already stands at 5000.
  assert.equal(reprice({ P, items } as never, pricing()), 1)
  assert.deepEqual(
    Object.values(P).map(({ price, priceS, price2 }) => [price, priceS, price2]),
    [
      [5000, 2750, 4500],
      [1, 2750, 1],
      [5000, 2750, 4500],
    ],
  )
})
