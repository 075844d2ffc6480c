/*
 * Drives the pharmacy page in a browser to check the badge, the problems dialog and the button
 * beside the sync line. Two tests start from a refused list put into the page's storage before it
 * opens; the third runs the whole application on a small disk that is filled and then freed. Each
 * follows one page through successive states, so the steps within a test depend on those before
 * them.
 */
import assert from 'node:assert/strict'
import { execFileSync } from 'node:child_process'
import { readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { accountKeys, createAccount, signIn, staff } from '../../../../journeys/account.ts'
import { newData, startApplication } from '../../../../journeys/app.ts'
import { openPage } from '../../../../journeys/web.ts'
import type {} from '../../../pages/pharmacy.ts'
import type { RefusedItem } from '../refused.rules.ts'

const RECORDS: [id: string, why: string][] = [
  ['item\u0001i1', 'refused'],
  ['net\u0001rx\u0001r1', 'net'],
  ['inv\u0001A-7', 'refused'],
]

/** A pharmacy whose server has refused some records. */
function openRefused(wish: (typeof staff)['owner' | 'cashier'], lang: 'ar' | 'en') {
  // The stored list is found only if its key carries the ids of the same workplace and account
  // that are signed in.
  const { account, place } = createAccount(wish)
  const list = RECORDS.map(([id, why], i): RefusedItem => {
    // Months count from 0, so this is 9 November, 21:00 UTC plus `i` minutes. The dialog is
    // expected to show 00:00 to 00:02 on the 10th, three hours ahead of UTC.
    const made = Date.UTC(2026, 10, 9, 21, i)
    return { id, e: [`{"id":"${i}"}`, 'cashier', made], why, at: made }
  })
  return openPage('pharmacy.html', {
    stored: {
      ...accountKeys(wish),
      'tavrel.lang': lang,
      [`tavrel.cloud.bad.${place.id}.${account.uid}`]: JSON.stringify(list),
    },
  })
}

test('what the server refused is listed, saved, sent again, and removed once somebody is sure', async () => {
  const page = await openRefused(staff.owner, 'en')
  const badge = page.locator('.top #tavProb')
  const dialog = page.getByRole('dialog', { name: 'Sync problems' })
  const button = (name: string) => dialog.getByRole('button', { name, exact: true })
  // Three records make two problems: the two ordinary ones share a line, and the network record
  // has its own.
  await badge.filter({ hasText: 'Sync problems (2)' }).press('Enter')
  await dialog.getByText('Details').click()
  // Newest first, the reverse of the stored order.
  assert.deepEqual(await dialog.locator('li').allInnerTexts(), [
    'Invoice\nA-7 · 2026-11-10 00:02',
    'Prescription\nr1 · 2026-11-10 00:01',
    'Item\ni1 · 2026-11-10 00:00',
  ])

  // The wait begins before the click, so that a quick download isn't missed.
  const download = page.waitForEvent('download')
  await button('Save a copy').click()
  const file = await download
  assert.equal(file.suggestedFilename(), 'dorvani-sync-problems.json')
  const saved = JSON.parse(readFileSync(await file.path(), 'utf8'))
  assert.deepEqual([saved.refused.length, saved.setAside], [3, []])

  await button('Send again').click()
  // A retried entry keeps the time it was made, so its wait is measured from then and not from the
  // retry.
  await dialog.getByText(/^Not sent for more than 3 days/).waitFor()
  assert.deepEqual(await page.evaluate(() => Object.keys(TAVBOOT.out.r).filter((id) => /^(item|inv)/.test(id))), [
    'item\u0001i1',
    'inv\u0001A-7',
  ])
  assert.equal(await button('Send again').count(), 0, 'a network record can’t be sent again')

  // The double click must not remove anything by itself: the confirming button still has to be
  // there for the next click.
  await button('Remove from the list').dblclick()
  await button('Confirm: remove from the list').click()
  // What remains is the line about the two records that now wait in the outbox.
  await badge.filter({ hasText: 'Sync problems (1)' }).waitFor()
  assert.equal(await dialog.getByText('Details').count(), 0)
})

test('only who manages the pharmacy removes the list; without a badge it is reached beside the sync line', async () => {
  const page = await openRefused(staff.cashier, 'ar')
  await page.locator('#tavProb').click()
  const buttons = page.locator('#dlg-tavprob .dlg-f button')
  assert.deepEqual(await buttons.allInnerTexts(), ['حفظ نسخة', 'إعادة الإرسال'])
  await page.keyboard.press('Escape')

  // Painting by hand inside one evaluation gives both states without waiting for the planned
  // repaint.
  const seen = await page.evaluate(() => {
    const boot = TAVBOOT
    if (boot.on) boot.badDrop(...boot.badList().map(({ id }) => id))
    PH.$('.side-foot')?.insertAdjacentHTML('beforeend', '<div><span data-pc-sync></span></div>')
    const [layer] = TAVLIVE?.layers ?? []
    const paint = () => {
      TAVPROBLEMS?.paint()
      return PH.$$('[data-problems]').map(({ id, textContent }) => id + textContent)
    }
    // One record set aside is only `info`, so no badge appears and the button goes beside the sync
    // line added above.
    Object.assign(layer ?? {}, { bad: () => [['inv', 'a', 'shape']] })
    const beside = paint()
    // Being removed from the workplace is a `danger`, so the badge takes the place of that button.
    // It counts 1, since only urgent problems are counted, and doesn't say "Not saved!", because
    // `lanout` is no loss of data.
    globalThis.TAVCLOUD = { lanInfo: () => ({ pcs: { removedMe: {} } }) } as typeof TAVCLOUD
    return [beside, paint(), PH.$('#tavProb')?.className]
  })
  assert.deepEqual(seen, [['مشاكل المزامنة (1)'], ['tavProbمشاكل المزامنة (1)'], 'tchip danger'])
})

test('a full disk stands in the top bar until the last change is on it', async (t) => {
  const disk = newData()
  try {
    // A tmpfs of 100 MB can be filled quickly without touching the real disk. Mounting needs
    // administrator rights; without them the test is skipped.
    execFileSync('mount', ['-t', 'tmpfs', '-o', 'size=100m', 'tmpfs', disk], { stdio: 'ignore' })
  } catch {
    rmSync(disk, { recursive: true })
    return t.skip('only an administrator on Linux can make a small disk')
  }
  const app = startApplication(t, { data: join(disk, 'data') })
  t.after(() => {
    execFileSync('umount', ['-l', disk])
    rmSync(disk, { recursive: true })
  })
  const page = await app.page('start')
  await signIn(page, staff.owner)
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0, undefined, { polling: 20 })
  const badge = page.locator('#tavProb')
  assert.equal(await badge.count(), 0)

  const filler = join(disk, 'filler')
  const fill = () => {
    // Appends blocks until a write fails, then halves the size, from 1 MiB down to 512 bytes, so
    // that hardly any space is left.
    for (let size = 1 << 20; size >= 512; size /= 2) {
      try {
        for (;;) writeFileSync(filler, Buffer.alloc(size), { flag: 'a' })
      } catch {}
    }
  }
  fill()
  await page.evaluate(() => {
    // 20 characters repeated 5000 times make 100,000, far more than the remaining gap could take.
    PH.sale().note = 'typed on a full disk'.repeat(5000)
    TAVLIVE?.layers[0]?.flush()
  })
  await badge.filter({ hasText: 'لم يُحفظ!' }).waitFor()
  assert.equal(await badge.getAttribute('title'), 'القرص ممتلئ — آخر التغييرات لم تُحفظ على هذا الحاسوب')
  truncateSync(filler)
  // In place of the seconds until the page tries again by itself.
  await page.evaluate(() => TAVLIVE?.layers[0]?.flush())
  await badge.waitFor({ state: 'detached' })
  // The reload drops what the page held in memory, so the note found afterwards was read back from
  // storage.
  await page.reload()
  await page.waitForFunction(() => performance.getEntriesByName('ph:ready').length > 0, undefined, { polling: 20 })
  assert.match(await page.evaluate(() => PH.sale().note ?? ''), /^typed on a full disk/)
})
