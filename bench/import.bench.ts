/*
 * Imports five generated CSV files of 1,000 rows into one open pharmacy. Each file gives two
 * times: from choosing it until the import button is enabled, and for the press on that button.
 * The item count is taken anew before each press, because the list grows with every file, and a
 * wrong difference stops the run.
 */
import type {} from '../app/pages/pharmacy.ts'
import { press, print } from './measure.ts'
import { middle, openYear } from './selling.bench.ts'

const HEAD = 'name,barcode,category,purchase_price,strips_per_pack,strength,prescription_required'
const FILES = 5

/** An account's pharmacy with 15,000 items takes in a file of 1,000 more: with everything on the disk, 1 s at most. */
export async function measure() {
  const { app, page } = await openYear({ hasSales: false })
  await page.evaluate(() => TAV.go('inventory'))
  await page.waitForTimeout(3000)
  const reads: number[] = []
  const imports: number[] = []
  for (let file = 1; file <= FILES; file++) {
    // The file number goes into name and barcode, so no row repeats: row 7 of file 2 is Zaro 2-7
    // with barcode 21000007 and price 1007.
    const rows = Array.from(
      { length: 1000 },
      (_, n) => `Zaro ${file}-${n},${file}${1_000_000 + n},gi,${1000 + n},2,20 mg,no`,
    )
    await page.evaluate(() => PH.openDlg('import'))
    reads.push(await page.evaluate(choose, [HEAD, ...rows].join('\r\n')))
    const before = await page.evaluate(() => PH.items().length)
    imports.push(await press(page, '#import-ok'))
    const added = (await page.evaluate(() => PH.items().length)) - before
    if (added !== rows.length) throw new Error(`${added} items were imported`)
    await page.waitForTimeout(1000)
  }
  print('a file of 1,000 items read and checked, beside 15,000', middle(reads))
  print('its items in the list and on the disk', middle(imports))
  await app.stop()
}

/** Answers the milliseconds until the file can be imported. */
async function choose(text: string) {
  const field = PH.$<HTMLInputElement>('#impFile') as HTMLInputElement
  const given = new DataTransfer()
  given.items.add(new File([text], 'items.csv'))
  field.files = given.files
  const from = performance.now()
  field.dispatchEvent(new Event('change', { bubbles: true }))
  // The timeout gives the thread back between looks, without which the page could never finish its
  // check and enable the button.
  while (PH.$<HTMLButtonElement>('#import-ok')?.disabled) await new Promise((done) => setTimeout(done))
  return performance.now() - from
}
