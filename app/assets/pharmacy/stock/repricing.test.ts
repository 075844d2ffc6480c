/*
 * Checks the price arithmetic on small catalogues, without a page. Cases are planned, then set,
 * and read back from the same records, since a plan refers to the catalogue's own items. The
 * margin test feeds its low items into the suggested price, as the panel does.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { marginFigures, planPrices, pricesWith, setPrices, suggestedPrice } from './repricing.rules.ts'
import type { StockRecord } from './stock-record.rules.ts'

/**
 * Ids follow the place in the list: i0, i1 and so on. Each item is copied, so the case it came
 * from keeps its old prices.
 */
const catalogue = (items: Partial<StockRecord>[]) => {
  const P = Object.fromEntries(items.map((item, place) => [`i${place}`, { strips: 1, cat: 'gi', ...item }]))
  return { P, items: () => Object.keys(P).map((id) => ({ id })) } as never
}

test('strip and wholesale prices follow the pack, but neither double nor stay under their cost', () => {
  const up = { category: '', by: 5, isUp: true }
  // In 'under cost', 4000 becomes 4200 and goes up to 4250. The strip's 2100 would go to 2000 but
  // its cost is 5000 / 2, so it gets 2500; wholesale is lifted from 3250 to 5000 likewise.
  const cases: [why: string, item: Partial<StockRecord>, change: typeof up, prices: number[]][] = [
    ['a small strip stays', { price: 500, cost: 300, strips: 2, priceS: 250, price2: 500 }, up, [750, 250, 500]],
    [
      'by the same share',
      { price: 20000, cost: 9000, strips: 2, priceS: 10000, price2: 18000 },
      up,
      [21000, 10500, 19000],
    ],
    ['under cost', { price: 4000, cost: 5000, strips: 2, priceS: 2000, price2: 3000 }, up, [4250, 2500, 5000]],
    [
      'set by hand',
      { price: 4000, cost: 5000, strips: 2, priceS: 2000, price2: 3000, man: { strip: true, whole: true } },
      up,
      [4250, 2000, 3000],
    ],
    ['only the pack has a price', { price: 500, cost: 300, strips: 2 }, up, [750, 250]],
    ['one in a pack', { price: 1000, cost: 500, priceS: 1000 }, up, [1250, 1250]],
    ['to the nearest', { price: 1000, cost: 500 }, { ...up, isUp: false }, [1000]],
    ['exact', { price: 5000, cost: 500 }, { ...up, by: 10 }, [5500]],
    ['never free', { price: 250, cost: 0 }, { ...up, by: -5, isUp: false }, [250]],
  ]
  for (const [why, item, change, expected] of cases) {
    const stock = catalogue([item])
    const planned = planPrices(stock, change)
    assert.equal(planned[0]?.item.price, item.price, 'only planned')
    setPrices(planned)
    const { price, priceS, price2 } = planned[0]?.item ?? {}
    // Prices an item doesn't have are left out, so the expected lists hold two or even one number.
    assert.deepEqual([price, priceS, price2].filter(Boolean), expected, why)
  }
  const two = catalogue([{ price: 1000 }, { price: 1000, cat: 'supp' }])
  assert.deepEqual(
    planPrices(two, { ...up, category: 'supp' }).map(({ row }) => row.id),
    ['i1'],
  )
})

test('items under the margin floor get a price a fifth above their cost', () => {
  const stock = catalogue([
    { price: 1100, cost: 1000 },
    { price: 1050, cost: 1000, strips: 2, priceS: 250, price2: 750 },
    { price: 500, cost: 0 },
    { price: 750, cost: 1000 },
  ])
  const { low, below, mean } = marginFigures(stock)
  // The margins are 10, 5 and −25 %. The item without a cost counts neither as low nor in the
  // mean.
  assert.deepEqual([low.map(({ row }) => row.id), below, mean], [['i1', 'i3'], 1, (10 + 5 - 25) / 3])
  const item = low[0]?.item as StockRecord
  // A cost of 1000 gives 1200, up to 1250. The strip follows by 1250/1050 to about 298, nearest
  // 250, but is held at its cost of 500; wholesale goes from 750 to about 893, nearest 1000.
  assert.deepEqual(pricesWith(item, suggestedPrice(item)), { price: 1250, priceS: 500, price2: 1000 })
  assert.equal(suggestedPrice({ cost: 1250 }), 1500)
  const half = { price: 3000, cost: 3900, strips: 2, priceS: 1500 } as StockRecord
  // 1500 × 4750 / 3000 is 2375, exactly between 2250 and 2500.
  assert.equal(pricesWith(half, 4750).priceS, 2500, 'half steps go up')
  // Without an old price there is no share to follow, so the strip starts from half of the new
  // 5000.
  assert.equal(pricesWith({ price: 0, cost: 4000, strips: 2 } as StockRecord, 5000).priceS, 2500, 'the first price')
})
