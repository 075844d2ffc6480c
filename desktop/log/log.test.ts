/*
 * Writes real log files into a temporary profile and reads them back, with the clock fixed so that
 * whole lines can be compared. `setUp` gives each test its own log, and with it fresh counts of
 * what was said, and a log folder that doesn't exist until the first write or the test makes it.
 * The texts pass through the real filter, so a word shows up only if it is listed in `setUp` or is
 * a usual word of errors.
 */
import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { createErrorLog } from './log.ts'

const START = Date.UTC(2026, 2, 1, 9, 30)
const TIME = '2026-03-01T09:30:00.000Z'

function setUp(t: TestContext) {
  const profile = mkdtempSync(join(tmpdir(), 'dorvani-log-'))
  t.after(() => rmSync(profile, { recursive: true }))
  const folder = join(profile, 'logs')
  const log = createErrorLog({
    folder: () => folder,
    words: () => ['note', 'error', 'backup', 'update', 'word-a', 'word-b'],
    programFiles: () => [],
    now: () => START,
  })
  const read = (name = 'errors.log') => readFileSync(join(folder, name), 'utf8')
  return { profile, folder, log, read }
}

test('an error is written with its calls and without names', (t) => {
  const { log, read } = setUp(t)
  const error = new TypeError('backup of Zaynab failed')
  error.stack = `TypeError: backup of Zaynab failed\n${'    at open (/home/ali/main.js:3:9)\n'.repeat(12)}`
  assert.equal(log.write('shell', error), true)
  const lines = read().split('\n')
  assert.equal(lines[0], `${TIME} shell TypeError: backup of · failed`)
  // Four spaces are the stack's own; `write` adds four to each line after an entry's first.
  assert.equal(lines[1], '        at open (/·/·/main.js:3:9)')
  // The message, eight of the twelve calls, and the empty text after the last newline.
  assert.equal(lines.length, 1 + 8 + 1)
})

test('a line is written five times in a run, and 2,000 different lines at most', (t) => {
  const { log, read } = setUp(t)
  const answers = Array.from({ length: 7 }, () => log.write('note', 'backup failed'))
  assert.deepEqual(answers, [true, true, true, true, true, false, false])
  const line = `${TIME} note backup failed`
  assert.equal(read(), `${`${line}\n`.repeat(4)}${line} (said 5 times: not written again in this run)\n`)

  // With 'backup failed' these make 2,000 entries. They are counted as filtered, so the numbers
  // stay below 1,000: longer ones would all turn into the same mark.
  const numbers = Array.from({ length: 1999 }, (_, i) => `${i % 1000} ${i < 1000 ? 'failed' : 'closed'}`)
  assert.ok(numbers.every((text) => log.write('note', text)))
  assert.equal(log.write('note', 'one more'), false)
  // Said only once so far, but a full log refuses known lines too.
  assert.equal(log.write('note', numbers[0]), false)
})

test('a large log becomes the older one, and the third generation is lost', (t) => {
  const { folder, log, read } = setUp(t)
  mkdirSync(folder)
  const fill = (name: string, letter: string, size: number) => writeFileSync(join(folder, name), letter.repeat(size))
  // Exactly the limit, which is not yet too large: the first write still goes into this file, and
  // the second finds it over the limit and moves it.
  fill('errors.log', 'a', 262_144)
  fill('errors.1.log', 'b', 10)
  fill('errors.2.log', 'c', 10)
  log.write('note', 'failed')
  assert.equal(read('errors.1.log'), 'b'.repeat(10))
  log.write('note', 'closed')
  assert.equal(read(), `${TIME} note closed\n`)
  assert.match(read('errors.1.log'), /^a+2026.* note failed\n$/)
  assert.equal(read('errors.2.log'), 'b'.repeat(10))
  assert.equal(readdirSync(folder).length, 3)
})

test('a log that cannot be written loses the line, not the program', (t) => {
  const { folder, log } = setUp(t)
  // The folder can't be made where a file stands, and `write` turns that failure into false.
  writeFileSync(folder, 'a file where the folder belongs')
  assert.equal(log.write('note', 'failed'), false)
  // This object can't be made into a string, so it fails before the disk is reached.
  assert.equal(log.write('note', Object.create(null)), false)
})

test('the error console is written into the log and still prints', (t) => {
  const { log, read } = setUp(t)
  // Replaced before `log.console()`, which keeps the methods it finds as the ones that print. When
  // the test ends, the mocks put the real methods back over the log's own.
  const print = t.mock.method(console, 'error', () => {})
  t.mock.method(console, 'warn', () => {})
  log.console()
  console.error('backup failed: %d', 12, 'Zaynab')
  assert.equal(read(), `${TIME} error backup failed: 12 ·\n`)
  assert.deepEqual(print.mock.calls[0]?.arguments, ['backup failed: %d', 12, 'Zaynab'])
})

test('the support file holds the facts and the end of each log that can be read', (t) => {
  const { profile, log } = setUp(t)
  log.write('note', 'backup failed')
  const update = join(profile, 'update.log')
  // Longer than the 64 KiB that are read from the end, so 'error' is cut off and the rest of the
  // x's is one unknown word.
  writeFileSync(update, `error ${'x'.repeat(70_000)}\r\nupdate of Zaynab\r\n\r\n\r\n\r\nclosed\n`)
  const text = log.bundle({
    info: { version: '1.2.3', windows: 'دورفاني 11\n', free: `${'9'.repeat(300)} MB` },
    files: [
      ['pages', join(profile, 'missing.log')],
      ['folder', profile],
      ['update', update],
    ],
  })
  // Facts lose everything but printable ASCII and end at 200 characters, so the space before 11
  // stays and 'MB' is gone. The missing file and the folder leave no title behind.
  assert.deepEqual(text.split('\r\n'), [
    'Dorvani — support file',
    TIME,
    '',
    'version: 1.2.3',
    'windows:  11',
    `free: ${'9'.repeat(200)}`,
    '',
    '===== errors =====',
    `${TIME} note backup failed`,
    '',
    '===== update =====',
    '·',
    'update of ·',
    '',
    'closed',
    '',
  ])
  assert.doesNotMatch(text, /[^\r]\n/)
})
