/*
 * Runs decide over a table of devices and addresses and compares its answer with a single word or
 * address per case. A case names only what sets it apart: an account whose keys the device holds,
 * changes to those keys, and changes to a situation that otherwise lets the page open. Page, user
 * and display come from a real URL, so pageName is tested along the way. Several cases meet more
 * than one condition of decide, and their expected address then shows which check has to come
 * first.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type AccountWish, accountKeys } from '../../../journeys/account.ts'
import { decide, pageName, type Situation } from './gate.rules.ts'

interface Case {
  at: string
  account?: AccountWish
  /** Over what the account's device holds; null removes a key. */
  stored?: Record<string, string | null>
  /**
   * Left out, the page runs in the shell; a case has to say false to stand for a browser.
   */
  shell?: false
  /**
   * Laid over the finished situation last, so it can replace the defaults and even take the
   * storage away.
   */
  given?: Partial<Situation>
  /** An address to leave for, else the mode. */
  goes: string
}

const pharmacy: AccountWish = { kind: 'pharmacy' }
const doctor: AccountWish = { kind: 'clinic' }
/**
 * The manager flag decides the user in the lab's address: velk with it, namyr without it.
 */
const lab: AccountWish = { kind: 'lab', manager: true }
/**
 * The explicit undefined overrides the test's own read. decide then looks at hosted alone: the
 * sample without it, the start page with it.
 */
const noStorage = { read: undefined }

const cases: Record<string, Case> = {
  'a browser without an account': { at: 'pharmacy.html', shell: false, goes: 'sample' },
  'the chooser of a browser without an account': { at: '', shell: false, goes: 'sample' },
  'the shell without an account': { at: 'lab.html', goes: 'start.html' },
  'the chooser in the shell': { at: 'index.html', goes: 'start.html' },
  'a browser that had an account': {
    at: 'pharmacy.html',
    shell: false,
    stored: { 'tavrel.cloud.on': '1' },
    goes: 'start.html',
  },
  'no storage': { at: 'pharmacy.html', given: noStorage, goes: 'sample' },
  'no storage in a hosted workspace': { at: 'lab.html', given: { ...noStorage, hosted: true }, goes: 'start.html' },

  'the pharmacy': { at: 'pharmacy.html', account: pharmacy, goes: 'account' },
  'the pharmacy, on the page of another kind': { at: 'lab.html', account: pharmacy, goes: 'pharmacy.html' },
  'the doctor': { at: 'clinic-doctor.html?user=drolvek', account: doctor, goes: 'account' },
  'the doctor, at the front desk': {
    at: 'clinic-doctor.html?user=pexa',
    account: doctor,
    goes: 'clinic-doctor.html?user=drolvek#queue',
  },
  'a doctor who manages the clinic': {
    at: 'clinic-doctor.html',
    account: { ...doctor, manager: true },
    goes: 'clinic-doctor.html?user=drolvek#queue',
  },
  'a manager of the clinic': {
    at: 'clinic-doctor.html',
    account: { ...doctor, role: 'manager' },
    goes: 'clinic-doctor.html?user=pexa#desk',
  },
  "the lab's manager, in capitals": { at: 'lab.html?user=VELK', account: lab, goes: 'account' },
  "the lab's manager, without a role in the address": { at: 'lab.html', account: lab, goes: 'lab.html?user=velk' },
  'the lab': { at: 'lab.html?user=namyr', account: { kind: 'lab' }, goes: 'account' },
  "the waiting room's display": { at: 'clinic-doctor.html?display=c1', account: doctor, goes: 'display' },
  'a display of a pharmacy': { at: 'clinic-doctor.html?display=c1', account: pharmacy, goes: 'pharmacy.html' },

  'a damaged database': {
    at: 'pharmacy.html',
    account: pharmacy,
    given: { stores: { bad: true, sound: () => false } },
    goes: 'start.html?db=1',
  },
  'a store that cannot be read': {
    at: 'pharmacy.html',
    account: pharmacy,
    given: { stores: { bad: false, sound: (store) => store !== 'tavrel.ph.live' } },
    goes: 'start.html?db=1',
  },
  'a locked offline account': { at: 'lab.html', given: { isLocked: () => true }, goes: 'start.html?local=1' },
  'a kind that does not open yet': {
    at: 'lab.html?user=velk',
    account: lab,
    given: { opens: () => false },
    goes: 'start.html?soon=1',
  },
  'a current workplace that is not among the places': {
    at: 'pharmacy.html',
    account: { ...pharmacy, account: { current: 'another' } },
    goes: 'start.html',
  },
  'an account record of another version': {
    at: 'pharmacy.html',
    account: { ...pharmacy, account: { v: 2 as 1 } },
    goes: 'start.html',
  },
  'a damaged account record': {
    at: 'lab.html',
    account: lab,
    stored: { 'tavrel.account': '{"v":1' },
    goes: 'start.html',
  },
  'a device that holds another workplace': {
    at: 'pharmacy.html',
    account: pharmacy,
    stored: { 'tavrel.cloud.wp': 'another' },
    goes: 'start.html',
  },
  'data of another person': {
    at: 'pharmacy.html',
    account: pharmacy,
    stored: { 'tavrel.cloud.who': 'another' },
    goes: 'start.html?switch=1',
  },
  'data of nobody': { at: 'pharmacy.html', account: pharmacy, stored: { 'tavrel.cloud.who': null }, goes: 'account' },
  'the chooser with an account': {
    at: 'index.html',
    account: pharmacy,
    given: { opens: () => false },
    goes: 'start.html?switch=1',
  },
}

for (const [name, { at, account, stored, shell = true, given, goes }] of Object.entries(cases)) {
  test(`${name}: ${goes}`, () => {
    // Without an account the spread adds nothing, and the device holds only what stored gives. A
    // null there overrides the account's key and reads just like a missing one.
    const keys: Record<string, string | null> = { ...(account && accountKeys(account)), ...stored }
    // The base makes the short addresses of the table complete. An empty one becomes the path "/",
    // for which pageName gives "index", so the chooser is reached with and without its file name.
    const url = new URL(at, 'https://app.test/')
    // The user is passed on as written. For "?user=VELK" decide lowers it to "velk", which equals
    // the user of the manager's route, and the mode is 'account' instead of a departure.
    const decision = decide({
      read: (key) => keys[key] ?? null,
      address: {
        page: pageName(url.pathname),
        user: url.searchParams.get('user') ?? '',
        display: url.searchParams.get('display') ?? '',
      },
      hosted: false,
      shell,
      stores: { bad: false, sound: () => true },
      // decide asks this before it requires an account, so the case of the locked offline account
      // can do without one and still expect "?local=1".
      isLocked: () => false,
      // For the chooser decide skips this question: with opens answering false it still goes to
      // "?switch=1", not to "?soon=1".
      opens: () => true,
      ...given,
    })
    const found = decision.mode === 'leave' ? decision.to : decision.mode
    // A display is a flag of the 'account' mode, not a mode of its own. Without this step the
    // waiting room's display would look the same as the doctor's own page.
    assert.equal(decision.mode === 'account' && decision.display ? 'display' : found, goes)
  })
}
