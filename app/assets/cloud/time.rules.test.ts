/*
 * Runs the trusted clock on a fake PC time and a stored skew that the test changes.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createTrustedClock } from './time.rules.ts'

test('the time is that of Baghdad, by the clock of the server', () => {
  // 21:30 UTC plus 3 hours is 00:30 the next day, which here also turns the month and year.
  const pc = { time: Date.UTC(2026, 11, 31, 21, 30), skew: '' }
  const clock = createTrustedClock({ now: () => pc.time, read: () => pc.skew })
  assert.equal(clock.day(), '2027-01-01')
  assert.equal(clock.hm(), '00:30')
  assert.deepEqual(clock.parts(), { y: 2027, m: 1, d: 1, h: 0, mi: 30, s: 0, dow: 5 })
  assert.equal(clock.skewed(), null)

  // Halves round upwards: -1.5 gives -1 and 2.5 gives 3.
  for (const [skew, minutes, ahead] of [
    ['-90000', -1, -90_000],
    ['150000', 3, 150_000],
    ['-20000', 0, -20_000],
    ['soon', null, 0],
  ] as const) {
    pc.skew = skew
    // Just past the 2000 ms for which a skew is kept.
    pc.time += 2001
    assert.equal(clock.skewed(), minutes)
    assert.equal(clock.now() - pc.time, ahead)
    assert.equal(clock.hm(0), '03:00', 'a given time is not corrected')
  }

  // Time stands still, so the old reading holds until `fresh`.
  pc.skew = '60000'
  assert.equal(clock.skewed(), null)
  clock.fresh()
  assert.equal(clock.skewed(), 1)
})
