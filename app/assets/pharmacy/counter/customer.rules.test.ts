/*
 * Checks how a typed text finds customers and what a change of customer does to a sale. Both work
 * on plain data: the search on the sample customers, the change on a sale written out in the test.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createCustomers } from '../customers/customers.rules.ts'
import { sampleCustomers } from '../customers/sample.ts'
import { findCustomers, setCustomer } from './customer.rules.ts'
import { emptySale, type Sale } from './sale.rules.ts'

const { PATIENTS } = createCustomers({ language: () => 'ar', sample: sampleCustomers() })

test('a customer is found by either name, the phone or the file number', () => {
  const found = (typed: string) => findCustomers(PATIENTS, typed).map(([id]) => id)
  // Part of a name or number is enough, spaces around or within it don't matter, and Arabic digits
  // count as Latin ones.
  for (const typed of ['هالة', ' MARDAN ', '0781 902', '0781902', '٠٧٨١٩٠٢٤', 'p-10387']) {
    assert.deepEqual(found(typed), ['hala'], typed)
  }
  for (const typed of ['أنس', 'انس', 'إنَس']) assert.deepEqual(found(typed), ['anas'], typed)
  assert.deepEqual(found('زبون عابر'), [])
  // A lone hyphen has no digits, so it is read as text and not as a phone number.
  assert.deepEqual(found('-'), found('P-'))
  assert.equal(found('').length, Object.keys(PATIENTS).length - 1)
})

test('another customer gets neither the directions nor the acknowledgement nor the prescription of the first', () => {
  const sale: Sale = {
    ...emptySale('anas', 'cash'),
    lines: [{ id: 'warfarin', q: 1, u: 'pack', sig: 'ليلاً', sigK: 'anas|n1' }],
    nrx: { id: 'n1', pid: 'anas', map: {}, miss: [] },
    ...{ ack: true, ackSig: 'one' },
  }
  // Choosing the same customer again still resets the acknowledgement, but keeps the directions
  // and the prescription.
  assert.equal(setCustomer(sale, 'anas'), undefined)
  assert.deepEqual([sale.ack, sale.ackSig, sale.lines[0]?.sig, sale.nrx?.id], [false, null, 'ليلاً', 'n1'])

  assert.match(setCustomer(sale, 'hala')?.[1] ?? '', /no longer answers the prescription/)
  // The lines themselves stay: only the directions written for the first customer go.
  assert.deepEqual([sale.pid, sale.nrx, sale.lines], ['hala', undefined, [{ id: 'warfarin', q: 1, u: 'pack' }]])
})
