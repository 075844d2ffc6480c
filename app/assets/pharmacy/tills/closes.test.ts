/*
 * Checks approvals and the exchange of closes between PCs on a model with a fixed day, 9 November
 * 2026. `openPc` makes one PC with its own approvals, and `play` hands it records as if others had
 * written them. What the PC logs, says and publishes goes into one list, `told`, so the order of
 * these effects is checked too. The account names are the person ids with "u-" in front.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { play } from '../../cloud/live/play.fixture.ts'
import type { BranchRecord, ClosedShift } from '../branches/branch-record.rules.ts'
import { createCloses } from './closes.rules.ts'

/**
 * Short by 1,000 and held by somebody who isn't a manager, so it waits for approval unless a field
 * changes that.
 */
const close = (fields: Partial<ClosedShift> = {}): ClosedShift => ({
  ...{ day: ['الاثنين', 'Monday'], hrs: '08:00 – 15:00', by: ['نور', 'Noor'], who: 'noor', dev: 'D1' },
  ...{ sales: 100_000, exp: 90_000, cnt: 89_000, d: '2026-11-09' },
  ...fields,
})

function openPc({ isManager = true } = {}) {
  const branch: Pick<BranchRecord, 'zNew'> = {}
  const told: string[] = []
  const writers = {
    isMgr: (person: string): boolean => person === 'boss',
    isMgrUid: (account: string): boolean => account === 'u-boss',
    mayName: (writer: string | null, person: string) => writer === `u-${person}` || writer === 'u-boss',
  }
  const closes = createCloses({
    ...{ clock: { real: true, iso: '2026-11-09', hm: () => '15:05' }, branch, writers },
    who: { isManagerHere: () => isManager, whoName: () => ['سنان', 'Sinan'] },
    session: { SES: { who: 'boss' } as never, actLog: (_what, detail = '') => told.push(detail[1] ?? '') },
    publish: () => told.push('published'),
    tell: ([, en]) => told.push(en),
  })
  return { closes, branch, told, pc: play(closes.units, { managers: ['u-boss'] }) }
}

test('a difference waits for a manager, who approves it once', () => {
  const { closes, branch, told } = openPc()
  // Just the first one waits. The others are exact, held by a manager, marked as a manager's, or
  // without a holder.
  branch.zNew = [close(), close({ cnt: 90_000 }), close({ who: 'boss' }), close({ mg: 1 }), close({ who: undefined })]
  const [open] = branch.zNew as [ClosedShift]
  assert.deepEqual(closes.zPending(), [open])
  // The three run in this order: the first approval succeeds, the second finds nothing left to
  // approve, and then nothing waits. `told` therefore has one log entry and one publishing.
  assert.deepEqual([closes.zApprove(open), closes.zApprove(open), closes.zPending()], [true, false, []])
  assert.deepEqual(told, ['Monday · IQD -1,000', 'published'])

  const clerk = openPc({ isManager: false })
  // The approval given above lives in the other PC's model, so here the same close still needs one
  // and the refusal is about the role.
  assert.equal(clerk.closes.zApprove(open), false)
  assert.deepEqual(clerk.told, ['Ask the manager to do this on their PC'])
  assert.equal(clerk.closes.zOk(open), undefined)
})

test('closes stand by their end, also of a shift that was opened the day before', () => {
  const { branch, pc } = openPc()
  // The second began the day before but ended at 08:00, so it belongs below the one that ended at
  // 14:00, although its text begins with a later hour.
  const hours = ['08:05 – 14:00', '08/11 15:00 – 08:00', '14:00 – 22:00']
  for (const hrs of hours) pc.arrive('zrec', hrs, close({ hrs }), 'u-noor')
  assert.deepEqual(
    branch.zNew?.map(({ hrs }) => hrs),
    ['14:00 – 22:00', '08:05 – 14:00', '08/11 15:00 – 08:00'],
  )
})

test('a close arrives once, as its holder wrote it, and only a manager changes it', () => {
  const { closes, branch, pc } = openPc()
  const key = closes.zKey(close())
  // The cases build on each other under one key. The second records the close with 89,000 counted,
  // which makes the third a change by its holder, and the fourth a change by a manager.
  const cases: [close: ClosedShift, writer: string, outcome: string][] = [
    [close(), 'u-salma', 'the close names someone who did not write it'],
    [close({ mg: 1 }), 'u-noor', 'applied'],
    [close({ cnt: 90_000 }), 'u-noor', 'a recorded close does not change'],
    [close({ cnt: 89_500, mg: 1 }), 'u-boss', 'applied'],
  ]
  for (const [record, writer, outcome] of cases) assert.equal(pc.arrive('zrec', key, record, writer), outcome)
  assert.equal(branch.zNew?.[0]?.cnt, 89_500)
  // Noor's claim to be a manager is taken back to 0, and `today` becomes 0 because the close is of
  // the day before.
  pc.arrive('zrec', 'older', close({ d: '2026-11-08', mg: 1 }), 'u-noor')
  assert.deepEqual(
    branch.zNew?.map(({ d, mg, today }) => [d, mg, today]),
    [
      ['2026-11-09', 1, undefined],
      ['2026-11-08', 0, 0],
    ],
  )
  // An approval written from an account that isn't a manager's is turned away.
  assert.equal(pc.arrive('zok', key, { by: 'noor', d: '2026-11-09' }, 'u-noor')?.startsWith('written by'), true)
})
