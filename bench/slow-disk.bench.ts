import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, rmdirSync, rmSync, statSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { basename, join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { StoreRow } from '../desktop/bridge/calls/storage.ts'
import type { Bridge } from '../desktop/bridge/contract.ts'
import { startApplication } from '../journeys/app.ts'
import { bench, firstPaint, openDatabase, print } from './measure.ts'

declare const tavrelDesktop: Bridge

const SIZE = 300_000_000
const SPEED = 15_000_000
const STORE = 'tavrel.ph.live'

/**
 * A start after a kill, with a large database on a slow disk, while a person works on. All of the profile is read from
 * that disk; the program's own files are in memory.
 */
export async function measure() {
  const disk = makeSlowDisk()
  const data = join(disk.folder, 'data')
  mkdirSync(data)
  const killed = startApplication(bench, { data })
  await killed.page('start')
  killed.process.kill('SIGKILL')
  await killed.ended
  fill(join(killed.profile, 'db'))

  const start = async () => {
    disk.forget()
    const from = Date.now()
    const app = disk.slowly(() => startApplication(bench, { data, env: { NODE_OPTIONS: `--import=${PROBE}` } }))
    const page = await app.page('start')
    return { app, page, took: (await firstPaint(page)) - from }
  }
  const { app, page, took } = await start()
  print(`300 MB on ${disk.name}: first window after a kill`, took)
  await page.evaluate((store) => {
    let sale = 0
    setInterval(() => tavrelDesktop.db.apply(store, { put: [['sales', `new${sale++}`, '{}', null, null]] }), 200)
  }, STORE)
  const working = Date.now()
  const found = () => /CHECKED (.+)\n/.exec(app.output())?.[1]
  while (!found()) await sleep(100)
  const { lasted, pauses }: { lasted: number; pauses: [at: number, ms: number][] } = JSON.parse(found() ?? '')
  print('the check of the file lasted', lasted)
  // Before the first sale the shell opens the window.
  const longest = Math.max(0, ...pauses.filter(([at]) => at > working).map(([, ms]) => ms))
  print('longest pause of the shell meanwhile', longest)
  await app.stop({ keep: true })

  const closing = await start()
  const from = performance.now()
  await closing.app.stop()
  print('closed while the check went on', performance.now() - from)
  disk.remove()
}

/** Runs in the shell: says how long its first thread lived, and when meanwhile nothing had a turn for over 5 ms. */
const PROBE = `data:text/javascript,${encodeURIComponent(`
  import { syncBuiltinESMExports } from 'node:module'
  import threads from 'node:worker_threads'
  if (threads.isMainThread) {
    threads.Worker = class extends threads.Worker {
      constructor(...given) {
        super(...given)
        const from = Date.now()
        const pauses = []
        let last = performance.now()
        const timer = setInterval(() => {
          const now = performance.now()
          if (now - last > 5) pauses.push([Date.now(), Math.round(now - last)])
          last = now
        }, 1)
        this.once('exit', () => {
          clearInterval(timer)
          console.log('CHECKED ' + JSON.stringify({ lasted: Date.now() - from, pauses }))
        })
      }
    }
    syncBuiltinESMExports()
  }`)}`

function fill(dir: string) {
  const database = openDatabase(dir)
  for (let first = 0; first === 0 || statSync(database.file).size < SIZE; first += 20_000) {
    const put = Array.from({ length: 20_000 }, (_, place): StoreRow => {
      // Keys come in no order, as they do in a workplace.
      const key = `${((first + place) * 7919) % 1_000_003}`
      return ['sales', key, JSON.stringify({ key, note: 'x'.repeat(400) }), 'owner', 'u1']
    })
    database.apply(STORE, { put })
    database.sync()
  }
  database.close()
}

/**
 * A disk in memory, to which the kernel gives the speed of a slow one for whatever `slowly` starts. That takes root,
 * loop devices and cgroup v1: without them the folder is on this machine's own disk, and the figures say so.
 */
function makeSlowDisk() {
  const folder = mkdtempSync(join(tmpdir(), 'dorvani-disk-'))
  const image = join(existsSync('/dev/shm') ? '/dev/shm' : tmpdir(), `${basename(folder)}.img`)
  const everybody = '/sys/fs/cgroup/blkio'
  const group = join(everybody, basename(folder))
  const run = (command: string, ...args: string[]) => execFileSync(command, args, { encoding: 'utf8' }).trim()
  const enter = (place: string) => writeFileSync(join(place, 'cgroup.procs'), String(process.pid))
  let device = ''

  function remove() {
    const steps = [
      () => run('umount', folder),
      () => run('losetup', '--detach', device),
      () => rmdirSync(group),
      () => rmSync(image, { force: true }),
      () => rmSync(folder, { recursive: true }),
    ]
    for (const step of steps) {
      try {
        step()
      } catch {
        // It was never made.
      }
    }
  }

  try {
    mkdirSync(group)
    writeFileSync(image, '')
    truncateSync(image, 4 * SIZE)
    run('mkfs.ext4', '-q', '-F', image)
    device = run('losetup', '--find', '--show', image)
    run('mount', device, folder)
    const { dev } = statSync(folder)
    for (const way of ['read', 'write']) {
      writeFileSync(join(group, `blkio.throttle.${way}_bps_device`), `${dev >> 8}:${dev & 0xff} ${SPEED}`)
    }
  } catch {
    remove()
    mkdirSync(folder)
    return { folder, name: "this machine's disk", slowly: <T>(start: () => T) => start(), forget() {}, remove }
  }
  return {
    folder,
    name: 'a disk of 15 MB/s',
    slowly<T>(start: () => T) {
      enter(group)
      try {
        return start()
      } finally {
        enter(everybody)
      }
    },
    /** Nothing of the disk stays in the system's memory. */
    forget() {
      run('umount', folder)
      run('mount', device, folder)
    },
    remove,
  }
}
