import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type {} from '../app/assets/pharmacy/counter/counter.ts'
import { address, browser } from './web.ts'

/** Milliseconds between two keys: a good scanner, a cheap one, and one on a tired PC. */
const PACES = [20, 60, 90]

test('a scanned barcode is added wherever the focus is, and nothing else happens', async () => {
  const { page, scan, code } = await open()
  const sale = () => page.evaluate(() => ({ ...PH.sale(), hist: PH.sale().hist.length }))
  await scan(code)
  await page.evaluate(() => {
    Object.assign(PH.sale(), { disc: { type: 'round', v: 1_000 }, discOk: null })
    PH.renderPOS()
  })
  await page.locator('#pRec').fill('5000')
  const before = await sale()
  assert.deepEqual([before.lines.length, before.pay.rec], [1, 5_000])

  let packs = 1
  const controls =
    '#v-pos :is(#posSearch, #dVal, #pRec, #payOk, #quickCat, .step button:last-child, .c-x, select.batch)'
  for (const place of (await page.locator(controls).all()).keys()) {
    for (const pace of PACES) {
      const control = page.locator(controls).nth(place)
      const name = await control.evaluate((element) => element.outerHTML)
      await control.focus()
      await scan(code, pace)
      const [line] = before.lines
      const expected = { ...before, lines: [{ ...line, q: ++packs }], hist: Math.min(30, before.hist + packs - 1) }
      assert.deepEqual(await sale(), expected, `${pace} ms: ${name}`)
      assert.equal(await page.evaluate(() => document.activeElement?.id), 'posSearch')
    }
  }
  await scan('2999999999999', 90)
  await page.getByText('No results').waitFor()
  await page.close()
})

test('a barcode scanned into a dialog changes nothing there, and is told', async () => {
  const { page, scan, code } = await open()
  const look = () =>
    page.evaluate(() => ({
      open: PH.$$('dialog[open]').map(({ id }) => id),
      fields: PH.$$<HTMLInputElement>('dialog[open] :is(input, select, textarea)').map(({ value }) => value),
      sale: JSON.stringify(PH.sale()),
    }))
  const names = await page.evaluate(() => PH.$$('dialog.dlg').map(({ id }) => id.slice(4)))
  for (const name of names) {
    await page.evaluate((each) => {
      if (each === 'pin') void PH.askPin({ need: 'manager' })
      else PH.openDlg(each)
    }, name)
    const controls = `#dlg-${name} :is(input, select, textarea, .dlg-f button, [data-pin="1"]):enabled:visible`
    for (const control of await page.locator(controls).all()) {
      const typesNumbers = await control.evaluate((element) => element.matches('[type="tel"], #cSearch'))
      for (const pace of PACES) {
        await control.focus()
        const before = await look()
        await scan(code, pace)
        const where = `${name}, ${pace} ms: ${await control.evaluate((element) => element.outerHTML)}`
        if (typesNumbers && pace > 40) {
          assert.equal(await control.inputValue(), code, where)
          await control.fill('')
          continue
        }
        assert.deepEqual(await look(), before, where)
        await page.getByText('the scanned item was not added').last().waitFor()
      }
    }
    await page.evaluate((each) => PH.closeDlg(each), name)
  }

  await page.evaluate(() => PH.openDlg('xitem'))
  const field = page.locator('#xiName')
  await field.evaluate((element) => element.setAttribute('data-barcode', ''))
  await field.fill('an older one')
  await scan(code, 90)
  assert.equal(await field.inputValue(), code, 'a field for barcodes takes it')
  await page.close()
})

async function open() {
  const page = await browser.newPage({ viewport: { width: 1366, height: 768 } })
  page.on('pageerror', (reason) => assert.fail(reason))
  await page.goto(`${address}pharmacy.html?lang=en&cart=empty#pos`)
  await page.locator('#payOk').waitFor()
  const code = await page.evaluate(() => {
    Object.assign(PH.P.metformin?.b[0] ?? {}, { q: 10_000 })
    return PH.P.metformin?.bc ?? ''
  })
  return { page, code, scan: await connectScanner(page) }
}

/** Its keys carry the time at which a scanner would have pressed them, however busy the machine is. */
async function connectScanner(page: Page) {
  const devtools = await page.context().newCDPSession(page)
  let time = Date.now() / 1000
  return async (code: string, pace = 20) => {
    time += 1
    const keys = [...code, 'Enter'].map((key) => {
      time += pace / 1000
      const text = key === 'Enter' ? '\r' : key
      const windowsVirtualKeyCode = text.charCodeAt(0)
      return devtools.send('Input.dispatchKeyEvent', {
        type: 'keyDown',
        key,
        text,
        windowsVirtualKeyCode,
        timestamp: time,
      })
    })
    await Promise.all(keys)
  }
}
