/*
 * Times the press that saves forty typed rows, nine times on one page. Each round types the next
 * forty items, so the last one covers indexes 320 to 359. Waits and typing stay outside the timed
 * press, and rows left in the table end the run with an error.
 */
import type {} from '../app/pages/pharmacy.ts'
import { press, print } from './measure.ts'
import { middle, openYear } from './selling.bench.ts'

/** "Save all" with forty rows, 15,000 items in the pharmacy and everything on the disk: 150 ms at most. */
export async function measure() {
  const { app, page } = await openYear({ hasSales: false })
  await page.evaluate(() => TAV.go('inventory'))
  const times: number[] = []
  for (let round = 0; round < 9; round++) {
    await page.waitForTimeout(1500)
    await page.evaluate(typeDelivery, round * 40)
    await page.waitForTimeout(600)
    times.push(await press(page, '#entAll'))
    if (await page.locator('#entRows > tr').count()) throw new Error('The delivery was not saved')
  }
  print('a delivery of forty rows saved and on the disk, with 15,000 items', middle(times))
  await app.stop()
}

/** Forty medicines, each with its packs, price and expiry. */
export function typeDelivery(from: number) {
  PH.setTab('inv', 'entry')
  const type = (field: HTMLInputElement, text: string) => {
    // A value set by a script fires no input event, so the event is sent by hand for the page's
    // listeners.
    field.value = text
    field.dispatchEvent(new InputEvent('input', { bubbles: true }))
  }
  for (const { id } of PH.items().slice(from, from + 40)) {
    const search = PH.$<HTMLInputElement>('#entQ') as HTMLInputElement
    type(search, PH.P[id]?.bc ?? '')
    search.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    for (const [name, text] of Object.entries({ q: '5', cost: '4000', exp: '05/30' })) {
      type(PH.$<HTMLInputElement>(`#entRows [data-ent="${name}"]`) as HTMLInputElement, text)
    }
  }
}
