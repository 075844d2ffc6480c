/*
 * Follows one long text from its placeholder to the local server, and checks that both the name
 * and the secret path work a single time.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { findLongText, leaveOutLongTexts } from './long-texts.ts'

test('a long text can be fetched once, and only from the address that the browser is told', async () => {
  // Five characters 50,000 times make 250,000, above the limit of 100,000; they also need more
  // than one byte each in UTF-8.
  const text = 'دواء '.repeat(50_000)
  assert.deepEqual(leaveOutLongTexts({ short: 'a', text }, 'box'), {
    short: 'a',
    text: { '\0text': '/long-answer/box-1' },
  })
  assert.equal(findLongText('https://app.test/long-answer/other'), undefined)
  const url = String(await findLongText('https://app.test/long-answer/box-1'))
  assert.equal(findLongText('https://app.test/long-answer/box-1'), undefined)
  assert.match(url, /^http:\/\/127\.0\.0\.1:\d+\/[0-9a-f]{64}$/)

  const fetched = async (address: string) => {
    const answer = await fetch(address)
    return [answer.status, await answer.text()]
  }
  // A wrong path must not use up the text, which the next fetch still gets.
  assert.deepEqual(await fetched(new URL('/', url).href), [404, ''])
  assert.deepEqual(await fetched(url), [200, text])
  assert.deepEqual(await fetched(url), [404, ''])
})
