/*
 * Checks what writing off an expired batch does to stock and journal, and whether the disposals
 * reach another device. Each `openPc` wires real rules for items, journal and disposals around
 * sample stock and a clock that stands still, then hands the disposals' units to the sync fixture.
 * The tests act through `addBatch` and `writeOff` and read the shared lists afterwards.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { play } from '../../cloud/live/play.fixture.ts'
import { createDrugList } from '../../drugs/drug-list.rules.ts'
import { createClock } from '../core/clock.ts'
import { createJournal } from '../counter/journal.rules.ts'
import { createDisposals } from './disposals.rules.ts'
import { createItems } from './items.rules.ts'
import { sampleStock } from './sample.ts'

function openPc(device: string) {
  // Months count from zero, so this is 9 November 2026 and a batch that expires in 2026-10 is
  // over.
  const day = new Date(2026, 10, 9)
  const clock = createClock({ real: true, day, now: () => day, ms: () => day.getTime(), min: () => 0 })
  const items = createItems({ db: createDrugList(() => 'en'), clock, language: () => 'en' })
  Object.assign(items.P, sampleStock())
  const by = () => ['سلمى', 'Salma'] as const
  const journal = createJournal({ clock, by })
  const disposals = createDisposals({ clock, items, log: journal.log, by, runTag: () => device })
  return { ...disposals, items, journal, pc: play(disposals.units, { device }) }
}

test('an expired batch leaves the stock with what it had cost itself', () => {
  const { items, journal, writeOff, DISPOSALS } = openPc('aaaaa')
  // `q` counts strips, three to a pack: 7 strips are 7 / 3 packs, and at 3000 a pack the loss is
  // 7000.
  const batch = items.addBatch('warfarin', { no: 'OLD', exp: '2026-10', q: 7, cost: 3000 })
  const stock = items.stock('warfarin')
  assert.deepEqual(writeOff('warfarin', 'OLD'), {
    ...{ id: 'warfarin', batch: 'OLD', packs: 7 / 3, loss: 7000, reason: 'expired' },
    ...{ date: '09/11/2026', by: ['سلمى', 'Salma'] },
  })
  const [{ type, packs, ref } = assert.fail()] = journal.EVENTS
  assert.deepEqual([type, packs, ref, batch?.q], ['writeoff', -7 / 3, 'OLD', 0])
  // `stock` was read with the expired batch already in place, so equality means that expired
  // strips weren't counted in it.
  assert.equal(items.stock('warfarin'), stock)

  assert.equal(writeOff('warfarin', 'OLD'), undefined, 'pressed twice')
  assert.equal(writeOff('warfarin', 'W2291'), undefined, 'still good')
  assert.deepEqual([DISPOSALS.length, journal.EVENTS.length], [1, 1])
})

test('two disposals that are alike both reach the other PCs', () => {
  const [here, there] = [openPc('aaaaa'), openPc('bbbbb')]
  for (let time = 0; time < 2; time++) {
    // Without a cost of its own the batch is valued by the item's, 4900 for the pack of 3 strips.
    here.items.addBatch('warfarin', { no: 'OLD', exp: '2026-10', q: 3 })
    here.writeOff('warfarin', 'OLD')
  }
  there.pc.receive(here.pc.publish(), null, 'cloud')
  assert.deepEqual(
    there.DISPOSALS.map(({ loss }) => loss),
    [4900, 4900],
  )
})
