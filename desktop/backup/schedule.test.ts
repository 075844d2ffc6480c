/*
 * Plays hours and days of running in moments and checks which kinds of copies the schedule makes.
 * Two clocks have to move together: `pc.now`, which gives the age of a copy, and the mocked
 * timers, which trigger the looks. `pass` advances both and answers the kinds made meanwhile,
 * while `change` and `grow` make the database changed or large.
 */
import assert from 'node:assert/strict'
import { truncateSync } from 'node:fs'
import { type TestContext, test } from 'node:test'
import { setImmediate as turn } from 'node:timers/promises'
import type { DataPlace } from '../data/place.ts'
import { startPc } from './pc.fixture.ts'

const HOUR = 60 * 60 * 1000
/**
 * Matches the default delay of the first look, 20 seconds.
 */
const START = 20_000

test('copies are made soon after the start, then daily; of a large database, while it changes, every four hours', async (t) => {
  const pc = start(t)
  pc.backup.start()
  assert.equal(await pc.pass(START - 1), '')
  assert.equal(await pc.pass(1), 'start')
  // The look at 24 hours finds a copy aged 24 hours less 20 seconds, just too young; the one an
  // hour later makes the daily copy.
  assert.equal(await pc.pass(24 * HOUR - START), '')
  assert.equal(await pc.pass(HOUR), 'daily')

  pc.change()
  pc.grow()
  assert.equal(await pc.pass(3 * HOUR), '')
  assert.equal(await pc.pass(HOUR), 'daily')
  // The database is still large but has not changed since the last copy, so the limit is 24 hours
  // again.
  assert.equal(await pc.pass(12 * HOUR), '')

  pc.place = { ...pc.place, wp: 'w2' } as DataPlace
  assert.equal(await pc.pass(HOUR), 'start', 'this workplace has none yet')
  pc.backup.stop()
  assert.equal(await pc.pass(48 * HOUR), '')
})

test('the first look makes a copy unless the last is newer than four hours, by a clock that can be right', async (t) => {
  for (const [hours, kind] of [
    [3.9, ''],
    [4, 'start'],
    [-25, 'start'],
  ] as const) {
    const pc = start(t)
    await pc.backup.run('manual')
    // With -25 the last copy lies more than a day ahead of the clock. Its negative age would pass
    // for new, so it must not count as the newest.
    pc.now += hours * HOUR
    pc.backup.start()
    assert.equal(await pc.pass(START), kind, `${hours} hours`)
  }
})

test('the end of a run makes a copy of what changed, unless there is a new one or it would take long', async (t) => {
  const atQuit = async (hours: number, ...before: ('change' | 'grow')[]) => {
    const pc = start(t)
    await pc.backup.run('manual')
    pc.now += hours * HOUR
    for (const step of before) pc[step]()
    pc.backup.atQuit()
    // Nothing is awaited between `atQuit` and closing the database, so the copy has to be complete
    // when `atQuit` returns.
    pc.db.close()
    return pc.backup.status().last?.kind
  }
  assert.equal(await atQuit(99), 'manual')
  assert.equal(await atQuit(0.9, 'change'), 'manual')
  assert.equal(await atQuit(1, 'change'), 'quit')
  assert.equal(await atQuit(99, 'change', 'grow'), 'manual')
})

function start(t: TestContext) {
  // One test may call this several times, and enabling timers that are already mocked throws.
  t.mock.timers.reset()
  t.mock.timers.enable({ apis: ['setTimeout', 'setInterval'] })
  const pc = startPc(t)
  return Object.assign(pc, {
    change: () => void pc.db.apply('tavrel.ph.live', { put: [['sales', `s${pc.now}`, '{}', null, null]] }),
    /** SQLite doesn't mind what lies behind its last page. */
    grow: () => truncateSync(pc.db.file, 49 * 1024 * 1024),
    /** Answers the kinds of copies that were made meanwhile. */
    async pass(time: number) {
      const before = pc.backup.list().map(({ id }) => id)
      // Steps of an hour at most let each hourly look finish before the next; a single long tick
      // would fire them all at once, with the clock already at the end.
      for (let left = time; left > 0; left -= HOUR) {
        const step = Math.min(left, HOUR)
        pc.now += step
        t.mock.timers.tick(step)
        // `setImmediate` is not mocked, so this really yields and lets the work begun by the
        // timers finish.
        await turn()
      }
      const made = pc.backup.list().filter(({ id }) => !before.includes(id))
      return made.map(({ kind }) => kind).join()
    },
  })
}
