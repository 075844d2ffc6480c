/*
 * Checks the idle clock, the lock and the way windows share a session, without a browser. The idle
 * tests run several windows on one made-up clock, whose timers fire only when a test lets time
 * pass. The lock tests work on a fixture pharmacy and read what the session holds afterwards. The
 * last one hands the stored session of one window to another and compares the two.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openPharmacy } from '../tills/shifts.fixture.ts'
import { createIdle } from './idle.rules.ts'
import { createLock } from './lock.rules.ts'

const MINUTE = 60_000

/** Windows of one PC, which hear one another at once. */
function openWindows(count: number, minutes = 10) {
  let now = 1_000_000
  const due = new Set<{ at: number; step: () => void }>()
  const locked: string[] = []
  let isLocked = false
  // `tell` reads `windows` while the array is still being built, which works only because nothing
  // calls it before `used()`.
  const windows = Array.from({ length: count }, (_, i) =>
    createIdle({
      now: () => now,
      timers: {
        after(wait, step) {
          const timer = { at: now + wait, step }
          due.add(timer)
          return () => due.delete(timer)
        },
      },
      minutes: () => minutes,
      tell() {
        for (const other of windows) if (other !== windows[i]) other.usedElsewhere()
      },
      // Stands for the one lock the windows share: the first to ask gets it, later ones hear
      // false. It is never undone, so each test needs its own windows.
      left() {
        if (isLocked) return false
        isLocked = true
        locked.push(`window ${i} after ${(now - 1_000_000) / MINUTE}`)
        return true
      },
    }),
  )
  for (const { look } of windows) look()
  return {
    windows,
    locked,
    // Moves the clock without running a timer, as when the PC sleeps.
    sleep(time: number) {
      now += time
    },
    // Runs the due timers by time and looks again after each, since a step may set another.
    // `Math.max` keeps the clock from going back for a timer that fell due during a sleep.
    pass(time: number) {
      const end = now + time
      for (;;) {
        const [next] = [...due].filter(({ at }) => at <= end).sort((a, b) => a.at - b.at)
        if (!next) break
        due.delete(next)
        now = Math.max(now, next.at)
        next.step()
      }
      now = end
    },
  }
}

test('a window that lies idle locks nobody out who sells in another', () => {
  const { windows, locked, pass } = openWindows(2)
  for (let minute = 0; minute < 30; minute++) {
    windows[1]?.used()
    pass(MINUTE)
  }
  assert.deepEqual(locked, [])
  pass(20 * MINUTE)
  // The last use is at minute 29, so window 1 locks at 39. Window 0 counts from two seconds later
  // and finds the PC locked already.
  assert.deepEqual(locked, ['window 1 after 39'], 'ten minutes after the last key, once')
})

test('a PC that slept for too long locks before the first key is heard; without a time it never does', () => {
  const { windows, locked, sleep } = openWindows(1)
  sleep(60 * MINUTE)
  // The first touch locks and answers true. For the second, `left` answers false, so it counts as
  // ordinary use.
  assert.deepEqual([windows[0]?.used(), windows[0]?.used()], [true, false])
  assert.equal(locked.length, 1)

  // With 0 minutes `look` returns before it sets a timer, so nothing is ever due.
  const never = openWindows(1, 0)
  never.pass(600 * MINUTE)
  assert.equal(never.windows[0]?.used(), false)
  assert.deepEqual(never.locked, [])
})

test('a lock ends the entry, keeps the drawer under its holder and says how it came', () => {
  const cases: [auto: boolean, told: string][] = [
    [false, 'Locked Till 1 — the drawer stays with him'],
    [true, 'Locked Till 1 — by itself after 5 idle min'],
  ]
  for (const [auto, told] of cases) {
    const { lock, session } = openPc()
    assert.equal(lock(auto), true)
    const { who, role, lockBy, lockAt, log } = session.SES
    assert.deepEqual([who, role, lockBy, lockAt], [null, null, 'fenra', '20:30'])
    assert.deepEqual([log.at(-1)?.to, log.at(-1)?.locked], ['20:30', 1])
    assert.equal(session.LOG[0]?.[3]?.[1], told)
    assert.equal(lock(auto), false, 'nobody is left to lock it')
  }
  // A sample pharmacy locks only during an open shift, and `openPc` makes a sample.
  assert.equal(openPc({ isShiftOpen: () => false }).lock(), false)
  // The gate is asked before anything is ended or logged, so the person simply goes on working.
  const gated = openPc({ gate: () => true })
  assert.equal(gated.lock(), false)
  assert.equal(gated.session.SES.who, 'fenra')
})

function openPc(more: Partial<Parameters<typeof createLock>[0]> = {}) {
  const { devices, session } = openPharmacy()
  const lock = createLock({
    ...{ isSample: true, session, till: devices.here, isShiftOpen: () => true, isWoman: () => false },
    ...{ idleFor: () => 5 * MINUTE, locked() {}, ...more },
  })
  return { lock, session }
}

test('windows of one PC follow each other through locks and changes of user', () => {
  const pins = { hasStaffPin: (id: string) => id === 'noor', holderHasPin: () => true }
  const [here, there] = [openPharmacy({ real: true, pins }), openPharmacy({ real: true, pins })]
  // The clone stands for the trip between windows, so the two share no object. Following must
  // leave nothing different to store, or they would keep answering each other.
  const passOn = () => {
    const told = structuredClone(here.session.toStore())
    there.session.follow(told)
    assert.deepEqual(there.session.toStore(), told, 'the other window has nothing to tell back')
    return [there.session.SES.who, there.session.lockHolder(), there.devices.here().who]
  }
  here.session.ses()
  here.session.lock('fenra')
  assert.deepEqual(passOn(), [null, 'fenra', ''])
  for (const who of ['fenra', 'noor']) {
    Object.assign(here.session.SES, { who, role: who === 'noor' ? 'pharm' : 'owner', lockBy: null, lockAt: undefined })
    assert.deepEqual(passOn(), [who, null, who])
  }
  // `rafal` has no PIN in `pins`. Although `noor` was working there, the window ends up locked
  // under `fenra`.
  there.session.follow({ ...here.session.toStore(), who: 'rafal' })
  assert.deepEqual([there.session.SES.who, there.session.SES.lockBy], [null, 'fenra'], 'no stranger comes in that way')
})
