/*
 * Runs lines through `allow` and compares the results character for character. One small
 * vocabulary serves the table and the checks of very long lines; the last test builds its own from
 * sources that throw. What is expected depends on that vocabulary as much as on the filter's
 * patterns.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { allow } from './filter.ts'
import { readVocabulary } from './words.ts'

/**
 * `readVocabulary` drops the two medicines although the program's texts have them, so the table
 * expects both marked.
 */
const vocabulary = readVocabulary({
  words: () => ['backup', 'record', 'ended', 'note', 'main', 'warfarin', 'Aspirin'],
  programFiles: () => ['main.js', 'chunk-K3JQ.js'],
})

/**
 * Marks with only spaces between them become one, so four names don't show how many they were.
 * Words are looked up with their case: 'backup' passes, 'Backup' doesn't. An unknown 'other.js' is
 * marked, but ':12' after it makes it pass as a place in code.
 */
const cases: [text: string, expected: string][] = [
  ['backup failed: ENOSPC, no space left on device', 'backup failed: ENOSPC, no space left on device'],
  ['backup of Zaynab Karim Hasan Jabbar failed', 'backup of · failed'],
  ['record زينب كريم: failed', 'record ·: failed'],
  ['Backup Record', '·'],
  ['warfarin Aspirin ibuprofen', '·'],
  ['backup-Ahmad Ahmad9 note9 _note', '·'],

  ['call +964 770 123 4567 failed', 'call · failed'],
  ['call (0770) 123-4567, 07701234567 or 0770.123.4567', 'call (·, · or ·'],
  ['record 123 of 12345', 'record 123 of ·'],
  ['timed out after 45 ms, 3.5 MB, 10%, 12 mins', 'timed out after 45 ms, 3.5 MB, 10%, 12 ·'],
  ['version 45.8.3', '· 45.8.3'],
  ['refused 192.168.1.20', 'refused ·'],
  ['ECONNREFUSED 10.0.0.5:443', 'ECONNREFUSED ·:443'],
  ['ECONNREFUSED ::ffff:192.168.1.20:8080', 'ECONNREFUSED : · '],

  ['2026-03-01T09:30:05.123Z note backup failed', '2026-03-01T09:30:05.123Z note backup failed'],
  ['2026-03-01T07701234567 failed', '·-01· failed'],

  ['at main.js:12:5, chunk-K3JQ.js:7, main.js', 'at main.js:12:5, chunk-K3JQ.js:7, main.js'],
  ['at other.js', 'at ·'],
  ['at other.js:12', 'at other.js:12'],
  ['at Other9.js:12', 'at ·.·:12'],
  [
    "ENOENT: no such file or directory, open 'C:\\Users\\Ali Hasan\\AppData\\Roaming\\notes.txt'",
    'ENOENT: no such file or directory, open · ',
  ],
  ['at open (file:///home/ali/app/main.js:3:9)', 'at open (file:// · main.js:3:9)'],
  ['to ali.hasan@example.com', 'to · '],
  ['record af8c2b7e-4d1a-4c3e-9b7a-1f2e3d4c5b6a', 'record ·'],
  ['failed\r\n\r\nclosed', 'failed\n\nclosed'],
]

test('only the words of the program and short numbers pass', () => {
  for (const [text, expected] of cases) assert.equal(allow(text, vocabulary), expected, text)
  assert.equal(allow('failed '.repeat(500), vocabulary).length, 1200)
  // A pattern that goes back over such a line again and again would never end.
  assert.equal(allow(`${'1 ('.repeat(40_000)}x`, vocabulary), '· (·')
})

test('without the texts of the program the usual words of errors still pass', () => {
  const missing = () => {
    throw new Error('ENOENT')
  }
  // Only the built-in words are left, and 'backup' isn't among them.
  const usual = readVocabulary({ words: missing, programFiles: missing })
  assert.equal(allow('TypeError: backup is not a function', usual), 'TypeError: · is not a function')
})
