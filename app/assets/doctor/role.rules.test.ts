/*
 * Pins how the query decides the role: a non-empty `display` outranks `user`, whose case doesn't
 * matter, and no user means the doctor.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { clinicRole } from './role.rules.ts'

test('the address of the clinic page names its role', () => {
  const roles = ['', 'user=drolvek', 'user=QUOR', 'user=sec', 'display=c-olvek&user=pexa', 'display=&user=pexa'].map(
    (query) => clinicRole(new URLSearchParams(query)),
  )
  assert.deepEqual(roles, ['doc', 'doc', 'sec', 'sec', 'tv', 'sec'])
})
