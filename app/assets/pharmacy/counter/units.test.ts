/*
 * Plays the counter's records between PCs without a network: each test opens one or more with
 * `openPc`, lets records arrive under their keys, and reads the day, the journal and the numbers
 * afterwards. The key joins the invoice number and the tag of the run that wrote it, and the
 * writer's account decides what is accepted.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { meet, play } from '../../cloud/live/play.fixture.ts'
import { createCustomers } from '../customers/customers.rules.ts'
import type { Member } from '../identity/members.rules.ts'
import { createWriters } from '../identity/writers.rules.ts'
import { createTills } from '../tills/tills.rules.ts'
import type { Invoice, SoldRecord } from './invoice.rules.ts'
import { createInvoiceDays } from './invoice-days.rules.ts'
import { createJournal } from './journal.rules.ts'
import { createNumbers } from './numbers.rules.ts'
import { counterUnits } from './units.rules.ts'

const member = (id: string, fields: Partial<Member> = {}): Member => ({
  ...{ id, uid: `u-${id}`, name: id, mgr: false, prov: false, owner: false, role: 'cash', joined: '' },
  ...fields,
})
/**
 * `boss` alone may approve and delete; `noor` is the plain cashier. `new` has `prov` set, and only
 * a sale in that name is accepted below from the unknown writer `?`.
 */
const team = [member('boss', { owner: true, mgr: true, role: 'owner' }), member('noor'), member('new', { prov: true })]

/**
 * An invoice that passes the check as it stands: one line whose revenue is the total, at a cost of
 * 3000, so a plain sale earns 5000 − 3000 = 2000. `fields` change the sold record, and `total` the
 * invoice too; `invoice` changes the outside alone, which lets a case make the two disagree.
 */
const sale = (no: string, fields: Partial<SoldRecord> = {}, invoice: Partial<Invoice> = {}): Invoice => {
  const total = fields.total ?? 5000
  const line = { id: 'warfarin', u: 1, rev: total, cost: 3000, q: 1, unit: 'pack', g: total } as const
  const sold: SoldRecord = {
    ...{ no, pid: 'walkin', pay: 'cash', total, tier: 'r', note: '', dev: 'D1', who: 'noor', si: 0, lines: [line] },
    ...{ other: [], sub: total, disc: 0, cashIn: total, ...fields },
  }
  return { no, pid: 'walkin', items: 1, pay: 'cash', total, d: '2026-11-09', sold, ...invoice }
}

/**
 * Each call builds its own tills, journal and numbers, so two PCs share nothing but what they
 * exchange. The device goes into the run tag, which marks records that have no `dv` yet.
 */
function openPc(device = 'aaaaa') {
  const clock = { real: true, iso: '2026-11-09', ym: '2611', hm: () => '10:00' }
  const tills = createTills({ clock })
  const customers = createCustomers({ language: () => 'en' })
  const journal = createJournal({ clock, by: () => ['نور', 'Noor'] })
  const numbers = createNumbers({ clock, invoices: tills.INVOICES })
  const days = createInvoiceDays({ clock, tills, journal, customers })
  const writers = createWriters({ real: true, team: () => team })
  const sales = { sales: [], cur: () => 0, restore() {} }
  const units = counterUnits({ real: true, days, journal, numbers, sales, writers, runTag: () => `${device}run` })
  return { tills, customers, journal, numbers, days, pc: play(units, { device }) }
}

test('invoices of other PCs find their day and their place, and count there', () => {
  const { tills, customers, days, journal, pc } = openPc()
  // Six invoices, out of order: three of the clock's day, and three of the day before with a 1 put
  // before the last four digits.
  const arriving = ['0005', '0007', '0006'].flatMap((no) => [
    sale(`INV-2611-${no}`, {}, { pid: 'stranger' }),
    sale(`INV-2611-1${no}`, {}, { d: '2026-11-08' }),
  ])
  for (const invoice of arriving) {
    assert.equal(pc.arrive('inv', `${invoice.no}~bbbbbrun`, { ...invoice, dv: 'bbbbbrun' }, 'u-noor'), 'applied')
  }
  const numbersOf = (list: { no: string }[] = []) => list.map(({ no }) => no.slice(-4))
  assert.deepEqual(numbersOf(tills.INVOICES), ['0007', '0006', '0005'])
  assert.deepEqual(numbersOf(days.past.get('2026-11-08')), ['0007', '0006', '0005'])
  // Only the clock's own day counts: 3 × 5000 = 15,000 in sales and 3 × 2000 = 6000 in profit.
  assert.deepEqual([tills.day, tills.profit, journal.SOLD.length], [{ sales: 15_000, n: 3 }, 6000, 3])
  assert.equal(customers.PATIENTS.stranger?.ghost, 1)
  // What arrived from another PC isn't sent out again as this one's own.
  assert.deepEqual(
    pc.publish().filter(([unit]) => unit === 'inv'),
    [],
  )
  pc.arrive('inv', 'INV-2611-0005~bbbbbrun', null)
  assert.deepEqual([tills.day.n, journal.SOLD.length], [2, 2])
})

// Number, item and quantity are the same on both sides, so the run tag in the keys is all that
// keeps the two sales, and their two stock events, from becoming one. The higher `seq` wins on
// both PCs.
test('two PCs that took one number keep both sales, and say so', () => {
  const [here, there] = [openPc(), openPc('bbbbb')]
  for (const { tills, journal } of [here, there]) {
    tills.INVOICES.push(sale('INV-2611-0001'))
    journal.log('sale', 'warfarin', -1, 'INV-2611-0001')
  }
  here.numbers.seq = 9
  meet(here.pc, there.pc)
  for (const { days, journal, numbers } of [here, there]) {
    assert.deepEqual(days.duplicates(), ['invoice number INV-2611-0001 is carried by 2 sales'])
    assert.deepEqual([journal.EVENTS.length, numbers.seq], [2, 9])
  }
})

test('an invoice that its writer had no right to write is refused', () => {
  // On 10,000 a cashier may give 1,750 but not 2,000. The larger one needs both a manager in
  // `discBy` and `apprV`.
  const discount = (disc: number, fields: Partial<SoldRecord> = {}) => sale('1', { sub: 10_000, disc, ...fields })
  const cases: [invoice: Invoice, writer: string, outcome: string][] = [
    [sale('1', { who: 'boss' }), 'u-noor', 'the sale names a cashier who did not write it'],
    [sale('1', { who: 'new' }), '?', 'applied'],
    [sale('1'), '?', 'the sale names a cashier who did not write it'],
    [discount(1750), 'u-noor', 'applied'],
    [discount(2000), 'u-noor', 'a discount above the limit by an account that is not a manager'],
    [discount(2000, { discBy: 'boss' }), 'u-noor', 'an approval without a manager'],
    [discount(2000, { discBy: 'boss', apprV: 1 }), 'u-noor', 'applied'],
    [discount(2000, { discBy: 'noor', apprV: 1 }), 'u-noor', 'discount approved by someone who is not a manager'],
    [sale('1', { limBy: 'noor', who: 'boss' }), 'u-boss', 'credit approved by someone who is not a manager'],
    [sale('1', {}, { total: 4000 }), 'u-noor', 'the lines do not add up to the total'],
    [sale('1', {}, { pay: 'barter' as 'cash' }), 'u-noor', '.pay: refused'],
  ]
  // A new PC for each case: an invoice accepted earlier under `1~x` would otherwise count as the
  // posted one, which may not change.
  for (const [invoice, writer, outcome] of cases)
    assert.equal(openPc().pc.arrive('inv', '1~x', invoice, writer), outcome)

  const { pc, tills } = openPc()
  // With `dv` set to `x` its key is `1~x`, the one that the arriving records name.
  tills.INVOICES.push(sale('1', {}, { dv: 'x' }))
  pc.publish()
  assert.equal(pc.arrive('inv', '1~x', sale('1', { total: 6000 }), 'u-boss'), 'a posted invoice does not change')
  assert.equal(tills.INVOICES[0]?.total, 5000)

  // Whoever takes money can't make the sale disappear; a sale that got another number leaves its old one.
  assert.equal(pc.arrive('inv', '1~x', null, 'u-noor'), 'a posted invoice is not deleted')
  // `was` names the old number, by which the cashier's deletion of invoice 1 passes as a
  // renumbering. Nothing replaces invoice 2, so that one takes a manager.
  pc.arrive('inv', '2~x', sale('2', {}, { dv: 'x', was: ['1'] }), 'u-noor')
  assert.equal(pc.arrive('inv', '1~x', null, 'u-noor'), 'applied')
  assert.equal(pc.arrive('inv', '2~x', null, 'u-boss'), 'applied')
  assert.deepEqual(tills.INVOICES, [])
})
