/*
 * Plays two PCs against each other, each with its own customers and units, and checks that
 * balances merge as differences while records carry the rest. Single records are then fed in to
 * see what is refused, filled in or kept, acknowledged alerts included.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { meet, play } from '../../cloud/live/play.fixture.ts'
import { createCustomers } from './customers.rules.ts'
import { customerUnits } from './units.rules.ts'

function openPc(device: string, mayAcknowledge: () => boolean | undefined = () => true) {
  const anas = { ar: 'أنس', en: 'Anas', meds: [], allergies: [], points: 0, debt: 40_000, old: 1 }
  const customers = createCustomers({ language: () => 'en', sample: { anas } })
  return { ...customers, anas, pc: play(customerUnits({ customers, mayAcknowledge }), { device }) }
}

test('payments that two PCs take apart both count, and records leave balances alone', () => {
  const [here, there] = [openPc('aaaaa'), openPc('bbbbb')]
  // 40,000 less 10,000 here and 5000 there must end as 25,000 on both.
  here.anas.debt -= 10_000
  there.anas.debt -= 5000
  there.anas.en = 'Anas H.'
  here.PATIENTS.n1 = { ar: 'سارة', en: 'Sara', meds: [], allergies: [], points: 0, debt: 0, old: 0 }
  // What this publish returns is dropped, so the 7000 below reaches the other PC ahead of the
  // customer's record.
  here.pc.publish()
  here.PATIENTS.n1.debt = 7000
  there.pc.receive(here.pc.publish())
  assert.equal(there.PATIENTS.n1, undefined, 'the amount waits for its customer')
  here.PATIENTS.n1.en = 'Sara K.'
  here.expect('later')
  meet(here.pc, there.pc)
  for (const { PATIENTS, nameOf } of [here, there]) {
    assert.deepEqual([PATIENTS.anas?.debt, PATIENTS.n1?.debt, nameOf('anas')], [25_000, 7000, 'Anas H.'])
  }
  // A customer made by expect is a ghost, which the records' keep holds back.
  assert.equal(there.PATIENTS.later, undefined)
  assert.equal(there.pc.arrive('pat', 'anas', { ar: 'أنس', en: 'Anas', debt: 1, notes: {} }), '.notes: not a')
  assert.equal(there.pc.arrive('pat', 'anas', { ar: 'أنس', en: 'Anas', debt: 1 }), 'applied')
  // The arriving debt of 1 is omitted from records, and the absent meds become an empty list.
  assert.deepEqual([there.anas.debt, there.anas.meds], [25_000, []])
})

test('an arriving acknowledgement counts as much as its writer', () => {
  const [own, arriving] = [{ pair: { by: 'salma', at: '1' } }, { pair: { by: 'nobody', at: '2' } }]
  // A writer who can't be placed yet changes nothing already known, but is taken at his word where
  // nothing is.
  const cases: [may: boolean | undefined, known: typeof own | undefined, kept: typeof own | undefined][] = [
    [true, own, arriving],
    [false, own, own],
    [false, undefined, undefined],
    [undefined, own, own],
    [undefined, undefined, arriving],
  ]
  for (const [may, known, kept] of cases) {
    const { PATIENTS, anas, pc } = openPc('aaaaa', () => may)
    Object.assign(anas, known && { okd: known })
    pc.publish()
    pc.arrive('pat', 'anas', { ar: 'أنس', en: 'Anas', okd: arriving })
    assert.deepEqual(PATIENTS.anas?.okd, kept)
  }
})
