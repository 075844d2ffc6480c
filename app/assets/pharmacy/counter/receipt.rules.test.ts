import assert from 'node:assert/strict'
import { test } from 'node:test'
import { html, type Markup } from '../../markup.ts'
import { half, type Language } from '../../wording/pair.rules.ts'
import { createSampleClock } from '../core/clock.ts'
import { openCounter } from './counter.fixture.ts'
import type { Invoice, SoldRecord } from './invoice.rules.ts'
import { createReceipts } from './receipt.rules.ts'

function receipts(language: Language = 'en', real = false) {
  const { items } = openCounter()
  return createReceipts({
    clock: { ...createSampleClock(), real },
    language: () => language,
    items,
    head: () => html`<b>Meral</b>`,
    invWho: ({ pid }) => html`${pid}`,
    whoName: (who) => (who === 'sena' ? ['سينا', 'Sena'] : ['—', '—']),
    // Other tills have no name here.
    tillName: (id) => (id === 'D1' ? half(['كاشير 1', 'Till 1'], language) : undefined),
    closes: {
      // Two made-up sellers steer the report: `clerk` needs an approval and has none, `approved`
      // already has one.
      zNeeds: (close) => close?.who === 'clerk',
      zOk: ({ who }) => (who === 'approved' ? { by: 'sena', d: '2026-11-09' } : undefined),
    },
  })
}

/** The rows as a person reads them: texts joined by one space. */
const read = (paper: Markup) =>
  String(paper)
    .replace(/<[^>]*>/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()

/**
 * The line holds its amount for both packs, so the receipt has to divide: 7,250 / 2 gives the
 * 3,625 of the first case.
 */
const sold = (fields: Partial<SoldRecord>) =>
  ({ lines: [{ id: 'warfarin', q: 2, unit: 'pack', g: 7_250 }], other: [], sub: 7_250, ...fields }) as SoldRecord

/**
 * The given fields are spread last, so `sold: undefined` really removes the record and leaves only
 * the count of items to print.
 */
const invoice = (fields: Partial<Invoice>): Invoice => ({
  ...{
    no: 'INV-2611-0660',
    time: '20:31',
    pid: 'hala',
    items: 1,
    pay: 'cash',
    total: 7_250,
    rec: 7_250,
    sold: sold({}),
  },
  ...fields,
})

test('A receipt says what was sold, what came off and how it was paid', () => {
  // The discount row is the subtotal less the total, 7,250 − 6,000 = 1,250, though the record's
  // own discount is 250. Names and notes with angle brackets must come out escaped; `read` strips
  // real tags only, so an unescaped `<b>` would vanish from the text.
  const cases: [what: string, fields: Partial<Invoice>, says: RegExp[], not?: RegExp][] = [
    [
      'exact cash',
      {},
      [/ 5 mg 2 × 3,625 7,250/, /Total IQD 7,250 Payment Cash We wish/],
      /Received|Discount|Note|Price/,
    ],
    ['change', { rec: 10_000 }, [/Payment Cash Received 10,000 Change 2,750/]],
    ['card', { pay: 'card', rec: null }, [/Payment Card We wish/], /Received/],
    [
      'offer, discount and points in one row',
      { total: 6_000, sold: sold({ disc: 250 }) },
      [/Discount −1,250 Total IQD 6,000/],
    ],
    [
      'unlisted item and strips',
      {
        sold: sold({
          lines: [{ id: 'paracetamol', q: 1, unit: 'strip', g: 750, u: 0.5, rev: 0, cost: 0 }],
          other: [{ name: 'Plaster <b>', q: 3, g: 1_500, rev: 0, cost: 0 }],
          sub: 2_250,
        }),
        total: 2_250,
      },
      [/ mg — strip 1 × 750 750 Plaster &lt;b&gt; 3 × 500 1,500/],
    ],
    ['wholesale', { tier: 'w' }, [/Price Wholesale/]],
    ['note', { note: 'Deliver <at> 9' }, [/Note: Deliver &lt;at&gt; 9/]],
    ['renumbered', { was: ['INV-2611-0658', 'INV-2611-0659'] }, [/Earlier number INV-2611-0658 · INV-2611-0659/]],
    ['seller', { who: 'sena', dev: 'D1' }, [/Date Today 20:31 Customer hala Served by Sena · Till 1/]],
    ['a customer in place of the seller', { who: ['هالة', 'Hala'], dev: 'D1' }, [], /Served by/],
    ['no lines on record', { sold: undefined, items: 4 }, [/Items 4 Total/]],
  ]
  for (const [what, fields, says, not] of cases) {
    const text = read(receipts().receiptHTML(invoice(fields)))
    for (const part of says) assert.match(text, part, what)
    if (not) assert.doesNotMatch(text, not, what)
  }
})

test('In Arabic, with an account', () => {
  // With a date on the invoice the day is printed in figures, where the sample without one says
  // Today.
  const text = read(
    receipts('ar', true).receiptHTML(invoice({ d: '2026-11-08', total: 7_000, rec: 10_000, tier: 'w', note: 'عاجل' })),
  )
  assert.match(text, /التاريخ 08\/11\/2026 20:31/)
  assert.match(text, /الخصم −250 الإجمالي 7,000 د.ع الدفع نقدي المستلم 10,000 الباقي 3,000 السعر جملة ملاحظة: عاجل/)
})

test('The report of a closed shift names the difference, and whether a manager approved it', () => {
  const close = {
    ...{ day: ['الاثنين', 'Monday'], hrs: '08:00 – 15:00', by: ['سينا', 'Sena'] },
    sales: 5_000,
    exp: 352_000,
  }
  // The difference is the counted cash less `exp`: 352,500 − 352,000 is over by 500. `sales` plays
  // no part in it.
  const report = (cnt: number, who?: string) => read(receipts().closingReport({ ...close, cnt, who } as never))
  // The `$` also proves that no word on approval follows when none is needed.
  assert.match(report(352_500), /Counted 352,500 Over \+500$/)
  assert.match(report(351_000), /Short −1,000$/)
  assert.match(report(352_000), /Exact 0$/)
  assert.match(report(351_000, 'clerk'), /−1,000 Needs a manager’s approval$/)
  assert.match(report(351_000, 'approved'), /−1,000 Approved by Sena$/)
})
