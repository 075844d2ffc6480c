/*
 * Plays counted hand-overs of one drawer through the real hand-over and PIN rules, with the page,
 * the book and the PIN pad replaced by stubs that write down what reaches them. Each check builds
 * its own till with openTill, which starts under fenra's name and is locked where the case asks
 * for it. The accepted cases follow one count into the close, the book row, the session log, the
 * activity line and the next shift. The refused ones compare the state before and after, since a
 * refusal must leave no trace but its line in the PIN log.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { SafeStorage } from '../../cloud/safe-storage.rules.ts'
import type { NewEntry } from '../book/entry.rules.ts'
import type { ClosedShift } from '../branches/branch-record.rules.ts'
import { createPins, type TypedPin, VERIFIED } from '../signin/pins.rules.ts'
import { createHandOvers, type HandOverMore } from './hand-over.rules.ts'
import { createHandOverPins } from './hand-over-pins.rules.ts'
import { openPharmacy } from './shifts.fixture.ts'

/**
 * The roles matter: mirzan is accepted as a witness and noor is not. The rules look people up by
 * id, while the expected texts carry the English half of the name.
 */
const users = [
  { id: 'fenra', name: ['سنان', 'Sinan'], role: 'owner' },
  { id: 'mirzan', name: ['حيدر', 'Haidar'], role: 'gmgr' },
  { id: 'noor', name: ['نور', 'Noor'], role: 'pharm' },
] as const

/**
 * Stands for a PIN that has been tested already. Cases about the PIN itself give a typed one or
 * none instead.
 */
const pin: TypedPin = VERIFIED

/**
 * One accepted hand-over: the first fields set it up, row and log are what must come out of it.
 */
interface Case {
  isLocked: boolean
  /** Counted less expected. */
  off: number
  /**
   * When absent, the holder answers for the difference; when set, nobody does.
   */
  witness?: string
  /** What the cash book gets. */
  row?: [amt: number, from: string, to: string, note: string]
  /**
   * English half of the newest activity line.
   */
  log: string
}

/**
 * The fixture expects 352,000 in the drawer, so an off of -1,000 means a count of 351,000. A
 * shortage goes from the drawer to the diff account and a surplus the other way, and the amount
 * itself stays positive. An exact count has no row.
 */
const cases: Record<string, Case> = {
  'from hand to hand, 1,000 short': {
    isLocked: false,
    off: -1000,
    row: [1000, 'drawer:D1', 'diff', 'hand-over from Sinan to Noor'],
    log: 'Handed Till 1 over to Noor — counted 351,000 · short by 1,000',
  },
  'from hand to hand, exactly': {
    isLocked: false,
    off: 0,
    log: 'Handed Till 1 over to Noor — counted 352,000 · drawer exact',
  },
  'after a lock, confirmed by the holder': {
    isLocked: true,
    off: 500,
    row: [
      ...([500, 'diff', 'drawer:D1'] as const),
      'counted by Noor after Sinan’s lock, charged to Sinan (confirmed with his PIN)',
    ],
    log: 'Took Till 1 over from Sinan after the lock — counted 352,500 · over by 500 · confirmed by Sinan with his PIN',
  },
  'after a lock, before a witness': {
    isLocked: true,
    off: -250,
    witness: 'mirzan',
    row: [
      ...([250, 'drawer:D1', 'diff'] as const),
      'counted by Noor after Sinan’s lock, witnessed by Haidar, charged to nobody',
    ],
    log: 'Took Till 1 over from Sinan after the lock — counted 351,750 · short by 250 · witnessed by Haidar — charged to nobody',
  },
}

test('a counted drawer goes on under the next name, its difference under that of whoever answers for it', async () => {
  for (const [what, { isLocked, off, witness = null, row, log }] of Object.entries(cases)) {
    const pc = openTill({ isLocked })
    // Taken before the hand-over, which rebases the shift: afterwards the same view expects the
    // counted amount and has no sales.
    const { expected: exp, sales } = pc.views.devShift()
    const cnt = exp + off
    // Hand to hand needs no confirmation. After a lock it comes from the witness if the case has
    // one, otherwise from the holder.
    const conf = witness ?? (isLocked ? 'fenra' : null)
    const charged = witness ? null : 'fenra'
    // Spreading null adds nothing, so a hand-to-hand case passes no conf at all.
    assert.equal(await pc.handover('noor', cnt, { pin, ...(conf && { conf, confPin: pin }) }), true, what)

    const [record] = pc.closes as [ClosedShift]
    const noted = { kind: 'handover', hrs: '08:02 – 20:30', who: 'fenra', to: 'noor', exp, cnt, sales }
    assert.partialDeepStrictEqual(record, { ...noted, conf, witness, charged, cntBy: isLocked ? 'noor' : null }, what)
    // The English note is cut at its dash and only the part behind it compared. The row is signed
    // by whoever counted, the receiver after a lock and the giver otherwise, while who is the
    // person charged and stays undefined before a witness.
    assert.deepEqual(
      pc.rows.map(({ amt, from, to, note, by, who }) => [amt, from, to, note?.[1]?.split(' — ')[1], by?.[1], who]),
      row ? [[...row, isLocked ? 'Noor' : 'Sinan', charged ?? undefined]] : [],
      what,
    )
    const entry = { who: 'noor', from: '20:30', to: null, kind: 'handover', count: cnt, diff: off }
    // The giver's entry has been ended by now, so the last one is the receiver's and still open.
    // It keeps the difference even when nobody is charged with it.
    assert.deepEqual(pc.session.SES.log.at(-1), { ...entry, conf, witness, charged, away: isLocked ? 1 : 0 }, what)
    assert.equal(pc.session.LOG[0]?.[3][1], log, what)
    // The receiver starts from what was counted, not from what was expected: 351,000 in the first
    // case.
    const next = pc.views.devShift()
    assert.deepEqual([next.who, next.expected, next.sales, next.since], ['noor', cnt, 0, '20:30'], what)
    assert.equal(pc.tills.day.sales, 763_750, 'the day’s figures stay whole')
  }
})

test('a shift of yesterday that changes hands today is today’s for whoever closes it', async () => {
  const { tills, handover, clock } = openTill({ isLocked: false, real: true })
  // The shift is made to begin on an earlier date. With a real clock the hand-over must move both
  // the time and the date, or the new shift would pair today's hour with yesterday's day.
  Object.assign(tills.shift, { open: true, since: '20:00', od: '2026-11-08' })
  assert.equal(await handover('noor', 1000, { pin }), true)
  assert.deepEqual([tills.shift.since, tills.shift.od], ['10:00', clock.iso])
})

test('whoever may not take the drawer, count it or confirm it changes nothing', async () => {
  // The last element is the line expected in the PIN log. Cases without it are turned away before
  // any PIN is tested. The receiver can't confirm their own count, even as a manager, and the
  // holder can't take the drawer from themselves even with a manager's confirmation.
  const refusals: [what: string, isLocked: boolean, to: string, cnt: number, more: HandOverMore, refused?: string][] = [
    ['a stranger', false, 'far', 1000, { pin }],
    ['the holder', false, 'fenra', 1000, { pin }],
    ['the holder after their lock', true, 'fenra', 1000, { pin, conf: 'mirzan', confPin: pin }],
    ['no count', false, 'noor', Number.NaN, { pin }],
    ['a negative count', false, 'noor', -250, { pin }],
    ['a wrong PIN', false, 'noor', 1000, { pin: '0000' }, 'noor: wrong PIN'],
    ['nobody confirms', true, 'noor', 1000, { pin }, 'fenra: count with no holder or witness'],
    [
      ...(['the receiver confirms', true, 'mirzan', 1000] as const),
      { pin, conf: 'mirzan', confPin: pin },
      'mirzan: count with no holder or witness',
    ],
    [
      ...(['no manager witnesses', true, 'mirzan', 1000] as const),
      { pin, conf: 'noor', confPin: pin },
      'noor: count with no holder or witness',
    ],
    ['a witness without their PIN', true, 'noor', 1000, { pin, conf: 'mirzan' }, 'mirzan: no PIN'],
  ]
  for (const [what, isLocked, to, cnt, more, refused] of refusals) {
    const pc = openTill({ isLocked })
    // A deep copy, because the rules change these objects in place and a mere reference would
    // equal itself whatever happened.
    const before = structuredClone([pc.session.SES, pc.tills.shift])
    assert.equal(await pc.handover(to, cnt, more), false, what)
    assert.deepEqual([pc.session.SES, pc.tills.shift], before, what)
    assert.deepEqual([pc.closes, pc.rows], [[], []], what)
    assert.deepEqual(pc.refusals(), refused ? [refused] : [], what)
  }
  // Everything else about this call would pass: the open flag alone turns it away.
  const closed = openTill({ isLocked: false })
  closed.tills.shift.open = false
  assert.equal(await closed.handover('noor', 1000, { pin }), false, 'a closed shift')
})

test('the PINs asked for are those of the receiver and of whoever confirms', async () => {
  // In asked, a bare id is a request to one given person and a nested array is a list to choose
  // from. Hand to hand nobody confirms, whatever the confMode. The witness list leaves out the
  // holder and the receiver, which leaves mirzan.
  for (const [what, isLocked, confMode, isKnown, asked] of [
    ['from hand to hand', false, 'holder', false, ['noor']],
    ['the receiver’s PIN was right already', false, 'holder', true, []],
    ['the holder confirms', true, 'holder', true, [['fenra']]],
    ['a witness', true, 'witness', false, ['noor', ['mirzan']]],
  ] as const) {
    const pc = openTill({ isLocked })
    // Marks the receiver's PIN as right beforehand, so the pad isn't shown for it a second time.
    if (isKnown) pc.expectReceiver('noor')
    assert.equal(await pc.handoverAsk('noor', 352_000, { confMode }), true, what)
    assert.deepEqual(pc.asked, asked, what)
  }
  // A null answer is a PIN pad that was dismissed.
  const cancelled = openTill({ isLocked: true, answer: null })
  assert.equal(await cancelled.handoverAsk('noor', 352_000), false)
  // The form was filled in against 345,000, but the drawer now expects 352,000, so the difference
  // the user saw no longer holds.
  const sold = openTill({ isLocked: false })
  assert.equal(await sold.handoverAsk('noor', 352_000, { exp: 345_000 }), false, 'another window sold since the count')
  assert.deepEqual([cancelled.closes, sold.closes], [[], []])
})

/** A till that Sinan has worked on, or has locked. `answer`: what the PIN pad says, when it isn't the person asked. */
function openTill({ isLocked, real, answer }: { isLocked: boolean; real?: boolean; answer?: null }) {
  // With real set, the fixture's clock counts as a real one, and the hand-over then also sets the
  // shift's date.
  const pharmacy = openPharmacy({ real })
  const { clock, session, tills, views, devices, moves } = pharmacy
  session.ses()
  // After the lock the session has no current person, only who locked it, which is how the rules
  // tell that the giver is away.
  if (isLocked) session.lock('fenra')
  const closes: ClosedShift[] = []
  const rows: NewEntry[] = []
  const asked: unknown[] = []
  const people = {
    usersHere: () => [...users],
    person: (id: string) => users.find((user) => user.id === id),
    // Read at the time of the call, since a lock or a hand-over changes it.
    current: () => session.SES.who,
  }
  const toast = () => {}
  const pins = createPins({
    ...{
      isSample: true,
      now: () => 0,
      storage: {} as SafeStorage,
      hasher: () => undefined,
      people,
      toast,
    },
    ...{ holder: 'fenra', till: devices.here, time: clock.hm, actLog: () => {} },
  })
  const options = { people, pins, toast, isWoman: () => false, till: devices.here, view: () => views.devShift() }
  const handOvers = createHandOvers({
    ...options,
    ...{ clock, holder: 'fenra', session, shift: tills.shift, moves, branch: { zNew: closes } },
    elsewhere: views.expectedElsewhere,
    money: {
      bookWhy: () => '',
      bookRow: (row) => (rows.push(row), null),
      bookFail: () => {},
      markShift: () => {},
    },
    orgLog: () => {},
    // Clearing lockBy matters too: the drawer then stands under the receiver's name alone.
    setWho: (who) => void Object.assign(session.SES, { who, lockBy: null }),
    handedOver: () => {},
  })
  const asking = createHandOverPins({
    ...{ ...options, handOvers },
    async askPin({ who, list }) {
      // Notes who was asked before answering, so that a dismissed pad is noted as well.
      asked.push(who ?? list?.map(({ id }) => id))
      // Answers as the person asked, or as the first of the list.
      return answer === null ? null : (who ?? list?.[0]?.id ?? null)
    },
  })
  const refusals = () => pins.pinLog().map(({ who, why }) => `${who}: ${why}`)
  return { ...pharmacy, ...handOvers, ...asking, closes, rows, asked, refusals }
}
