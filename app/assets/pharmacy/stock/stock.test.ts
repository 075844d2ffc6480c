/*
 * Drives the stock screen in a real browser, mainly by keyboard, and checks both what it shows and
 * what the page's own PH object holds afterwards. Each test opens a page of its own through open,
 * which returns once the page has reported itself ready, and closes it at the end. Tests that need
 * special stock write it straight into PH before they act. Many steps wait for a text or for the
 * focus, and those waits are checks as well: a text that never comes fails the test by timeout.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { signIn, staff } from '../../../../journeys/account.ts'
import { address, browser } from '../../../../journeys/web.ts'
import type {} from '../../../pages/pharmacy.ts'

/**
 * The search text is put behind lang=en, so it has to begin with an ampersand. English is fixed
 * because the tests look for English words.
 */
async function open(search = '') {
  const page = await browser.newPage({ viewport: { width: 1366, height: 768 } })
  // An uncaught error in the page fails the run, even when every text the test waits for appears.
  page.on('pageerror', (reason) => assert.fail(reason))
  await page.goto(`${address}pharmacy.html?lang=en${search}#inventory`)
  // The page records a performance entry when it is ready. Keys pressed before that could reach a
  // page that doesn't listen yet.
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length)
  return page
}

type Page = Awaited<ReturnType<typeof open>>

/**
 * Waits for the focus instead of reading it once, since the page may move it a little after the
 * key that caused it.
 */
const focused = (page: Page, field: string) => page.locator(`${field}:focus`).waitFor()

/** As a scanner types; nobody's own Enter comes as soon after it as the second one of some scanners. */
async function scan(page: Page, code: string) {
  await page.keyboard.type(code)
  await page.keyboard.press('Enter')
  await page.waitForTimeout(200)
}

test('by keyboard a shelf is registered pack by pack', async () => {
  const page = await open()
  const { keyboard } = page
  const form = page.locator('#dlg-item')
  await page.getByRole('button', { name: 'Add item' }).press('Enter')
  // The barcode comes from the page's own medicine list, so the scan is sure to hit a known
  // medicine.
  const nexium = (await page.evaluate(() => PH.MASTER[0]?.bc)) ?? ''
  await scan(page, nexium)
  await form.getByText('still needed: purchase price').waitFor()
  await focused(page, '#iCost')
  await keyboard.type('4000')
  const price = form.locator('[name="pack"]')
  // The cost of 4,000 with the margin of 25% gives 4,000 × 1.25 = 5,000.
  assert.equal(await price.inputValue(), '5,000')
  await form.getByText('Automatic · margin 25%').waitFor()
  await price.fill('5500')
  await keyboard.press('Enter')
  await form.getByText('Added this session: 1 item').waitFor()
  // After saving, the focus is back in the search, so the next pack can be scanned without a
  // mouse.
  await focused(page, '#aiSearch')
  const saved = () =>
    page.evaluate(() => {
      const [row] = PH.DB.drugs
      const { price, priceS, man, co, sup } = PH.P[row?.id ?? ''] ?? {}
      return [row?.brand, price, priceS, man, co, sup]
    })
  // The strip price follows the typed pack price and not the proposed one: half of 5,500 is 2,750.
  // Only pack is marked in man, since the strip price wasn't typed.
  assert.deepEqual(await saved(), ['Nexium', 5500, 2750, { pack: true }, 'az', -1])

  await scan(page, nexium)
  await form.getByText('Already in your items: Nexium 40 mg').waitFor()
  // This code isn't in the medicine list, so the form asks for a name and moves the focus there.
  await scan(page, '6291041500213')
  await form.getByText('is not in the medicine database').waitFor()
  await focused(page, '[name="brand"]')
  await keyboard.type('Zarolin')
  // Heard wherever the focus is; what the scanner typed there goes.
  await scan(page, '6291041500220')
  // The name is still just Zarolin, without the digits typed into it, and the barcode is the one
  // scanned last.
  assert.deepEqual(
    await form
      .locator('[name="brand"], #aiBarcode')
      .evaluateAll((fields) => fields.map((f) => (f as HTMLInputElement).value)),
    ['Zarolin', '6291041500220'],
  )
  await keyboard.press('Enter')
  await page.locator('.toast').getByText('Still needed: category, purchase price').waitFor()
  // Of the two fields named in the message, the focus goes to the first.
  await focused(page, '[name="category"]')
  await page.close()
})

test('stock that has expired needs a manager, and a maker is chosen or added', async () => {
  // The address alone opens the item form with this barcode, so the test begins at the name.
  const page = await open('&dlg=item&bc=6291041500213')
  const { keyboard } = page
  await focused(page, '#dlg-item [name="brand"]')
  await keyboard.type('Zarolin')
  await page.locator('#aiCompany').focus()
  await keyboard.type('Zaro')
  // Going up from the typed text and pressing Enter adds it as a new company, which the message
  // confirms.
  await keyboard.press('ArrowUp')
  await keyboard.press('Enter')
  await page.locator('.toast').getByText('Company added: Zaro').waitFor()
  await page.locator('#item-category').selectOption('gi')
  await page.locator('#iCost').fill('1000')
  await page.getByLabel('I already have stock').check()
  await page.locator('#item-packs').fill('3')
  // Month and year, already past for the page, so saving leads to the question about expired stock
  // and not to a new item.
  await page.locator('#item-exp').fill('5/26')
  await keyboard.press('Enter')
  await focused(page, '#expok-read')
  await keyboard.press('Space')
  await page.getByRole('button', { name: 'Take in — manager PIN' }).press('Enter')
  await page.locator('#dlg-pin[open]').waitFor()
  // Leaving the PIN dialog must lead back to the expiry, the field to correct, and must save
  // nothing.
  await keyboard.press('Escape')
  await focused(page, '#item-exp')
  // New items stand first in the list, so looking at the first place is enough to see that none
  // was added.
  assert.equal(await page.evaluate(() => PH.DB.drugs[0]?.brand === 'Zarolin'), false)
  // This expiry lies ahead, so the same form is saved without a manager.
  await page.locator('#item-exp').fill('5/28')
  await keyboard.press('Enter')
  await page.getByText('Added this session: 1 item').waitFor()
  const [stock, company] = await page.evaluate(() => {
    const id = PH.DB.drugs[0]?.id ?? ''
    return [PH.packs(id), PH.coName(PH.P[id]?.co)]
  })
  // The company is looked up through the item's co, which shows that the new company was stored
  // and linked, and not merely announced.
  assert.deepEqual([stock, company], [3, 'Zaro'])
  await page.close()
})

test('items that earn too little get a better price, and a category another one', async () => {
  const page = await open('&sample=3000')
  // A pack earns 50 on a cost of 1,000, too little, so each item given these values lands in the
  // list of low margins.
  const poor = { price: 1050, cost: 1000, strips: 2, priceS: 250, price2: 750 }
  await page.evaluate((poor) => {
    for (const { id } of PH.items()) {
      const item = PH.P[id]
      // Puts every cost at 70% of the price first, so that no other item counts as low. Done after
      // the 26 poor items, it would overwrite their cost.
      if (item) item.cost = Math.round(item.price * 0.7)
    }
    for (const { id } of PH.items().slice(0, 26)) Object.assign(PH.P[id] ?? {}, poor)
    PH.renderAll()
  }, poor)
  const price = (place: number) => page.evaluate((at) => PH.P[PH.items()[at]?.id ?? '']?.price, place)
  await page.locator('[data-tab="margins"]').press('Enter')
  await page.getByRole('button', { name: 'Next' }).press('Enter')
  // A page holds 25 items, so the second one holds only the last of the 26.
  await page.getByText('Showing 26–26 of 26').waitFor()
  // Both clicks happen within one call in the page, faster than a person could click. The second
  // lands on the next item's button and must not change that price.
  await page.getByRole('button', { name: 'Apply price', exact: true }).evaluate((button: HTMLElement) => {
    button.click()
    // The focus has gone on to the next item.
    ;(document.activeElement as HTMLElement).click()
  })
  await page.locator('.toast').getByText('Price updated to IQD 1,250').waitFor()
  // Place 25 is the 26th item. Its cost of 1,000 with a margin of 25% gives 1,250.
  assert.equal(await price(25), 1250)
  // The one page that is left needs no buttons, and the next price is one key away.
  await page.locator('#mgLow tbody button:focus').waitFor()
  assert.equal(await page.locator('[data-mg-page]').count(), 0)

  await page.getByRole('button', { name: 'Apply price', exact: true }).nth(1).dblclick()
  // Each of the two pairs of clicks may take one item off the list: 26 − 2 = 24. If every click
  // counted, 22 would be left.
  await page.locator('#mgFigures').getByText('24', { exact: true }).waitFor()
  await page.locator('#mgLow tbody tr:nth-child(2) button:focus').waitFor()

  await page.locator('#bpScope').selectOption('')
  await page.locator('#bpPct').selectOption('5')
  const preview = page.locator('#bpCard [role="status"]')
  // 1,050 and 5% make 1,102.5, which goes up to the next multiple of 250, so 1,250.
  await preview.getByText('from 1,050 to 1,250').waitFor()
  // The other prices go the same way: 262.5 becomes 500 and 787.5 becomes 1,000.
  await preview.getByText('Strip from 250 to 500 · Wholesale from 750 to 1,000').waitFor()
  assert.equal(await price(0), 1050, 'only shown')
  await page.locator('#bpRound').uncheck()
  // Without rounding up, 1,102.5 goes to the nearest multiple of 250. That is 1,000, at 102.5
  // away, and not 1,250, at 147.5.
  await preview.getByText('from 1,050 to 1,000').waitFor()
  // 1,050 less 5% is 997.5, rounded to 1,000. A cost of 1,001 puts just this item below cost,
  // while the other poor ones at 1,000 break even.
  await page.evaluate(() => Object.assign(PH.P[PH.items()[0]?.id ?? ''] ?? {}, { cost: 1001 }))
  await page.locator('#bpPct').selectOption('-5')
  await preview.getByText('Below cost: 1', { exact: true }).waitFor()
  await page.locator('#bpPct').selectOption('5')
  await page.locator('#bpRound').check()
  await page.getByRole('button', { name: 'Apply prices' }).focus()
  // The second press without a release is what a held key sends. It must not apply the rise again.
  await page.keyboard.down('Enter')
  await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await page.locator('.toast').getByText('Prices updated').waitFor()
  // One rise gives 1,250, and 1,250 × 1.05 = 1,312.5 gives 1,500. A second rise would have brought
  // the first item to 1,500 too.
  assert.deepEqual([await price(0), await price(25)], [1250, 1500])
  await page.close()
})

test('a large stock is searched, filtered and scrolled through', async () => {
  const page = await open('&sample=3000')
  // The row with the key end isn't an item, so it is left out of the count.
  const rows = page.locator('#invRows > tr[data-key]:not([data-key="end"])')
  await rows.nth(20).waitFor()
  const first = await rows.count()
  await page.locator('[data-panel="inv:items"] .tbl-wrap').evaluate((list) => list.scrollTo(0, list.scrollHeight))
  // Only part of the list is drawn at first. Scrolling to its end must bring at least 51 more
  // rows.
  await rows.nth(first + 50).waitFor()
  await page.locator('#invQ').fill('warmez')
  await page.getByText('Found: 1 item').waitFor()
  assert.match(await rows.innerText(), /Warmezra 5 mg.*42.*Min. 15/s)
  await page.locator('#invQ').fill('')
  await page.getByRole('button', { name: /Below minimum/ }).press('Enter')
  await page.locator('#invFilter').press('Enter')
  await page.locator('#invFilters [name="price"]').first().fill('50,000')
  // Two filters are in force by now, Below minimum and the price.
  await page.locator('#invFilter .n').getByText('2').waitFor()
  await page.close()
})

test('items come from a file, and go again while nobody has stock of them', async () => {
  const page = await open()
  const head = 'name;barcode;category;purchase_price;strips_per_pack;strength;prescription_required'
  const choose = async (...rows: string[]) => {
    // The wait starts before the click and is awaited after it, or the chooser could open
    // unnoticed.
    const chooser = page.waitForEvent('filechooser')
    await page.locator('#impFile').click()
    // A byte order mark and CRLF line ends, as spreadsheet programs write them; the first heading
    // must still be recognised.
    const buffer = Buffer.from([`\ufeff${head}`, ...rows].join('\r\n'))
    await (await chooser).setFiles({ name: 'items.csv', mimeType: 'text/csv', buffer })
  }
  const openImport = async () => {
    await page.locator('.card-tabs [data-dcs-more]').press('Enter')
    await page.getByRole('menuitem', { name: 'Import CSV' }).press('Enter')
  }
  // One row has an Arabic name and a barcode that begins with zeros, which would be lost if it
  // were read as a number.
  const rows = ['زارولين;0062910415;gi;1000;10;20 mg;no', 'Zaro;6291041500213;pain;2000;1;;yes']
  await openImport()
  // A barcode in this notation has lost its last digits, so the whole import stays blocked. Row 2
  // is the first below the headings.
  await choose('Zaro;6.29E+12;pain;2000;1;;yes')
  await page.getByText('Excel shortened the barcode on row 2').waitFor()
  assert.ok(await page.locator('#import-ok').isDisabled())
  await choose(...rows)
  await page.getByText('Ready to import · 2 items').waitFor()
  await page.locator('#import-ok').press('Enter')
  await page.getByText('Imported · 2 items').waitFor()
  const item = await page.evaluate(() => Object.values(PH.P).find((each) => each?.bc === '0062910415'))
  // The cost of 1,000 gives a pack price of 1,250. A tenth of that is 125, and the strip price
  // goes up to 250. The import brings no stock, so b is empty.
  assert.deepEqual([item?.price, item?.priceS, item?.price2, item?.b], [1250, 250, 1250, []])

  for (const place of [0, 1, 2]) await page.locator('[data-inv-sel]').nth(place).press('Space')
  await page.getByText('Selected: 3 items').waitFor()
  await page.getByRole('button', { name: 'Delete selected' }).press('Enter')
  // Three are selected but two can go; the third stays in the list, and stays selected afterwards.
  await page.getByText('Items to delete from the inventory list: 2 items').waitFor()
  await page.getByText('stay in inventory').waitFor()
  await page.locator('#invdel-ok').press('Enter')
  await page.getByText('Selected: 1 item').waitFor()
  await openImport()
  await choose(...rows)
  await page.getByText('Duplicate barcode on row 2').waitFor()
  await page.close()
})

test('a pharmacist creates items and types what they cost, but sees no margins', async () => {
  const page = await open()
  await signIn(page, staff.pharmacist)
  // Signing in loads the page anew, so the wait for readiness is needed a second time.
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length)
  await page.evaluate(() => TAV.go('inventory'))
  assert.equal(await page.locator('[data-tab="margins"]').isVisible(), false)
  await page.locator('[data-dlg="item"]').press('Enter')
  await page.locator('#aiSearch').fill('Zarolin')
  await page.keyboard.press('Enter')
  await page.locator('#item-category').selectOption('gi')
  await page.locator('#iCost').fill('4000')
  // The first test reads a margin of 25% in this same form after typing the same cost. For this
  // role no percentage may appear.
  assert.doesNotMatch(await page.locator('#dlg-item').innerText(), /%/)
  await page.keyboard.press('Enter')
  await page.locator('#invRows').getByText('Zarolin').first().waitFor()
  await page.locator('#dlg-item [data-close]').first().click()
  await page.locator('#invRows').getByText('Zarolin').first().click()
  await page.locator('#invPane').getByText('Barcode').waitFor()
  // The cost of 4,000 typed above must not come back in the list or in the open details.
  assert.doesNotMatch(await page.locator('#v-inventory').innerText(), /4,000|%/)
  await page.close()
})

test('an expired batch is written off, and a double click takes no second one', async () => {
  const page = await open()
  await page.getByRole('button', { name: 'Batches & write-offs' }).press('Enter')
  const rows = page.locator('#batRows > tr')
  await page.locator('#batQ').fill('claromenda')
  await page.waitForFunction(() => PH.$$('#batRows > tr').length === 2)
  await page.locator('#batQ').fill('')
  await page.getByRole('button', { name: 'Expired 2' }).press('Enter')
  // The second click comes when the first batch may already be gone and the next one's button may
  // stand in its place.
  await page.getByRole('button', { name: 'Write off' }).first().dblclick()
  await page.getByText('Batch CT071 written off — IQD 9,000 lost').waitFor()
  // Reading the text needs exactly one row, so this also proves that only one of the two expired
  // batches was written off.
  assert.match(await rows.innerText(), /Glarosenda.*G7640.*10\/2026.*-9/s)
  await page.close()
})

test('an account finds what was written off, and its movement among many', async () => {
  const page = await open()
  await signIn(page, staff.owner)
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length)
  await page.evaluate(() => {
    const fields = { bar: 'Warmezra', price: 5000, cost: 4000, strips: 3, min: 2, loc: '—', cat: 'pain' } as const
    PH.P.warfarin = { ...fields, quick: 0, rate: 0, sup: -1, onOrder: 0, bc: '6290000000011', b: [] }
    // Seven strips at three to a pack are 2.33 packs. The loss uses the batch's own cost, 3,000 a
    // pack: 7 × 3,000 / 3 = 7,000, where the item's 4,000 would give 9,333.
    PH.addB('warfarin', { no: 'OLD', exp: '2020-01', q: 7, cost: 3000 })
    for (let sale = 1; sale <= 140; sale++) PH.log('sale', 'warfarin', -0.3, `INV-${sale}`)
    TAV.go('inventory')
    PH.setTab('inv', 'batches')
  })
  await page.getByRole('button', { name: 'Write off', exact: true }).press('Enter')
  await page.getByText('No batches in this range').waitFor()
  await page.getByRole('button', { name: 'Write-offs', exact: true }).press('Enter')
  assert.match(await page.locator('#scWaste tbody').innerText(), /Warmezra.*OLD\s+2.33\s+7,000/s)

  await page.getByRole('button', { name: 'Product movement' }).press('Enter')
  // The 140 sales and the one write-off make 141.
  await page.getByText('First 100 results of 141').waitFor()
  const first = page.locator('#scMoves tbody > tr').first()
  // The write-off was logged last and stands first, so the newest movement is at the top. The
  // minus is the true sign that movementRow puts in.
  assert.match(await first.innerText(), /Write-off\s+OLD\s+−2.33/)
  // Arabic digits typed in the search must find a reference written with Latin ones.
  await page.locator('#scQ').fill('inv-٧٧')
  await page.locator('#scMoves').getByText('INV-77').waitFor()
  // Here the dot doesn't match a line break, so a second row in the table would fail the match.
  assert.match(await page.locator('#scMoves tbody').innerText(), /^.*Sale\s+INV-77\s+−0.3\s.*$/)
  await page.close()
})

test('an item’s details follow the arrow keys and close with Esc', async () => {
  const page = await open()
  const { keyboard } = page
  const pane = page.locator('#invPane')
  await page.locator('#invQ').press('ArrowDown')
  await keyboard.press('Enter')
  await pane.getByRole('heading', { name: 'Warmezra' }).waitFor()
  await keyboard.press('ArrowDown')
  // With the details open, the arrow moves on to the next item and the pane follows it.
  assert.match(await pane.innerText(), /Asperuva.*120 packs.*AS4407.*02\/2028.*Cost\s+1,600/s)
  await keyboard.press('Escape')
  await pane.waitFor({ state: 'hidden' })
  // Esc leaves the focus on the row whose details were open last, not on the one opened first.
  await focused(page, '#invRows > [data-key="aspirin"]')
  // Ticking a row selects it and must not open its details.
  await page.locator('#invRows .tick').nth(2).click()
  assert.equal(await pane.isVisible(), false)
  await page.close()
})
