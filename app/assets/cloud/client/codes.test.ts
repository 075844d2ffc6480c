/*
 * Checks that shared codes survive being typed, pasted or put into a link, and that versions
 * compare part by part.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { isRecent, itemCode, linkOf, parseLink } from './codes.rules.ts'

test('a pasted link or a typed code is known by its way and its length', () => {
  // Eleven typed characters fit neither length. The last link breaks at the space, leaving too few
  // characters after `/u/`, and its colon rules it out as a typed code.
  const cases: [string, ReturnType<typeof parseLink>][] = [
    [' https://x.example/u/abcd-efgh-23?from=qr ', { type: 'card', code: 'ABCDEFGH23' }],
    ['https://x.example/r/ABCDEFGHJKLM', { type: 'item', code: 'ABCDEFGHJKLM' }],
    ['abcd-efgh-ijkl', { type: 'item', code: 'ABCDEFGHIJKL' }],
    ['ab cd ef gh ij', { type: 'card', code: 'ABCDEFGHIJ' }],
    ['abcdefghijk', null],
    ['https://x.example/u/abcd efgh', null],
    ['', null],
  ]
  for (const [text, found] of cases) assert.deepEqual(parseLink(text), found, text)
  // The bytes run from 0 to 253 in steps of 23, and the low five bits of each pick a letter: 23
  // gives Z, 253 gives 7.
  const code = itemCode(new Uint8Array(12).map((_, i) => i * 23))
  assert.deepEqual(parseLink(linkOf('https://x.example//', code, 'item')), { type: 'item', code })
  assert.equal(linkOf('', code, 'item'), '')
})

test('versions compare as numbers', () => {
  // As text, 1.10.0 would sort before 1.9.9. A missing third part counts as 0, so 1.2 equals
  // 1.2.0.
  const recent = [isRecent('1.10.0', '1.9.9'), isRecent('1.2', '1.2.0'), isRecent('0.9.9', '1.0.0')]
  assert.deepEqual(recent, [true, true, false])
})
