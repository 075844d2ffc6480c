/*
 * Tries the instance lock with real processes, since the system grants it per process. Each test
 * starts children on one fresh folder, waits until they are ready, and then tells them over the
 * IPC channel to take the lock. What they send back shows who was first and which command lines
 * the first one was handed.
 */
import assert from 'node:assert/strict'
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, test } from 'node:test'
import { setImmediate } from 'node:timers/promises'

let folder: string
let running: ChildProcess[]
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'lock-'))
  running = []
})
afterEach(async () => {
  await Promise.all(running.map(kill))
  rmSync(folder, { recursive: true })
})

/**
 * With -e, argv[1] is the folder and the name follows it. A second start exits once its answer is
 * sent; the first stays alive and keeps the lock.
 */
const STARTED = `
  import { createInstanceLock } from ${JSON.stringify(new URL('./lock.ts', import.meta.url).href)}
  const lock = createInstanceLock(${'process.argv[1]'}, (argv, cwd) => process.send({ second: argv, cwd }))
  process.on('message', () => {
    const first = lock.take(process.argv.slice(2), '/from/here')
    process.send({ first }, () => first || process.exit())
  })
  process.send('ready')`

/** Another process, with its module loaded, that takes the lock when told to. */
async function start(name: string) {
  const child = spawn(process.execPath, ['--input-type=module', '-e', STARTED, folder, name], {
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  })
  running.push(child)
  await once(child, 'message')
  return child
}

async function take(child: ChildProcess) {
  child.send('take')
  const [{ first }] = await once(child, 'message')
  return first as boolean
}

async function kill(child: ChildProcess) {
  // An ended child emits no further 'exit', so waiting for one would never finish.
  if (child.exitCode !== null || child.signalCode !== null) return
  child.kill('SIGKILL')
  await once(child, 'exit')
}

test('of many starts at the same instant one is first, and it hears of all the others', async () => {
  const names = ['a', 'b', 'c', 'd', 'e']
  const children = await Promise.all(names.map(start))
  const heard: string[] = []
  const firsts: string[] = []
  const all = Promise.withResolvers<void>()
  children.forEach((child, index) => {
    child.on('message', (message: { first?: boolean; second?: string[]; cwd?: string }) => {
      if (message.first) firsts.push(names[index] ?? '')
      if (message.second) heard.push(...message.second, message.cwd ?? '')
      // Four of the five are second, and each adds its name and its directory: 4 × 2 = 8.
      if (heard.length >= 8) all.resolve()
    })
  })
  // The modules are loaded by now, so the children compete for the lock itself and not in start-up
  // time.
  for (const child of children) child.send('take')
  await all.promise
  assert.equal(firsts.length, 1)
  assert.deepEqual(
    heard.filter((text) => text !== '/from/here').sort(),
    names.filter((name) => !firsts.includes(name)),
  )
})

test('a start after a killed one is first again, also when it was already waiting', async () => {
  const killed = await start('killed')
  assert.equal(await take(killed), true)
  await kill(killed)
  const next = await start('next')
  assert.equal(await take(next), true)

  // A stopped process still holds its lock but can't read the messages. Otherwise it would take
  // the file of the last start within 200 ms and make that one second.
  next.kill('SIGSTOP')
  const last = await start('last')
  const answer = take(last)
  // The file shows that the last start failed to get the lock and now waits. Yielding lets this
  // process go on handling events.
  while (!existsSync(join(folder, 'Starts', `${last.pid}.json`))) await setImmediate()
  await kill(next)
  assert.equal(await answer, true)
})
