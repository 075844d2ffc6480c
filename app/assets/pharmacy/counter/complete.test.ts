/*
 * Checks that completing a sale keeps the money, stock, debts, points and prescriptions in step,
 * and that a refused one leaves them as they were. A property test runs random baskets through
 * scanning, payment and completion and compares the figures before and after. The other tests use
 * fixed sales for what chance would rarely hit: a failing cash book, two sales competing for the
 * same stock, and accounts that pay later. Each opens its own till through `openTill`, as
 * completion changes the objects it is given.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import fc from 'fast-check'
import { openTill } from './complete.fixture.ts'
import { line, openCounter, saleOf } from './counter.fixture.ts'
import { checkInvoice } from './invoice-check.rules.ts'
import type { Sale } from './sale.rules.ts'
import { missingOnShelf } from './shelf.rules.ts'

/**
 * A missing amount counts as 0, so rows without the field can be summed along with the rest.
 */
const sumOf = <Row>(rows: readonly Row[], amount: (row: Row) => number | undefined) =>
  rows.reduce((sum, row) => sum + (amount(row) ?? 0), 0)

/**
 * Fields of a sale apart from its stock lines, which come from `scans`. `fc.option` makes `rec`
 * null in some runs, which stands for no amount entered, as opposed to an entered 0.
 */
const baskets = fc.record({
  pid: fc.constantFrom('walkin', 'anas', 'hala', 'talib'),
  other: fc.array(
    fc.record({
      name: fc.constant('x'),
      price: fc.integer({ min: 1, max: 30_000 }),
      q: fc.integer({ min: 1, max: 4 }),
    }),
    { maxLength: 2 },
  ),
  disc: fc.record({
    type: fc.constantFrom('pct' as const, 'amt' as const, 'round' as const),
    v: fc.integer({ min: 0, max: 999 }),
  }),
  tier: fc.constantFrom('r' as const, 'w' as const),
  pay: fc.record({
    type: fc.constantFrom('cash' as const, 'card' as const, 'mixed' as const, 'credit' as const),
    rec: fc.option(fc.integer({ min: 0, max: 200_000 })),
  }),
})

/** How often each item is scanned, and how much its batches hold. */
const scans = fc.uniqueArray(
  fc.record({
    id: fc.constantFrom('warfarin', 'paracetamol', 'ibuprofen', 'calcium', 'cetirizine', 'omeprazole', 'metformin'),
    times: fc.integer({ min: 1, max: 9 }),
    u: fc.constantFrom('pack' as const, 'strip' as const),
    batches: fc.array(fc.nat(30), { maxLength: 3 }),
  }),
  { selector: ({ id }) => id, maxLength: 6 },
)

test('Of every sale, revenue, money and shift figures add up to its total, and stock falls by what was sold', () => {
  // Counts the runs that reach the end. Blocked sales return early, so without the check after the
  // property the test could pass while hardly testing anything.
  let completed = 0
  fc.assert(
    fc.property(baskets, scans, fc.boolean(), (fields, scanned, real) => {
      const till = openTill({ real, sample: [saleOf(fields)], hasLoyalty: () => true })
      const { items, sale, block, calc, tills, posted, customers } = till
      for (const { id, times, u, batches } of scanned) {
        // Replaces the item's batches; an empty list leaves it without stock, so that refusals of
        // `add` are covered too.
        const b = batches.map((q, i) => ({ no: String(i), exp: `2027-0${i + 1}`, q }))
        Object.assign(items.P[id] ?? {}, { b })
        let added = 0
        for (let time = 0; time < times; time++) {
          if (!till.add(id).refusal) added++
          // Set after each scan, not once at the end, so that the next `add` has to raise a line
          // that already counts in strips.
          if (u === 'strip') till.setUnit(id, u)
        }
        assert.equal(sale().lines.find((one) => one.id === id)?.q ?? 0, added, 'what was scanned is charged')
      }
      assert.equal(missingOnShelf(sale(), till.completion), undefined)
      // A sale that may not be paid must not reach `complete`, which takes that for granted.
      if (block()) return
      const { total, profit } = calc()
      const units = () => Object.fromEntries(Object.keys(items.P).map((id) => [id, items.stock(id)]))
      const paid = () => tills.shift.cash + tills.shift.card + tills.shift.credit
      const debts = () => sumOf(Object.values(customers.PATIENTS), ({ debt }) => debt)
      // Taken before completion, as are the total and profit: afterwards the stock and tills have
      // changed and the current sale has been renewed.
      const [before, paidBefore, debtsBefore, drawer] = [units(), paid(), debts(), tills.drawer()]
      const result = till.complete()
      assert(!('refused' in result))
      const { sold, invoice } = result.plan
      const all = [...sold.lines, ...sold.other]

      assert.equal(
        sumOf(all, ({ rev }) => rev),
        total,
      )
      // Compared with a tolerance, unlike the revenue, because costs may be fractions and their
      // sum can be off by a rounding error.
      assert(Math.abs(sumOf(all, ({ cost }) => cost) - (total - profit)) < 1e-3)
      assert.equal(
        sumOf(posted, ({ amt }) => amt),
        total,
      )
      assert.equal(paid() - paidBefore, total)
      assert.equal(
        tills.drawer() - drawer,
        sumOf(posted, ({ kind, amt }) => (kind === 'sale' ? amt : 0)),
      )
      const { type, rec } = fields.pay
      // A card payment puts nothing in the drawer. With no amount entered, cash means the exact
      // total, while mixed and credit mean 0. For a cash total of 7,000 with 10,000 received, the
      // change is 3,000 and the drawer grows by 7,000.
      const received = type === 'card' ? 0 : (rec ?? (type === 'cash' ? total : 0))
      assert.equal(tills.drawer() - drawer, received - result.plan.change)
      assert.equal(debts() - debtsBefore, invoice.owed)
      for (const { id, q, unit } of sold.lines) {
        // Worked out from quantity and unit, not from the units in the plan, so a wrong conversion
        // there would show. Two packs of 3 strips take 6 from the stock.
        before[id] = (before[id] ?? 0) - (unit === 'pack' ? q * (items.P[id]?.strips ?? 1) : q)
      }
      assert.deepEqual(units(), before)
      assert(result.plan.taken.every(({ batch }) => batch.q >= 0))
      completed++
    }),
  )
  assert(completed > 20)
})

test('A refusal of the cash book changes nothing', () => {
  // A mixed payment makes two entries, cash and then card, so the second can be refused after the
  // first was acceptable.
  const mixed = saleOf({ lines: [line('warfarin')], pay: { type: 'mixed', rec: 1_000 } })
  const refusing = openTill({ real: true, why: ({ kind }) => (kind === 'card' ? 'not ready' : ''), sample: [mixed] })
  const before = refusing.state()
  const answer = refusing.complete()
  assert('refused' in answer && /does not take the amount/.test(answer.refused[1]))
  // `posted` must be empty although the cash entry was fine: the book is asked about both before
  // either is posted.
  assert.deepEqual([refusing.state(), refusing.posted, refusing.failures], [before, [], ['not ready']])

  // Here the book raises no objection beforehand and fails on the card entry, when the cash entry
  // is already in.
  const failing = openTill({ real: true, fails: ({ kind }) => kind === 'card', sample: [mixed] })
  const seq = failing.numbers.seq
  const untouched = failing.state()
  assert('refused' in failing.complete())
  // The reversal gets through because its kind is `refund`, which `fails` does not match.
  const [taken, reversed, ...others] = failing.posted
  assert.deepEqual([taken?.from, taken?.to, taken?.amt], [reversed?.to, reversed?.from, reversed?.amt])
  assert.deepEqual([reversed?.kind, others], ['refund', []])
  assert.equal(failing.numbers.seq, seq + 1, 'a number that reached the book is not given out again')
  // `state` includes the sequence, which rightly moved on. Putting it back by hand lets the
  // comparison show that nothing else changed.
  failing.numbers.seq = seq
  assert.equal(failing.state(), untouched)
})

test('Of two sales that hold the last packs, the second sells what is left or waits', () => {
  const holding = (q: number) => saleOf({ lines: [line('warfarin', { q })] })
  // A pack is 3 strips. The first sale takes `first` packs out of one batch, then the second,
  // which was entered with 2 packs, is checked against what remains.
  const open = (first: number, strips: number) => {
    const till = openTill({ sample: [holding(first), holding(2)] })
    Object.assign(till.items.P.warfarin ?? {}, { strips: 3, b: [{ no: 'W', exp: '2027-05', q: strips }] })
    assert.equal(missingOnShelf(till.sale(), till.completion), undefined)
    till.complete()
    till.openSale(1)
    const message = missingOnShelf(till.sale(), till.completion)?.[1] ?? ''
    const [left] = till.sale().lines
    return [message.split(/[:.]/)[0], left?.q, left?.u]
  }
  const cut = 'Another sale took from the stock — the quantity is now what is left'
  // 6 strips minus 2 packs leaves 0, so the line stays at 2 packs and waits. 9 leaves 3 strips,
  // which is one pack. 8 leaves 2 strips, less than a pack, so the line turns to strips.
  assert.deepEqual(open(2, 6), ['Out of stock now', 2, 'pack'])
  assert.deepEqual(open(2, 9), [cut, 1, 'pack'])
  assert.deepEqual(open(2, 8), [cut, 2, 'strip'])
})

test('The person is told the change, the debt or the state of the prescription', () => {
  const done = (fields: Partial<Sale>) => {
    const till = openTill({ sample: [saleOf({ lines: [line('calcium')], ...fields })], hasLoyalty: () => true })
    const result = till.complete()
    assert('done' in result)
    // Cuts off the first part, which names the sale number, and keeps what the person is told
    // beyond that.
    return { ...till, ...result, text: result.done[1].split(' · ').slice(1).join(' · ') }
  }
  const cash = done({ pid: 'talib', pay: { type: 'cash', rec: 25_000 } })
  const { total } = cash.plan.sold
  const change = `change IQD ${(25_000 - total).toLocaleString('en')}`
  assert.equal(cash.text, change)
  assert.equal(cash.plan.invoice.rec, 25_000)
  // 10 points for each full 1,000 of the total: 7,500 would give 70.
  assert.deepEqual(cash.journal.LOYALTY, [{ pid: 'talib', pts: Math.floor(total / 1000) * 10, ref: 'INV-2611-0660' }])
  assert.deepEqual([cash.sale().lines, cash.sale().pid], [[], 'walkin'])

  // The cash covers the whole total, so no rest remains and neither a card payment nor a debt is
  // mentioned.
  for (const type of ['mixed', 'credit'] as const) {
    const { text, plan } = done({ pid: 'talib', pay: { type, rec: 25_000 } })
    assert.deepEqual([text, plan.invoice.rec], [change, 25_000], 'paid in cash alone; the receipt tells the change')
  }

  const credit = done({ pid: 'talib', pay: { type: 'credit', rec: null } })
  assert.equal(credit.text, 'recorded in the debt book')
  // All of it is owed, so the debt equals the total, and the unpaid sale earns no points.
  assert.deepEqual([credit.customers.PATIENTS.talib?.debt, credit.journal.LOYALTY], [total, []])

  const partly = done({ pid: 'anas', lines: [line('warfarin')] })
  const paracetamol = partly.items.DB.drug('paracetamol')?.en
  assert.match(partly.text, /partly dispensed/)
  assert.deepEqual(
    [partly.queue.RX[0]?.st, partly.queue.RX[0]?.sub[1]],
    ['part', `1 of 2 dispensed · 20:30 · left: ${paracetamol}`],
  )
  // Completion renewed the sale for a walk-in customer, so the customer has to be set again before
  // the second half of the prescription is sold.
  partly.sale().pid = 'anas'
  partly.sale().lines = [line('paracetamol', { q: 2 })]
  partly.complete()
  assert.deepEqual([partly.queue.RX[0]?.st, partly.customers.PATIENTS.anas?.rx], ['done', null])
})

test('An employee’s or a company’s account takes what is left unpaid', () => {
  const account = { name: ['شركة', 'Company'] as const, bal: 500 }
  const bought: unknown[] = []
  const accounts = {
    corporate: () => account,
    employee: () => ({ name: ['نور', 'Noor'] as const, mon: ['تشرين الثاني', 'November'] as const }),
    buy: (purchase: { amt: number }) => {
      bought.push(purchase.amt)
      return { id: 'P1' }
    },
  }
  const pay = { type: 'credit' as const, rec: 1_000 }
  const till = openTill({
    accounts,
    sample: [
      saleOf({ lines: [line('calcium')], org: 'o1', pay }),
      saleOf({ lines: [line('calcium')], emp: 'e1', empOk: { how: 'tick', by: ['', ''] }, pay }),
    ],
  })
  // Read before the first completion renews the sale. Both sales hold the same item and the same
  // 1,000 in cash, so one figure serves for both.
  const rest = till.calc().total - 1_000
  till.complete()
  till.openSale(1)
  const result = till.complete()
  // The company's balance grows from its 500 by the rest, while the employee's rest goes through
  // `buy` once.
  assert.deepEqual([account.bal, bought], [500 + rest, [rest]])
  assert.deepEqual(
    till.posted.map(({ to, amt }) => [to, amt]),
    [
      ['drawer:D1', 1_000],
      ['org:o1', rest],
      ['drawer:D1', 1_000],
      ['staff:e1', rest],
    ],
  )
  assert('plan' in result && result.plan.sold.empLine === 'P1')
  assert.match(result.done[1], /on the account of Noor — off the payroll of November$/)
})

test('A discount that a manager gave at a pharmacist’s PC is still there the next morning', () => {
  const { complete } = openTill({
    real: true,
    pricing: openCounter({ discountCap: () => 100 }),
    who: { recWho: () => 'noor', opNow: () => 'boss', isManagerAccount: () => false },
  })
  const rights = { real: true, isMgr: (id: string) => id === 'boss', isMgrUid: () => false, mayName: () => true }
  const other = [{ name: 'Comb', price: 10_000, q: 1 }]
  // One value on either side of 15: at 10 percent no one is named for the discount, at 50 the
  // manager's id must be on the sale.
  for (const v of [10, 50]) {
    const sold = complete(saleOf({ other, disc: { type: 'pct', v } }))
    assert.ok('plan' in sold)
    // The invoice must pass with and without a known writer, since the check takes either.
    for (const writer of [null, 'u-noor']) assert.equal(checkInvoice(sold.plan.invoice, null, writer, rights), true)
    assert.equal(sold.plan.sold.discBy, v > 15 ? 'boss' : undefined)
  }
})
