/*
 * Sends a burst of 5,000 records from the leading window and another from a second window, and
 * records the longest pause of the pages meanwhile. A burst counts as finished when the name of
 * its last record appears in the journal files, which are read from outside the pages. The outbox
 * is emptied between the two bursts.
 */
import { globSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type {} from '../app/assets/cloud/boot.ts'
import type {} from '../app/assets/cloud/outbox.ts'
import { signIn } from '../journeys/account.ts'
import { startApplication } from '../journeys/app.ts'
import { bench, print } from './measure.ts'

/** A burst of 5,000 changed records of 500 bytes on their way to the outbox, from the leading window and another. */
export async function measure() {
  const app = startApplication(bench)
  const leader = await app.page('start')
  await signIn(leader, { kind: 'pharmacy' })
  // The first window must lead before the second opens, since the bursts are named after these
  // roles.
  await leader.waitForFunction(() => TAVBOOT.leader)
  await leader.evaluate(() => tavrelDesktop?.openWindow({ page: 'pharmacy.html?second' }))
  const other = await app.page('second')

  await leader.evaluate(watchPauses)
  print('5,000 records pushed by the leading window', await leader.evaluate(pushMany, 'own'))
  await onDisk(app.profile, 'own4999')
  print('longest pause of its page until they are on the disk', await leader.evaluate(() => globalThis.longestPause))

  await leader.evaluate(acceptAll)
  await leader.evaluate(watchPauses)
  await other.evaluate(watchPauses)
  const from = performance.now()
  await other.evaluate(pushMany, 'handed')
  await onDisk(app.profile, 'handed4999')
  print('5,000 records handed over by another window, one by one', performance.now() - from)
  print('longest pause of that window', await other.evaluate(() => globalThis.longestPause))
  print('longest pause of the leading window', await leader.evaluate(() => globalThis.longestPause))
  await app.stop()
}

/** Looks from outside, so that the pages have nothing else to do. */
async function onDisk(profile: string, record: string) {
  const folder = join(profile, 'journal')
  // Records are numbered from 0 to 4999, so callers look for the last one. The files are read
  // again every 5 ms until it is there, and without it the wait has no end.
  const isThere = () =>
    globSync('tavrel.cloud.out.*.json', { cwd: folder }).some((file) =>
      readFileSync(join(folder, file)).includes(record),
    )
  while (!isThere()) await sleep(5)
}

declare global {
  /** In the page, in milliseconds. */
  var longestPause: number
}

/** As the server does with what it takes. */
function acceptAll() {
  TAVBOOT.out.r = {}
}

function watchPauses() {
  globalThis.longestPause = 0
  // The page keeps sending itself messages, which are not held back as nested timers are. While
  // other work holds the thread no message arrives, so the gap between two of them shows the
  // pause.
  const { port1, port2 } = new MessageChannel()
  let last = performance.now()
  port1.onmessage = () => {
    const now = performance.now()
    globalThis.longestPause = Math.max(globalThis.longestPause, now - last)
    last = now
    port2.postMessage(null)
  }
  port2.postMessage(null)
}

function pushMany(name: string) {
  const from = performance.now()
  // The JSON around the text adds 11 characters to its 490, which makes 501 bytes a record.
  const data = JSON.stringify({ text: 'x'.repeat(490) })
  for (let record = 0; record < 5000; record++) {
    TAVBOOT.push('sales', name + record, data, 'pharmacy')
    // In a leading window the push is all. Another window also posts each record on the channel,
    // one message for each.
    if (!TAVBOOT.on || TAVBOOT.leader) continue
    const recs = [['sales', name + record, data]]
    TAVBOOT.ch.postMessage({ recs, role: 'pharmacy', w: TAVBOOT.wid, at: Date.now() })
  }
  return performance.now() - from
}
