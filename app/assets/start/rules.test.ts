/*
 * Checks the start page's rules as plain functions, without a browser: moving between steps, the
 * words for a workplace and a login, and what is told and saved at sign-out. The moves share one
 * state object that each call changes, so the order of lines in that test matters; the other tests
 * compare returned values.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createAccount } from '../../../journeys/account.ts'
import { createMoves } from './moves.rules.ts'
import { lineOf, loginShown } from './places.rules.ts'
import { leftFile, leftLine } from './sign-out.rules.ts'
import { newState } from './state.ts'

test('"Back" returns to the steps before with what was chosen there, but never to an opening', () => {
  const state = newState()
  const { go, show, set, back } = createMoves(
    state,
    () => {},
    () => {},
  )
  const after = (move: () => void) => {
    move()
    return state.step
  }
  go('welcome')
  assert.equal(state.hist.length, 0)
  go('who', { role: 'lab' })
  go('place', { role: 'pharmacy' })
  // While a request runs, "Back" must do nothing; the same call works once the flag is down.
  state.busy = true
  assert.equal(after(back), 'place')
  state.busy = false
  assert.equal(after(back), 'who')
  assert.equal(state.role, 'lab')

  // 'open' is put in place of 'who' without becoming a stop, so "Back" from 'account' lands on
  // 'welcome', and a second one stays there.
  set('open')
  go('account')
  assert.equal(after(back), 'welcome')
  assert.equal(after(back), 'welcome')
  go('who')
  // Unlike go, show leaves nothing to return to.
  show('account')
  assert.equal(after(back), 'account')
})

test('a workplace is told by its kind, the role there, its city and whether it opens', () => {
  const { place: clinic } = createAccount({ kind: 'clinic', role: 'secretary', place: { city: 'بغداد' } })
  assert.deepEqual(lineOf(clinic, false), [
    'عيادة · الاستقبال · بغداد · قريباً',
    'Clinic · Front desk · بغداد · coming soon',
  ])
  assert.deepEqual(lineOf(createAccount({ kind: 'pharmacy' }).place, true), ['صيدلية', 'Pharmacy'])
})

test('a phone number that signs in is shown in groups', () => {
  // The third login holds a full number inside an address, and the pattern must match the whole
  // text, so it stays as it is. The last is too short to match.
  const logins = ['9647701234567', '+964 770-123-4567', 'a@9647701234567.example', '0770']
  assert.deepEqual(logins.map(loginShown), ['+964 770 123 4567', '+964 770 123 4567', logins[2], '0770'])
})

test('who signs out hears of what is not on the server, and can keep it', () => {
  // The first item's data is JSON and comes back as an object; the second can't be parsed and must
  // survive as the raw text.
  const items = [
    { what: 'sales', key: 's1', data: '{"total":5}', why: 'unsent' },
    { what: 'sales', key: 's2', data: 'cut off {', why: 'refused' },
  ]
  assert.match(leftLine({ unsent: 2, refused: 1, items })[1], /: 2 not sent yet, 1 refused by the server\. Save/)
  assert.match(leftLine({ unsent: 0, refused: 1, items })[0], /: 1 رفضها الخادم\. احفظ/)
  const file = JSON.parse(leftFile({ unsent: 1, refused: 1, items }, new Date(0)))
  assert.deepEqual(
    [file.made, file.records[0].data, file.records[1].data],
    ['1970-01-01T00:00:00.000Z', { total: 5 }, 'cut off {'],
  )
})
