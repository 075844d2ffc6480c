/*
 * Times storage work at two levels: first the journal and the signing key directly in this
 * process, then calls to the shell from a page of a started application. The direct part uses a
 * temporary folder that is removed before the application starts.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Bridge } from '../desktop/bridge/contract.ts'
import { createDeviceKey } from '../desktop/data/device-key.ts'
import { createJournal } from '../desktop/data/journal.ts'
import { startApplication } from '../journeys/app.ts'
import { bench, median, print } from './measure.ts'

declare const tavrelDesktop: Bridge

/** What a page waits for at a key press: a journal file on the disk, an answer of the shell. */
export async function measure() {
  const folder = mkdtempSync(join(tmpdir(), 'dorvani-storage-'))
  const journal = createJournal({ folder, flush: () => {}, failed: () => {}, log: console.log })
  const outbox = 'x'.repeat(20_000)
  print('journal write of 20 KB, on the disk', await median(() => journal.set('out', outbox)))

  // Says that encryption is unavailable, so the key is made without the system's key store.
  const safe = { isEncryptionAvailable: () => false, encryptString: () => Buffer.of(), decryptString: () => '' }
  const key = createDeviceKey({ folder, safe, note: () => {} })
  const records = Array.from({ length: 5000 }, (_, record) => `${record}\n${'x'.repeat(500)}`)
  // One figure covers a whole pass over the records: 10 ms would mean 2 µs for each signature.
  print('5,000 signatures in the shell', await median(() => records.map(key.sign), 5))
  rmSync(folder, { recursive: true })

  const app = startApplication(bench)
  const page = await app.page()
  // The text goes along as an argument because a function run in the page cannot reach variables
  // out here.
  const times = await page.evaluate((outbox) => {
    const time = (step: () => unknown) => {
      // Nothing is awaited, so only the synchronous part of a step is timed. Of 200 sorted times,
      // place 100 is the upper of the two middle ones.
      const times = Array.from({ length: 200 }, () => {
        const from = performance.now()
        step()
        return performance.now() - from
      })
      return times.sort((a, b) => a - b)[100] ?? 0
    }
    return {
      'synchronous call of a page, through the stand-in runtime': time(() => tavrelDesktop.db.state()),
      'journal write of 20 KB by a page, through the stand-in runtime': time(() =>
        tavrelDesktop.journal.setSync('bench', outbox),
      ),
    }
  }, outbox)
  for (const [name, figure] of Object.entries(times)) print(name, figure)
  await app.stop()
}
