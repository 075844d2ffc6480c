/*
 * Checks the rules of the form for a new workplace without a page: which entries are refused and
 * in what order, what is handed on for storing, how phone numbers are rewritten, and which cities
 * a beginning finds. The cases call the pure functions directly and share one set of entries that
 * is complete for a pharmacy.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { citiesLike } from './cities.rules.ts'
import { isPlausiblePhone, localPhone } from './phone.rules.ts'
import { type Role, readPlace } from './place.rules.ts'

const typed = { name: ' صيدلية نارفين ', city: ' بغداد ', phone: '', specialty: '', otherSpecialty: '' }

test('a pharmacy needs a name and a city; a clinic its specialty too', () => {
  const faults = (role: Role, entries = {}) => readPlace(role, { ...typed, ...entries }).faults.map(([slot]) => slot)
  assert.deepEqual(faults('pharmacy'), [])
  // The name counts as one letter once trimmed, and a pharmacy isn't asked for a specialty.
  assert.deepEqual(faults('pharmacy', { name: 'ص ', city: '  ', phone: '12a' }), ['name', 'city', 'phone'])
  assert.deepEqual(faults('doctor'), ['spec'])
  assert.deepEqual(faults('doctor', { specialty: 'other', otherSpecialty: 'x' }), ['other'])

  const city = 'بغداد'
  // The strict comparison tells a missing key from an undefined one, so `role` has to be listed
  // here.
  assert.deepEqual(readPlace('pharmacy', { ...typed, specialty: 'ped' }).place, {
    ...{ kind: 'pharmacy', name: 'صيدلية نارفين', city, specialty: '', role: undefined },
  })
  const { kind, role, specialty } = readPlace('secretary', { ...typed, specialty: 'ped' }).place
  assert.deepEqual([kind, role, specialty], ['clinic', 'secretary', 'ped'])
})

test('a phone number is kept as people here dial it', () => {
  // Only a number with the country code is regrouped; the last one has none and keeps its form
  // without spaces.
  const numbers = [
    ['+964 770 214 3380', '0770 214 3380'],
    ['٠٠٩٦٤٧٧٠٢١٤٣٣٨٠', '0770 214 3380'],
    ['07702143380', '07702143380'],
  ] as const
  for (const [number, kept] of numbers) assert.equal(localPhone(number), kept)
  assert.deepEqual(['0770-214 3380', '٠٧٧٠٢١٤٣٣٨٠', '123456', '0770 x 3380'].map(isPlausiblePhone), [
    true,
    true,
    false,
    false,
  ])
})

test('a city is found by how it begins, in both languages and without its article', () => {
  const found = (typed: string) => citiesLike(typed).map(([, name]) => name)
  // Basra is found because its Arabic name also counts without the article.
  assert.deepEqual(found('ب'), ['Baghdad', 'Basra', 'Baqubah'])
  // "arb" occurs inside Karbala but doesn't begin it, so nothing is found.
  assert.deepEqual([found('البص'), found('arb'), found('erb'), found('اربيل')], [['Basra'], [], ['Erbil'], ['Erbil']])
  // The length of the whole list; it changes with every city added.
  assert.equal(found('').length, 20)
})
