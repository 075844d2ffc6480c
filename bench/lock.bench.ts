/*
 * Locks the till of a pharmacy with a PIN account 25 times and times each press. The menu is
 * opened before the clock starts. A round that shows no open lock dialog stops the run; otherwise
 * the user is switched back in with the PIN before the next round.
 */
import type {} from '../app/pages/pharmacy.ts'
import { staff } from '../journeys/account.ts'
import { press, print } from './measure.ts'
import { middle, openShift, openYear } from './selling.bench.ts'

const PIN = '2580'

/** From choosing "Lock" at the counter of an account's pharmacy to the covered page: one frame. */
export async function measure() {
  const { app, page } = await openYear({ wish: { ...staff.owner, account: { pin: PIN } } })
  await page.evaluate(openShift)
  await page.waitForTimeout(3000)
  const covered: number[] = []
  for (let round = 0; round < 25; round++) {
    await page.evaluate(() => PH.shMenu())
    covered.push(await press(page, '[data-shm="lock"]'))
    if (!(await page.locator('#tillLock[open]').count())) throw new Error('The till was not locked')
    await page.waitForTimeout(200)
    await page.evaluate((pin) => PH.switchUser('fenra', pin), PIN)
    await page.waitForTimeout(200)
  }
  print('page covered by the lock, with 15,000 items and a year of sales', middle(covered))
  await app.stop()
}
