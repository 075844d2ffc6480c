// What was done at the main branch on the sample day: the activity log and the drawer's movements, newest first.
import { people } from '../../sample/people.ts'
import type { DrawerMove } from '../branches/branch-record.rules.ts'
import type { ActivityRow } from './session-record.rules.ts'

/** New records at each call, since a page changes them. */
export const sampleLog = (): ActivityRow[] => [
  [
    '20:21',
    people.liret.n,
    ['نقطة البيع', 'POS'],
    ['أتمّ البيع INV-2611-0659 نقداً', 'Completed sale INV-2611-0659 in cash'],
  ],
  [
    '19:52',
    people.liret.n,
    ['التداخلات', 'Interactions'],
    ['راجع تداخل وارفارين + أسبرين مع الطبيب', 'Checked warfarin + aspirin with the doctor'],
  ],
  [
    '19:25',
    people.liret.n,
    ['الوصفات', 'Prescriptions'],
    ['صرف الوصفة RX-2611-0168', 'Dispensed prescription RX-2611-0168'],
  ],
  [
    '15:00',
    people.fenra.n,
    ['الورديات', 'Shifts'],
    ['سلّم الوردية الصباحية — الدرج مطابق', 'Handed over the morning shift — drawer exact'],
  ],
  [
    '09:20',
    people.semra.n,
    ['المصاريف', 'Expenses'],
    ['سجّل مصروف 10,000 — ماء للشرب', 'Recorded an expense of 10,000 — drinking water'],
  ],
  [
    '08:02',
    people.fenra.n,
    ['الورديات', 'Shifts'],
    ['فتح الوردية برصيد 150,000', 'Opened the shift with a float of 150,000'],
  ],
  ['07:58', ['النظام', 'System'], ['النسخ الاحتياطي', 'Backup'], ['اكتملت النسخة اليومية', 'Daily backup completed']],
]

/**
 * Newest first, with what leaves the drawer negative: 150,000 − 25,000 − 10,000 leaves 115,000
 * before any sales. The figures are tied to other samples and have to change together with them.
 * The two expenses add up to the 35,000 of `out` in the sample shift, and the first movement
 * equals its `opening` of 150,000 at 08:02. The 09:20 expense and the opening also have rows in
 * sampleLog, with the same times, people and amounts. The array is built inside the function, so a
 * caller may change its result freely.
 */
export const sampleMoves = (): DrawerMove[] => [
  { time: '09:20', type: 'exp', note: ['ماء للشرب', 'Drinking water'], amt: -10_000, by: people.semra.n },
  { time: '08:40', type: 'exp', note: ['أجرة توصيل طلبات', 'Delivery fares'], amt: -25_000, by: people.semra.n },
  {
    time: '08:02',
    type: 'open',
    note: ['رصيد افتتاح معدود', 'Opening float, counted'],
    amt: 150_000,
    by: people.fenra.n,
  },
]
