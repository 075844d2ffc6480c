/*
 * Drives the crash guard and its limiter with plain event emitters, so that a failure is just an
 * emitted event. `startShell` builds a guard whose effects land in order in `did`, while its
 * dialogs queue in `questions` until `choose` answers the oldest. `openWindow` puts a fake window
 * under the same guard and counts its reloads. Limits are held per guard and per window, so each
 * test starts with fresh ones.
 */
import assert from 'node:assert/strict'
import { EventEmitter } from 'node:events'
import { afterEach, beforeEach, mock, test } from 'node:test'
import { setImmediate as turn } from 'node:timers/promises'
import type { App, BrowserWindow } from 'electron'
import { type CrashOptions, createCrashGuard, limiter } from './crash.ts'

// `setImmediate` stays real, so `turn` can let pending promises run while the mocked clock stands
// still.
beforeEach(() => mock.timers.enable({ apis: ['setTimeout', 'Date'], now: 1_000_000 }))
afterEach(() => mock.timers.reset())

test('a limiter opens again with time, also when the clock was set back', () => {
  let now = 10_000_000
  const pass = limiter(2, 1000, () => now)
  assert.deepEqual([pass(), pass(), pass()], [true, true, false])
  // At exactly 1000 ms both earlier passes would still count; 1001 is the first age that frees
  // them.
  now += 1001
  assert.deepEqual([pass(), pass(), pass()], [true, true, false])
  // Both recorded times now lie an hour ahead. Were they kept, nothing would pass until the clock
  // caught up.
  now -= 3_600_000
  assert.deepEqual([pass(), pass(), pass()], [true, true, false])
})

test('errors before the first window end the process, however they come', async () => {
  // `after` throws here: its failure is logged as well and must not keep the start from ending.
  const shell = startShell({ started: () => false, after: () => assert.fail('no data yet') })
  shell.process.emit('uncaughtException', new Error('first'))
  assert.deepEqual(shell.did, ['shell first', 'shell no data yet', 'told', 'exit 1'])

  shell.did.length = 0
  shell.guard.guardStart(Promise.reject(new Error('later step')))
  await turn()
  assert.deepEqual(shell.did, ['shell later step', 'shell no data yet', 'told', 'exit 1'])

  const quiet = startShell({ started: () => false, quiet: true })
  quiet.process.emit('uncaughtException', new Error('first'))
  assert.deepEqual(quiet.did, ['shell first', 'exit 1'])
})

test('the eleventh error within a minute asks, once at a time', async () => {
  const shell = startShell()
  const fail = (times: number) => {
    for (let i = 0; i < times; i++) shell.process.emit('uncaughtException', new Error('x'))
  }
  fail(10)
  assert.equal(shell.questions.length, 0)
  // The eleventh error opens the question; the twelfth and thirteenth find it still open.
  fail(3)
  assert.equal(shell.questions.length, 1)
  await shell.choose('Continue')
  // No time has passed, so the ten counted errors still fill the limit and this one asks again.
  fail(1)
  await shell.choose('Restart')
  assert.equal(shell.did.at(-1), 'restart')
  assert.equal(shell.did.filter((what) => what === 'shell x').length, 14)
})

test('a page that ends is loaded again, three times in two minutes', async () => {
  const shell = startShell()
  const window = shell.openWindow()
  const end = (reason = 'crashed') => window.webContents.emit('render-process-gone', {}, { reason, exitCode: 5 })

  end('clean-exit')
  assert.deepEqual(shell.did, [])
  for (let i = 0; i < 3; i++) end()
  mock.timers.tick(500)
  assert.equal(window.reloads, 3)
  assert.equal(shell.did[0], 'page ended: crashed 5')

  end()
  mock.timers.tick(500)
  assert.equal(window.reloads, 3)
  await shell.choose('Close')
  assert.equal(shell.did.at(-1), 'quit')

  // The three counted ends are now 121,000 ms old, past the limit's 120,000. The refused fourth
  // was never counted.
  mock.timers.tick(120_000)
  end()
  mock.timers.tick(500)
  assert.equal(window.reloads, 4)
})

test('a hung page asks after 15 seconds; a reload that was chosen is not counted', async () => {
  const shell = startShell()
  const window = shell.openWindow()

  window.emit('unresponsive')
  mock.timers.tick(10_000)
  window.emit('responsive')
  mock.timers.tick(10_000)
  assert.equal(shell.questions.length, 0)

  window.emit('unresponsive')
  mock.timers.tick(15_000)
  await shell.choose('Wait')
  // No second `unresponsive` is emitted: the answer "Wait" has to start the 15 seconds again by
  // itself.
  mock.timers.tick(15_000)
  await shell.choose('Reload')
  mock.timers.tick(500)
  assert.equal(window.reloads, 1)

  // These three fit the limit only because the chosen reload used none of it: 1 + 3 = 4 reloads.
  for (let i = 0; i < 3; i++) window.webContents.emit('render-process-gone', {}, { reason: 'oom', exitCode: 1 })
  mock.timers.tick(500)
  assert.equal(window.reloads, 4)
  assert.equal(shell.questions.length, 0)
})

test('a quiet run asks nothing', () => {
  const shell = startShell({ quiet: true, ask: () => assert.fail('asked') })
  const window = shell.openWindow()
  for (let i = 0; i < 12; i++) shell.process.emit('uncaughtException', new Error('x'))
  for (let i = 0; i < 5; i++) window.webContents.emit('render-process-gone', {}, { reason: 'oom', exitCode: 1 })
  window.emit('unresponsive')
  mock.timers.tick(60_000)
  // Without questions the limit still holds: five ends, three reloads.
  assert.equal(window.reloads, 3)
})

/** A shell whose message boxes wait until the test chooses. */
function startShell(options: Partial<CrashOptions> = {}) {
  const did: string[] = []
  const questions: { buttons: readonly (readonly [string, string])[]; answer: (id: number) => void }[] = []
  const process = new EventEmitter()
  const guard = createCrashGuard({
    app: Object.assign(new EventEmitter(), {
      quit: () => did.push('quit'),
      exit: (code: number) => did.push(`exit ${code}`),
    }) as unknown as App,
    ask: ({ buttons }) => new Promise((answer) => questions.push({ buttons, answer })),
    tellError: () => did.push('told'),
    log: (kind, what) => did.push(`${kind} ${what instanceof Error ? what.message : what}`),
    lang: () => 'en',
    quiet: false,
    started: () => true,
    restart: () => did.push('restart'),
    after: () => {},
    process: process as NodeJS.Process,
    ...options,
  })

  async function choose(button: string) {
    const question = questions.shift()
    const id = question?.buttons.findIndex(([, en]) => en === button) ?? -1
    assert.notEqual(id, -1, `no question offers ${button}`)
    question?.answer(id)
    // The guard goes on only after its `await`, so what the answer causes is visible one turn
    // later.
    await turn()
  }

  function openWindow() {
    const contents = new EventEmitter()
    const window = Object.assign(new EventEmitter(), {
      reloads: 0,
      isDestroyed: () => false,
      webContents: Object.assign(contents, {
        reload: () => window.reloads++,
        // Emits before it returns, so the guard must have marked the end as chosen before calling
        // this.
        forcefullyCrashRenderer: () => contents.emit('render-process-gone', {}, { reason: 'killed', exitCode: 9 }),
      }),
    })
    guard.watch(window as unknown as BrowserWindow)
    return window
  }

  return { guard, did, questions, process, choose, openWindow }
}
