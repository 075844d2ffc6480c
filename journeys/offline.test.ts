/*
 * Takes an account kept on this computer through sudden ends of the application. Each kill is
 * followed by a start on the same data, which must show the last finished step and open the page
 * that fits it. The second test locks the account from one window while another holds changes that
 * it has not published, and looks for those changes after unlocking.
 */
import assert from 'node:assert/strict'
import { globSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { suite, test } from 'node:test'
import type {} from '../app/assets/cloud/boot.ts'
import type {} from '../app/assets/cloud/client/client.ts'
import type {} from '../app/assets/cloud/local-account.ts'
import { generatePharmacy } from '../app/assets/pharmacy/core/generate.ts'
import type {} from '../app/pages/pharmacy.ts'
import { openPage as open, openLocalPharmacy, LOCAL_PERSON as PERSON, LOCAL_PHARMACY as PHARMACY } from './account.ts'
import { startApplication } from './app.ts'

suite('an account without internet', { concurrency: 4 }, () => {
  test('whoever is killed after a step finds it done at the next start', async (t) => {
    let app = startApplication(t)
    let page = await app.page('start')
    // Replaces both app and page, so whatever was read from the old ones is out of date. The old
    // process must have ended before another one opens its data.
    async function killAndStart(opens: string) {
      app.process.kill('SIGKILL')
      await app.ended
      app = startApplication(t, { data: app.data })
      page = await app.page(opens)
    }

    assert.equal(await page.evaluate((person) => TAVLOCAL?.call('create', person).ok, PERSON), true)
    await killAndStart('start')
    const account = await page.evaluate(() => TAVCLOUD?.account())
    // The account is there but has no workplace yet, which is why the start page opened.
    assert.deepEqual([account?.name, account?.places], [PERSON.name, []])

    const created = await page.evaluate((wish) => TAVCLOUD?.createWorkplace(wish), PHARMACY)
    assert.ok(created?.ok, JSON.stringify(created))
    // An older version number makes the next start take itself for an update, which has to copy
    // the data before anything else.
    writeFileSync(join(app.profile, 'last-version.txt'), '0.0.1')
    // The next start shows nothing of the start page.
    await killAndStart('pharmacy')
    assert.equal(globSync(join(app.profile, 'backups/*-start')).length, 1, 'a new version copies the data first')
    await page.waitForFunction(() => TAVBOOT.on)
    assert.deepEqual(await page.evaluate(() => [TAVACCOUNT?.place.id, TAVACCOUNT?.place.name]), [
      created.place.id,
      PHARMACY.name,
    ])
  })

  test('one window locks the account: the other leaves the pharmacy, and the next start asks for the PIN', async (t) => {
    let app = startApplication(t)
    const page = await openLocalPharmacy(app)
    await page.evaluate(() => tavrelDesktop?.openWindow({ page: 'pharmacy.html#stock' }))
    const other = await app.page('#stock')
    await other.waitForFunction(() => performance.getEntriesByName('ph:ready').length)
    const { drugs, stock } = generatePharmacy(1)
    // Changes only the memory of the other window. Nothing here saves it, so it survives only if
    // that window does so on its way out.
    await other.evaluate(
      ([drugs, stock]) => {
        TAVDB.drugs.push(...drugs)
        Object.assign(PH.P, stock)
      },
      [drugs, stock] as const,
    )

    // The cloud is handed to a callback, so a promise carries the answer of signOut back to the
    // test.
    const answer = await page.evaluate(
      () => new Promise((resolve) => TAVBOOT.cloud((cloud) => resolve(cloud.signOut()))),
    )
    assert.deepEqual(answer, { ok: true })
    await other.waitForURL('**/start.html?*')
    await page.goto(new URL('start.html', page.url()).href)
    const seen = await other.evaluate(() => [TAVLOCAL?.status(), localStorage.getItem('tavrel.account')])
    // Locking takes away the account and its stored entry, but keeps the knowledge that a PIN
    // opens it.
    assert.deepEqual(seen, [{ locked: true, credential: 'pin', account: null }, null])

    app.process.kill('SIGKILL')
    await app.ended
    app = startApplication(t, { data: app.data })
    const again = await app.page('start')
    // Both tries run in one go. The wrong PIN starts a waiting time, in which even the right one
    // is turned away.
    const tries = await again.evaluate(
      (pins) => pins.map((pin) => JSON.stringify(TAVLOCAL?.call('unlock', { pin }))),
      ['000000', PERSON.pin],
    )
    assert.deepEqual(tries, ['{"ok":false,"error":"pin"}', '{"ok":false,"error":"wait"}'])
    // Tries again every half second until the waiting time is over; the call that succeeds is also
    // the one that unlocks.
    await again.waitForFunction((pin) => TAVLOCAL?.call('unlock', { pin }).ok, PERSON.pin, { polling: 500 })
    await open(again, 'pharmacy.html')
    // What the other window had not published yet.
    await again.waitForFunction(() => PH.P.item1)
  })
})
