/*
 * Checks the typed dose labels as the markup they turn into, with no page. Directions are typed
 * into a sale through setDirections, and the labels are then read back as text. The sample labels
 * are not covered here.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createSampleClock } from '../core/clock.ts'
import { line, openCounter, saleOf } from './counter.fixture.ts'
import { createLabels } from './labels.rules.ts'

/**
 * Labels in English over a stock that holds a single batch, of insulin, so that there is an expiry
 * date to print.
 */
function openLabels() {
  const stock = { insulin: { b: [{ no: 'G1', exp: '2027-04', q: 5 }] } }
  const { items, customers, batchOf } = openCounter({ stock })
  return createLabels({
    ...{ clock: createSampleClock(), language: () => 'en', items, customers, batchOf },
    ...{ pharmacy: ['ميرال', 'Meral'], warnings: {} },
  })
}

test('Only items with directions for this customer get a label', () => {
  const { setDirections, typedLabels, lblSig } = openLabels()
  const sale = saleOf({ pid: 'hala', lines: [line('warfarin'), line('paracetamol', { u: 'strip' }), line('calcium')] })
  setDirections(sale, 'warfarin', '1 tablet <daily>')
  setDirections(sale, 'paracetamol', 'x'.repeat(300))
  setDirections(sale, 'calcium', '  ')
  const printed = typedLabels(sale).map(String)
  assert.equal(printed.length, 2)
  assert.match(printed[0] ?? '', /1 tablet &lt;daily&gt;/)
  // Exactly 240 of the 300 typed letters may be left, and the strip must show as the unit.
  assert.match(printed[1] ?? '', /[^x]x{240}[^x][\s\S]*Qty: 1 strip/)
  // The directions were stamped for the first customer, so they lapse for the next one although
  // the lines still hold them.
  sale.pid = 'anas'
  assert.deepEqual([typedLabels(sale), lblSig(sale, sale.lines[0] ?? line(''))], [[], ''])
})

// No customer is given, so the foot has the expiry in place of a name.
test('A walk-in customer’s label tells the expiry, and what must stay cold', () => {
  const { setDirections, typedLabels } = openLabels()
  const sale = saleOf({ lines: [line('insulin')] })
  setDirections(sale, 'insulin', 'Evening')
  assert.match(String(typedLabels(sale)), /Keep refrigerated 2–8°C[\s\S]*Exp\. Apr 2027/)
})
