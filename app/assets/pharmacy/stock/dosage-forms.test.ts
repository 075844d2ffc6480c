/*
 * Checks that `formChoices`, `chosenForm` and `formVal` agree on one option value, for listed and
 * unlisted forms, and that `unitFor` takes the right unit.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { chosenForm, formChoices, formVal, UNITS, unitFor } from './dosage-forms.rules.ts'

test('a dosage form that is written otherwise is still chosen', () => {
  assert.equal(chosenForm({ form: 'tablet' }), 'Tablet|Oral')
  const own = { form: 'Film-coated tablet', route: 'Oral' }
  // The first entry is "Not set"; an unlisted form comes second, before the known ones.
  const [, [value, text] = []] = formChoices(own)
  assert.deepEqual([value, text?.[1]], [chosenForm(own), 'Film-coated tablet · Oral'])
  assert.deepEqual([formVal(value ?? ''), formVal('Gel|'), formVal('')], [own, { form: 'Gel' }, undefined])
})

test('the words for a form tell the pack unit', () => {
  // "Solution for injection" fits two patterns and the earlier wins; "gelatin" isn't the word
  // "gel".
  const cases = {
    ...{ 'Eye drops': 'Drops', 'Solution for injection': 'Ampoule', 'Oral suspension': 'Bottle' },
    ...{
      'Nasal spray': 'Inhaler',
      'Pre-filled pen': 'Syringe',
      'Soft gelatin capsule': 'Pack',
      'Topical gel': 'Cream',
    },
  }
  for (const [words, unit] of Object.entries(cases)) assert.equal(UNITS[unitFor(words)]?.[1], unit, words)
})
