/*
 * Runs `countTries` over a storage in memory and a clock that the tests set by hand. `start`
 * builds both and also gives the raw record, so the tests check the seconds to wait as well as
 * what is stored: who stands first, how the names match, and when the record goes away.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { memoryStorage } from '../cloud/page-storage.fixture.ts'
import { openPageStorage } from '../cloud/page-storage.ts'
import { createSafeStorage } from '../cloud/safe-storage.rules.ts'
import { countTries } from './tries.rules.ts'

const KEY = 'tavrel.pin.wait'
const salma = ['سلمى', 'Salma']
const karim = ['كريم', 'Karim']

test('each person has a count, in both languages and whoever is asked in between', () => {
  const { tries, clock, stored } = start()
  // Each turn begins without a wait, so four misses are free and the fifth brings 30 seconds. The
  // reversed names stand for a switch of language between tries.
  for (let turn = 0; turn < 5; turn++) {
    assert.deepEqual([tries.wait(salma), tries.wait(karim)], [0, 0])
    tries.miss(turn % 2 ? salma : salma.toReversed())
    tries.miss(karim)
  }
  assert.deepEqual([tries.wait(salma), tries.wait(karim)], [30, 30])
  // Karim missed last and stands first. Salma's fifth miss, turn 4, came with reversed names, so
  // her record holds the Latin one.
  assert.deepEqual(stored(), { who: 'كريم', n: 5, until: 30_000, others: [{ who: 'Salma', n: 5, until: 30_000 }] })

  clock.time = 30_000
  tries.clear(karim)
  // The wait is over but the count of 5 is kept: the sixth miss costs 60 seconds, from 30,000 to
  // 90,000.
  tries.miss(salma)
  assert.deepEqual([tries.wait(salma), tries.wait(karim)], [60, 0])
  tries.clear(karim)
  assert.deepEqual(stored(), { who: 'سلمى', n: 6, until: 90_000 })
  tries.clear(salma)
  assert.equal(stored(), null)
})

test('a record of one person, of nobody or of no use', () => {
  // At time 0 an end of 9500 is rounded up to 10 seconds. A record without a name holds for
  // anybody; unreadable ones count as none.
  for (const [record, wait] of [
    ['{"who":"Salma","n":7,"until":9500}', 10],
    ['{"n":7,"until":9500}', 10],
    ['{"who":"Karim","n":7,"until":9500}', 0],
    ['[', 0],
    ['7', 0],
  ] as const) {
    assert.equal(start({ [KEY]: record }).tries.wait(salma), wait, record)
  }
})

test('a clock that is put back neither ends a wait nor makes it longer', () => {
  const { tries, clock } = start()
  clock.time = 9_000_000
  // Seven misses end at 9,120,000. Seen from 1000 that would be over 9000 seconds; the wait stays
  // at 120 and runs from there, to 20 at 101,000 and 0 at 121,000.
  for (let turn = 0; turn < 7; turn++) tries.miss(salma)
  clock.time = 1000
  assert.equal(tries.wait(salma), 120)
  clock.time += 100_000
  assert.equal(tries.wait(salma), 20)
  clock.time += 20_000
  assert.equal(tries.wait(salma), 0)
})

function start(entries: Record<string, string> = {}) {
  const storage = openPageStorage(() => memoryStorage(entries))
  assert.ok(storage)
  const clock = { time: 0 }
  const tries = countTries({ storage: createSafeStorage(storage), now: () => clock.time })
  return { tries, clock, stored: () => JSON.parse(storage.getItem(KEY) ?? 'null') }
}
