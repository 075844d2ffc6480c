/*
 * Measures how long closing a shift takes in the application when its database already holds a
 * year of them. The records are written straight into the database; then a shift is opened and
 * closed 15 times and the middle time is printed. Only the last press is timed: filling in the
 * count happens before, and the check that the shift was really closed comes after.
 */
import type { Page } from 'playwright-core'
import type { ClosedShift } from '../app/assets/pharmacy/branches/branch-record.rules.ts'
import type {} from '../app/pages/pharmacy.ts'
import type { StoreRow } from '../desktop/bridge/calls/storage.ts'
import { openDatabase, print } from './measure.ts'
import { middle, openShift, openYear, STORE } from './selling.bench.ts'

/** Two shifts a day for a year, beside a year of sales and their rows in the cash book. */
const SHIFTS = 730

/** An account's pharmacy: from confirming the count to the drawn page, with everything on the disk, 50 ms at most. */
export async function measure() {
  const { app, page } = await openYear({ more: fillShifts })
  await page.waitForTimeout(3000)
  const closes: number[] = []
  for (let round = 0; round < 15; round++) {
    // close() needs an open shift, and the round before has closed the last one.
    await page.evaluate(openShift)
    await page.waitForTimeout(300)
    closes.push(await close(page))
    await page.waitForTimeout(300)
  }
  print('shift closed and on the disk, with a year of shifts and book rows', middle(closes))
  await app.stop()
}

/** Answers the milliseconds. */
async function close(page: Page) {
  // Prepares the dialog outside the timed part and answers how many closed shifts there were
  // before the press.
  const closes = await page.evaluate(() => {
    PH.openDlg('shiftClose')
    const count = PH.$<HTMLInputElement>('#zCount') as HTMLInputElement
    count.value = String(PH.devShift().expected + 100_000)
    PH.zForm.upd()
    PH.$('#zMatch')?.click()
    return PH.bd(PH.HERE).zNew?.length ?? 0
  })
  const time = await page.evaluate(async () => {
    document.body.getBoundingClientRect() // whoever presses it has seen it
    // Listens before the click, so the event can't be missed even if it is sent during the click
    // itself.
    const closed = new Promise((done) => document.addEventListener('ph:shiftclose', done, { once: true }))
    const from = performance.now()
    PH.$('#zOk')?.click()
    await closed
    document.body.getBoundingClientRect() // lays out what was drawn
    return performance.now() - from
  })
  // Exactly one more record must be there and no shift open, or the time would stand for something
  // else.
  const isClosed = await page.evaluate((closes) => !PH.shift.open && PH.bd(PH.HERE).zNew?.length === closes + 1, closes)
  if (!isClosed) throw new Error('The shift was not closed')
  return time
}

function fillShifts(folder: string) {
  const database = openDatabase(folder)
  const put = Array.from({ length: SHIFTS }, (_, shift): StoreRow => {
    // Two shifts share a date: 0 and 1 fall on yesterday, 728 and 729 on the day 365 days back.
    const date = new Date(Date.now() - (1 + (shift >> 1)) * 86_400_000).toISOString().slice(0, 10)
    // The sums agree: the notes make 725,000 + 24,000 + 500 = 749,500, which is `cnt` and also
    // `keep` plus `dep`. That is 500 less than `exp`.
    const record: ClosedShift = {
      ...{
        day: ['الوردية', 'shift'],
        hrs: shift % 2 ? '08:00 – 15:00' : '15:00 – 23:00',
        by: ['زينب كريم', 'زينب كريم'],
      },
      ...{ sales: 900_000, exp: 750_000, cnt: 749_500, kind: 'close', dev: 'D1', d: date, who: 'zainab', mg: 1 },
      ...{ notes: { 25000: 29, 1000: 24, 500: 1 }, keep: 149_500, dep: 600_000, br: 'main' },
    }
    // The hours tell the two shifts of a day apart; without them both would have the same key.
    const key = ['close', 'D1', date, record.hrs, 'zainab'].join('|')
    return ['zrec', key, JSON.stringify(record), null, null]
  })
  database.apply(STORE, { put })
  database.sync()
  database.close()
}
