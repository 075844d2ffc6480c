// A pharmacy of one medicine that sells, and what must be the same of it after a start.
import type { Page } from 'playwright-core'
import type {} from '../app/pages/pharmacy.ts'
import { signIn, staff } from './account.ts'
import type { Application } from './app.ts'

/** Windows behind others draw no frames, so that looking at each would wait forever. */
export const OFTEN = { polling: 20 }
export const ready = (page: Page) =>
  page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0, undefined, OFTEN)

/** A first medicine with ten packs, and a shift that begins with 50,000 in the drawer. */
export async function prepare(page: Page) {
  await page.evaluate(() => PH.openDlg('item'))
  const field = (name: string) => page.locator(`#dlg-item [name="${name}"]`)
  for (const [name, typed] of Object.entries({ brand: 'Zarolin', cost: '2000', pack: '3000' })) {
    await field(name).fill(typed)
  }
  await field('category').selectOption('pain')
  await field('hasStock').check()
  await field('exp').fill('12/2099')
  await field('packs').fill('10')
  await field('packs').press('Enter')
  await page.waitForFunction(() => PH.items().length === 1, undefined, OFTEN)
  await page.evaluate(() => PH.closeDlg('item'))
  await page.locator('.top [data-open-shift]').click()
  await page.locator('#openFloat').fill('50000')
  await page.locator('#openFloat').press('Enter')
  await page.waitForFunction(() => PH.shift.open)
  await page.evaluate(() => PH.live.flush?.())
}

export async function sell(page: Page, packs: number) {
  await page.evaluate((packs) => {
    const id = PH.items()[0]?.id ?? ''
    // A basket that was not sold before the page ended is still there.
    while ((PH.sale().lines[0]?.q ?? 0) < packs) PH.add(id)
    PH.renderPOS()
    PH.$('#payOk')?.click()
  }, packs)
  // Without a drug database nothing can be checked.
  await page.locator('#sfOk').click()
}

/** Runs in the page. */
export function state() {
  const id = PH.items()[0]?.id ?? ''
  return {
    packs: PH.packs(id),
    drawer: PH.drawer(),
    book: PH.book.bal('drawer:D1'),
    entries: PH.book.all.map(({ id, amt, from, to, kind }) => [id, amt, from, to, kind]),
    invoices: PH.INVOICES.map(({ no, total, time }) => [no, total, time]),
    contributions: PH.CONTRIB.map(({ amt, book }) => book?.amt ?? amt),
    day: [PH.day.sales, PH.day.n],
    checks: PH.devCheck(),
  }
}

/** Runs in the page, which stands still once the next act's own publish has made so many writes. */
export function stopAfter(writes: number) {
  const { fast } = PH.live
  PH.live.fast = () => {
    let left = writes
    const count = () => {
      if (left-- > 0) return
      console.log('stopped')
      for (;;);
    }
    const { put } = TAVSTORE
    TAVSTORE.put = (...given) => {
      count()
      return put(...given)
    }
    if (TAVBOOT.on) {
      const { saveOut } = TAVBOOT
      TAVBOOT.saveOut = (...given) => {
        count()
        return saveOut(...given)
      }
    }
    fast?.()
    count()
    return 0
  }
}

export async function openPharmacy(app: Application) {
  const page = await app.page()
  page.on('pageerror', (reason) => console.error(reason))
  if (!page.url().includes('pharmacy.html')) await signIn(page, staff.owner)
  await ready(page)
  return page
}
