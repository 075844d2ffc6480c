/*
 * Builds the fixed record of another sample branch, with its lists first and the object that joins
 * them last. `emptyBranch()` fills whatever is not set here. Sales, expenses, orders and batches
 * refer to each other by equal numbers and codes, so a change to one has to be repeated in the
 * others. This branch has no entry in the `two` table of sample.ts, which is why its day is
 * recorded under the single name in `by`.
 */
import { people } from '../../sample/people.ts'
import { type BranchRecord, emptyBranch } from './branch-record.rules.ts'
import type { BranchExpense, BranchOrder, BranchPurchase, BranchSupplierReturn } from './branch-records.ts'

/**
 * Just the 8,500 from the drawer counts in `shift.out` and `moves`; the 95,000 was taken from the
 * safe.
 */
const expenses: BranchExpense[] = [
  { d: '09/11', cat: 'supplies', desc: ['مواد تنظيف', 'Cleaning supplies'], from: 'drawer', amt: 8_500 },
  { d: '03/11', cat: 'utilities', desc: ['اشتراك المولّدة', 'Generator subscription'], from: 'safe', amt: 95_000 },
]

/**
 * TM-7764 is the delivery of order PO-AD-010, with the same count of 10 and total of 586,750.
 */
const purchases: BranchPurchase[] = [
  { no: 'TM-7764', sup: 1, date: '2026-11-03', n: 10, total: 586_750, paid: 0, ret: 0 },
  { no: 'NR-3298', sup: 2, date: '2026-10-20', n: 7, total: 338_000, paid: 338_000, ret: 0 },
]

const orders: BranchOrder[] = [
  {
    no: 'PO-AD-011',
    sup: 1,
    date: '07/11/2026',
    st: 'sent',
    n: 6,
    total: 396_500,
    it: [
      ['omeprazole', 30],
      ['lisinopril', 24],
    ],
    restQ: 38,
  },
  { no: 'PO-AD-010', sup: 1, date: '02/11/2026', st: 'done', n: 10, total: 586_750 },
]

/**
 * The return is still requested, so its 4 × 2,250 = 9,000 is not in the `ret` of TM-7764. Its
 * batch and quantity are those of the cetirizine row in `bat`.
 */
const supplierReturns: BranchSupplierReturn[] = [
  {
    no: 'RTS-AD-002',
    date: '2026-11-08',
    sup: 1,
    inv: 'TM-7764',
    id: 'cetirizine',
    batch: 'AD-CT066',
    qty: 4,
    cost: 2_250,
    reason: 'expired',
    st: 'requested',
  },
]

/**
 * The shift's 251,500 + 98,250 + 28,500 make the day's 378,250, a figure that scope.test.ts also
 * expects on the page. The last entry of `week`, 552.5 thousand, is the 552,500 in `hist`. The
 * first two rows of `bat` ended before November 2026, and sample-places.ts lists the same two
 * batches as expired.
 */
export const tolvan: BranchRecord = {
  ...emptyBranch(),
  day: { sales: 378_250, n: 41 },
  profit: 81_500,
  delta: '-3%',
  safe: 940_000,
  collected: [97_250, 5],
  rate: 0.51,
  mf: 0.51,
  by: people.havin.n,
  week: [291.5, 312.25, 334, 118.5, 460.25, 552.5],
  shift: {
    open: true,
    since: '09:03',
    opening: 100_000,
    cash: 251_500,
    card: 98_250,
    credit: 28_500,
    out: 8_500,
    ret: 0,
    adj: 0,
  },
  inv: [
    { no: 'INV-AD-0337', time: '20:14', pid: 'walkin', items: 1, pay: 'cash', total: 5_500 },
    {
      no: 'INV-AD-0336',
      time: '19:58',
      who: ['غسان الهاشمي', 'Ghassan Hashimi'],
      items: 3,
      pay: 'credit',
      total: 13_750,
    },
    { no: 'INV-AD-0335', time: '19:36', pid: 'walkin', items: 2, pay: 'card', total: 10_250 },
    { no: 'INV-AD-0334', time: '19:09', pid: 'walkin', items: 2, pay: 'cash', total: 6_750 },
  ],
  moves: [
    { time: '11:20', type: 'exp', note: ['مواد تنظيف', 'Cleaning supplies'], amt: -8_500, by: people.havin.n },
    {
      time: '09:03',
      type: 'open',
      note: ['رصيد افتتاح معدود', 'Opening float, counted'],
      amt: 100_000,
      by: people.havin.n,
    },
  ],
  exp: expenses.map((expense) => ({ ...expense })),
  debts: [
    { name: ['غسان الهاشمي', 'Ghassan Hashimi'], file: 'P-30041', phone: '0771 208 5537', debt: 46_250, old: 17 },
    { name: ['وداد الجنابي', 'Widad Janabi'], file: 'P-30018', phone: '0783 661 9042', debt: 71_500, old: 48 },
  ],
  ret: [],
  hist: [
    {
      day: ['الأحد 8 تشرين الثاني', 'Sun 8 Nov'],
      hrs: '09:00 – 23:00',
      by: people.havin.n,
      sales: 552_500,
      exp: 445_750,
      cnt: 445_750,
    },
  ],
  bat: [
    ['cetirizine', 'AD-CT066', '2026-09', 4],
    ['ibuprofen', 'AD-B1107', '2026-10', 7],
    ['calcium', 'CA118', '2027-01', 6],
  ],
  pinv: purchases,
  po: orders,
  pret: supplierReturns,
  rxl: [
    {
      no: 'RX-AD-0061',
      pat: ['وداد الجنابي', 'Widad Janabi'],
      st: 'new',
      sub: [`${people.drolvek.n[0]} · 19:47`, `${people.drolvek.n[1]} · 19:47`],
    },
  ],
}
