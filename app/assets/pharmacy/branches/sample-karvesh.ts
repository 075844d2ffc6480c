/*
 * Builds the fixed record of one sample branch: the longer lists come first, and one object at the
 * end gathers them with the day's figures. `emptyBranch()` supplies the fields that are not set
 * here. The figures are tied together by hand and nothing here checks them, so a changed sale has
 * to be carried into the day and the shift, and a changed delivery into orders, purchases and
 * supplier returns. `sampleBranches` clones the record before handing it out, which keeps these
 * constants unchanged.
 */
import { people } from '../../sample/people.ts'
import { type BranchRecord, emptyBranch } from './branch-record.rules.ts'
import type { BranchExpense, BranchOrder, BranchPurchase, BranchSupplierReturn } from './branch-records.ts'

/**
 * The two drawer rows, 10,000 and 12,500, make up the 22,500 in `shift.out` and return as negative
 * amounts in `moves`. The 120,000 came from the safe and belongs in neither.
 */
const expenses: BranchExpense[] = [
  { d: '09/11', cat: 'supplies', desc: ['أكياس وورق طابعة', 'Bags and printer paper'], from: 'drawer', amt: 10_000 },
  { d: '09/11', cat: 'delivery', desc: ['أجرة توصيل طلبات', 'Delivery fares'], from: 'drawer', amt: 12_500 },
  { d: '05/11', cat: 'utilities', desc: ['اشتراك المولّدة', 'Generator subscription'], from: 'safe', amt: 120_000 },
]

/**
 * Newest first. RF-20418 repeats the count and total of the finished order PO-KR-017. TM-7731 has
 * 400,000 paid and 36,250 returned of 764,250, which leaves 328,000 open.
 */
const purchases: BranchPurchase[] = [
  { no: 'RF-20418', sup: 0, date: '2026-11-05', n: 17, total: 1_086_500, paid: 0, ret: 0 },
  { no: 'TM-7731', sup: 1, date: '2026-10-22', n: 12, total: 764_250, paid: 400_000, ret: 36_250 },
  { no: 'NR-3306', sup: 2, date: '2026-10-13', n: 8, total: 412_000, paid: 412_000, ret: 0 },
]

/**
 * Dates here are written day/month/year, while purchases and supplier returns use year-month-day.
 * The sent order names just three items although `n` is 9, so `it` is not its full list.
 */
const orders: BranchOrder[] = [
  { no: 'PO-KR-019', sup: 1, date: '09/11/2026', st: 'draft', n: 5, total: 318_500 },
  {
    no: 'PO-KR-018',
    sup: 0,
    date: '08/11/2026',
    st: 'sent',
    n: 9,
    total: 742_000,
    it: [
      ['metformin', 40],
      ['amoxiclav', 20],
      ['insulin', 6],
    ],
    restQ: 64,
  },
  { no: 'PO-KR-017', sup: 0, date: '04/11/2026', st: 'done', n: 17, total: 1_086_500 },
]

/**
 * `inv` has to match the `no` of a purchase from the same supplier. The credited return, 5 × 7,250
 * = 36,250, is the `ret` of TM-7731; the one merely sent, worth 14,500, has not been added to
 * RF-20418, whose `ret` is still 0.
 */
const supplierReturns: BranchSupplierReturn[] = [
  {
    no: 'RTS-KR-004',
    date: '2026-11-07',
    sup: 0,
    inv: 'RF-20418',
    id: 'amoxiclav',
    batch: 'K5513',
    qty: 2,
    cost: 7_250,
    reason: 'damaged',
    st: 'sent',
  },
  {
    no: 'RTS-KR-003',
    date: '2026-10-27',
    sup: 1,
    inv: 'TM-7731',
    id: 'clopidogrel',
    batch: 'CP580',
    qty: 5,
    cost: 7_250,
    reason: 'near',
    st: 'credited',
  },
]

/**
 * Cash, card and credit of the shift, 338,250 + 139,500 + 43,750, give the 521,500 of `day.sales`.
 * `week` counts in thousands: its last entry, 741.25, is the sum of the two `hist` rows of 8
 * November, 432,750 + 308,500. `inv` holds the latest five of the day's 57 invoices, newest first.
 */
export const karvesh: BranchRecord = {
  ...emptyBranch(),
  day: { sales: 521_500, n: 57 },
  profit: 116_750,
  delta: '+7%',
  safe: 1_320_000,
  collected: [164_500, 9],
  rate: 0.72,
  mf: 0.7,
  by: people.dorvik.n,
  week: [401.5, 429.25, 452, 168.75, 634.5, 741.25],
  shift: {
    open: true,
    since: '08:04',
    opening: 150_000,
    cash: 338_250,
    card: 139_500,
    credit: 43_750,
    out: 22_500,
    ret: 0,
    adj: 0,
  },
  inv: [
    { no: 'INV-KR-0465', time: '20:18', pid: 'walkin', items: 2, pay: 'cash', total: 7_750 },
    { no: 'INV-KR-0464', time: '20:06', who: ['ضحى العامري', 'Duha Amiri'], items: 3, pay: 'card', total: 18_500 },
    { no: 'INV-KR-0463', time: '19:52', pid: 'walkin', items: 1, pay: 'cash', total: 4_250 },
    {
      no: 'INV-KR-0462',
      time: '19:33',
      who: ['زيد المشهداني', 'Zaid Mashhadani'],
      items: 2,
      pay: 'credit',
      total: 11_250,
    },
    { no: 'INV-KR-0461', time: '19:14', pid: 'walkin', items: 2, pay: 'cash', total: 9_500 },
  ],
  moves: [
    {
      time: '17:15',
      type: 'exp',
      note: ['أكياس وورق طابعة', 'Bags and printer paper'],
      amt: -10_000,
      by: people.dorvik.n,
    },
    { time: '10:40', type: 'exp', note: ['أجرة توصيل طلبات', 'Delivery fares'], amt: -12_500, by: people.tovel.n },
    {
      time: '08:04',
      type: 'open',
      note: ['رصيد افتتاح معدود', 'Opening float, counted'],
      amt: 150_000,
      by: people.tovel.n,
    },
  ],
  exp: expenses.map((expense) => ({ ...expense })),
  debts: [
    { name: ['زيد المشهداني', 'Zaid Mashhadani'], file: 'P-20117', phone: '0770 318 6642', debt: 58_750, old: 21 },
    { name: ['بلقيس الحلي', 'Balqis Hilli'], file: 'P-20064', phone: '0781 475 2096', debt: 94_500, old: 63 },
    { name: ['عادل الكعبي', 'Adil Kaabi'], file: 'P-20182', phone: '0750 926 1183', debt: 27_250, old: 4 },
  ],
  ret: [
    {
      no: 'RET-2611-001',
      date: '08/11/2026',
      inv: 'INV-KR-2611-0352',
      it: [['cetirizine', 1]],
      item: ['سيتريزين 10 ملغ', 'Cetirizine 10 mg'],
      why: ['الزبون غيّر رأيه', 'Customer changed their mind'],
      amt: 3_250,
      by: people.tovel.n,
    },
  ],
  hist: [
    {
      day: ['الأحد 8 تشرين الثاني · مسائية', 'Sun 8 Nov · evening'],
      hrs: '15:00 – 00:00',
      by: people.dorvik.n,
      sales: 432_750,
      exp: 418_500,
      cnt: 418_500,
    },
    {
      day: ['الأحد 8 تشرين الثاني · صباحية', 'Sun 8 Nov · morning'],
      hrs: '08:00 – 15:00',
      by: people.tovel.n,
      sales: 308_500,
      exp: 346_250,
      cnt: 345_250,
    },
  ],
  bat: [
    ['omeprazole', 'KR-M0388', '2026-11', 6],
    ['paracetamol', 'KR-P0914', '2026-12', 18],
    ['warfarin', 'W2291', '2027-04', 10],
    ['salbutamol', 'KR-SB541', '2027-01', 8],
  ],
  pinv: purchases,
  po: orders,
  pret: supplierReturns,
  rxl: [
    {
      no: 'RX-KR-0094',
      pat: ['بلقيس الحلي', 'Balqis Hilli'],
      st: 'new',
      sub: [`${people.kasdir.n[0]} · 20:09`, `${people.kasdir.n[1]} · 20:09`],
    },
    {
      no: 'RX-KR-0093',
      pat: ['ضحى العامري', 'Duha Amiri'],
      st: 'done',
      sub: [`${people.drolvek.n[0]} · 17:59`, `${people.drolvek.n[1]} · 17:59`],
    },
  ],
}
