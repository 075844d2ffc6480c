import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createDrugList } from '../../drugs/drug-list.rules.ts'
import { createClock } from '../core/clock.ts'
import { createItems } from './items.rules.ts'
import { sampleStock } from './sample.ts'
import { createSelection } from './selection.rules.ts'

test('only what no branch holds and nothing brings is deleted', () => {
  // Months count from 0, so this is 9 November 2026, the day the sample stock is made for.
  const day = new Date(2026, 10, 9)
  const clock = createClock({ real: false, day, now: () => day, ms: () => day.getTime(), min: () => 0 })
  const items = createItems({ db: createDrugList(() => 'en'), clock, language: () => 'en', sample: sampleStock() })
  const [held, expired, oversold, elsewhere, awaited, free] = items.items()
  if (!held || !expired || !oversold || !elsewhere || !awaited || !free) assert.fail()
  // Empties batches and orders first, so that only the given change can keep an item from
  // deletion.
  const set = ({ id }: typeof held, change: object) => Object.assign(items.P[id] ?? {}, { b: [], onOrder: 0 }, change)
  set(held, { b: [{ no: 'A', exp: '2028-01', q: 1 }] })
  set(expired, { b: [{ no: 'A', exp: '2025-01', q: 1 }] })
  // No batch is above zero here, so it is the stock total, not the look at single batches, that
  // holds this item back.
  set(oversold, { b: [{ no: 'A', exp: '2028-01', q: -1 }] })
  set(elsewhere, {})
  set(awaited, { onOrder: 2 })
  set(free, {})
  let mayEdit = false
  const { deletableItems, remove, select, selected } = createSelection({
    items,
    branches: {
      openBranches: () => ['main', 'tolvan'],
      // Only the other branch holds this item; its own record here is empty.
      scBatches: (br = '') =>
        br === 'tolvan' ? [{ d: elsewhere, b: { no: 'B', exp: '2028-01', q: 10 }, dl: 400, br }] : [],
    },
    mayEdit: () => mayEdit,
  })
  const ids = [held, expired, oversold, elsewhere, awaited, free].map(({ id }) => id)
  select(ids, true)
  assert.deepEqual(deletableItems(ids), [])
  mayEdit = true
  assert.deepEqual(deletableItems(ids), [free.id])

  items.addBatch(free.id, { exp: '2028-01', q: 1 })
  assert.equal(remove([free.id]), false, 'stock came in while the dialog asked')
  set(free, {})
  assert.equal(remove([free.id]), true)
  assert.equal(items.P[free.id]?.deleted, true)
  assert.deepEqual(selected(), ids.slice(0, -1))

  // The deleted mark stays on the record, but isDeleted lets a batch above zero win over it.
  items.addBatch(free.id, { exp: '2028-01', q: 1 })
  assert.ok(items.items().includes(free), 'what another PC took in meanwhile is still sold')
})
