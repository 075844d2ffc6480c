/*
 * Puts the stored records through kills, two windows that write at once, and a damaged database
 * file. Pages write through tavrelDesktop, and load reads the rows back and unpacks them in the
 * test. Runs that belong together get the same data folder, and one must have ended before the
 * next starts or the test touches its files.
 */
import assert from 'node:assert/strict'
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { suite, test } from 'node:test'
import type { Page } from 'playwright-core'
import type { Bridge } from '../desktop/bridge/contract.ts'
import { unpackRows } from '../desktop/bridge/rows.ts'
import { newData, startApplication } from './app.ts'

declare const tavrelDesktop: Bridge

const STORE = 'tavrel.ph.live'
/**
 * Only the packed text crosses from the page to the test. A store that does not exist yet counts
 * as having no rows.
 */
const load = async (page: Page) =>
  unpackRows((await page.evaluate((store) => tavrelDesktop.db.load(store)?.rows, STORE)) ?? '')

suite('what a page writes', { concurrency: 4 }, () => {
  test('survives a kill at any moment', async (t) => {
    const data = newData()
    // The last count the page reported as written. It outlives the rounds and is the least that
    // the next start must find.
    let confirmed = 0
    for (let round = 0; round < 3; round++) {
      const app = startApplication(t, { data })
      const page = await app.page('start')
      const { rows, journal } = await page.evaluate((store) => {
        const rows = tavrelDesktop.db.load(store)?.rows ?? ''
        return { rows, journal: Number(tavrelDesktop.journal.get('tavrel.cloud.out.x') ?? 0) }
      }, STORE)
      const records = unpackRows(rows).length
      // More than confirmed is fine: a kill may fall between a write and the report of it. With 30
      // confirmed, 31 records are right and 29 are a loss.
      assert.ok(records >= confirmed, `${records} records of ${confirmed} confirmed`)
      assert.ok(journal >= confirmed, `journal at ${journal} of ${confirmed} confirmed`)

      await page.exposeFunction('confirm', (count: number) => {
        confirmed = count
      })
      await page.evaluate(
        async ({ store, from }) => {
          // The exposed function takes the place of the browser's own confirm, whose type differs,
          // hence the cast.
          const { confirm } = window as unknown as { confirm: (count: number) => void }
          let count = from
          const write = () => {
            count++
            tavrelDesktop.db.apply(store, { put: [['sales', `s${count}`, JSON.stringify({ count }), null, null]] })
            // A count is reported only when the journal says it was written. The record was
            // applied before that, so the next round may demand it too.
            if (tavrelDesktop.journal.setSync('tavrel.cloud.out.x', String(count))) confirm(count)
            // Each write gets a turn of its own. A plain loop would never let evaluate return or
            // the reports go out.
            setTimeout(write)
          }
          write()
        },
        { store: STORE, from: records },
      )
      // The page never stops writing by itself, so after 30 more confirmed counts the kill falls
      // into the middle of the work.
      const goal = confirmed + 30
      while (confirmed < goal) await new Promise((resolve) => setTimeout(resolve, 5))
      app.process.kill('SIGKILL')
      await app.ended
    }
    const app = startApplication(t, { data })
    const rows = await load(await app.page('start'))
    assert.ok(rows.length >= confirmed)
    // Each round counts on from the number of records it found, so the counts must run 1, 2, 3 and
    // so on. A lost record would show as a gap or as a number used twice.
    assert.deepEqual(
      rows.map(([, , text]) => JSON.parse(text).count),
      Array.from({ length: rows.length }, (_, place) => place + 1),
    )
  })

  test('reaches other windows, and only pages of the application', async (t) => {
    const app = startApplication(t)
    const page = await app.page('start')
    assert.equal(await page.evaluate(() => tavrelDesktop.openWindow({ page: 'start.html?switch=1' })), true)
    const other = await app.page('switch')
    // Both windows write at the same time. The keys begin with the window's number, 0 or 1, so
    // neither replaces a record of the other.
    const versions = await Promise.all(
      [page, other].map((window, place) =>
        window.evaluate(
          ({ store, place }) => {
            for (let count = 0; count < 50; count++) {
              tavrelDesktop.db.apply(store, { put: [['notes', `${place}-${count}`, '1', null, null]] })
            }
            return tavrelDesktop.db.ver(store)
          },
          { store: STORE, place },
        ),
      ),
    )
    // Each apply raises the version by one, and twice 50 make 100. Only the window that finishes
    // last is sure to see that, hence the maximum.
    assert.equal(Math.max(...versions.map(Number)), 100)
    assert.equal((await load(page)).length, 100)
    assert.equal(await page.evaluate(() => tavrelDesktop.db.load('tavrel.wa.local.x')), undefined)

    const foreign = await page.evaluate(async () => {
      const frame = document.createElement('iframe')
      // A srcdoc frame keeps the origin of its page, so the page can look into the frame's window.
      frame.srcdoc = '<p>foreign</p>'
      document.body.append(frame)
      await new Promise((resolve) => frame.addEventListener('load', resolve))
      return 'tavrelDesktop' in (frame.contentWindow ?? {})
    })
    assert.equal(foreign, false, 'a frame has no bridge of its own')
  })

  test('is never replaced by nothing: damage opens the recovery page, or ends an automation run', async (t) => {
    const data = newData()
    const app = startApplication(t, { data })
    const page = await app.page('start')
    await page.evaluate((store) => {
      // Enough text to make the file longer than the 30,000 bytes reached below; fill throws when
      // its end lies beyond the buffer.
      const rows = Array.from(
        { length: 500 },
        (_, place) => ['sales', `s${place}`, 'x'.repeat(500), null, null] as const,
      )
      tavrelDesktop.db.apply(store, { put: rows.map((row) => [...row]) })
    }, STORE)
    await app.stop({ keep: true })

    const file = join(app.profile, 'db/tavrel.db')
    const sound = readFileSync(file)
    // A copy, because fill changes the buffer in place and the sound bytes are written back later.
    const harmed = Buffer.from(sound)
    harmed.fill(0xff, 20_000, 30_000)
    writeFileSync(file, harmed)
    const automated = startApplication(t, { data, flags: ['--perf'] })
    // With --perf there is nobody to use a recovery page, so the run has to end by itself with a
    // code and a line in its output.
    assert.equal(await automated.ended, 4)
    assert.match(automated.output(), /RUN-ERROR data damaged/)
    assert.deepEqual(readFileSync(file), harmed, 'the damaged file stays for whoever may repair it')

    writeFileSync(file, sound)
    const repaired = startApplication(t, { data })
    assert.equal((await load(await repaired.page('start'))).length, 500)
    assert.equal(existsSync(join(app.profile, 'db/tavrel.damaged')), false)
    assert.deepEqual(readdirSync(join(app.profile, 'logs')), ['errors.log'])
  })
})
