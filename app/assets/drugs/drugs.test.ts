/*
 * Runs the drug list on its built-in rows and pairs, without a page. The first test turns alerts
 * into short strings, so that one comparison covers their order, severity and origin. The next two
 * read the markup for the notices and the swap button. The last one changes the array in place and
 * looks up every row again. Each test makes a list of its own, so added rows don't reach the
 * others.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Patient } from './check.rules.ts'
import { createDrugList } from './drug-list.rules.ts'

test('Medicines are checked against each other, those taken already and allergies', () => {
  const penicillins = { fam: 'penicillins', n: ['بنسلينات', 'Penicillins'] } as const
  // The spaces are deliberate: the name is trimmed and lowercased to find the ingredient, while
  // the alert carries it as recorded. That is why the expected string has two spaces before it and
  // one after.
  const clavulanate = { sid: 42, n: ['كلافولانات', ' Clavulanate '] } as const
  // A medicine both under check and taken already counts as under check, so `warfarin` still meets
  // the `aspirin` of the history. Two medicines of the history alone raise nothing, and an
  // allergen key must match in case.
  const cases: [ids: string[], patient: Patient | undefined, found: string[]][] = [
    [['warfarin', 'aspirin'], undefined, ['major warfarin+aspirin']],
    [
      ['ibuprofen'],
      { meds: ['warfarin', 'aspirin', 'lisinopril'] },
      ['major warfarin+ibuprofen taken', 'moderate aspirin+ibuprofen taken', 'moderate lisinopril+ibuprofen taken'],
    ],
    [['metformin'], { meds: ['warfarin', 'aspirin'] }, []],
    [['warfarin'], { meds: ['warfarin', 'aspirin'] }, ['major warfarin+aspirin taken']],
    [
      ['amoxiclav', 'simvastatin', 'clarithromycin'],
      { allergies: ['penicillin'] },
      ['allergy amoxiclav penicillin', 'contra simvastatin+clarithromycin'],
    ],
    [['amoxiclav'], { allergies: ['Penicillin', null, { fam: 'sulfonamides' }] }, []],
    [['amoxiclav'], { allergies: [penicillins] }, ['allergy amoxiclav penicillin Penicillins']],
    [['amoxiclav'], { allergies: [clavulanate] }, ['allergy amoxiclav penicillin  Clavulanate ']],
    [['aspirin'], { allergies: [{ sid: 7, n: ['أسبرين', 'Aspirin'] }] }, ['allergy aspirin sub:7 Aspirin']],
    [['metformin'], { meds: ['amoxiclav'], allergies: ['penicillin'] }, []],
  ]
  const list = createDrugList(() => 'en')
  for (const [ids, patient, found] of cases) {
    const alerts = list
      .check(ids, patient)
      .map((alert) =>
        alert.sev === 'allergy'
          ? ['allergy', alert.a, alert.allergen, ...(alert.alName ? [alert.alName[1]] : [])].join(' ')
          : `${alert.sev} ${alert.a}+${alert.b}${alert.fromHistory ? ' taken' : ''}`,
      )
    assert.deepEqual(alerts, found)
  }
})

test('The notice under a check says what was not checked', () => {
  const list = createDrugList(() => 'en')
  const shown = (ids?: string[]) => String(list.alertsHTML([], { ids }))
  // The `<` right after the words keeps this from matching the longer sentence about the checked
  // items.
  const NONE = /No known interactions</
  const AMONG = /No known interactions among the checked items/
  const NO_DATA = /<b>&lt;own&gt;<\/b>.*so it was not checked/s
  assert.match(shown(), NONE)
  assert.match(shown(['warfarin', '<own>']), NO_DATA)
  assert.doesNotMatch(shown(['warfarin', '<own>']), AMONG)
  assert.match(shown(['metformin', 'calcium', '<own>']), AMONG)
  assert.match(shown(['metformin', 'calcium', '<own>']), NO_DATA)
})

test('A swap is offered for a medicine under check alone', () => {
  const list = createDrugList(() => 'ar')
  // Both calls find the same pair; only the side on which `ibuprofen` stands differs.
  const swap = (ids: string[], meds: string[]) =>
    String(list.alertsHTML(list.check(ids, { meds }), { ids })).includes('data-swap="ibuprofen:paracetamol"')
  assert.deepEqual([swap(['ibuprofen'], ['warfarin']), swap(['warfarin'], ['ibuprofen'])], [true, false])
})

test('Every row is found after others were put before and behind it', () => {
  const list = createDrugList(() => 'en')
  const all = () => list.drugs.every((row) => list.drug(row.id) === row)
  const rows = (from: string, count: number) =>
    Array.from({ length: count }, (_, i) => ({ ...(list.drugs[0] as (typeof list.drugs)[0]), id: `${from}${i}` }))
  // This pass also fills the remembered distances from the end, which the next steps put to the
  // test.
  assert.ok(all())
  list.drugs.unshift(...rows('new', 10))
  assert.ok(all())
  // Five rows at the end make every remembered distance five too short, so each lookup meets
  // another id and must search again.
  list.drugs.push(...rows('more', 5))
  assert.ok(all())
  assert.equal(list.drug('unknown'), undefined)
})
