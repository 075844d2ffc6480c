/*
 * Checks the wait for a busy database and the race between reading the file and the patience for
 * it. The table feeds `checkData` a list of states and compares the result and, where given, the
 * sleeps it asked for. The second test settles its promises by hand, to place the damage after the
 * answer.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { checkData, type DataState } from './data-check.ts'

const never = new Promise<never>(() => {})

test('the state of the data before the first window', async () => {
  const cases: {
    what: string
    /**
     * One state per look. Thirteen busy ones are the first look and twelve retries; a fourteenth
     * look would get "error".
     */
    states: DataState[]
    check?: Promise<boolean>
    mustRead?: boolean
    state: DataState
    waits?: number[]
  }[] = [
    { what: 'sound', states: ['ok'], state: 'ok' },
    { what: 'held for a moment', states: ['busy', 'busy', 'ok'], state: 'ok', waits: [700, 700] },
    { what: 'held for good', states: Array(13).fill('busy'), state: 'busy', waits: Array(12).fill(700) },
    { what: 'damaged inside', states: ['ok'], mustRead: true, check: Promise.resolve(true), state: 'damaged' },
    { what: 'read and sound', states: ['ok'], mustRead: true, check: Promise.resolve(false), state: 'ok' },
    { what: 'too large to wait for', states: ['ok'], mustRead: true, check: never, state: 'ok', waits: [4000] },
    { what: 'refused', states: ['newer'], mustRead: true, state: 'newer' },
  ]
  for (const { what, states, check = never, mustRead = false, state, waits } of cases) {
    const slept: number[] = []
    const found = await checkData({
      look: () => states.shift() ?? 'error',
      database: { file: 'tavrel.db', reopen: () => 'ok' },
      checkFile: () => check,
      mustRead,
      damagedLater: () => assert.fail('nothing came later'),
      sleep: (ms) => {
        slept.push(ms)
        // The 4000 ms patience never ends when a case brings its own check, so that check wins the
        // race. Without one, the patience runs out at once and the state stays "ok".
        return ms === 4000 && check !== never ? never : Promise.resolve()
      },
    })
    assert.equal(found, state, what)
    if (waits) assert.deepEqual(slept, waits, what)
  }
})

test('a check that will last is not waited for; damage that it finds later is told', async () => {
  const check = Promise.withResolvers<boolean>()
  const told = Promise.withResolvers<void>()
  const state = await checkData({
    look: () => 'ok',
    database: { file: 'tavrel.db', reopen: () => 'ok' },
    checkFile: (_path, _patience, willLast) => {
      // With the check pending and `sleep` never ending, this call alone can let `checkData`
      // return.
      willLast()
      return check.promise
    },
    mustRead: true,
    damagedLater: told.resolve,
    sleep: () => never,
  })
  assert.equal(state, 'ok')
  // The answer "ok" is already out, so this damage can only be told through `damagedLater`.
  check.resolve(true)
  await told.promise
})
