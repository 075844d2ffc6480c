import { join } from 'node:path'
import type {} from '../app/pages/pharmacy.ts'
import { signIn, staff } from '../journeys/account.ts'
import { startApplication } from '../journeys/app.ts'
import { bench, print } from './measure.ts'
import { fill, middle, openShift, ready } from './selling.bench.ts'

const PIN = '2580'

/** From choosing "Lock" at the counter of an account's pharmacy to the covered page: one frame. */
export async function measure() {
  const first = startApplication(bench)
  await first.page()
  await first.stop({ keep: true })
  fill(join(first.profile, 'db'))

  const app = startApplication(bench, { data: first.data })
  const page = await app.page()
  page.setDefaultTimeout(120_000)
  await signIn(page, { ...staff.owner, account: { pin: PIN } })
  await ready(page)
  await page.evaluate(openShift)
  await page.waitForTimeout(3000)
  const covered: number[] = []
  for (let round = 0; round < 25; round++) {
    covered.push(await page.evaluate(lock))
    await page.waitForTimeout(200)
    await page.evaluate((pin) => PH.switchUser('fenra', pin), PIN)
    await page.waitForTimeout(200)
  }
  print('page covered by the lock, with 15,000 items and a year of sales', middle(covered))
  await app.stop()
}

/** Runs in the page. Counts what it does in the click, and before it draws the next frame. */
async function lock() {
  PH.shMenu()
  document.body.getBoundingClientRect() // whoever chooses has seen the menu

  let frame = 0
  requestAnimationFrame(() => (frame = performance.now()))
  const from = performance.now()
  PH.$('[data-shm="lock"]')?.click()
  const clicked = performance.now() - from
  const drawn = await new Promise<number>((done) => {
    requestAnimationFrame(() => {
      document.body.getBoundingClientRect() // lays out what was drawn
      done(performance.now() - frame)
    })
  })
  if (!PH.$('#tillLock[open]')) throw new Error('The till was not locked')
  return clicked + drawn
}
