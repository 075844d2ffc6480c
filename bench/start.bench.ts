/*
 * Starts the real application again and again and prints how long it takes to become visible or
 * usable. `measure` first compares a new profile with the same profile reused, then
 * `measureCounter` prepares a small pharmacy and times starts straight to its counter, and at last
 * the whole start command runs as a child process. Each series hands its data folder from one
 * start to the next, so the order of starts and the `keep` flags matter.
 */
import { spawnSync } from 'node:child_process'
import { readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import type {} from '../app/assets/cloud/client/client.ts'
import { generatePharmacy } from '../app/assets/pharmacy/core/generate.ts'
import type {} from '../app/pages/pharmacy.ts'
import { newData, startApplication } from '../journeys/app.ts'
import { bench, firstPaint, print } from './measure.ts'

const root = join(import.meta.dirname, '..')

/** From the command to the first painted page, and the memory that the resting application holds. */
export async function measure() {
  for (const start of ['first start (new profile)', 'second start']) {
    const from = Date.now()
    // The first round passes undefined and gets a new folder; the next line remembers it, so that
    // the second round opens the same profile.
    const app = startApplication(bench, { data: start === 'second start' ? data : undefined })
    data = app.data
    const page = await app.page('start')
    print(`shell started to first painted page, ${start}`, (await firstPaint(page)) - from)
    // The figures come from `/proc`, which other platforms lack. They are read before `stop`,
    // while the processes still live.
    if (start === 'second start' && process.platform === 'linux') {
      await sleep(3000)
      for (const [name, megabytes] of memory(app.process.pid ?? 0)) print(`memory at rest, ${name}`, megabytes, 'MB')
    }
    // Kept after the first round only, because the second still needs the folder.
    await app.stop({ keep: start !== 'second start' })
  }
  await measureCounter()
  const from = performance.now()
  const folder = newData()
  // Both configuration variables point to the new folder, so this run does not meet the person's
  // own profile.
  const start = [join(root, 'tools/run.mjs'), 'tools/start.ts', `--shot=${join(folder, 'shot.png')}`, '--shot-wait=0']
  const { status } = spawnSync(process.execPath, start, {
    env: { ...process.env, XDG_CONFIG_HOME: folder, APPDATA: folder },
  })
  if (status !== 0) throw new Error(`npm start ended with ${status}`)
  print('npm start with its build, until a screenshot is written and all has ended', performance.now() - from)
  rmSync(folder, { recursive: true })
}

let data: string | undefined

const STARTS = 9

/** From the command to the counter, on a PC that holds an offline account's small pharmacy. */
async function measureCounter() {
  const { drugs, stock } = generatePharmacy(500)
  let app = startApplication(bench)
  const page = await app.page('start')
  await page.evaluate(async () => {
    TAVLOCAL?.call('create', { name: 'نور', pin: '482915' })
    TAVLOCAL?.restore()
    await TAVCLOUD?.createWorkplace({ kind: 'pharmacy', name: 'صيدلية النور' })
  })
  await page.goto(new URL('start.html', page.url()).href)
  await atCounter(page)
  await page.evaluate(
    ([drugs, stock]) => {
      // Both calls fill the objects that the page already holds instead of replacing them, so
      // other references to them see the 500 items too.
      TAVDB.drugs.push(...drugs)
      Object.assign(PH.P, stock)
      PH.live.publish?.()
    },
    [drugs, stock] as const,
  )
  await app.stop({ keep: true })

  const times: number[] = []
  for (let start = 0; start < STARTS; start++) {
    // Wall-clock time, because `atCounter` answers in ms since 1970; `performance.now()` counts
    // from another origin in each process.
    const from = Date.now()
    app = startApplication(bench, { data: app.data })
    times.push((await atCounter(await app.page('pharmacy'))) - from)
    // With nine starts, rounds 0 to 7 keep the data for the next one and round 8 lets it go.
    await app.stop({ keep: start < STARTS - 1 })
  }
  const median = times.sort((one, other) => one - other)[Math.floor(STARTS / 2)] ?? 0
  print('shell started to the counter, 500 items', median)
}

/** When the counter could first be used, in ms since 1970. */
const atCounter = (page: Page) =>
  page
    .waitForFunction(() => {
      // Until both entries exist the result is falsy and the wait goes on. The later one counts:
      // ready at 420 ms and paint at 380 ms give the time origin plus 420.
      const [ready] = performance.getEntriesByName('ph:ready')
      const [paint] = performance.getEntriesByName('first-contentful-paint')
      return ready && paint && performance.timeOrigin + Math.max(ready.startTime, paint.startTime)
    })
    .then((time) => time.jsonValue() as Promise<number>)

/** Proportional set size, so that pages shared between processes count once. */
function memory(shell: number) {
  // Walks down the process tree. The list is separated by spaces, and without the filter an empty
  // piece would become process 0.
  const children = (pid: number): number[] =>
    readFileSync(`/proc/${pid}/task/${pid}/children`, 'utf8')
      .split(' ')
      .filter(Boolean)
      .map(Number)
      .flatMap((child) => [child, ...children(child)])
  const size = (pid: number) => {
    // The kernel gives kB, so a `Pss` of 204800 becomes 200 MB.
    const text = readFileSync(`/proc/${pid}/smaps_rollup`, 'utf8')
    return Number(/^Pss:\s+(\d+)/m.exec(text)?.[1] ?? 0) / 1024
  }
  const browser = children(shell).reduce((sum, pid) => sum + size(pid), 0)
  return [
    ['shell', size(shell)],
    ['browser', browser],
  ] as const
}
