/*
 * Checks which keys of the pages' storage outlast a restore, first as a plain rule over key names,
 * then in a real app started as a child process. The child sends back the lists of what it found,
 * and the test compares them once it has ended.
 */
import assert from 'node:assert/strict'
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { staysAfterRestore } from './clear-pages.ts'

test('what stays in the page storage when unsent work is kept', () => {
  // The patterns are anchored: `tavrel.themes` goes although `tavrel.theme` stays, and
  // `tavrel.cloud.out.` goes because nothing follows its last dot. Keys without the `tavrel`
  // prefix stay.
  for (const [key, stays] of [
    ['tavrel.theme', true],
    ['tavrel.themes', false],
    ['tavrel.pin.tries', true],
    ['tavrel.pin.u1', false],
    ['tavrel.account', false],
    ['tavrel.cloud.out.w1.u1', true],
    ['tavrel.cloud.out.w2.u1', false],
    ['tavrel.cloud.early.w2', false],
    ['tavrel.cloud.out.', false],
    ['tavrel.cloud.output', false],
    ['tavrel.pf.out.w2.u1', true],
    ['tavrel.cat.lift.x', true],
    ['tavrel.wa.inflight.w1', true],
    ['tavrel.clinic.hw.1', true],
    ['tavrel.clinic.live', false],
    ['tavrel.desk.quick', true],
    ['tavrel.desk.dev', false],
    ['tavrel.shop.theme', false],
    ['tavrel-pf', false],
    ['another', true],
  ] as const) {
    assert.equal(staysAfterRestore(key, 'w2'), stays, key)
  }
  // The same key went above, where `w2` was named as coming back; without a workplace its unsent
  // work stays.
  assert.equal(staysAfterRestore('tavrel.cloud.out.w2.u1'), true)
})

test('a real page storage is cleared by that rule, or whole', async (t) => {
  const home = mkdtempSync(join(tmpdir(), 'dorvani-clearing-'))
  t.after(() => rmSync(home, { recursive: true, force: true, maxRetries: 5 }))
  const runtime = join(import.meta.dirname, '../../runtime/run.ts')
  const child = fork(runtime, [join(import.meta.dirname, 'fixtures/clearing.ts')], {
    env: { ...process.env, XDG_CONFIG_HOME: home, DORVANI_HEADLESS: '1' },
    execArgv: [],
  })
  // Listened for before the first wait, so that an early exit fails the test instead of leaving it
  // waiting for a message.
  const ended = once(child, 'exit')
  const [left] = await Promise.race([
    once(child, 'message'),
    ended.then(([code]) => assert.fail(`the app ended with ${code}`)),
  ])
  await ended
  const [theme, other] = ['tavrel.theme', 'other']
  assert.deepEqual(left, [
    [other, 'tavrel.account', 'tavrel.cloud.out.w1.u', 'tavrel.cloud.out.w2.u', theme, 'kept'],
    [other, 'tavrel.cloud.out.w1.u', theme],
    [],
  ])
})
