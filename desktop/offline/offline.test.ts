import assert from 'node:assert/strict'
import { generateKeyPairSync, sign } from 'node:crypto'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { createDatabase } from '../data/database.ts'
import { createOffline, type OfflineOptions } from './offline.ts'

const DEVICE = 'd'.repeat(64)
/**
 * The spaces around the name are there on purpose: the first test expects them gone.
 */
const PERSON = { name: ' زينب كريم ', pin: '482061', lang: 'en' }
/**
 * The role asked for is 'owner', yet the stored place is expected to say 'pharmacist' with owner
 * set to true.
 */
const PHARMACY = { kind: 'pharmacy' as const, name: 'صيدلية النور', city: ' بغداد ', role: 'owner' }
/**
 * Sealing 'ab' gives '=ab' and opening drops the first character, so a hash that skipped either
 * step would not match.
 */
const sealing = { seal: (text: string) => `=${text}`, open: (sealed: string) => sealed.slice(1) }

/**
 * Options given here hold for every start of this test, and those given to start hold for that one
 * alone and win over both.
 */
function open(t: TestContext, options: Partial<OfflineOptions> = {}) {
  const dir = mkdtempSync(join(tmpdir(), 'dorvani-offline-'))
  const database = createDatabase({
    ...{ dir, sealing, fault: () => {}, empty: () => false, expect: () => false, log: () => {} },
  })
  // The database is closed before its folder is removed, because some systems refuse to delete a
  // file that is still open.
  t.after(() => {
    database.close()
    rmSync(dir, { recursive: true })
  })
  // One clock for all account objects of this test. wait moves it forward, or back with a negative
  // number.
  let time = 1_000_000
  const start = (more: Partial<OfflineOptions> = {}) =>
    createOffline({
      ...{ database, device: () => DEVICE, sealing, issuers: new Map(), note: () => {}, now: () => time },
      ...options,
      ...more,
    })
  return { database, start, offline: start(), wait: (ms: number) => (time += ms) }
}

function openPharmacy(t: TestContext, options?: Partial<OfflineOptions>) {
  const opened = open(t, options)
  assert.ok(opened.offline.handle('create', PERSON).ok)
  const answer = opened.offline.handle('createPlace', PHARMACY)
  assert.ok(answer.ok)
  const account = answer.account
  const place = account?.places[0] as NonNullable<typeof account>['places'][0] & { lanKey: string }
  return { ...opened, account, place }
}

/**
 * A refusal becomes its error word, so that one comparison checks both the failure and its reason.
 */
const word = (answer: { ok: boolean; error?: string }) => (answer.ok ? 'ok' : answer.error)

test('a person, then a workplace; both are there for the next start', (t) => {
  const { offline, start, database } = open(t)
  assert.equal(offline.status(), null)
  assert.equal(word(offline.handle('createPlace', PHARMACY)), 'missing')
  // One fault each: a name of one letter, five digits, and six Arabic digits, which isPin refuses
  // because it takes 0 to 9 alone.
  for (const wrong of [{ name: 'ز' }, { pin: '48206' }, { pin: '٤٨٢٠٦١' }]) {
    assert.equal(word(offline.handle('create', { ...PERSON, ...wrong })), 'invalid')
  }
  // One cloud row is enough to block an offline account. Writing null below removes it again.
  database.kv.set([['tavrel.cloud.wp', 'w']])
  assert.equal(word(offline.handle('create', PERSON)), 'exists', 'this PC has a cloud account')
  database.kv.set([['tavrel.cloud.wp', null]])
  assert.equal(word(offline.handle('create', PERSON)), 'ok')
  assert.equal(word(offline.handle('create', PERSON)), 'exists')
  // The row holds a sealed hash, so the PIN itself must not be found in its text.
  assert.ok(!database.kv.get('offline.profile')?.includes(PERSON.pin))

  assert.equal(word(offline.handle('createPlace', { ...PHARMACY, name: ' ' })), 'invalid')
  assert.equal(word(offline.handle('createPlace', PHARMACY)), 'ok')
  assert.equal(word(offline.handle('createPlace', PHARMACY)), 'exists')
  const account = start().status()?.account
  const { name, lang, current, places } = account ?? assert.fail()
  assert.deepEqual([name, lang, places.length, places[0]?.id], ['زينب كريم', 'en', 1, current])
  assert.deepEqual([places[0]?.role, places[0]?.city, places[0]?.owner], ['pharmacist', 'بغداد', true])
})

test('a database that cannot be read is no absent account, and one that takes nothing keeps what it had', (t) => {
  const { offline, database, start } = openPharmacy(t)
  // A set that gives undefined is how the database says that nothing was stored. Reads still work,
  // so each action gets as far as its save.
  const full = start({ database: { ...database, kv: { ...database.kv, set: () => undefined } } })
  for (const answer of [
    full.handle('lock'),
    full.handle('profile', { name: 'أخرى' }),
    full.handle('place', { name: 'أخرى' }),
  ]) {
    assert.equal(word(answer), 'storage')
  }
  // The rows go first in forget, so this failure comes before any record is wiped.
  assert.equal(full.forget(), false)
  assert.equal(offline.status()?.account?.name, 'زينب كريم')
  // Answering null here would look like a PC without an account, and a new one could then be
  // created over it.
  const unreadable = start({ database: { ...database, usable: () => false } })
  assert.throws(() => unreadable.status(), /not available/)
})

test('each wrong PIN makes the next try wait longer, also after a restart', (t) => {
  const { offline, start, wait } = openPharmacy(t)
  assert.equal(word(offline.handle('lock')), 'ok')
  assert.deepEqual(offline.status(), { locked: true, credential: 'pin', account: null })
  assert.equal(word(offline.handle('place', { name: 'أخرى' })), 'locked')
  // The wait doubles from 1.5 s: the eighth miss gives 1.5 × 128 = 192 s, and the ninth would give
  // 384 s but is held at 300 s.
  for (const seconds of [1.5, 3, 6, 12, 24, 48, 96, 192, 300, 300, 300]) {
    assert.equal(word(start().handle('unlock', { pin: '000000' })), 'pin')
    // One millisecond before the end, even the right PIN gets 'wait'. The last millisecond is
    // added at the end of the round.
    wait(seconds * 1000 - 1)
    assert.equal(word(start().handle('unlock', { pin: PERSON.pin })), 'wait', `${seconds} s`)
    // Seven digits fail the form check, which comes before the wait and before the count.
    assert.equal(word(start().handle('unlock', { pin: '4820611' })), 'pin', 'no PIN at all: it does not count')
    wait(1)
  }
  offline.handle('unlock', { pin: '000000' })
  // An hour back leaves 3,900 s until the stored time, more than the longest wait of 300 s, so it
  // is ignored.
  wait(-3_600_000)
  assert.equal(word(offline.handle('unlock', { pin: PERSON.pin })), 'ok', 'that wait was set under another clock')
  offline.handle('lock')
  // The success before cleared the count, so this miss costs 1.5 s again and not 300 s.
  offline.handle('unlock', { pin: '000000' })
  wait(1500)
  assert.equal(word(offline.handle('unlock', { pin: PERSON.pin })), 'ok')
  assert.equal(offline.confirm(PERSON.pin), '')
})

test('a PIN that the system no longer opens is not called wrong, and the pharmacy is still there', (t) => {
  const { offline, start, place } = openPharmacy(t)
  const fail = () => assert.fail('another Windows account')
  const elsewhere = start({ sealing: { ...sealing, open: fail } })
  // Showing the account does not need the sealed hash, so it works where the PIN cannot be
  // checked.
  assert.equal(elsewhere.status()?.account?.places[0]?.id, place.id)
  offline.handle('lock')
  // Had the first try been counted as a miss, the second would answer 'wait'.
  for (let tries = 0; tries < 3; tries++) {
    assert.equal(word(elsewhere.handle('unlock', { pin: PERSON.pin })), 'sealed')
  }
  assert.equal(word(offline.handle('unlock', { pin: PERSON.pin })), 'ok')
})

test('a PIN can be recovered only where something could bring it back', (t) => {
  const { offline, start, wait } = openPharmacy(t)
  offline.handle('lock')
  assert.equal(word(offline.handle('recoveryInfo')), 'missing')

  const password = { isSet: () => true, test: (given: string) => given === 'nour' }
  const withPassword = start({ recoveryPassword: password })
  // A new PIN of the wrong form is refused before the password is tried, so the next call is not
  // made to wait.
  assert.equal(word(withPassword.handle('recover', { pin: '11111', code: 'nour' })), 'pin')
  assert.equal(word(withPassword.handle('recover', { pin: '111111', code: 'other' })), 'code')
  // The right password does not shorten the wait that the wrong one set.
  assert.equal(word(withPassword.handle('recover', { pin: '111111', code: 'nour' })), 'wait')
  wait(1500)
  assert.equal(word(withPassword.handle('recover', { pin: '111111', code: 'nour' })), 'ok')

  const { publicKey, privateKey } = generateKeyPairSync('ed25519')
  const supported = start({ issuers: new Map([['k1', publicKey]]) })
  const info = supported.handle('recoveryInfo')
  assert.ok(info.ok)
  assert.deepEqual([info.device, info.code, info.challenge.length], [DEVICE, false, 8])
  const claim = { v: 1, device: DEVICE, kid: 'k1', use: 'pin', challenge: info.challenge }
  // Signs the claim with single fields changed, so each code below has a valid signature and fails
  // for its content alone. Ed25519 takes no separate digest, hence the null.
  const write = (change: object) => {
    const signed = `DVR1.${Buffer.from(JSON.stringify({ ...claim, ...change })).toString('base64url')}`
    return `${signed}.${sign(null, Buffer.from(signed), privateKey).toString('base64url')}`
  }
  const recover = (token: string) => {
    // The longest wait passes before each try, so the misses of earlier codes never answer for
    // this one.
    wait(300_000)
    return word(supported.handle('recover', { pin: '222222', token }))
  }
  const good = write({})
  // The changed letter lies inside the signature but not at its very end, where base64url letters
  // can carry unused bits and the bytes might stay the same.
  const last = good.length - 10
  const bent = good.slice(0, last) + (good[last] === 'A' ? 'B' : 'A') + good.slice(last + 1)
  for (const code of [bent, write({ device: 'other' }), write({ challenge: 'AAAAAAAA' }), write({ use: 'x' }), '']) {
    assert.equal(recover(code), 'token')
  }
  assert.equal(recover(` ${good}\n`), 'ok')
  // Success removed the recovery row with its challenge, so the same code has nothing left to
  // match.
  assert.equal(recover(good), 'token', 'it serves once')
  offline.handle('lock')
  assert.equal(word(offline.handle('unlock', { pin: '222222' })), 'ok')
})

test('another PC joins by invitation, and takes nothing else for one', (t) => {
  const { offline: host, account, place } = openPharmacy(t)
  const answer = host.handle('invite')
  assert.ok(answer.ok)
  const { offline: guest } = open(t)
  guest.handle('create', { name: 'علي', pin: '111111' })
  // Unpacks the invitation after its seven-letter start, changes the JSON and packs it again, so
  // only the content is wrong.
  const change = (from: string, to: string) => {
    const text = Buffer.from(answer.invite.slice(7), 'base64url').toString().replace(from, to)
    return `DVLAN1.${Buffer.from(text).toString('base64url')}`
  }
  for (const invite of [change(place.lanKey, 'A'.repeat(64)), change('pharmacist', 'cashier'), 'DVLAN1.', 'x']) {
    assert.equal(word(guest.handle('join', { invite })), 'invite')
  }
  const joined = guest.handle('join', { invite: answer.invite })
  assert.ok(joined.ok)
  // The guest takes over the host's account id but keeps its own name.
  assert.deepEqual([joined.account?.uid, joined.account?.name], [account?.uid, 'علي'])
  assert.equal(word(guest.handle('bindUpgrade', { uid: account?.uid ?? '' })), 'upgrade', 'only the first PC moves it')

  const key = 'b'.repeat(64)
  // In turn: another workplace's id, a key that is too short, and a proper key for the right
  // place.
  assert.deepEqual(
    [guest.saveKey('other', key), guest.saveKey(place.id, 'b'), guest.saveKey(place.id, key)],
    [...[false, false, true]],
  )
})

test('a workplace moves to the cloud whole, and leaving forgets everything', (t) => {
  const { offline, database, account, place } = openPharmacy(t)
  const uid = '7d0c5f7e-2f0b-4b61-9a53-0d5a1c1f0a01'
  const from = account?.uid ?? ''
  // The old account id stands in the row's key, its JSON and its last column, and the move has to
  // replace it in all of them.
  database.apply('tavrel.ph.live', { put: [['people', from, JSON.stringify({ by: from }), null, from]] })
  assert.ok(offline.handle('bindUpgrade', { uid }).ok)
  assert.equal(word(offline.handle('bindUpgrade', { uid: from })), 'upgrade')
  const moved = {
    account: { uid, current: place.id },
    session: { user: { id: uid }, access_token: 'a', refresh_token: 'r' },
  }
  // The account fits the bound id, but the session belongs to somebody else.
  const stranger = { ...moved, session: { ...moved.session, user: { id: from } } }
  assert.equal(word(offline.handle('finish', stranger)), 'upgrade')
  assert.equal(word(offline.handle('finish', moved)), 'ok')
  assert.deepEqual([offline.status(), offline.handle('handoff')], [null, { from, to: uid, place: place.id }])
  assert.ok(!JSON.stringify(database.load('tavrel.ph.live')).includes(from))

  const other = openPharmacy(t)
  // Forgetting also takes rows found by their start, 'lan.sec.', whatever follows it.
  other.database.kv.set([['lan.sec.any', 'x']])
  other.database.apply('tavrel.ph.live', { put: [['sales', '1', '{}', null, null]] })
  assert.equal(other.offline.forget(), true)
  assert.deepEqual([other.offline.present(), other.database.kv.get('lan.sec.any')], [false, undefined])
  assert.equal(other.database.load('tavrel.ph.live')?.rows.length ?? 0, 0)
  assert.equal(other.offline.forget(), false)
})
