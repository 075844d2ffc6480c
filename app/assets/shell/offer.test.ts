/*
 * Checks how `PH` grows: a getter stays live, a taken name throws before anything is added, and
 * `replace` builds on the member below, which must exist.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { offer, replace } from './offer.ts'

test('PH takes a name once, keeps getters, and lays a member over another', () => {
  let here = 'main'
  offer({
    get HERE() {
      return here
    },
    shown: (view) => view === 'pos',
  })
  // Changed after the offer: a getter copied as a value would still say 'main'.
  here = 'karvesh'
  assert.equal(PH.HERE, 'karvesh')

  assert.throws(() => offer({ applyMini() {}, shown: () => false }), /PH\.shown/)
  assert.equal('applyMini' in PH, false, 'a refused offer adds nothing')

  replace('shown', (below) => (view) => below(view) || view === 'cash')
  assert.deepEqual(['pos', 'cash', 'debts'].map(PH.shown), [true, true, false])
  assert.throws(() => replace('tabOn', () => () => true), /PH\.tabOn/)
})
