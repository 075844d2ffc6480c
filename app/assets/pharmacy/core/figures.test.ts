/*
 * Opens the pharmacy page in a browser, reads its figures, enters a collected debt of 20,000 in
 * the till and reads them again: both sums must rise by 20,000, the count by one, and `devCheck`
 * must stay empty.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openPage } from '../../../../journeys/web.ts'
import type {} from '../../../pages/pharmacy.ts'

test('a collected debt counts in the drawer, in the cash book and among the figures', async () => {
  const page = await openPage('pharmacy.html?lang=en#cash')
  await page.getByText('Cash on Till 1 since 15:00').waitFor()
  const found = await page.evaluate(() => {
    const figures = () => [PH.B.collected?.(), PH.B.collectedN?.(), PH.B.dvDrawer?.(), PH.devCheck().join()]
    const before = figures()
    PH.book.till({ kind: 'collect', dir: 'in', amt: 20_000, other: 'ar:cust', note: ['دين', 'Debt'] })
    return [before, figures()]
  })
  assert.deepEqual(found, [
    ['IQD 286,500', '14', 'IQD 601,500', ''],
    ['IQD 306,500', '15', 'IQD 621,500', ''],
  ])
})
