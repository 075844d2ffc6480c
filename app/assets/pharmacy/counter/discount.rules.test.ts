/*
 * Pins down with worked figures how ready discounts are priced, how typed text becomes a discount
 * and how one unit turns into the other. All calls are pure except that one test feeds each result
 * into the next, as happens when somebody edits the field.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { chosenUnit, convertDiscount, discountPresets, isNeither, typedDiscount } from './discount.rules.ts'
import type { Discount } from './sale.rules.ts'

const NONE: Discount = { type: 'pct', v: 0 }

test('the ready discounts tell what would be left to pay, and are closed where they would change nothing', () => {
  const offered = (base: number, redeem = 0) =>
    discountPresets({ base, redeem }, NONE, false)
      .map(({ v, total, isOpen }) => `${v}:${isOpen ? total : '-'}`)
      .join(' ')
  // 5% of 23,500 is 1,175, taken off as 1,250 in steps of 250. Rounding to 500 is closed because
  // nothing is left over.
  assert.equal(offered(23_500), '5:22250 10:21250 15:20000 20:18750 500:- 1000:23000 5000:20000')
  assert.equal(offered(12_000), '5:11500 10:10750 15:10250 20:9500 500:- 1000:- 5000:10000')
  // Percentages count from 4,250 but come off the 3,750 left after points: 20% is 850, taken off
  // as 750.
  assert.equal(offered(4_250, 500), '5:3500 10:3250 15:3000 20:3000 500:3500 1000:3000 5000:-')
  assert.equal(offered(0), '5:- 10:- 15:- 20:- 500:- 1000:- 5000:-')
})

test('a typed discount is a whole number', () => {
  assert.deepEqual(typedDiscount('١٢', 'pct'), { type: 'pct', v: 12 })
  assert.deepEqual(typedDiscount('1,500', 'amt'), { type: 'amt', v: 1_500 })
  assert.deepEqual(typedDiscount('', 'amt'), { type: 'amt', v: 0 })
  assert.equal(typedDiscount('12.5', 'pct'), undefined)
})

test('a number that is no percentage never gives the sale away: it means dinars, or nothing', () => {
  let asked = NONE
  const typed = ['1', '10', '100', '1000', '100', '101', '150', '249', '250', '25']
  const steps = typed.map((text) => {
    // The unit is carried over, so 100 after 1000 is a percentage again.
    asked = typedDiscount(text, chosenUnit(asked)) ?? NONE
    return isNeither(text, chosenUnit(asked)) ? `none ${asked.v}` : `${asked.v} ${asked.type}`
  })
  assert.deepEqual(steps, [
    ...['1 pct', '10 pct', '100 pct', '1000 amt', '100 pct'],
    ...['none 0', 'none 0', 'none 0', '250 amt', '25 pct'],
  ])
  assert.deepEqual(typedDiscount('150', 'amt'), { type: 'amt', v: 150 }, 'dinars were chosen')
})

test('the asked discount changes its unit', () => {
  assert.deepEqual(convertDiscount('amt', 1_250, 12_000), { type: 'amt', v: 1_250 })
  // 1,250 of 12,000 is 10.4%, rounded to 10.
  assert.deepEqual(convertDiscount('pct', 1_250, 12_000), { type: 'pct', v: 10 })
  assert.deepEqual(convertDiscount('pct', 0, 0), { type: 'pct', v: 0 })
})
