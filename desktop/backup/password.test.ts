/*
 * Takes the recovery password through setting, checking and changing, against a real config file
 * in a temporary folder. `start` builds it with a stand-alone sealing that puts the user's letter
 * before the hex of the text. It also hands out `pc`, whose `place` and `user` the tests change
 * between calls to act as another workplace or another signed-in user.
 */
import assert from 'node:assert/strict'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { DataPlace } from '../data/place.ts'
import { createPassword } from './password.ts'

test('a password belongs to one workplace, is kept only as a sealed key, and changes with the old one', async (t) => {
  const { password, pc, file } = start(t)
  const code = password.newCode()
  assert.match(code, /^([2-9A-HJ-NP-Z]{4}-){5}[2-9A-HJ-NP-Z]{4}$/)
  // Nine characters, one below the shortest that is taken. The refusal comes before anything is
  // written, so there is still no code.
  assert.deepEqual(await password.setCode('123456789'), { ok: false, error: 'short' })
  assert.equal(password.hasCode(), false)
  assert.deepEqual(await password.setCode(code), { ok: true })
  assert.doesNotMatch(readFileSync(file, 'utf8').replaceAll('-', ''), new RegExp(code.replaceAll('-', ''), 'i'))
  // Lower case, and spaces where the hyphens were, must lead to the same key.
  assert.equal(await password.checkCode(code.toLowerCase().replaceAll('-', ' ')), true)

  // No old password is checked as an empty text, so null fails just as a wrong one does.
  for (const old of [null, 'not this one']) {
    assert.deepEqual(await password.setCode('another one', old), { ok: false, error: 'old' })
  }
  assert.deepEqual(await password.setCode('another one', code), { ok: true })
  assert.deepEqual([await password.checkCode(code), password.checkCodeNow('another one')], [false, true])
  // `lost` skips the check of the old password.
  assert.deepEqual(await password.setCode('a third one', null, { lost: true }), { ok: true })

  // Keys are looked up by workplace: w2 has none yet, while that of w1 stays and is found by its
  // name.
  pc.place = { ...pc.place, wp: 'w2' } as DataPlace
  assert.deepEqual([password.hasCode(), password.hasCode('w1')], [false, true])
  assert.deepEqual(await password.setCode('of the second'), { ok: true })
  // The first may come back by a copy, with a PIN that nobody remembers.
  assert.deepEqual([password.hasCode(), password.checkCodeNow('a third one', 'w1')], [true, true])
  pc.place = { ...pc.place, wp: 'w1' } as DataPlace
  assert.deepEqual(await password.setCode('a fourth one', 'a third one'), { ok: true })
  assert.deepEqual([password.checkCodeNow('a third one'), password.hasCode('w2')], [false, true])
  pc.place = { mode: '', may: false }
  assert.deepEqual(await password.setCode('of no workplace'), { ok: false, error: 'denied' })
  assert.equal(password.hasCode(), false)
})

test('a key that another user sealed counts as none; without data protection none is kept', async (t) => {
  const { password, pc } = start(t)
  await password.setCode('the first one')
  // `open` below now throws on the first letter, which `storedKey` catches and answers as no key.
  pc.user = 'b'
  assert.deepEqual([password.hasCode(), await password.checkCode('the first one')], [false, false])
  // With no user, sealing is unavailable. `setCode` gives up before it writes, so the key of user
  // a still opens afterwards.
  pc.user = ''
  assert.deepEqual(await password.setCode('the second one'), { ok: false, error: 'storage' })
  pc.user = 'a'
  assert.equal(await password.checkCode('the first one'), true)
})

function start(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'dorvani-password-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const pc = {
    user: 'a',
    place: { mode: 'offline', wp: 'w1', who: 'u1', name: 'One', may: true } as DataPlace,
  }
  const password = createPassword({
    userData: folder,
    place: () => pc.place,
    safe: {
      available: () => pc.user !== '',
      seal: (text) => pc.user + Buffer.from(text).toString('hex'),
      open(sealed) {
        assert.equal(sealed[0], pc.user)
        return Buffer.from(sealed.slice(1), 'hex').toString()
      },
      sealBytes: () => Buffer.of(),
      openBytes: () => '',
    },
    // Any logged line fails the test, since no step here should end in a failed save.
    log: (line) => assert.fail(line),
    changed: () => {},
  })
  return { folder, password, pc, file: join(folder, 'backups/config.json') }
}
