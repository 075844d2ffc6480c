/*
 * Checks that a workplace's store is kept by the desktop as rows while pages go on using the page
 * storage as usual. One test writes through localStorage and follows a change into a second
 * window; the other empties the page storage and expects the data and the account back after a
 * reload.
 */
import assert from 'node:assert/strict'
import { suite, test } from 'node:test'
import type {} from '../app/assets/cloud/stores.ts'
import { packRows } from '../desktop/bridge/rows.ts'
import { signIn } from './account.ts'
import { startApplication } from './app.ts'

const STORE = 'tavrel.ph.live'

suite('what a workplace keeps on this device', { concurrency: 2 }, () => {
  test('lives as rows behind the page storage, alike in every window', async (t) => {
    const app = startApplication(t)
    const page = await app.page('start')
    const kept = await page.evaluate((store) => {
      localStorage.setItem(
        store,
        JSON.stringify({ v: 1, c: { sales: { s1: '{"total":5}' } }, by: { 'sales|s1': 'owner' } }),
      )
      // The same entry is read three ways: as the text that was set, as rows from the desktop, and
      // as a key of the browser's own storage, where it must be absent.
      return {
        text: localStorage.getItem(store),
        rows: tavrelDesktop?.db.load(store)?.rows,
        inBrowser: Object.keys(localStorage).includes(store),
      }
    }, STORE)
    // Text goes in and comes out unchanged, though it is held as rows: the writer under by, keyed
    // sales|s1, becomes the fourth field of the row.
    assert.deepEqual(kept, {
      text: '{"v":1,"c":{"sales":{"s1":"{\\"total\\":5}"}},"by":{"sales|s1":"owner"}}',
      rows: packRows([['sales', 's1', '{"total":5}', 'owner', null]]),
      inBrowser: false,
    })

    await page.evaluate(() => tavrelDesktop?.openWindow({ page: 'start.html?second' }))
    const other = await app.page('second')
    // The first read loads the store into this window. Only then can the change that follows
    // arrive as news, leaving the count of loads at 1.
    await other.evaluate((store) => TAVSTORE.read(store), STORE)
    await page.evaluate((store) => TAVSTORE.put(store, [['sales', 's2', '{}']]), STORE)
    await other.waitForFunction((store) => TAVSTORE.stats()[store]?.rows === 2, STORE)
    const seen = await other.evaluate(
      (store) => [TAVSTORE.read(store)?.c.sales?.s2, TAVSTORE.stats()[store]?.loads],
      STORE,
    )
    assert.deepEqual(seen, ['{}', 1], 'heard, not loaded again')
  })

  test('outlives the page storage, and so does who is signed in', async (t) => {
    const app = startApplication(t)
    const page = await app.page('start')
    const { account } = await signIn(page, { kind: 'pharmacy' })
    await page.evaluate((store) => TAVSTORE.put(store, [['sales', 's1', '{}']]), STORE)
    await page.goto(new URL('start.html?switch=1', page.url()).href)
    // Only the page storage is emptied. After the reload the mirror reports restored, and account,
    // flag and sale are there again.
    await page.evaluate(() => localStorage.clear())
    await page.reload()
    const back = await page.evaluate(
      (store) => ({
        did: TAVSTORE.mirror.did,
        account: JSON.parse(localStorage.getItem('tavrel.account') ?? 'null')?.uid,
        full: localStorage.getItem('tavrel.cloud.full'),
        sale: TAVSTORE.read(store)?.c.sales?.s1,
      }),
      STORE,
    )
    assert.deepEqual(back, { did: 'restored', account: account.uid, full: '1', sale: '{}' })
  })
})
