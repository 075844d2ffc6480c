/*
 * Checks the list of sync problems and the saved copy of the affected records, both without a
 * page. The first test runs a table of situations through `listProblems` and compares every
 * resulting line, so order, severity, count and wording are all pinned. The second passes refused
 * records and records set aside to `writeProblems` and compares the parsed JSON. Time is fixed in
 * both, so nothing depends on the real clock.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { writeProblems } from './file.rules.ts'
import { type LanFigures, listProblems, type Situation } from './list.rules.ts'

const DAY = 86_400_000
const now = 100 * DAY
const clock = (more: LanFigures['clock']): LanFigures => ({ clock: more })
/**
 * Four records, though the help names only the first three; the count of 4 is passed separately.
 */
const sizes = ['inv', 'odd', 'qty', 'rx'].map((c, i) => ({ c, k: `k${i}` }))

test('each trouble has its line, in its order', () => {
  // Lines are written as key, severity, count and English text. A case without lines expects an
  // empty list, which is how the limits are pinned: exactly three days of waiting gives nothing,
  // one millisecond more gives a line.
  const cases: [page: Partial<Situation>, ...lines: string[]][] = [
    [{}],
    [
      { isFull: true, isUnsaved: true, refused: 2, refusedNet: 1, aside: 4 },
      'full danger 1: The disk is full — the last changes are not saved on this PC',
      'bad warn 2: Records the server refused: 2',
      'net warn 1: Prescriptions or messages the server refused: 1',
      'aside info 4: Records that arrived and are not shown: 4',
    ],
    [{ isUnsaved: true }, 'save danger 1: The last changes could not be saved on this PC'],
    [{ waiting: { count: 7, since: now - 3 * DAY } }],
    [{ waiting: { count: 7, since: now - 3 * DAY - 1 } }, 'wait warn 7: Not sent for more than 3 days: 7'],
    [{ waiting: { count: 2, since: Number.POSITIVE_INFINITY } }],
    [{ skew: -4 }],
    [{ skew: 5 }, 'clock warn 1: This PC’s clock is 5 minutes slow'],
    [{ skew: -61 }, 'clock warn 1: This PC’s clock is 61 minutes fast'],
    [
      {
        lan: {
          ...clock({ warn: false }),
          held: { count: 0 },
          tooBig: { count: 0, list: [] },
          oldRefused: [],
          pcs: null,
        },
      },
    ],
    [
      { lan: clock({ warn: true, minutes: 12, with: 'Till 2', dir: 'ahead', atLeast: true }) },
      'lanclock warn 1: This PC’s clock is at least 12 minutes ahead of “Till 2”',
    ],
    [
      { lan: clock({ warn: true, minutes: 3, with: 'x'.repeat(70), dir: 'behind', mine: true }) },
      `lanclock warn 1: This PC’s clock is 3 minutes behind “${'x'.repeat(60)}”`,
    ],
    [
      {
        lan: {
          held: { count: 3 },
          tooBig: { count: 4, list: sizes },
          oldRefused: [{ device: 'd1', name: 'Store' }, { device: 'd2' }],
          pcs: { removedMe: { by: 'Rana' } },
        },
      },
      'lanheld warn 3: Records from another PC waiting for their time: 3',
      'lanbig warn 4: Too large to send to the other PCs: 4',
      'lanold warn 2: Update Dorvani on: Store, d2',
      'lanout danger 1: This PC was taken out of the workplace (Rana)',
    ],
  ]
  for (const [page, ...lines] of cases) {
    // `page` is spread last, so a case states only what differs from a PC without trouble.
    const found = listProblems({
      ...{ isFull: false, isUnsaved: false, refused: 0, refusedNet: 0, skew: null, aside: 0, now, ...page },
    })
    assert.deepEqual(
      found.map(({ k, sev, n, text }) => `${k} ${sev} ${n}: ${text[1]}`),
      lines,
    )
    for (const { k, help, text } of found) assert.ok(help.every(Boolean) && text.every(Boolean), k)
    const big = found.find(({ k }) => k === 'lanbig')
    // `odd` has no entry among the names, so it stands for itself in both languages.
    if (big) assert.deepEqual(big.help, ['فاتورة k0، odd k1، كمية k2', 'Invoice k0, odd k1, Quantity k2'])
  }
})

test('the file holds every record that the other devices lack', () => {
  const bad = [
    ['inv', 'a', 'shape'],
    ['inv', 'b', 'writer'],
  ] as [string, string, string][]
  // The throw for `b` shows that one unreadable record becomes `data: null` and doesn't spoil the
  // rest of the file.
  const rec = (_what: string, key: string) => {
    if (key === 'b') throw new Error('unreadable')
    return { id: key }
  }
  const text = writeProblems({
    ...{ place: 'w1', now: new Date(0), layers: [{ bad: () => bad, rec }] },
    refused: [
      { id: 'inv\u0001a\u0001b', e: ['{"n":1}', 'cashier', 5], why: 'refused', at: 9 },
      { id: 'net\u0001rx\u0001r1', e: ['{}', '', Number.MAX_VALUE], why: 'net', at: 9 },
    ],
  })
  assert.deepEqual(JSON.parse(text), {
    app: 'dorvani',
    place: 'w1',
    at: '1970-01-01T00:00:00.000Z',
    refused: [
      { what: 'inv', key: 'a\u0001b', data: '{"n":1}', made: '1970-01-01T00:00:00.005Z', why: 'refused' },
      { what: 'rx', key: 'r1', data: '{}', made: null, why: 'net' },
    ],
    setAside: [
      { what: 'inv', key: 'a', why: 'shape', data: { id: 'a' } },
      { what: 'inv', key: 'b', why: 'writer', data: null },
    ],
  })
})
