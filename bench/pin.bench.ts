/*
 * Times a PIN test in three ways: by the page's own code run here, by the application's shell, and
 * by the variant that works beside the page. During the last one a timer also looks for the
 * longest time that the page's thread was held.
 */
import { deriveHere } from '../app/assets/cloud/pin.rules.ts'
import type {} from '../app/assets/cloud/release.ts'
import { startApplication } from '../journeys/app.ts'
import { bench, median, print } from './measure.ts'

const SALT = '00112233445566778899aabbccddeeff'

/** Testing one PIN: how long a person waits, and for how long the counter stands still. */
export async function measure() {
  print("PIN test, by the page's own code", await median(() => deriveHere('1234', SALT, 240_000), 7))

  const app = startApplication(bench)
  const page = await app.page('start')
  const { inShell, later, longest } = await page.evaluate(async (salt) => {
    // Each round gets another hash, so no earlier answer fits: round 3 ends in 64 threes. Rounds
    // run from 0 to 8, which keeps the digit a single character.
    const hash = (digit: number) => `h1$240000$${salt}$${String(digit).repeat(64)}`
    const times = async (step: (round: number) => unknown) => {
      const found: number[] = []
      for (let round = 0; round < 9; round++) {
        const from = performance.now()
        await step(round)
        found.push(performance.now() - from)
      }
      return found.sort((a, b) => a - b)[4] ?? 0
    }
    const inShell = await times((round) => TAVPIN.is('1234', hash(round)))
    let last = performance.now()
    let longest = 0
    // The callback cannot run while the thread is busy, so the longest gap between two calls shows
    // how long the page stood still.
    const watch = setInterval(() => {
      longest = Math.max(longest, performance.now() - last)
      last = performance.now()
    }, 1)
    const later = await times((round) => TAVPIN.later.is('1234', hash(round)))
    clearInterval(watch)
    return { inShell, later, longest }
  }, SALT)
  print('PIN test, by the shell', inShell)
  print('PIN test, beside the page', later)
  print('PIN test, beside the page: how long the page stands still', longest)
  await app.stop()
}
