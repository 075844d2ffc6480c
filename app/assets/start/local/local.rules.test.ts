/*
 * Checks the rules behind an offline account as plain functions, without a page or a shell. They
 * cover the path of a sign-in: what may be typed, how a recovery entry is told apart, what a
 * refusal says and which step follows from the account's status. The account comes from a shared
 * helper; the last test empties its workplaces to get one that was left half made.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createAccount } from '../../../../journeys/account.ts'
import { nameFault, pinFault, recovery } from './entries.rules.ts'
import { refusalText } from './refusals.rules.ts'
import { wayOf } from './way.rules.ts'

test('a PIN is six digits, in whichever numerals', () => {
  for (const pin of ['482915', '٤٨٢٩١٥', '۴۸۲۹۱۵']) assert.equal(pinFault(pin), undefined, pin)
  for (const pin of ['', '48291', '4829150', '48291a']) assert.ok(pinFault(pin), pin)
  assert.deepEqual([Boolean(nameFault(' س ')), nameFault('سلمى')], [true, undefined])
})

test("support's code is never taken for a recovery password", () => {
  assert.deepEqual(recovery('DVR1.x.y'), { token: 'DVR1.x.y' })
  assert.deepEqual(recovery('DVR1'), { code: 'DVR1' })
})

test('a word that nothing is known of still says that it failed', () => {
  assert.equal(refusalText('pin')[1], 'Wrong PIN')
  assert.equal(refusalText('invalid')[1], 'Could not complete the request. Try again.')
})

test('an offline account goes on where it was left', () => {
  const { account, place } = createAccount({ kind: 'pharmacy' })
  const fresh = { ...account, places: [], current: null }
  const open = { locked: false, credential: 'pin' } as const
  // Same order as the expected list below. The last two differ only in the second argument, which
  // asks for the account's list instead of its current workplace.
  const ways = [
    wayOf(null),
    wayOf({ ok: false, error: 'storage' }),
    wayOf({ locked: true, credential: 'password', account: null }),
    wayOf({ ...open, account: fresh }, true),
    wayOf({ ...open, account }),
    wayOf({ ...open, account }, true),
  ]
  assert.deepEqual(ways, [
    undefined,
    undefined,
    { to: 'localUnlock', credential: 'password' },
    { to: 'localWorkplace', account: fresh },
    { to: 'workplace', account, id: place.id },
    { to: 'account', account },
  ])
})
