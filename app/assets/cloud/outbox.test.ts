/*
 * Plays several windows on one simulated PC and checks that the outbox loses no record and lets no
 * older change win. The tests set the clock, the faults and the stored data of the PC directly,
 * and `pc.pass` lets time go by so that planned steps run. Leading is such a step, so a test that
 * needs a leader calls `pc.pass(0)` first. One test sends random steps through `play`, while the
 * others follow fixed cases.
 */
import assert from 'node:assert/strict'
import { suite, test } from 'node:test'
import fc from 'fast-check'
import { fingerprint } from './confirmations.rules.ts'
import { createPc, EARLY, OUT, type PcWindow } from './outbox.fixture.ts'

const id = (key: string) => `sales\u0001${key}`

suite('outbox', () => {
  test('whatever windows do and whenever they end, the newest change of each record reaches the server', () => {
    // Repeated words are drawn more often: three of the fourteen are `save` and three are `run`.
    const acts = 'save save save run run run wait kill close open send rest journal hold'.split(' ')
    const step = fc.record({ act: fc.constantFrom(...acts), window: fc.nat(3), key: fc.nat(2) })
    // Handed on as `long`. The low limits make even a few short records enough to leave the path
    // that writes the outbox whole.
    const lengths = fc.constantFrom(undefined, 60, 200)
    fc.assert(
      fc.property(fc.array(step, { maxLength: 60, size: 'max' }), lengths, (steps, long) => play(steps, long)),
      { numRuns: 3000, seed: 1 },
    )
  })

  test('each change of a record has a later time than the one before, whatever the clock says', () => {
    const pc = createPc()
    const first = pc.open()
    pc.pass(0)
    first.save('s1', 'a')
    first.save('s1', 'b')
    // The clock stands at 1,000,000 for both saves. The second gets max(1,000,000, 1,000,000 + 1),
    // so the two can still be told apart.
    assert.deepEqual(first.boot.out.r, { [id('s1')]: ['b', 'owner', 1_000_001] })
    first.close()
    // The clock is set back. The next leader has to go on from the stored 1,000,001, not from 500.
    pc.time = 500
    const next = pc.open()
    const other = pc.open()
    pc.pass(0)
    next.save('s1', 'c')
    assert.equal(next.boot.out.r[id('s1')]?.[2], 1_000_002)
    // This change carries a time far below the known 1,000,002. `isOlder` still lets it through,
    // because the known time lies ahead of the clock, and `putRecord` raises it to 1,000,003.
    other.save('s1', 'd')
    pc.pass(400)
    assert.deepEqual(next.boot.out.r[id('s1')], ['d', 'owner', 1_000_003])
  })

  test('a window keeps its records until the leader has them on the disk', () => {
    const pc = createPc()
    const leader = pc.open()
    const window = pc.open()
    const early = () => JSON.parse(pc.stored.get(EARLY + window.id) ?? 'null')
    pc.pass(0)
    // With both places refusing, the leader holds the records in memory only and so may not
    // confirm them.
    pc.full = { storage: false, journal: true }
    window.save('s1', 'a')
    window.boot.pushNet('rx', 'r1', { v: 1 })
    pc.pass(500)
    assert.deepEqual(early(), { r: { [id('s1')]: ['a', 'owner', 1_000_000] }, n: { 'rx\u0001r1': { v: 1 } } })
    // A confirmation counts only for the text it was made from. This fingerprint belongs to
    // another text, so the record must stay.
    window.hear.relay({ ack: [[0, id('s1'), fingerprint('changed since')]] })
    pc.pass(0)
    assert.ok(early().r[id('s1')])
    // Page storage stays full; the journal alone is enough for a confirmation. A failed write is
    // tried again after 2000 ms, which the 3000 below cover.
    pc.full.journal = false
    pc.pass(3000)
    assert.equal(early(), null)
    assert.deepEqual(Object.keys(JSON.parse(pc.files.get(OUT) ?? '').r), [id('s1')])
    // Confirmed records leave the window's queue, not the outbox: there they wait for the server.
    assert.equal(leader.boot.pending(), 2)
  })

  test('a full page storage or a journal that fails loses nothing that the other has', () => {
    for (const fault of ['storage', 'journal'] as const) {
      const pc = createPc()
      const leader = pc.open()
      pc.pass(0)
      leader.save('s1', 'a')
      pc.full[fault] = true
      leader.save('s1', 'b')
      // A sure save answers for the disk. It is true with a full page storage and false with a
      // failing journal, though page storage then still has 'b' for the next leader.
      assert.equal(leader.boot.saveOut(true, true), fault === 'storage')
      leader.kill()
      const next = pc.open()
      pc.pass(0)
      assert.equal(next.boot.out.r[id('s1')]?.[0], 'b', fault)
    }
  })

  test('a window leads only once it has read the outbox, and keeps its own records until then', () => {
    const pc = createPc()
    const first = pc.open()
    pc.pass(0)
    first.save('s1', 'a')
    first.close()
    // Leaves the journal's file as the one place that has s1.
    pc.stored.clear()
    pc.isHeld = true
    const next = pc.open()
    next.save('s2', 'b')
    pc.pass(60_000)
    assert.deepEqual([next.boot.leader, Object.keys(next.early().r)], [false, [id('s2')]])
    assert.match(pc.files.get(OUT) ?? '', /s1/)
    pc.isHeld = false
    // `lead` reads again every 250 ms, so a single further try has to do.
    pc.pass(250)
    assert.deepEqual(Object.keys(next.boot.out.r).sort(), [id('s1'), id('s2')])
  })

  test('an odd entry goes to the refused list, and the others are sent', () => {
    const pc = createPc()
    const odd = [
      null,
      7,
      {},
      [],
      [null, 'owner', 5],
      [{ total: 1 }, 'owner', 5],
      ['a', 'owner', '5'],
      ['a', 'owner', null],
    ]
    const r = { ...Object.fromEntries(odd.map((entry, place) => [id(`odd${place}`), entry])), [id('s1')]: ['a', '', 5] }
    pc.files.set(OUT, JSON.stringify({ r, n: { 'rx\u0001r1': null, 'rx\u0001r2': { v: 1 } } }))
    const { boot, refused } = pc.open()
    pc.pass(0)
    // `JSON.stringify(undefined)` answers undefined, not text, so `push` refuses it.
    boot.push('sales', 's2', JSON.stringify(undefined))
    assert.deepEqual([Object.keys(boot.out.r), Object.keys(boot.out.n)], [[id('s1')], ['rx\u0001r2']])
    // The two beyond the odd entries are the network record that is null and s2.
    assert.equal(refused.badList().length, odd.length + 2)
    // Null leaves no text to send again, while `refuse` keeps the object of odd5 as JSON.
    assert.deepEqual([refused.badRetry(id('odd0')), refused.badRetry(id('odd5'))], [false, true])
    assert.equal(boot.out.r[id('odd5')]?.[0], '{"total":1}')
  })

  test('what a browser had no room for is saved as soon as there is some', () => {
    const pc = createPc()
    const leader = pc.open({ hasJournal: false })
    pc.pass(0)
    pc.full.storage = true
    leader.save('s1', 'a')
    pc.pass(10_000)
    pc.full.storage = false
    pc.pass(10_000)
    leader.kill()
    assert.match(pc.stored.get(OUT) ?? '', /s1/)
  })

  test('an older copy of a network record never replaces the newer one', () => {
    const pc = createPc()
    const leader = pc.open()
    const window = pc.open()
    pc.pass(0)
    window.boot.pushNet('rx', 'r1', { v: 1, ts: 10 })
    window.early()
    leader.boot.pushNet('rx', 'r1', { v: 2, ts: 20 })
    window.boot.pushNet('rx', 'r2', { v: 1, ts: 10 })
    window.early()
    leader.close()
    window.kill()
    const next = pc.open()
    pc.pass(0)
    // The queue's r1 loses to the stored one, as 10 is less than 20. The outbox never had r2, so
    // it is taken over.
    assert.deepEqual(next.boot.out.n, { 'rx\u0001r1': { v: 2, ts: 20 }, 'rx\u0001r2': { v: 1, ts: 10 } })
  })

  test("the waiting room's display never leads, and its records wait for a window that does", () => {
    const pc = createPc()
    const display = pc.open({ mayLead: false })
    display.save('s1', 'a')
    pc.pass(5000)
    assert.equal(display.boot.leader, false)
    assert.ok(pc.stored.has(EARLY + display.id))
    const leader = pc.open()
    pc.pass(5000)
    assert.equal(leader.boot.pending(), 1)
    // The display is still open and holds its queue's lock, so the leader doesn't remove the key.
    // The display drops its records on the leader's confirmation.
    assert.equal(pc.stored.has(EARLY + display.id), false)
  })

  test('takes from the channels what is meant for it', () => {
    const recs: [string, string, string][] = [['sales', 's1', 'a']]
    const cases: [message: object, leader: number, other: number][] = [
      [{ recs }, 1, 1],
      [{ recs, cloud: true }, 0, 0],
      [{ recs, ob: 1 }, 0, 0],
      [{ recs, w: 'another' }, 1, 0],
      [{ recs, w: 'own' }, 0, 0],
      [{ recs: [] }, 0, 0],
    ]
    for (const [message, ...expected] of cases) {
      const pc = createPc()
      const windows = [pc.open(), pc.open()]
      pc.pass(0)
      const counts = windows.map(({ id, hear, early, boot }) => {
        // A window's id is known only once it is open, so 'own' is replaced here.
        hear.live('w' in message && message.w === 'own' ? { ...message, w: id } : message)
        return boot.leader ? boot.pending() : Object.keys(early().r).length
      })
      assert.deepEqual(counts, expected, JSON.stringify(message))
    }
  })

  test('tells texts apart by a fingerprint', () => {
    // From 5381, times 33 plus the letter's code: 177670, 5863208, 193485963. The 3 in front is
    // the length.
    assert.equal(fingerprint('abc'), '3:193485963')
    // The fourth letter takes the sum to 6440133828, past 32 bits, and `| 0` turns it into
    // 2145166532.
    assert.equal(
      fingerprint('دواء'),
      `4:${[...'دواء'].reduce((hash, letter) => (hash * 33 + letter.charCodeAt(0)) | 0, 5381)}`,
    )
  })
})

/**
 * Each save writes its step's number as the text, so no two saves are alike and `newest` tells
 * exactly which one the server must end up with.
 */
function play(steps: { act: string; window: number; key: number }[], long?: number) {
  const pc = createPc({ long })
  const newest = new Map<string, string>()
  const server = new Map<string, string>()
  let open: PcWindow[] = [pc.open()]

  /** What the cloud client does with records that the server has accepted. */
  function send() {
    const { boot } = open.find((window) => window.boot.leader) ?? {}
    if (!boot) return
    for (const [record, [data, role]] of Object.entries(boot.out.r)) {
      server.set(record, data)
      // Accepted records move to `d`, where `isNews` finds them when a queue still holds the same
      // change.
      boot.out.d = { ...boot.out.d, [record]: [data, role, pc.time] }
      delete boot.out.r[record]
    }
    boot.saveOut()
  }

  for (const [place, { act, window: number, key }] of steps.entries()) {
    pc.time++
    const window = open[number % open.length]
    // Comes before the check for a window, since all may have ended; then only this step can bring
    // one back.
    if (act === 'open' && open.length < 4) open.push(pc.open())
    if (!window) continue
    if (act === 'run') pc.step(window)
    if (act === 'wait') pc.time += 100
    if (act === 'send') send()
    if (act === 'journal') pc.full.journal = !pc.full.journal
    if (act === 'hold') pc.isHeld = !pc.isHeld
    if (act === 'save') {
      newest.set(id(`s${key}`), `${place}`)
      window.save(`s${key}`, `${place}`)
    }
    if (act === 'rest') {
      pc.pass(61_000)
      for (const { boot } of open) delete boot.out.d
    }
    if (act === 'kill' || act === 'close') {
      window[act]()
      open = open.filter((other) => other !== window)
    }
  }
  for (const window of open) window.kill()
  // Faults end before the last window opens, or it could neither read the outbox nor confirm what
  // the queues hold.
  pc.full.journal = false
  pc.isHeld = false
  open = [pc.open()]
  pc.pass(2000)
  send()
  assert.deepEqual(Object.fromEntries(server), Object.fromEntries(newest))
  assert.deepEqual(
    [...pc.stored.keys()].filter((name) => name.startsWith(EARLY)),
    [],
  )
}
