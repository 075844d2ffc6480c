/*
 * Runs the search over the sample stock with a clock that the test sets, counting through a
 * wrapped `items()` how often the stock is read.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createDrugList } from '../../drugs/drug-list.rules.ts'
import { createSampleClock } from '../core/clock.ts'
import { createItems } from '../stock/items.rules.ts'
import { sampleStock } from '../stock/sample.ts'
import { createSearch } from './search.rules.ts'

test('one typed text looks at the stock once, but finds what has just arrived', () => {
  let at = 0
  const clock = createSampleClock()
  const items = createItems({ db: createDrugList(() => 'en'), clock, language: () => 'en', sample: sampleStock() })
  let looks = 0
  const counted = {
    ...items,
    items() {
      looks++
      return items.items()
    },
  }
  const { searchItems } = createSearch(counted, () => at)
  const found = (typed: string) => searchItems(typed).map(({ item }) => item.id)

  assert.deepEqual(found('warf'), ['warfarin'])
  assert.deepEqual(found('warfarin'), ['warfarin'])
  assert.equal(looks, 1)

  const warfarin = items.P.warfarin
  assert.ok(warfarin)
  warfarin.bc = '2999999999990'
  // The kept entry still has the old barcode, so nothing is found at first; that makes the search
  // look again, though no time has passed.
  assert.deepEqual(found('2999999999990'), ['warfarin'])
  Object.assign(warfarin, { deleted: true, b: [] })
  // Past the 2000 ms that keys share; within them the kept list would still give the deleted item.
  at += 5000
  assert.deepEqual(found('warfarin'), [])
})
