/*
 * Runs PIN questions, PIN checks, waits, the first choice of a PIN and the table of staff PINs
 * against storage in memory, with no dialog drawn. Most tests call openPage, which wires these
 * parts together around one clock that the test moves by hand. A question is opened with askPin,
 * typed into with type, and answered through the promise that askPin gave. Typing ends by moving
 * the mocked timers past the pause after which a PIN is tested; settle then lets the asynchronous
 * test finish before anything is asserted.
 */
import assert from 'node:assert/strict'
import { mock, test } from 'node:test'
import { derivePin } from '../../../../desktop/data/pin.ts'
import { memoryStorage } from '../../cloud/page-storage.fixture.ts'
import { openPageStorage } from '../../cloud/page-storage.ts'
import { createPins as createHasher } from '../../cloud/pin.rules.ts'
import { createSafeStorage, type SafeStorage } from '../../cloud/safe-storage.rules.ts'
import { timers } from '../../cloud/timers.ts'
import { PIN_PAUSE, SCAN_REST } from '../../lock/pin-pace.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { createFirstPin } from './first-pin.rules.ts'
import { type AskPin, createPinRequests } from './pin-request.rules.ts'
import { createPins, type PinPeople, VERIFIED } from './pins.rules.ts'
import { createStaffPins } from './staff-pins.rules.ts'

// setImmediate is left real on purpose: settle waits for it, and would hang if it were mocked as
// well.
mock.timers.enable({ apis: ['setTimeout'] })

/**
 * Highest rank first, as usersHere promises. The order matters: when no manager is signed in, the
 * first one, fenra, is asked.
 */
const users = [
  { id: 'fenra', name: ['سنان', 'Sinan'], role: 'owner' },
  { id: 'gita', name: ['غيداء', 'Gita'], role: 'gmgr' },
  { id: 'umar', name: ['عمر', 'Umar'], role: 'umgr' },
  { id: 'pola', name: ['بولا', 'Pola'], role: 'pharm' },
  { id: 'cais', name: ['قيس', 'Cais'], role: 'cash' },
] as const
const SALT = '00112233445566778899aabbccddeeff'
/**
 * The salt and the 9 stand in the text as well as in the call, and must agree for the PIN to be
 * recognised.
 */
const hashOf = (pin: string) => `h1$9$${SALT}$${derivePin(pin, SALT, 9)}`

test('who is asked, and who may answer', async () => {
  const managers = ['fenra', 'gita', 'umar']
  const tag: Pair = ['يوافق', 'Agrees']
  // Each row gives who is signed in, the question, who should be asked and who may answer. In the
  // list row "far" drops out and cais is asked although pola is signed in, because with a list the
  // first person in it counts. The stranger is called "constructor" since every plain object has a
  // property of that name, which a careless lookup would find.
  for (const [what, current, ask, who, candidates] of [
    ['one person', 'cais', { who: 'pola' }, 'pola', []],
    ['a manager, by a manager', 'umar', { need: 'manager' }, 'umar', managers],
    ['a manager, by a pharmacist', 'pola', { need: 'manager' }, 'fenra', managers],
    ['a manager, while nobody is signed in', null, { need: 'manager' }, 'fenra', managers],
    [
      'a list, without those of other branches',
      'pola',
      { list: [{ id: 'far' }, { id: 'cais', tag }, { id: 'pola' }] },
      'cais',
      ['cais', 'pola'],
    ],
    ['a list of nobody here', 'pola', { list: [{ id: 'far' }] }, undefined, []],
    ['a stranger', 'pola', { who: 'constructor' }, undefined, []],
    ['nobody', 'pola', {}, undefined, []],
  ] satisfies [string, string | null, AskPin, string | undefined, string[]][]) {
    const page = openPage({ current })
    const answer = page.askPin(ask)
    // Readable without waiting, because askPin runs up to the opened request before it first
    // yields.
    const request = page.pinRequest()
    assert.equal(request?.who, who, what)
    assert.deepEqual(request?.candidates.map(({ id }) => id) ?? [], candidates, what)
    // Where nobody could be asked, no request is open; this does nothing and the answer is null
    // already.
    page.pinEnd()
    assert.equal(await answer, null, what)
  }
})

test('another manager may answer; a new question ends the open one', async () => {
  const page = openPage({ current: 'pola' })
  const first = page.askPin({ who: 'cais' })
  const second = page.askPin({ need: 'manager' })
  assert.equal(await first, null)
  page.type('12')
  // Not among the candidates, so the call is ignored and the "12" stays typed. Choosing umar
  // afterwards empties the digits.
  page.pinWho('cais')
  assert.equal(page.pinRequest()?.who, 'fenra', 'a cashier is not offered')
  page.pinWho('umar')
  // The "x" is ignored, which leaves 333; "del" makes it 33, and two more digits complete 3333.
  page.type('33x3')
  page.pinKey('del')
  page.type('33')
  assert.equal(await second, 'umar')
  assert.deepEqual(page.pins.lastAppr, { pid: 'umar', how: 'local', at: page.clock.time })
})

test('in a sample workplace three wrong PINs end the question, and nothing is stored', async () => {
  const page = openPage()
  // The second round shows that the count belongs to the question: it begins at attempt 1 again.
  // Two rounds of three wrong PINs give the six log rows.
  for (let question = 0; question < 2; question++) {
    const answer = page.askPin({ who: 'pola' })
    for (const attempt of [1, 2]) {
      await page.try('9999')
      assert.equal(page.pinRequest()?.error?.[1], `Wrong PIN — attempt ${attempt} of 3`)
    }
    await page.try('9999')
    assert.equal(await answer, null)
  }
  assert.equal(page.toasts.at(-1), 'Three wrong PIN attempts — written to the activity log')
  assert.equal(page.log.length, 6)
  assert.equal(page.log[0], 'Refused sign-in attempt as Pola — wrong PIN · Till 1 (Unknown)')
  assert.deepEqual(page.storage.keys(), [])
})

test('a scanned barcode is no PIN, however slow the scanner', async () => {
  const page = openPage()
  const answer = page.askPin({ who: 'pola' })
  // The scanned digits begin with pola's right PIN, 4444, so a test made as soon as four digits
  // are in would let the scan pass as her answer. The 4567 that follows the pause is four digits
  // long by itself and must not be tested either.
  for (const gap of [20, 60, 90]) {
    page.type('444425123', gap)
    page.type('4567', gap) // after a rest in the middle
    await page.settle()
    const { digits, tries, error } = page.pinRequest() ?? {}
    assert.deepEqual([digits, tries], ['', 0])
    assert.match(error?.[1] ?? '', /the scanned item was not added/)
    // Lets the scan's rest run out; the four digits typed below at the slowest of the three gaps
    // are then taken as a PIN.
    mock.timers.tick(SCAN_REST)
  }
  page.type('4444', 90)
  assert.equal(await answer, 'pola')
})

test('with an account each person waits after wrong PINs, longer each time, also after a restart', async () => {
  const { storage, clock } = openPage({ isSample: false })
  // Each round opens a new page on the same storage and clock, which is what a restart amounts to.
  // The second 900 shows that the wait stops growing.
  for (const seconds of [30, 60, 120, 300, 900, 900]) {
    const page = openPage({ isSample: false, storage, clock })
    const answer = page.askPin({ who: 'pola' })
    // Before the first wait three wrong PINs are needed; from the second round on, one is enough.
    if (seconds === 30) {
      await page.try('9999')
      assert.equal(page.pinRequest()?.error?.[1], 'Wrong PIN — attempt 1 of 3')
      await page.try('9999')
    }
    await page.try('9999')
    assert.equal(await answer, null)
    assert.equal(page.toasts.at(-1), `Too many wrong PINs — wait ${seconds} seconds`)

    const early = page.askPin({ who: 'pola' })
    await page.try('4444')
    assert.equal(await early, null, 'the right PIN waits, too')
    const other = page.askPin({ who: 'cais' })
    await page.try('5555')
    assert.equal(await other, 'cais', 'others do not wait')
    // Exactly the wait and no more, so the next round also proves that it ends on time.
    clock.time += seconds * 1000
  }
  const page = openPage({ isSample: false, storage, clock })
  page.pins.pinMiss('pola')
  // The clock goes back a day, and the wait is cut to its full length of 900 seconds. That reading
  // also has to store the new end: otherwise, 900 seconds later, the old end would still lie
  // almost a day ahead.
  clock.time -= 86_400_000
  assert.equal(page.pins.pinLeft('pola'), 900, 'a clock that is put back does not end the wait')
  clock.time += 900_000
  assert.equal(page.pins.pinLeft('pola'), 0, 'nor does it make it longer')
  assert.equal(await page.pins.pinOk('pola', '4444'), true)
  // The right PIN cleared the record, so this miss is a first one again: no wait, and one wrong
  // PIN counted.
  assert.equal(page.pins.pinMiss('pola'), 0)
  assert.equal(page.pins.pinTry('pola'), 1)

  // A record with `until` at its top level is read as no waits at all, not as people called "n"
  // and "until".
  storage.write('tavrel.ph.pinwait', JSON.stringify({ n: 9, until: clock.time + 1e6 }))
  assert.equal(page.pins.pinLeft('n'), 0)
})

test('a PIN tested while its question ends approves nothing, and a wrong one still counts', async () => {
  const page = openPage({ isSample: false })
  for (const pin of ['4444', '9999']) {
    const answer = page.askPin({ who: 'pola' })
    page.type(pin)
    // Ends the question while the PIN is still being tested; settling first would let the right
    // PIN answer it.
    page.pinEnd()
    assert.equal(await answer, null)
    await page.settle()
  }
  assert.equal(page.pins.lastAppr, undefined)
  assert.equal(page.pins.pinTry('pola'), 1)
})

test('the holder of a new offline account chooses the PIN at the first question for it', async () => {
  const page = openPage({ isSample: false, isNew: true })
  const closed = page.askPin({ need: 'manager' })
  // Typed once, the PIN waits for its repetition, and closing the pad now must keep nothing.
  page.type('1234')
  page.pinEnd()
  assert.equal(await closed, null)
  assert.equal(page.kept(), '', 'half a choice is none')

  const answer = page.askPin({ need: 'manager' })
  page.type('1234')
  assert.equal(page.pinRequest()?.choosing, 'again')
  // The mismatch starts the choice over, so 5678 has to be typed twice and neither earlier PIN
  // counts.
  page.type('1235')
  assert.match(page.pinRequest()?.error?.[1] ?? '', /do not match/)
  page.type('5678')
  page.type('5678')
  assert.equal(await answer, 'fenra')
  assert.equal(page.kept(), '5678')
  assert.equal(page.pins.lastAppr?.how, 'local')

  const next = page.askPin({ need: 'manager' })
  assert.equal(page.pinRequest()?.choosing, undefined, 'from now on it is asked for')
  page.pinEnd()
  assert.equal(await next, null)
})

test('who else works on a new account’s PC is asked as ever, also after the holder has chosen', async () => {
  const page = openPage({ isSample: false, isNew: true, current: 'pola' })
  const own = page.askPin({ who: 'pola' })
  page.type('4444')
  await page.settle()
  assert.equal(await own, 'pola')

  const approval = page.askPin({ need: 'manager' })
  page.type('5678')
  page.type('5678')
  // Keeping the PIN and asking for it anew take asynchronous steps, so the second question is not
  // open before this.
  await page.settle()
  assert.deepEqual([page.pinRequest()?.who, page.pinRequest()?.choosing], ['fenra', undefined])
  page.pinEnd()
  assert.equal(await approval, null, 'whoever chose it has not approved yet')
})

test('a flow that was given a PIN', async () => {
  const page = openPage({ isSample: false })
  assert.equal(await page.pins.pinOk('pola', VERIFIED), true)
  assert.equal(await page.pins.pinOk('pola', undefined), false)
  assert.equal(page.pins.pinTry('pola'), 0, 'no PIN is no wrong PIN')
  assert.equal(await page.pins.pinOk('pola', '1'), false)
  // 3333 is umar's sample PIN, which counts for nothing with an account: there a hash is needed,
  // and he has none here.
  assert.equal(await page.pins.pinOk('umar', '3333'), false, 'without a staff PIN on this PC')
  assert.deepEqual(
    page.pins.pinLog().map(({ who, why }) => `${who}: ${why}`),
    ['pola: no PIN', 'pola: wrong PIN', 'umar: wrong PIN'],
  )
})

test('a manager whom the server did not name stays unnamed for fifteen seconds', () => {
  const { pins, clock } = openPage()
  pins.approved('fenra', 'any')
  // One millisecond short of the 15 seconds; the one added below reaches the limit, which no
  // longer counts.
  clock.time += 14_999
  assert.equal(pins.apprName('fenra')[1], 'A manager (name not established)')
  assert.equal(pins.apprName('umar')[1], 'Umar')
  clock.time += 1
  assert.equal(pins.apprName('fenra')[1], 'Sinan')
})

test('staff PINs of people who may no longer work here are left out', () => {
  const storage = memory()
  // Of these five and "left", who is not in the team, just pola remains. umar is the holder, gita
  // stands above him, cais is provisional and "none" has no role.
  const team = [
    { id: 'umar', role: 'umgr' },
    { id: 'gita', role: 'gmgr' },
    { id: 'pola', role: 'pharm' },
    { id: 'cais', role: 'cash', provisional: true },
    { id: 'none', role: null },
  ]
  const open = () =>
    createStaffPins({ storage, workplace: 'w1', holder: { id: 'umar', role: 'umgr' }, team: () => team, changed() {} })
  const entry = { h: hashOf('4444'), at: '2026-11-09', by: 'umar' }
  // All get the same hash, so that the person alone decides who is left out.
  const all = Object.fromEntries([...team.map(({ id }) => id), 'left'].map((id) => [id, entry]))
  storage.write('tavrel.ph.staffpin.w1', JSON.stringify(all))
  const table = open()
  table.staffLoad()
  assert.deepEqual(table.staffPins(), ['pola'])
  assert.ok(table.staffSet('pola', null))
  // The entries left out on loading are gone from storage too, not merely hidden.
  assert.equal(storage.read('tavrel.ph.staffpin.w1'), '{}')
  // Cut off in the middle, the text cannot be parsed; loading must give an empty table instead of
  // throwing.
  storage.write('tavrel.ph.staffpin.w1', '{"pola":')
  table.staffLoad()
  assert.deepEqual(table.staffPins(), [])
})

function memory() {
  const storage = openPageStorage(() => memoryStorage())
  assert.ok(storage)
  return createSafeStorage(storage)
}

interface PageOptions {
  isSample?: boolean
  /** An offline account whose holder has no PIN yet. */
  isNew?: boolean
  /**
   * null means nobody is signed in; left out, it is fenra, the holder.
   */
  current?: string | null
  storage?: SafeStorage
  /**
   * An object, so that pages sharing it see the same time and a test can move it while they run.
   */
  clock?: { time: number }
}

function openPage({
  isSample = true,
  current = 'fenra',
  clock = { time: 1_800_000_000_000 },
  ...options
}: PageOptions = {}) {
  const storage = options.storage ?? memory()
  const toasts: string[] = []
  const log: string[] = []
  const now = () => clock.time
  const people: PinPeople = {
    usersHere: () => [...users],
    person: (id) => users.find((user) => user.id === id),
    current: () => current,
  }
  const toast = (text: Pair) => void toasts.push(text[1])
  const hasher = createHasher({
    storage,
    now,
    random: (count) => new Uint8Array(count),
    account: () => null,
    deriveNow: derivePin,
  })
  // Only these two have a staff PIN on this PC.
  const hashes: Record<string, string> = { pola: hashOf('4444'), cais: hashOf('5555') }
  const pins = createPins({
    ...{ isSample, now, storage, people, toast },
    hasher: () => hasher,
    holder: 'fenra',
    samplePins: { fenra: '1111', gita: '2222', umar: '3333', pola: '4444', cais: '5555' },
    staffHash: (person) => hashes[person],
    till: () => ({ id: 'D1', name: ['كاشير 1 — الأمامي', 'Till 1 — front'] }),
    time: () => '20:30',
    actLog: (what, detail, _area, who) => void log.push(`${what[1]} — ${detail?.[1]} (${who?.[1]})`),
  })
  let kept = ''
  // Must come before requests, which takes pinGate at once. The arrows below name requests before
  // it exists, which works because they run no earlier than the first question.
  const firstPin = createFirstPin({
    ...{ holder: 'fenra', pins, people },
    hasPin: () => !options.isNew || kept !== '',
    choosePin: (ask) => requests.choosePin(ask),
    askPin: (ask) => requests.askPin(ask),
    async keep(pin) {
      kept = pin
      return true
    },
  })
  const requests = createPinRequests({ isSample, pins, people, gate: firstPin.pinGate, toast, timers, show() {} })
  // setImmediate comes after the promise steps already queued, so a PIN test under way has
  // finished by then.
  const settle = () => new Promise((resolve) => setImmediate(resolve))
  // The gap passes before each digit and PIN_PAUSE after the last, so four digits are tested
  // before this returns, though the result may need settle.
  const type = (digits: string, gap = 5) => {
    for (const digit of digits) {
      mock.timers.tick(gap)
      requests.pinKey(digit)
    }
    mock.timers.tick(PIN_PAUSE)
  }
  return {
    ...{ ...requests, pins, clock, storage, toasts, log, type, settle },
    kept: () => kept,
    async try(pin: string) {
      type(pin)
      await settle()
    },
  }
}
