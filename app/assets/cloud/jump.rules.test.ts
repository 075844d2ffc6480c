/*
 * Checks the two ways past the start page: addressHeld for an account that isn't offline,
 * offlinePlace for one that is. Each has its own table, and both loops lay a case's keys over
 * those of its account and pass a plain lookup as the storage. The expected value is an address in
 * the first table and a workplace id in the second.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { type AccountWish, accountKeys, createAccount } from '../../../journeys/account.ts'
import { addressHeld, offlinePlace } from './jump.rules.ts'

interface Case {
  query?: string
  account?: AccountWish
  /** Over what the account's device holds; null removes a key. */
  stored?: Record<string, string | null>
  /**
   * Left out where the start page has to stay: the functions return undefined then, and the
   * comparison expects just that.
   */
  opens?: string
}

const lab: AccountWish = { kind: 'lab' }

const cases: Record<string, Case> = {
  'the workplace that the device holds': { opens: 'lab.html?user=namyr' },
  'another option of the address': { query: 'lang=en', opens: 'lab.html?user=namyr' },
  "a device that nobody's name is on yet": { stored: { 'tavrel.cloud.who': null }, opens: 'lab.html?user=namyr' },
  'a request for the start page': { query: 'switch=1' },
  'a request without a value': { query: 'signout' },
  'nobody signed in': { stored: { 'tavrel.account': null } },
  'a damaged account': { stored: { 'tavrel.account': '{"v":1' } },
  'an offline account': { account: { ...lab, account: { offline: true } } },
  'a workplace chosen but never opened here': { stored: { 'tavrel.cloud.wp': 'clinic-0001' } },
  "another person's data": { stored: { 'tavrel.cloud.who': 'someone else' } },
  'a current workplace that is gone': { account: { ...lab, account: { current: 'left' } } },
}

for (const [name, { query = '', account = lab, stored, opens }] of Object.entries(cases)) {
  test(`the start page leaves at once: ${name}`, () => {
    // A request counts by its name alone, so "signout" without a value holds the page here. Other
    // options, such as "lang=en", don't.
    const device: Record<string, string | null> = { ...accountKeys(account), ...stored }
    assert.equal(
      addressHeld(new URLSearchParams(query), (key) => device[key] ?? null),
      opens,
    )
  })
}

const offline: AccountWish = { kind: 'pharmacy', account: { offline: true } }
/**
 * A screen lock holds back only the account whose uid it names, so the lock case needs the very
 * uid that the device's account carries.
 */
const uid = createAccount(offline).account.uid

const offlineCases: Record<string, Case & { isClosed?: true }> = {
  'a pharmacy': { opens: 'pharmacy-0001' },
  'a request for the start page': { query: 'switch=1' },
  'a locked account': { stored: { 'tavrel.account': null } },
  'an account without a workplace': { account: { ...offline, account: { current: null, places: [] } } },
  'a screen that was left locked': { stored: { 'tavrel.lockd': uid } },
  "a screen that was left locked by somebody else's account": {
    stored: { 'tavrel.lockd': 'other' },
    opens: 'pharmacy-0001',
  },
  'a kind that does not open yet': { isClosed: true },
}

for (const [name, { query = '', account = offline, stored, opens, isClosed }] of Object.entries(offlineCases)) {
  test(`an offline account passes the start page: ${name}`, () => {
    const device: Record<string, string | null> = { ...accountKeys(account), ...stored }
    // The lookup and the answer about the kind are separate: with isClosed the account and its
    // place are in order, and the refusal of opens alone keeps the start page.
    const found = offlinePlace(
      new URLSearchParams(query),
      (key) => device[key] ?? null,
      () => !isClosed,
    )
    assert.equal(found?.place.id, opens)
  })
}
