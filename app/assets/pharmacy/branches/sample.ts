// The main branch's history and the sample pharmacy's two other branches on the evening of 9 November 2026.
import { people } from '../../sample/people.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { samplePrescriptions } from '../prescriptions/sample.ts'
import type { BranchRecord, TwoShifts } from './branch-record.rules.ts'
import type { BranchSample } from './branches.rules.ts'
import { karvesh } from './sample-karvesh.ts'
import { tolvan } from './sample-tolvan.ts'

/** New records at each call, since a page changes them. */
export const sampleBranches = (): BranchSample =>
  structuredClone({ main, others: { karvesh, tolvan }, two, ...samplePrescriptions() })

/**
 * Two returns share this pair. `structuredClone` keeps shared references, so they also share one
 * array within each copy, though not with another copy.
 */
const changedMind: Pair = ['الزبون غيّر رأيه', 'Customer changed their mind']

/**
 * The main branch brings just its returns and closed shifts from here, both newest first. Rows of
 * `hist` may have a `cnt` that differs from `exp` in either direction: 500 less on the evening of
 * 8 November, 1,000 more on 7 November.
 */
const main: Pick<BranchRecord, 'ret' | 'hist'> = {
  ret: [
    {
      no: 'RET-2611-003',
      date: '08/11/2026',
      inv: 'INV-2611-0500',
      it: [['clarithromycin', 1]],
      item: ['كلاريثروميسين 500 ملغ', 'Clarithromycin 500 mg'],
      why: ['الطبيب غيّر العلاج', 'The doctor changed the treatment'],
      amt: 12_000,
      by: people.liret.n,
    },
    {
      no: 'RET-2611-002',
      date: '07/11/2026',
      inv: 'INV-2611-0384',
      it: [['calcium', 1]],
      item: ['كربونات الكالسيوم 600 ملغ', 'Calcium carbonate 600 mg'],
      why: changedMind,
      amt: 7_500,
      by: people.semra.n,
    },
    {
      no: 'RET-2611-001',
      date: '05/11/2026',
      inv: 'INV-2611-0314',
      it: [['ibuprofen', 2]],
      item: ['إيبوبروفين 400 ملغ', 'Ibuprofen 400 mg'],
      why: changedMind,
      amt: 5_000,
      by: people.liret.n,
    },
  ],
  hist: [
    {
      day: ['الأحد 8 تشرين الثاني · مسائية', 'Sun 8 Nov · evening'],
      hrs: '15:00 – 23:00',
      by: people.liret.n,
      sales: 632_500,
      exp: 541_250,
      cnt: 540_750,
    },
    {
      day: ['الأحد 8 تشرين الثاني · صباحية', 'Sun 8 Nov · morning'],
      hrs: '08:00 – 15:00',
      by: people.fenra.n,
      sales: 450_750,
      exp: 437_500,
      cnt: 437_500,
    },
    {
      day: ['السبت 7 تشرين الثاني · مسائية', 'Sat 7 Nov · evening'],
      hrs: '15:00 – 23:00',
      by: people.semra.n,
      sales: 518_250,
      exp: 476_500,
      cnt: 477_500,
    },
  ],
}

/**
 * Keyed by branch id. A branch that is absent, as tolvan is, counts as having one shift, and
 * `createSampleDays` then gives its whole day to one name. The names in `am` and `pm` are the ones
 * that receive the two parts of the day, and they agree with who closed the morning and evening of
 * 8 November in each branch's `hist`.
 */
const two: Record<string, TwoShifts> = {
  main: { cut: '15:00', end: '15:00', am: people.fenra.n, pm: people.liret.n },
  karvesh: { cut: '15:00', end: '15:00', am: people.tovel.n, pm: people.dorvik.n },
}
