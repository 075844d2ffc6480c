/*
 * Runs the PIN rules on in-memory storage with a clock that the tests move by hand. A page made by
 * openPage holds one set of pins over its storage, and a second page given the same storage stands
 * for a restart or another window. Expected hashes come from Node's own cryptography, so the code
 * under test is not measured against itself. What one call leaves behind matters to the next: the
 * last matching hash is remembered, and wrong tries are counted in storage.
 */
import assert from 'node:assert/strict'
import { createHash, pbkdf2Sync } from 'node:crypto'
import { test } from 'node:test'
import { derivePin } from '../../../desktop/data/pin.ts'
import { memoryStorage } from './page-storage.fixture.ts'
import { openPageStorage, type PageStorage } from './page-storage.ts'
import { createPins, deriveHere } from './pin.rules.ts'
import { createSafeStorage } from './safe-storage.rules.ts'

const SALT = '00112233445566778899aabbccddeeff'

test('PBKDF2 gives the published results', () => {
  for (const [rounds, derived] of [
    [1, '120fb6cffcf8b32c43e7225256c4f837a86548c92ccc35480805987cb70be17b'],
    [2, 'ae4d0c95af6b46d32d0adff928f06dd02a303f8ef3c251dfd6e2d85a95474c43'],
    [4096, 'c5e478d59288c841aa530db6845c4c8d962893a001ce4e11a4963873aa98134a'],
  ] as const) {
    assert.equal(deriveHere('password', 'salt', rounds), derived)
  }
  // Both ways of deriving must agree, since a hash made by one may later be tested by the other.
  assert.equal(deriveHere('1234', SALT, 7), derivePin('1234', SALT, 7))
})

test('a PIN matches what is stored of it, in every form', () => {
  const { pins } = openPage()
  const hash = hashOf('1234', 1000)
  // A count of 15000 selects the earlier chain instead of PBKDF2, although the text has the same
  // form.
  const chained = `h1$15000$${SALT}$${chain('1234')}`
  // The refused hashes each break one rule: a count of 0 is below the least, 1000001 is above the
  // most, and capitals are not accepted as hex. Persian digits are dropped while reading, which
  // leaves no digits at all.
  for (const [what, pin, stored, matches] of [
    ['Latin digits', '1234', hash, true],
    ['Arabic-Indic digits, with signs between them', ' ١٢-٣٤ ', hash, true],
    ['Persian digits are no PIN', '۱۲۳۴', hash, false],
    ['another PIN', '1235', hash, false],
    ['five digits', '12345', hash, false],
    ['the earlier chain', '1234', chained, true],
    ['another PIN against the chain', '4321', chained, false],
    ['four stored digits', '١٢٣٤', '1234', true],
    ['other stored digits', '1234', '4321', false],
    ['no rounds', '1234', hashOf('1234', 1).replace('$1$', '$0$'), false],
    ['too many rounds', '1234', hash.replace('$1000$', '$1000001$'), false],
    ['capital letters', '1234', hash.toUpperCase().replace('H1', 'h1'), false],
    ['nothing', '1234', '', false],
  ] as const) {
    // A new page has nothing remembered and must derive. The shared one may answer from its last
    // match: once 1234 has matched, 1235 against the same hash is refused without deriving.
    assert.equal(openPage().pins.is(pin, stored), matches, what)
    assert.equal(pins.is(pin, stored), matches, `${what}, after other tests`)
  }
})

test('a hash is made once for a PIN, and kept as long as it fits', async () => {
  const { pins } = openPage()
  const hash = pins.make('1234')
  assert.match(hash, /^h1\$240000\$[0-9a-f]{32}\$[0-9a-f]{64}$/)
  assert.equal(pins.make('١٢٣٤'), hash)
  assert.equal(pins.make('123'), '')
  // This match replaces the remembered hash by one of 9 rounds. As that is not the current count,
  // the next make takes a new salt and answers another hash.
  assert.equal(pins.is('1234', hashOf('1234', 9)), true)
  assert.notEqual(pins.make('1234'), hash)

  assert.equal(pins.keep('1234', hash), hash)
  assert.equal(pins.keep(hash, ''), hash)
  assert.notEqual(pins.keep('4321', hash), hash)
  // No deriveLater is given here, so the later calls fall back to the same derivation as the
  // others.
  assert.equal(await pins.later.keep('1234', hash), hash)
  assert.equal(await pins.later.is('4321', hash), false)
  for (const kind of ['pharmacy', 'clinic', 'lab', undefined]) assert.equal(pins.plain(kind), false)
})

test('four stored digits become a hash when they match', () => {
  const page = openPage('1234')
  assert.equal(page.pins.check('4321'), false)
  assert.equal(page.stored().pin, '1234')
  assert.equal(page.pins.check('1234'), true)
  assert.ok(page.pins.isHash(page.stored().pin))
  assert.equal(page.stored().name, 'Salma')
  // A new page remembers no match, so this proves that the stored hash itself fits the PIN.
  assert.equal(openPage(page.stored().pin).pins.check('1234'), true)

  // Without a PIN, put stores the empty text, and from then on no PIN is accepted.
  page.pins.put()
  assert.equal(page.pins.has(), false)
  assert.equal(page.pins.check('1234'), false)
})

test('wrong PINs make everybody wait, longer each time, also after a restart', () => {
  const { pins, clock, storage } = openPage(hashOf('1234', 1))
  // Four misses are free and the fifth costs 30 seconds, doubling up to 300. The clock stops one
  // millisecond short of each end, where even the right PIN is refused. That refusal is not
  // counted as a miss, or the next wait would be longer.
  for (const wait of [0, 0, 0, 0, 30, 60, 120, 240, 300, 300]) {
    assert.equal(pins.check('0000'), false)
    assert.equal(pins.wait(), wait)
    clock.time += wait * 1000 - 1
    if (wait) assert.equal(pins.check('1234'), false, 'the right PIN must wait, too')
    clock.time += 1
  }
  assert.equal(pins.check('0000'), false)
  const restarted = openPage('', storage)
  // Of the 300 seconds 999 milliseconds are left, which count as a whole second.
  restarted.clock.time = clock.time + 299_001
  assert.equal(restarted.pins.wait(), 1)
  restarted.clock.time -= 86_400_000
  assert.equal(restarted.pins.wait(), 300, 'a clock that is put back does not end the wait')
  // The full wait runs again from the clock that was put back, so it ends exactly 300,000
  // milliseconds after that.
  restarted.clock.time += 299_999
  assert.equal(restarted.pins.check('1234'), false)
  restarted.clock.time += 1
  assert.equal(restarted.pins.check('1234'), true)
  assert.equal(storage.getItem('tavrel.pin.tries'), null)
})

test('a PIN changed in one window holds in the others, and never reaches another person', () => {
  // Each window needs an object of its own: put changes the PIN in it, and a shared one would show
  // the change without refresh.
  const shown = () => ({ uid: 'u1', pin: hashOf('1234', 1) })
  const one = openPage(hashOf('1234', 1), undefined, shown())
  const two = openPage('', one.storage, shown())
  one.pins.put('5678')
  two.pins.refresh()
  assert.deepEqual([two.pins.check('1234'), two.pins.check('5678')], [false, true])

  const next = JSON.stringify({ v: 1, uid: 'u2', places: [], pin: 'theirs' })
  one.storage.setItem('tavrel.account', next)
  two.pins.refresh()
  // The stored record is now u2's while this window shows u1, so the new PIN is kept only in the
  // window's own account.
  two.pins.put('4321')
  assert.equal(two.pins.check('4321'), true)
  assert.equal(one.storage.getItem('tavrel.account'), next)
})

/**
 * The PIN is used only when no storage is handed in. With shown left null, the pins work from the
 * stored record alone.
 */
function openPage(pin = '', pageStorage?: PageStorage, shown: { uid: string; pin: string } | null = null) {
  const account = { v: 1, uid: 'u1', name: 'Salma', places: [], pin }
  const storage = pageStorage ?? openPageStorage(() => memoryStorage({ 'tavrel.account': JSON.stringify(account) }))
  assert.ok(storage)
  const clock = { time: 1_800_000_000_000 }
  let salts = 0
  const pins = createPins({
    storage: createSafeStorage(storage),
    now: () => clock.time,
    // Every salt is filled with the next number, 1, then 2, so two hashes made for one PIN on a
    // page differ.
    random: (count) => new Uint8Array(count).fill(++salts),
    account: () => shown,
    deriveNow: derivePin,
  })
  return { pins, clock, storage, stored: () => JSON.parse(storage.getItem('tavrel.account') ?? '') }
}

const hashOf = (pin: string, rounds: number) =>
  `h1$${rounds}$${SALT}$${pbkdf2Sync(pin, SALT, rounds, 32, 'sha256').toString('hex')}`

function chain(pin: string) {
  let digest = createHash('sha256').update(`${SALT}|${pin}`).digest()
  // Counting starts at 1 because the digest before the loop is the first of the 15,000.
  for (let link = 1; link < 15_000; link++) {
    digest = createHash('sha256').update(digest).update(`|${SALT}|${pin}`).digest()
  }
  return digest.toString('hex')
}
