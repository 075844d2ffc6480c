/*
 * Plays a hurried pharmacist at the counter: barcodes scanned with the focus in the wrong place,
 * Enter pressed too often, double clicks. Each test opens its own page with an empty cart and a
 * simulated scanner whose keys carry chosen times. The tests then compare the sale, the open
 * dialogs or the number of invoices with what they were before, so an unwanted side effect shows
 * up as well as a missing result.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Page } from 'playwright-core'
import type {} from '../app/assets/pharmacy/counter/counter.ts'
import { openPage } from './web.ts'

/** Milliseconds between two keys: a good scanner, a cheap one, and one on a tired PC. */
const PACES = [20, 60, 90]

test('a scanned barcode is added wherever the focus is, and nothing else happens', async () => {
  const { page, scan, code } = await open()
  // The history is reduced to its length; everything else in the sale is compared in full.
  const sale = () => page.evaluate(() => ({ ...PH.sale(), hist: PH.sale().hist.length }))
  await scan(code)
  await page.evaluate(() => {
    // The discount here and the 5,000 received below become part of the state that every later
    // scan must leave alone.
    Object.assign(PH.sale(), { disc: { type: 'round', v: 1_000 }, discOk: null })
    PH.renderPOS()
  })
  await page.locator('#pRec').fill('5000')
  const before = await sale()
  assert.deepEqual([before.lines.length, before.pay.rec], [1, 5_000])

  // The scan above has already added the first pack.
  let packs = 1
  const controls =
    '#v-pos :is(#posSearch, #dVal, #pRec, #payOk, #quickCat, .step button:last-child, .c-x, select.batch)'
  // Only the places are kept and the control is looked up again in each round, because a scan may
  // have redrawn the cart.
  for (const place of (await page.locator(controls).all()).keys()) {
    for (const pace of PACES) {
      const control = page.locator(controls).nth(place)
      const name = await control.evaluate((element) => element.outerHTML)
      await control.focus()
      await scan(code, pace)
      const [line] = before.lines
      // The packs are raised first and the history is reckoned from the new number. With a history
      // of 1 before, the first scan gives 2 packs and 1 + 2 - 1 = 2 entries; from 30 packs on it
      // stays at 30.
      const expected = { ...before, lines: [{ ...line, q: ++packs }], hist: Math.min(30, before.hist + packs - 1) }
      assert.deepEqual(await sale(), expected, `${pace} ms: ${name}`)
      assert.equal(await page.evaluate(() => document.activeElement?.id), 'posSearch')
    }
  }
  // A code that belongs to no item ends as a search without results.
  await scan('2999999999999', 90)
  await page.getByText('No results').waitFor()
})

test('a barcode scanned into a dialog changes nothing there, and is told', async () => {
  const { page, scan, code } = await open()
  // Reads all that a scan could disturb: which dialogs are open, what their fields hold, and the
  // sale.
  const look = () =>
    page.evaluate(() => ({
      open: PH.$$('dialog[open]').map(({ id }) => id),
      fields: PH.$$<HTMLInputElement>('dialog[open] :is(input, select, textarea)').map(({ value }) => value),
      sale: JSON.stringify(PH.sale()),
    }))
  // Cuts off “dlg-”, so “dlg-xitem” becomes “xitem”, the form in which openDlg and closeDlg take a
  // name.
  const names = await page.evaluate(() => PH.$$('dialog.dlg').map(({ id }) => id.slice(4)))
  for (const name of names) {
    await page.evaluate((each) => {
      // The result is dropped, so the test goes on while the dialog still waits for its PIN.
      if (each === 'pin') void PH.askPin({ need: 'manager' })
      else PH.openDlg(each)
    }, name)
    // A dialog with a field for barcodes takes them, wherever the focus is.
    const takesCodes = (await page.locator(`#dlg-${name} [data-barcode]`).count()) > 0
    const controls = `#dlg-${name} :is(input, select, textarea, .dlg-f button, [data-pin="1"]):enabled:visible`
    // Dialogs with a barcode field get an empty list here and are only opened and closed; the end
    // of the test covers such a field.
    for (const control of takesCodes ? [] : await page.locator(controls).all()) {
      const typesNumbers = await control.evaluate((element) => element.matches('[type="tel"], #cSearch'))
      for (const pace of PACES) {
        await control.focus()
        const before = await look()
        await scan(code, pace)
        const where = `${name}, ${pace} ms: ${await control.evaluate((element) => element.outerHTML)}`
        // In a field for numbers a code at 60 or 90 ms stays as if typed by hand, and is cleared
        // for the next pace. At 20 ms it must be kept out there too.
        if (typesNumbers && pace > 40) {
          assert.equal(await control.inputValue(), code, where)
          await control.fill('')
          continue
        }
        assert.deepEqual(await look(), before, where)
        // Messages of earlier scans may still be on the page, hence the last one.
        await page.getByText('the scanned item was not added').last().waitFor()
      }
    }
    await page.evaluate((each) => PH.closeDlg(each), name)
  }

  await page.evaluate(() => PH.openDlg('xitem'))
  const field = page.locator('#xiName')
  // The attribute alone turns an ordinary text field into one for barcodes. The scan must replace
  // the older text, not add to it.
  await field.evaluate((element) => element.setAttribute('data-barcode', ''))
  await field.fill('an older one')
  await scan(code, 90)
  assert.equal(await field.inputValue(), code, 'a field for barcodes takes it')
})

test('one Enter too many sells nothing, and practised hands need no key more', async () => {
  const { page, scan, code } = await open()
  const { keyboard } = page
  const sold = () => page.evaluate(() => PH.INVOICES.length)
  const basket = () => page.evaluate(() => PH.sale().lines.map(({ id, q }) => `${id} ${q}`))
  const focused = () => page.evaluate(() => document.activeElement?.id)
  const press = async (...keys: string[]) => {
    for (const key of keys) await keyboard.press(key)
  }
  // All later counts are relative to this one, as the page may open with invoices.
  const before = await sold()
  await keyboard.press('F2')
  await keyboard.type('metformin')
  // Three Enters put the medicine in once. The spare ones neither sell nor move the focus; only
  // the next one, after the hint about F9, goes on to the cash field.
  await press('Enter', 'Enter', 'Enter')
  await page.getByText('F9 completes the sale').waitFor()
  assert.deepEqual([await focused(), await sold()], ['posSearch', before])

  await keyboard.press('Enter')
  assert.equal(await focused(), 'pRec')
  await keyboard.type('Ibuzelda') // meant for the search
  await keyboard.press('Enter')
  // The letters were typed in the cash field, yet they were searched for and the match was added.
  assert.deepEqual(await basket(), ['metformin 1', 'ibuprofen 1'])
  // The quantity goes 1, 2, 3 and back to 2.
  await press('+', '+', '-')
  assert.deepEqual(await basket(), ['metformin 1', 'ibuprofen 2'])
  // Four steps back undo the three changes of quantity and then the adding of ibuprofen itself.
  // Shift+F10 must open no dialog.
  await press('Control+z', 'Control+z', 'Control+z', 'Control+z', 'Shift+F10')
  assert.deepEqual([await basket(), await page.locator('dialog[open]').count()], [['metformin 1'], 0])

  // Without batches calcium cannot be added, so its name stays in the search and holds up the
  // sale.
  await page.evaluate(() => Object.assign(PH.P.calcium ?? {}, { b: [] }))
  await keyboard.type('calcium')
  await press('Enter', 'F9')
  await page.getByText('“calcium” is not in the basket').waitFor()
  await keyboard.type('bandage')
  // Each way of paying must refuse while the search holds something that is not in the basket, and
  // must leave that text there for the next round.
  for (const pay of [
    () => keyboard.press('F9'),
    () => page.locator('#payOk').click(),
    () => page.locator('#pRec').press('Enter'),
    () => keyboard.press('F6'), // held, the sale would lack it too
  ]) {
    await pay()
    await page.getByText('“bandage” is not in the basket; Esc removes it').waitFor()
    assert.deepEqual([await focused(), await sold()], ['posSearch', before])
  }
  // Escape gives up the bandage, after which the same F9 sells.
  await press('Escape', 'F9')
  assert.equal(await sold(), before + 1)

  await scan(code, 90)
  await keyboard.press('F9')
  assert.equal(await sold(), before + 2)

  await scan(code, 90)
  // The refused sale keeps its basket, so the second way of paying is tried on the same scan.
  for (const pay of [() => keyboard.press('F9'), () => page.locator('#payOk').click()]) {
    await keyboard.press('F3')
    await keyboard.type('150')
    await pay()
    await page.getByText('No discount was given').waitFor()
    assert.deepEqual([await focused(), await sold()], ['posSearch', before + 2], 'told before the sale, not after it')
  }
  // Enter in the empty search leads to the cash field; the second Enter sells, with 250 to give
  // back.
  const { total } = await page.evaluate(() => PH.calc())
  await keyboard.press('Enter')
  await keyboard.type(String(total + 250))
  await keyboard.press('Enter')
  assert.equal(await sold(), before + 3)

  await scan(code)
  await page.locator('#pRec').click()
  await keyboard.press('Enter') // exact
  assert.equal(await sold(), before + 4)
})

test('a double click counts once where the first press took away what lay there', async () => {
  const { page } = await open()
  const basket = () =>
    page.evaluate(() => [
      ...PH.sale().lines.map(({ id, q }) => `${id} ${q}`),
      ...PH.sale().other.map(({ name }) => name),
    ])
  // The first press takes the list of hits away, so the second lands on whatever lies beneath and
  // must not count.
  for (const medicine of ['metformin', 'calcium', 'cetirizine', 'omeprazole', 'aspirin']) {
    await page.locator('#posSearch').fill(medicine)
    await page.locator('.hit').first().dblclick()
  }
  const all = ['metformin 1', 'calcium 1', 'cetirizine 1', 'omeprazole 1', 'aspirin 1']
  assert.deepEqual(await basket(), all)
  await page.locator('.cline .c-x').first().dblclick()
  assert.deepEqual(await basket(), all.slice(1))
  // This button stays where it is, so both presses count: 1 + 2 = 3.
  await page.locator('.cline').first().getByRole('button', { name: 'More' }).dblclick()
  assert.deepEqual((await basket())[0], 'calcium 3')

  // Items typed in by hand sit in a list of their own, whose remove buttons must keep to the same
  // rule: one double click takes Bandage and spares Gauze.
  await page.evaluate(() => {
    Object.assign(PH.sale(), {
      lines: [],
      other: ['Bandage', 'Gauze', 'Tape'].map((name) => ({ name, price: 500, q: 1 })),
    })
    PH.renderPOS()
  })
  await page.locator('.cline .c-x').first().dblclick()
  assert.deepEqual(await basket(), ['Gauze', 'Tape'])
})

async function open() {
  const page = await openPage('pharmacy.html?lang=en&cart=empty#pos')
  await page.locator('#payOk').waitFor()
  const code = await page.evaluate(() => {
    // Enough packs that the many scans of one test cannot use up the batch.
    Object.assign(PH.P.metformin?.b[0] ?? {}, { q: 10_000 })
    return PH.P.metformin?.bc ?? ''
  })
  return { page, code, scan: await connectScanner(page) }
}

/**
 * Its keys carry the time at which a scanner would have pressed them, however busy the machine is. A cheap one also
 * rests in the middle.
 */
async function connectScanner(page: Page) {
  // The protocol is used directly because it accepts a time for each key, which the keyboard of
  // the page object does not.
  const devtools = await page.context().newCDPSession(page)
  // In seconds, as the protocol counts. All scans of one page share this clock, so it only moves
  // forward.
  let time = Date.now() / 1000
  return async (code: string, pace = 20) => {
    // A second's pause keeps two codes from running together into one.
    time += 1
    const keys = [...code, 'Enter'].map((key, place) => {
      // Only paces above 40 rest, before the sixth key: at 60 ms it comes 260 ms after the fifth,
      // at 20 ms it comes on time.
      const rest = pace > 40 && place === 5 ? 200 : 0
      time += (pace + rest) / 1000
      const text = key === 'Enter' ? '\r' : key
      // The character code equals the virtual key code for digits and for Enter (13), though not
      // for small letters, so codes should be made of digits.
      const windowsVirtualKeyCode = text.charCodeAt(0)
      // Sent without waiting for each answer, so that the keys follow one another closely; the
      // answers are awaited together below.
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
