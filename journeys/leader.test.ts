/*
 * Checks that records waiting to be sent survive the loss of the window that holds them. One
 * window of a workplace leads; the first test gives it a record from another window and one of its
 * own, crashes it, and looks for both in the window that takes over. The second test reloads a
 * single page and looks for what was pushed while it was closing.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type {} from '../app/assets/cloud/boot.ts'
import type {} from '../app/assets/cloud/desktop.ts'
import type {} from '../app/assets/cloud/outbox.ts'
import { signIn } from './account.ts'
import { startApplication } from './app.ts'

test('when the leading window dies, another one leads on with all that waited', async (t) => {
  const app = startApplication(t)
  const leader = await app.page('start')
  await signIn(leader, { kind: 'pharmacy' })
  await leader.waitForFunction(() => TAVBOOT.leader)
  await leader.evaluate(() => tavrelDesktop?.openWindow({ page: 'pharmacy.html?second' }))
  const other = await app.page('second')
  // Both windows must have settled their roles first, or the takeover below would prove nothing.
  assert.equal(await other.evaluate(() => TAVBOOT.leader), false)

  // As a record of the other window reaches the leader: through the workplace's channel.
  const handed = await other.evaluate(async () => {
    if (!TAVBOOT.on) return
    // Counts the records parked in storage. The wait for one to appear and then for none to be
    // left shows that the record has been taken over.
    const early = () => Object.keys(localStorage).filter((key) => key.startsWith('tavrel.cloud.early.')).length
    const wait = () => new Promise((resolve) => setTimeout(resolve, 5))
    TAVBOOT.push('sales', 'handed', '{"total":1}', 'pharmacy')
    while (!early()) await wait()
    const recs = [['sales', 'handed', '{"total":1}']]
    TAVBOOT.ch.postMessage({ recs, role: 'pharmacy', w: TAVBOOT.wid, at: Date.now() })
    while (early()) await wait()
    return true
  })
  assert.equal(handed, true)
  await leader.evaluate(() => TAVBOOT.push('sales', 'own', '{"total":2}', 'pharmacy'))
  // The crash may come only once the journal holds the record.
  await leader.waitForFunction(() => TAVBOOT.on && tavrelDesktop?.journal.get(TAVBOOT.outKey)?.includes('own'))

  const session = await leader.context().newCDPSession(leader)
  // A crashed page may never answer, so the call is not awaited, and its failure is caught lest it
  // fail the test.
  session.send('Page.crash').catch(() => {})
  await other.waitForFunction(() => TAVBOOT.leader)
  const waiting = await other.evaluate(() => Object.keys(TAVBOOT.out.r).sort())
  // A waiting record is named by its table and key with the character U+0001 between them.
  assert.deepEqual(waiting, ['sales\u0001handed', 'sales\u0001own'])
})

test('what a page hands over as it closes is there at the next start', async (t) => {
  const page = await startApplication(t).page('start')
  await signIn(page, { kind: 'pharmacy' })
  await page.waitForFunction(() => TAVBOOT.leader)
  await page.evaluate(() => {
    // Each record is named after the event that pushed it, so a missing one tells which moment was
    // lost.
    for (const type of ['pagehide', 'visibilitychange']) {
      addEventListener(type, () => TAVBOOT.push('sales', type, '{"total":1}', 'pharmacy'))
    }
  })
  await page.reload()
  await page.waitForFunction(() => TAVBOOT.leader)
  const waiting = await page.evaluate(() => Object.keys(TAVBOOT.out.r).sort())
  assert.deepEqual(waiting, ['sales\u0001pagehide', 'sales\u0001visibilitychange'])
})
