/*
 * Checks how allergies are matched and worded with the catalogue's picker and without it, and how
 * `condNorm` brings strings and partial objects to one shape.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { condNorm, createConditions, type Picker } from './conditions.rules.ts'

const family = { id: 'fam:penicillins', n: ['البنسلينات', 'Penicillins'] as const }
const picker: Picker = { fromOld: (key) => (key === 'penicillin' ? family : null), label: () => 'picked' }

test('An older allergy key and the family that it stands for are one allergy', () => {
  // Read anew at each call, so that the test can take the picker away halfway.
  let loaded: Picker | undefined = picker
  const { alHas, alTxt, medName } = createConditions({
    language: () => 'en',
    picker: () => loaded,
    otherMedicines: () => [{ id: 'sub:7', n: ['زنك', 'Zinc'] }],
  })
  assert.ok(alHas(['penicillin'], family) && alHas([family], 'penicillin') && !alHas(undefined, family))
  // The first two have words of their own; only the unknown key asks the picker.
  assert.deepEqual([alTxt('penicillin'), alTxt(family), alTxt('x:nuts')], ['Penicillin', 'Penicillins', 'picked'])
  loaded = undefined
  // Without the picker the key loses its `x:`, an entry without a name shows its id, and
  // `penicillin` no longer leads to its family.
  assert.deepEqual([alTxt('x:nuts'), alTxt({ id: 'sub:9' }), alHas(['penicillin'], family)], ['nuts', 'sub:9', false])
  assert.deepEqual([medName('sub:7'), medName('sub:8')], ['Zinc', '#8'])
})

test('Every way of keeping a condition becomes one', () => {
  const asthma = { ar: 'ربو', en: 'Asthma', n: ['ربو', 'Asthma'], since: '' }
  const cases: [unknown, unknown][] = [
    ['Asthma', { ar: 'Asthma', en: 'Asthma', n: ['Asthma', 'Asthma'], since: '' }],
    [
      { n: ['ربو', 'Asthma'], dz: ['J45'] },
      { ...asthma, dz: ['J45'] },
    ],
    [
      { ar: 'ربو', since: '2019' },
      { ar: 'ربو', en: 'ربو', n: ['ربو', 'ربو'], since: '2019' },
    ],
    [7, null],
    [null, null],
  ]
  // A missing language is filled from the other, and further fields such as `dz` stay.
  for (const [entry, condition] of cases) assert.deepEqual(condNorm(entry), condition)
})
