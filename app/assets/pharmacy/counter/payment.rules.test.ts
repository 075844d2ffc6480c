/*
 * Checks the arithmetic of taking money, from a typed or pressed amount to what it leaves. The
 * first two tests call the rules with plain values, as tables of input and expected result. The
 * last goes through an opened counter, to show that the proposed payment and the counter's own
 * limit check agree.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openCounter, saleOf } from './counter.fixture.ts'
import { dueOf, type PadKey, padAmount, payDifference, typedAmount } from './payment.rules.ts'
import type { Sale } from './sale.rules.ts'

test('the amount is what was typed or pressed', () => {
  // An empty text and "0" must stay apart: null lets cash count as exact, 0 leaves the whole sum
  // due. "12.5" still gives 12 but is marked as bad.
  const typed: [text: string, rec: number | null, bad: boolean][] = [
    ['', null, false],
    ['0', 0, false],
    ['12,500', 12_500, false],
    ['١٢٥٠٠', 12_500, false],
    ['12.5', 12, true],
  ]
  for (const [text, rec, bad] of typed) assert.deepEqual(typedAmount(text), { rec, bad }, text)

  // Feeds each key the result of the one before, starting with nothing: "5" then "00" gives 500,
  // and deleting a digit gives 50.
  const press = (...keys: PadKey[]) => keys.reduce<number | null>(padAmount, null)
  assert.equal(press('0', '5'), 5)
  assert.equal(press('5', '00'), 500)
  assert.equal(press('5', '00', 'del'), 50)
  assert.equal(press('5', 'del'), null)
})

test('what the payment leaves, with an owed balance of 2,000 and a total of 10,000', () => {
  const cases: [payment: Partial<Sale>, label: string, amount: number][] = [
    [{ pay: { type: 'cash', rec: null } }, 'Change', 0],
    [{ pay: { type: 'cash', rec: 25_000 } }, 'Change', 15_000],
    [{ pay: { type: 'cash', rec: 0 } }, 'Still due', 10_000],
    [{ pay: { type: 'card', rec: null } }, 'Charged to the card', 10_000],
    [{ pay: { type: 'mixed', rec: null } }, 'Rest on the card', 10_000],
    [{ pay: { type: 'mixed', rec: 10_000 } }, 'Rest on the card', 0],
    // What is paid above the total is handed back, however the rest would have been paid.
    [{ pay: { type: 'mixed', rec: 12_000 } }, 'Change', 2_000],
    [{ pay: { type: 'credit', rec: 12_000 } }, 'Change', 2_000],
    [{ pay: { type: 'credit', rec: null } }, 'Debt after this sale', 12_000],
    [{ pay: { type: 'credit', rec: 4_000 }, org: 'firm' }, 'Account balance after this sale', 8_000],
    [{ pay: { type: 'credit', rec: 4_000 }, emp: 'ali' }, 'On the employee’s account after this sale', 8_000],
  ]
  for (const [payment, label, amount] of cases) {
    // The owed 2,000 counts only on credit: 4,000 paid of 10,000 leaves 6,000, which makes a
    // balance of 8,000.
    const due = dueOf(saleOf(payment), 10_000, 2_000)
    assert.deepEqual([due.label[1], due.amount], [label, amount])
  }
})

test('the difference brings a credit sale within its limit', () => {
  const { sale, calc, overLimit, cashIn, setPay, customers } = openCounter()
  const { total } = calc()
  // With a debt of 1,000 and a limit 1,000 below the total, the sale on credit would reach the
  // total plus 1,000, which is 2,000 over.
  Object.assign(customers.PATIENTS[sale().pid] ?? {}, { debt: 1_000, limit: total - 1_000 })
  setPay('credit')
  assert.equal(cashIn(), 0)
  assert.equal(overLimit(), 2_000)
  sale().pay.rec = payDifference(null, overLimit(), total)
  assert.equal(cashIn(), 2_000)
  assert.equal(overLimit(), 0)
})
