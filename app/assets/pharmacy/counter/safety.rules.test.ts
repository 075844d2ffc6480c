/*
 * Checks the safety rules without a page: which alerts and notes a basket gets, when an
 * acknowledgement survives a change of the basket, and which acknowledged alerts a customer's
 * record keeps. Each test that checks baskets builds its own rules with open and its sales with
 * basket, so nothing carries over from one to the next. The defaults stand for work without an
 * account; `real: true` switches to the case where no check can be made.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Customer } from '../customers/customers.rules.ts'
import { line, openCounter, saleOf } from './counter.fixture.ts'
import { createSafety, okdKeep, type SafetyOptions } from './safety.rules.ts'

/**
 * Omeprazole is marked as both controlled and cold so that one item brings two notes. The given
 * options are spread last and replace the defaults.
 */
function open(options: Partial<SafetyOptions> = {}) {
  const { items, customers } = openCounter({ stock: { omeprazole: { ctl: 1, cold: 1 } } })
  return createSafety({
    ...{ real: false, language: () => 'en', items, drugs: items.DB, customer: (id) => customers.PATIENTS[id] },
    ...{ hasPrescription: () => false, maySevere: () => true },
    ...options,
  })
}

const other = [{ name: 'Bandage', price: 500, q: 1 }]
/**
 * The unlisted items are cloned, so a sale can be changed without touching the next one's.
 */
const basket = (...ids: string[]) => saleOf({ lines: ids.map((id) => line(id)), other: structuredClone(other) })

test('an acknowledgement answers for the severe alerts that were there', () => {
  const { check, ackGive, ackCheck, sevOk } = open()
  const sale = basket('warfarin', 'ibuprofen')
  assert.equal(check(sale).severe, true)
  assert.equal(sevOk(sale), false)
  ackGive(sale, check(sale), 'salma')
  // Omeprazole adds no severe alert, so the signature stays the same and the acknowledgement
  // holds.
  sale.lines.push(line('omeprazole'))
  ackCheck(sale)
  assert.deepEqual([sevOk(sale), sale.ackBy], [true, 'salma'])
  sale.lines.push(line('aspirin'))
  ackCheck(sale)
  assert.equal(sevOk(sale), false, 'warfarin with aspirin is another severe pair')
})

test('what else to know before handing over', () => {
  const titles = (rules: ReturnType<typeof open>, ...ids: string[]) =>
    rules.check(basket(...ids)).notes.map(({ look, title }) => `${look}: ${title}`)
  const name = 'Omzerana'
  assert.deepEqual(titles(open(), 'omeprazole'), [`moderate: ${name}`, `minor: ${name}`])
  assert.deepEqual(titles(open(), 'warfarin', 'metformin'), ['minor: Prescription-only items: 2'])
  assert.deepEqual(titles(open({ hasPrescription: () => true }), 'warfarin'), [])
  // No listed items at all, yet the bandage is named, since unlisted items are reported only with
  // an account.
  assert.deepEqual(titles(open({ real: true })), ['nodata: Bandage'])
})

test('with an account nothing passes for checked before the drug library checks it', () => {
  const { check, ackCheck } = open({ real: true })
  const sale = basket('warfarin', 'ibuprofen')
  const { state, alerts, severe } = check(sale)
  assert.deepEqual([state, alerts, severe], ['down', [], false])
  // Set without a signature: a finished check would drop it.
  sale.ack = true
  ackCheck(sale)
  assert.equal(sale.ack, true, 'it stands while nothing is known')
  assert.equal(check(basket()).state, 'ok')
})

test('the newest sixty acknowledged alerts are remembered', () => {
  const customer = { okd: [] } as unknown as Customer
  // Each key fails for its own reason: empty, a forbidden character, one character too long, not a
  // string.
  assert.equal(okdKeep(customer, ['', 'a<b', 'x'.repeat(201), 7], 'salma', '2026'), false)
  assert.deepEqual(customer.okd, [])
  // One second apart, so the first of the 61 is the oldest and falls out.
  for (let i = 0; i < 61; i++) okdKeep(customer, [`pair ${i}`], 'salma', new Date(i * 1000).toISOString())
  const keys = Object.keys(customer.okd ?? {})
  assert.deepEqual([keys.length, keys.includes('pair 0'), keys.includes('pair 60')], [60, false, true])
})
