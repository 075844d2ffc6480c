import assert from 'node:assert/strict'
import { suite, test } from 'node:test'
import type { Page } from 'playwright-core'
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
    async function killAndStart() {
      app.process.kill('SIGKILL')
      await app.ended
      app = startApplication(t, { data: app.data })
      page = await app.page('start')
    }

    assert.equal(await page.evaluate((person) => TAVLOCAL?.call('create', person).ok, PERSON), true)
    await killAndStart()
    const account = await page.evaluate(() => TAVCLOUD?.account())
    assert.deepEqual([account?.name, account?.places], [PERSON.name, []])

    const created = await page.evaluate((wish) => TAVCLOUD?.createWorkplace(wish), PHARMACY)
    assert.ok(created?.ok, JSON.stringify(created))
    await killAndStart()
    const opened = await page.evaluate(() => TAVCLOUD?.choose(TAVCLOUD.cached()?.current ?? ''))
    assert.ok(opened?.ok, JSON.stringify(opened))
    assert.equal(opened.place.id, created.place.id)
    await open(page, opened.url)
    assert.equal(await page.evaluate(() => TAVACCOUNT?.place.name), PHARMACY.name)
  })
})

async function open(page: Page, address: string) {
  await page.goto(new URL(address, page.url()).href)
  await page.waitForFunction(() => TAVBOOT.on)
}
