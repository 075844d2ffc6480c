// What the counter prints, as the browser puts it on paper.
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import { openPage } from '../../../../journeys/web.ts'

// The page starts with a basket that already has lines, so the test waits for one before it
// prints. The receipt asked for, 0659, is the number just before 660, where numbering starts
// without a real clock.
test('Receipts and dose labels fill the pages of their printers', async () => {
  const page = await openPage('pharmacy.html?lang=en#pos')
  await page.locator('.cline').first().waitFor()

  await page.locator('#posMore').click()
  await page.getByRole('menuitem', { name: 'Reprint the last receipt' }).click()
  const receipt = page.getByRole('dialog', { name: 'Last receipt' })
  await receipt.getByText('INV-2611-0659').waitFor()
  const [roll, ...more] = pagesOf(await printed(page, () => receipt.getByRole('button', { name: 'Print' }).click()))
  // Only the width of the roll is compared, since its length follows the content; the empty rest
  // proves that the receipt is a single page.
  assert.deepEqual([roll?.[0], more], [80, []])
  await receipt.waitFor({ state: 'hidden' })

  await page.keyboard.press('Control+l')
  const labels = page.getByRole('dialog', { name: 'Dose labels for this sale' })
  const sheets = pagesOf(await printed(page, () => labels.getByRole('button', { name: 'Print labels' }).click()))
  assert.deepEqual(sheets, Array(3).fill([50, 30]))
})

// Enter in the float field has to submit the dialog. The result is read from the page's own state
// as well as from the screen.
test('A closed shift opens with the counted float', async () => {
  const page = await openPage('pharmacy.html?lang=en&dlg=shiftOpen#pos')
  const dialog = page.getByRole('dialog', { name: 'Open a shift — Till 1' })
  await dialog.getByLabel('Opening float in the drawer of Till 1 (IQD)').fill('120000')
  await page.keyboard.press('Enter')
  await dialog.waitFor({ state: 'hidden' })
  assert.deepEqual(await page.evaluate(() => [PH.shift.open, PH.drawer()]), [true, 120_000])
  assert.ok(!(await page.getByRole('button', { name: 'Open shift' }).first().isVisible()))
})

/** What the press sends to the printer, as PDF. */
async function printed(page: Page, press: () => Promise<void>) {
  // Settled from inside the page when it asks to print, which may be later than the end of the
  // press.
  const { promise: isAsked, resolve: ask } = Promise.withResolvers<void>()
  const binding = await page.exposeFunction('askPrint', ask)
  await page.evaluate(() => {
    const { promise, resolve } = Promise.withResolvers()
    const { askPrint } = window as unknown as { askPrint: () => void }
    const print = () => {
      askPrint()
      return promise
    }
    // The page's print call stays pending until `endPrint`, so whatever it lays out for printing
    // is still there while the PDF is made.
    Object.assign(window, { tavrelDesktop: { print }, endPrint: () => resolve({ ok: true }) })
  })
  await press()
  await isAsked
  const pdf = await page.pdf({ preferCSSPageSize: true })
  await page.evaluate('endPrint()')
  // The name has to be free again, because one test prints twice on the same page.
  await binding.dispose()
  return pdf
}

/** Width and height of each page, in mm. */
function pagesOf(pdf: Buffer) {
  // Latin-1 maps each byte to one character, so binary parts can't upset the search. Sizes are in
  // points, 72 to the inch: 226.77 / 72 × 25.4 rounds to 80 mm.
  const boxes = pdf.toString('latin1').matchAll(/\/MediaBox \[0 0 ([\d.]+) ([\d.]+)\]/g)
  return Array.from(boxes, ([, width, height]) => [width, height].map((side) => Math.round((Number(side) / 72) * 25.4)))
}
