import assert from 'node:assert/strict'
import { suite, test } from 'node:test'
import type {} from '../app/assets/cloud/boot.ts'
import type {} from '../app/assets/cloud/client/client.ts'
import type {} from '../app/assets/cloud/local-account.ts'
import { startApplication } from './app.ts'

const PERSON = { name: 'زينب كريم', pin: '482061', lang: 'ar' }
const PHARMACY = { kind: 'pharmacy' as const, name: 'صيدلية النور', city: 'بغداد' }

suite('an account without internet', { concurrency: 4 }, () => {
  test('whoever is killed after a step finds it done at the next start', async (t) => {
    let app = startApplication(t)
    let page = await app.page('start')
    async function killAndStart(opens: string) {
      app.process.kill('SIGKILL')
      await app.ended
      app = startApplication(t, { data: app.data })
      page = await app.page(opens)
    }

    assert.equal(await page.evaluate((person) => TAVLOCAL?.call('create', person).ok, PERSON), true)
    await killAndStart('start')
    const account = await page.evaluate(() => TAVCLOUD?.account())
    assert.deepEqual([account?.name, account?.places], [PERSON.name, []])

    const created = await page.evaluate((wish) => TAVCLOUD?.createWorkplace(wish), PHARMACY)
    assert.ok(created?.ok, JSON.stringify(created))
    // The next start shows nothing of the start page.
    await killAndStart('pharmacy')
    await page.waitForFunction(() => TAVBOOT.on)
    assert.deepEqual(await page.evaluate(() => [TAVACCOUNT?.place.id, TAVACCOUNT?.place.name]), [
      created.place.id,
      PHARMACY.name,
    ])
  })
})
