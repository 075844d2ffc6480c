/*
 * Runs createUserSwitch without a page: openPc gives it a plain session record, two tills and a
 * clock that stands at 20:30, and gathers log lines and locked tills in arrays. The tests call
 * switchUser and then compare the record and those arrays. Log lines are checked by their English
 * half.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Pair } from '../../wording/pair.rules.ts'
import type { Session } from '../tills/session-record.rules.ts'
import { type StaffPins, VERIFIED } from './pins.rules.ts'
import { createUserSwitch } from './user-switch.rules.ts'

const users = [
  { id: 'fenra', name: ['سنان', 'Sinan'], role: 'owner' },
  { id: 'pola', name: ['بولا', 'Pola'], role: 'pharm' },
  { id: 'cais', name: ['قيس', 'Cais'], role: 'cash' },
] as const

test('the next user takes the till as it is, and the log says how', async () => {
  const byPola = { who: 'pola', from: '20:30', to: null, kind: 'switch' }
  // Each case holds a label, the session before, whether the shift is open, the last log line and
  // the last session entry. With Cais as lockBy the log names Cais and back is 0; only Pola's own
  // lock gives back 1. With the shift closed no entry is written, hence undefined.
  for (const [what, before, isOpen, log, entry] of [
    [
      'in place of somebody',
      { who: 'fenra' },
      true,
      'Switched user on Till 1 — in place of Sinan — same drawer',
      { ...byPola, back: 0 },
    ],
    [
      'after somebody locked it',
      { who: null, lockBy: 'cais' },
      true,
      'Switched user on Till 1 — in place of Cais — same drawer',
      { ...byPola, back: 0 },
    ],
    [
      'back after a lock',
      { who: null, lockBy: 'pola', lockAt: '20:10' },
      true,
      'Unlocked Till 1 — ',
      { ...byPola, back: 1 },
    ],
    ['with the shift closed', { who: null }, false, 'Switched user on Till 1 — same drawer', undefined],
  ] as const) {
    const pc = openPc(before, isOpen)
    assert.equal(await pc.switchUser('pola', VERIFIED), true, what)
    assert.equal(pc.log.at(-1), log, what)
    assert.deepEqual(pc.session.log.at(-1), entry, what)
    const { who, role, since, lockBy, lockAt } = pc.session
    // The lock must be gone entirely: lockBy is set to null, while lockAt is deleted and so reads
    // as undefined.
    assert.deepEqual([who, role, since, lockBy, lockAt], ['pola', 'pharm', '20:30', null, undefined], what)
  }
})

test('a stranger, the current user and a wrong PIN change nothing', async () => {
  const pc = openPc({ who: 'fenra' }, true)
  // A copy, because switchUser changes the record in place and pc.session would otherwise be
  // compared with itself.
  const before = structuredClone(pc.session)
  // Each pair stops at another condition of switchUser: not a user here, already signed in, PIN
  // refused.
  for (const [person, pin] of [
    ['far', VERIFIED],
    ['fenra', VERIFIED],
    ['pola', '9999'],
  ] as const) {
    assert.equal(await pc.switchUser(person, pin), false)
  }
  assert.deepEqual(pc.session, before)
  assert.deepEqual(pc.log, [])
})

test('whoever worked on another till leaves it locked, its drawer in their hands', async () => {
  const pc = openPc({ who: 'fenra' }, true)
  // The very object that otherTills returns, so setWho finds Pola there.
  pc.second.who = 'pola'
  await pc.switchUser('pola', VERIFIED)
  assert.equal(pc.second.who, null)
  assert.deepEqual(pc.locked, ['D2 pola 20:30'])
  // Last in the log because setWho, which locks the other till, runs after the switch itself was
  // logged.
  assert.equal(pc.log.at(-1), 'Till 2 locked — its drawer stays with Pola')
})

function openPc(state: Partial<Session>, isShiftOpen: boolean) {
  const session: Session = { dev: 'D1', who: null, role: null, since: '15:00', log: [], ...state }
  const till = { id: 'D1', unit: 'main', name: ['كاشير 1 — الأمامي', 'Till 1 — front'] as Pair }
  const second = { id: 'D2', unit: 'main', name: ['كاشير 2', 'Till 2'] as Pair, who: null as string | null }
  const log: string[] = []
  const locked: string[] = []
  const pins: Pick<StaffPins, 'pinOk'> = { pinOk: async (_person, pin) => pin === VERIFIED }
  // Has to be true for the two-till test, since otherTillOf answers undefined outside the sample.
  const userSwitch = createUserSwitch({
    isSample: true,
    ses: () => session,
    endEntry() {},
    pins,
    people: {
      usersHere: () => [...users],
      person: (id) => users.find((user) => user.id === id),
      current: () => session.who,
    },
    isShiftOpen: () => isShiftOpen,
    till: () => till,
    otherTills: () => [second],
    keepLocked: ({ id }, person, at) => void locked.push(`${id} ${person} ${at}`),
    time: () => '20:30',
    quickRoles: () => [],
    isWoman: () => false,
    // A missing detail becomes an empty string, which is why the unlock line ends in a bare dash
    // and space.
    actLog: (what, detail) => void log.push(`${what[1]} — ${detail?.[1] ?? ''}`),
    orgLog() {},
    toast() {},
    signedIn() {},
  })
  return { ...userSwitch, session, second, log, locked }
}
