/*
 * A hand-moved clock with one pending timer drives the redraw pace, so that the exact moments of
 * drawing can be compared.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createRedrawPace } from './redraw-pace.rules.ts'

test('what arrives is drawn soon, after whoever types is done, and after 40 seconds at most', () => {
  let now = 0
  let isBusy = false
  let due: { at: number; step: () => void } | undefined
  const drawn: number[] = []
  const pace = createRedrawPace({
    timers: {
      ticks: () => now,
      after(wait, step) {
        due = { at: now + wait, step }
        return () => (due = undefined)
      },
    },
    isBusy: () => isBusy,
    redraw: () => drawn.push(now),
  })
  const pass = (time: number) => {
    const end = now + time
    // `due` is emptied before the step runs, because the step may set the next timer, which this
    // same pass then reaches.
    while (due && due.at <= end) {
      const { at, step } = due
      due = undefined
      now = at
      step()
    }
    now = end
  }
  pace.dialogClosed()
  pace.ask()
  pass(100)
  pace.ask()
  pass(900)
  assert.deepEqual(drawn, [140])

  isBusy = true
  pace.ask()
  pass(1000)
  isBusy = false
  pace.dialogClosed()
  pass(1000)
  assert.deepEqual(drawn, [140, 2060])

  isBusy = true
  pace.ask()
  pass(60_000)
  // Asked at 3000, first tried after 140, then again every 500 while busy: 80 tries make the 40
  // seconds.
  assert.deepEqual(drawn, [140, 2060, 3000 + 140 + 80 * 500])
})
