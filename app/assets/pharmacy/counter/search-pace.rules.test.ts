/*
 * Drives the pace by a clock moved by hand: a search adds `takes` to `now`, and the timer keeps
 * one planned step, which its cancel empties.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createSearchPace } from './search-pace.rules.ts'

test('results come at each key, and after a pause only where a search takes longer than a frame', () => {
  let now = 0
  let takes = 12
  let searches = 0
  let planned: (() => void) | undefined
  const timers = {
    ticks: () => now,
    after(wait: number, step: () => void) {
      assert.equal(wait, 90)
      planned = step
      return () => {
        planned = undefined
      }
    },
  }
  const pace = createSearchPace(timers, () => {
    searches++
    now += takes
  })
  for (let key = 0; key < 3; key++) pace.follow()
  assert.equal(searches, 3, 'fifteen thousand items take 12 ms')

  takes = 40
  // The first key still searches at once, as the last search took 12 ms; its own 40 ms make the
  // other three plan, each replacing the plan before.
  for (let key = 0; key < 4; key++) pace.follow()
  assert.equal(searches, 4)
  planned?.()
  assert.equal(searches, 5)
  pace.follow()
  pace.catchUp()
  pace.catchUp()
  assert.deepEqual([searches, planned], [6, undefined], 'Enter finds what was typed')
})
