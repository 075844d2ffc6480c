/*
 * Checks the rules behind a pharmacy's identity without a browser: its clocks, names, members,
 * tills and the organisation cut down to one pharmacy. Most tests take one rule alone, while the
 * organisation test chains several: members and tills are read from stored text and handed to
 * `keepOnePharmacy`. The rows in `stored` serve both the member test and the organisation test, so
 * changing them shifts what both expect.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createOrganisation } from '../../org/organisation.rules.ts'
import { sampleAccount, sampleOrganisations } from '../../sample/organisation.ts'
import { createSampleClock } from '../core/clock.ts'
import { createAccountClock } from './account-clock.rules.ts'
import { membersOf } from './members.rules.ts'
import { accountName, bareName, createNameMap } from './names.rules.ts'
import { keepOnePharmacy } from './one-pharmacy.rules.ts'
import { currentTill, readTillCache } from './till-cache.rules.ts'

test('the sample clock stands still, whatever the PC’s date', () => {
  const clock = createSampleClock(() => 0)
  const { iso, yiso, dmy, ym, day } = clock
  assert.deepEqual(
    [iso, yiso, dmy, ym, clock.hm(), clock.hour()],
    ['2026-11-09', '2026-11-08', '09/11/2026', '2611', '20:30', 20],
  )
  assert.deepEqual(day, {
    short: ['الاثنين 9 تشرين الثاني', 'Mon 9 Nov'],
    long: ['الاثنين، 9 تشرين الثاني 2026', 'Monday, 9 November 2026'],
  })
})

test('an account’s clock reads Baghdad time once the server’s time is known', () => {
  // Months count from 0, so this is 22:05 UTC on 9 November, which is 01:05 on the 10th in
  // Baghdad, three hours ahead.
  const midnight = Date.UTC(2026, 10, 9, 22, 5)
  const clock = createAccountClock({ pcTime: () => 0, trustedTime: () => midnight })
  assert.deepEqual([clock.iso, clock.hm(), clock.ms()], ['2026-11-10', '01:05', midnight])
  const local = new Date(midnight)
  // Without a trusted time the clock follows the PC's own zone, so the expected minutes come from
  // local getters and hold wherever the test runs.
  assert.equal(createAccountClock({ pcTime: () => midnight }).min(), local.getHours() * 60 + local.getMinutes())
})

test('a page left open over midnight writes all its records, sales and money alike, into its own day', () => {
  let time = Date.UTC(2026, 10, 9, 20, 50)
  const options = { pcTime: () => 0, trustedTime: () => time }
  const clocks = [createAccountClock(options), createAccountClock({ ...options, day: new Date(2026, 10, 1) })]
  const read = () => clocks.map(({ iso, hm }) => `${iso} ${hm()}`)
  assert.deepEqual(read(), ['2026-11-09 23:50', '2026-11-01 23:50'])
  // Baghdad time moves from 23:50 to 00:10. The first clock's day is over, so it stays at 23:59 of
  // that day instead of pairing the old date with an early hour.
  time += 20 * 60_000
  assert.deepEqual(read(), ['2026-11-09 23:59', '2026-11-01 00:10'])
})

test('what an account calls itself replaces the sample’s names, each once', () => {
  assert.equal(accountName({ name: ' ', email: 'rana@mail.example' }), 'rana')
  const names = ['صيدلية الشفق', 'Pharmacy Dawn', 'Dawn  pharmacy', 'Pharmacy', 'صيدلية']
  assert.deepEqual(names.map(bareName), ['الشفق', 'Dawn', 'Dawn', 'Pharmacy', 'صيدلية'])

  // As a plain replacement string, `$&` would insert the matched text; `createNameMap` passes a
  // function, so it stays literal.
  const fix = createNameMap('Rana $& Salih', 'Mansour Pharmacy')
  assert.equal(fix('Dr. Salma Rawi, Narvin — Mansour'), 'Rana $& Salih, Mansour Pharmacy')
  assert.deepEqual(fix(['مجموعة نارفين الطبية', 7]), ['Mansour Pharmacy', 7])
})

const row = (user_id: string, joined: string, more = {}) => ({
  user_id,
  full_name: user_id,
  role: 'cashier',
  is_manager: false,
  joined,
  ...more,
})
const cashier = { uid: 'cccc-cccc-1', role: 'cashier', manager: false, owner: false, people: [] }
/**
 * The rows are out of joining order because `membersOf` sorts them. The cashier joined first but
 * is no manager, so the February manager becomes owner; the unconfirmed one counts only as a
 * pharmacist.
 */
const stored = JSON.stringify([
  row('bbbb-bbbb-2', '2026-05-01', { is_manager: true }),
  row('aaaa-aaaa-3', '2026-02-01', { is_manager: true }),
  row('cccc-cccc-1', '2026-01-01'),
  row('dddd-dddd-4', '2026-06-01', { is_manager: true, prov: 1, role: 'pharmacist' }),
])

test('who owns the pharmacy, and the others’ roles', () => {
  const seen = (account: typeof cashier, list: string | null) =>
    membersOf(account, 'Rana', list).team.map(({ id, name, role }) => `${id} ${name} ${role}`)
  assert.deepEqual(seen(cashier, stored), [
    'mcccccccc Rana cash',
    'fenra aaaa-aaaa-3 owner',
    'mbbbbbbbb bbbb-bbbb-2 umgr',
    'mdddddddd dddd-dddd-4 pharm',
  ])
  assert.equal(seen({ ...cashier, owner: true }, stored)[0], 'fenra Rana owner')
  // Each of these yields no rows, so the account's own row is added, and it doesn't become owner
  // for being alone.
  for (const list of [null, '{', '{}', '[null, 3]'])
    assert.deepEqual(seen(cashier, list), ['mcccccccc Rana cash'], `${list}`)
})

test('the organisation shrinks to the account’s pharmacy, in the same lists', () => {
  const open = (cache: object) => {
    const org = createOrganisation({
      orgs: sampleOrganisations(),
      account: sampleAccount(),
      home: { type: 'pharmacy', unit: 'main' },
      language: () => 'en',
      report: (reason) => assert.fail(String(reason)),
    })
    const { units } = org
    const { team, personId } = membersOf(cashier, 'Rana', stored)
    const tills = readTillCache(JSON.stringify(cache))
    const names = { name: 'Dawn Pharmacy', short: 'Dawn', city: '', email: '', phone: '' }
    keepOnePharmacy(org, { ...names, team, tills, me: personId(cashier.uid) })
    // The page holds on to these lists, so they must be emptied and refilled in place.
    assert.equal(org.units, units)
    return org
  }
  // `D2` lacks the five characters that an own till has after the D, so it is dropped.
  const cache = { on: 1, mine: 'Dab12c', l: { Dab12c: 'Door', D2: 'Old' } }
  const org = open(cache)
  assert.deepEqual(
    org.devices.map(({ id, here, who }) => [id, here, who]),
    [
      ['D1', undefined, null],
      ['Dab12c', 1, 'mcccccccc'],
    ],
  )
  assert.deepEqual(
    open({ ...cache, on: 0 }).devices.map(({ id, here }) => [id, here]),
    [['D1', 1]],
  )
  assert.deepEqual([org.viewer(), org.scope(), org.scopeShort()], ['mcccccccc', 'u:main', 'Dawn'])
  org.signIn('nobody')
  assert.deepEqual([org.signedIn(), org.viewing()], ['mcccccccc', false], 'whom nobody knows is not the owner')
  const may = ['mcccccccc', 'mbbbbbbbb', 'fenra'].map((person) => [
    org.can(person, 'finance'),
    org.can(person, 'links'),
  ])
  assert.deepEqual(may, [
    [false, false],
    [true, false],
    [true, true],
  ])
})

test('an unreadable till cache means the shared till', () => {
  // The last text is readable, but its `mine` isn't among the listed tills, which also leads to
  // `D1`.
  for (const text of [null, '{', 'null', '{"on":1,"l":[]}', '{"on":1,"l":{},"mine":"Dab12c"}']) {
    assert.equal(currentTill(readTillCache(text)), 'D1', `${text}`)
  }
})
