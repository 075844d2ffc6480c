import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createCustomers } from '../customers/customers.rules.ts'
import type { StoredSession } from './session.rules.ts'
import { checkShifts } from './shift-check.rules.ts'
import { addSh, closedShift, drw, type ShiftFigures, shvOf } from './shift-figures.rules.ts'
import { openPharmacy } from './shifts.fixture.ts'
import type { Invoice } from './tills.rules.ts'

const shift = (figures: Partial<ShiftFigures>) => ({ ...closedShift(), ...figures })

/** The drawer was counted: the figures go on, the view starts anew. */
function handOver(till: ShiftFigures, counted: number, since: string) {
  const { cash, card, credit, out, ret, adj, coll = 0 } = till
  till.re = { open: counted, cash, card, credit, out, ret, adj, coll }
  till.since = since
  till.opening = counted - cash - coll + out + ret - adj
}

test('a drawer holds its float and what came and went in cash', () => {
  const cases: [Partial<ShiftFigures>, number][] = [
    [{ opening: 150_000 }, 150_000],
    [{ opening: 150_000, cash: 20_000, coll: 5000, out: 7000, ret: 3000, adj: -250 }, 164_750],
    [{ opening: 150_000, card: 90_000, credit: 40_000, retCard: 10_000 }, 150_000],
  ]
  for (const [figures, expected] of cases) assert.equal(drw(shift(figures)), expected)
})

test('after a hand-over a till shows what was counted and what came since', () => {
  const till = shift({
    open: true,
    since: '08:00',
    opening: 100_000,
    cash: 60_000,
    card: 30_000,
    out: 10_000,
    coll: 5000,
  })
  handOver(till, 154_000, '14:00')
  const { opening, cash, card, since } = shvOf(till)
  assert.deepEqual([opening, cash, card, since], [154_000, 0, 0, '14:00'])
  till.cash += 8000
  assert.deepEqual([shvOf(till).cash, drw(shvOf(till)), drw(till)], [8000, 162_000, 162_000])
})

test('tills add up, open since the first of them', () => {
  const sum = addSh([
    shift({ since: '07:00', cash: 1000 }),
    shift({ open: true, since: '', cash: 2000 }),
    shift({ open: true, since: '10:00', cash: 4000, coll: 500 }),
    shift({ open: true, since: '09:00', opening: 100 }),
  ])
  assert.deepEqual([sum.open, sum.since, sum.cash, sum.coll, sum.opening], [true, '09:00', 7000, 500, 100])
})

test('the sample day has every invoice that its figures speak of', () => {
  const { branches, tills } = openPharmacy()
  const invoices = [...tills.INVOICES, ...branches.olderInv('main')]
  const sum = (pay?: Invoice['pay']) =>
    invoices.filter((one) => !pay || one.pay === pay).reduce((total, one) => total + one.total, 0)
  assert.equal(invoices.length, 83)
  assert.equal(sum(), 763_750)
  assert.deepEqual([sum('mixed'), sum('credit'), sum('card')], [48_250, 64_500, 212_750 - 26_750])
  assert.ok(invoices.every(({ total }) => total > 0))
  assert.equal(new Set(invoices.map(({ no }) => no)).size, 83)
  const times = invoices.map(({ time }) => time ?? '')
  assert.deepEqual(times, times.toSorted().reverse())
  assert.ok((times.at(-1) ?? '') >= '08:02')
  assert.deepEqual(openPharmacy().branches.olderInv('main'), branches.olderInv('main'))
})

test('figures are asked over the branches of the scope', () => {
  const { branches, page, tills } = openPharmacy()
  const cases: [scope: string, group: string[] | null, ids: string[], sales: number][] = [
    ['all', null, ['main', 'east'], 853_750],
    ['all', ['east', 'shut'], ['east'], 90_000],
    ['main', null, ['main'], 763_750],
    ['constructor', null, ['constructor'], 0],
  ]
  for (const [scope, group, ids, sales] of cases) {
    Object.assign(page, { scope, group })
    assert.deepEqual(branches.scIds(), ids)
    assert.equal(
      branches.tot(({ day }) => day.sales),
      sales,
    )
    assert.equal(
      branches.scSales().reduce((sum, { v }) => sum + v.total, 0),
      sales,
    )
  }
  assert.equal(branches.rxWait('main'), 2)

  tills.INVOICES.unshift({ no: 'new', pid: 'ali', who: 'noor', pay: 'cash', total: 1, items: 1 })
  assert.equal(branches.scInvoices('main')[0]?.v.no, 'new')
  assert.equal(String(branches.invWho(tills.INVOICES[0] as Invoice)), 'Ali')
  assert.deepEqual(openPharmacy({ real: true }).branches.scIds('all'), ['main'])
})

test('the tills of a branch add up to its shift', () => {
  for (const twoShifts of [false, true]) {
    const pharmacy = openPharmacy({ twoShifts })
    const { branches, clock, devices, moves, session, sold, tills, version, views } = pharmacy
    const check = () => checkShifts({ clock, branches, devices, views, sold: () => sold })
    session.ses()
    assert.deepEqual(check(), [])
    const second = views.devShift('D2')
    assert.ok(second.cash > 0 && second.cash < views.shv('main').cash)

    const morning = pharmacy.dayParts.amOf('main')
    assert.equal(!!morning, twoShifts)
    assert.equal(views.shv('main').cash + (morning?.cash ?? 0), 486_500)
    assert.equal(drw(views.shv('main')), tills.drawer())
    assert.equal(branches.bd('main').hist.length, twoShifts ? 1 : 0)

    handOver(tills.shift, 610_000, '20:30')
    moves.D2 = { opened: { amt: 50_000, at: '20:30', by: 'noor', re: structuredClone(tills.shift.re) } }
    version.money++
    assert.deepEqual(check(), [])
    assert.deepEqual([views.shv('main').opening, views.shv('main').since], [610_000, '20:30'])
    assert.deepEqual([views.devShift('D2').opening, views.devShift('D1').fl], [50_000, -50_000])
  }
})

test('a PC with a drawer of its own shows who holds it while it is locked', () => {
  const { session, tills, views } = openPharmacy({ real: true, multi: true })
  session.ses()
  Object.assign(tills.shift, { open: true, since: '09:00', opening: 10_000, cash: 5000 })
  Object.assign(tills.objOf('D1'), { open: true, since: '08:00', opening: 20_000 })
  session.lock('noor')
  const { state, heldBy, expected } = views.devShift()
  assert.deepEqual([state, heldBy, expected], ['locked', 'noor', 15_000])
  assert.equal(views.devShift('D1').state, 'open')
  assert.deepEqual([drw(views.shv('main')), views.shv('main').since], [35_000, '08:00'])
})

test('an entry of the session log has its own sales', () => {
  const { session, sold } = openPharmacy({ real: true })
  session.ses()
  session.SES.log.push({ who: 'noor', from: '11:00', kind: 'switch' })
  for (const [si, total] of [
    [0, 1000],
    [1, 2000],
    [1, 500],
  ])
    sold.push({ si, total } as (typeof sold)[number])
  assert.deepEqual(
    session.shSegs().map(({ who, s, n }) => [who, s, n]),
    [
      ['fenra', 1000, 1],
      ['noor', 2500, 2],
    ],
  )
  assert.equal(session.sesLog('close', 100, 0)?.who, 'noor')
  assert.equal(session.sesLog('close', 100, 0), undefined)
})

test('a user change found at the start is stamped with the time it is found', () => {
  for (const [isReal, at] of [
    [false, '20:25'],
    [true, '10:00'],
  ] as const) {
    const { dayParts, devices, session } = openPharmacy({ real: isReal })
    dayParts.spansOf('main').splice(0, 9, { dev: 'D1', who: 'noor', from: '08:00', s: 1, n: 1 })
    session.ses()
    assert.equal(devices.here().who, 'fenra')
    assert.deepEqual(
      session.SES.log.map(({ who, from, to }) => [who, from, to]),
      [
        ['noor', '08:00', at],
        ['fenra', at, undefined],
      ],
    )
    assert.equal(session.LOG[0]?.[0], at)
  }
})

test('a page opened again goes on with the stored session, or comes up locked', () => {
  const log = [{ who: 'noor', from: '08:00', kind: 'open' as const }]
  const today = { day: '2026-11-09', since: '08:00', log }
  const cases: [
    StoredSession,
    staff: string[],
    pin: boolean,
    who: string | null,
    lockBy: string | null,
    taken: boolean,
  ][] = [
    [{ ...today, who: 'fenra' }, [], false, 'fenra', null, true],
    [{ ...today, who: 'fenra', day: '2026-11-08' }, [], false, 'fenra', null, false],
    [{ ...today, who: 'noor' }, ['noor'], true, 'noor', null, true],
    [{ ...today, who: 'noor' }, [], true, null, 'fenra', false],
    [{ ...today, who: 'noor', day: '2026-11-08' }, ['noor'], true, null, 'noor', false],
    [{ ...today, who: 'noor' }, [], false, 'fenra', null, false],
    [{ ...today, who: null, lockBy: 'noor' }, ['noor'], true, null, 'noor', true],
  ]
  for (const [stored, staff, pin, who, lockBy, taken] of cases) {
    const pins = { hasStaffPin: (id: string) => staff.includes(id), holderHasPin: () => pin }
    const { session } = openPharmacy({ real: true, pins })
    session.resume(stored)
    assert.deepEqual([session.SES.who, session.SES.lockBy ?? null, session.SES.log === log], [who, lockBy, taken])
    const signer = { fenra: 'Sinan', noor: 'Noor' }[who ?? lockBy ?? '']
    assert.equal(session.signerName()[1], signer, 'money of a locked till is signed by whoever locked it')
  }
})

test('file numbers go on from the highest', () => {
  const cases: [files: string[], next: string][] = [
    [[], 'P-10601'],
    [['P-7', 'P-10600'], 'P-10601'],
    [['P-10733', 'P-2'], 'P-10734'],
  ]
  for (const [files, next] of cases) {
    const customers = createCustomers({ language: () => 'ar', runTag: () => 'k3x' })
    for (const [i, file] of files.entries()) {
      customers.expect(`c${i}`)
      Object.assign(customers.PATIENTS[`c${i}`] ?? {}, { file })
    }
    assert.deepEqual(customers.nextCustomer('counter'), { id: 'nk3x1', file: next })
  }
})
