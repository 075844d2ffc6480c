/*
 * Drives one loader through a failed load and a later successful one. The loads, the callbacks and
 * the waiting uses write to the same list, so the final comparison checks their order as well as
 * their number.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { setImmediate as settled } from 'node:timers/promises'
import { type CloudClient, createCloudLoader } from './cloud-loader.rules.ts'

test('whoever needs the cloud client waits for it, also past a failed load', async () => {
  const heard: string[] = []
  let reachable = false
  const loader = createCloudLoader({
    scripts: () => ['library', 'client'],
    load: async (script) => {
      heard.push(`${script}${reachable ? '' : ' failed'}`)
      if (!reachable) throw new Error('no such file')
    },
    client: () => (reachable ? ({} as CloudClient) : undefined),
    failed: () => heard.push('offline'),
    report: (reason) => heard.push(String(reason)),
  })
  loader.cloud(() => {
    throw 'a fault of the first'
  })
  loader.cloud(() => heard.push('second'))
  // Lets the rejected load run to its end and the state return to 'none'. Without this pause the
  // third use would find it still 'loading' and start no second attempt.
  await settled()
  reachable = true
  loader.cloud(() => heard.push('third'))
  await settled()
  // Nothing is awaited after this: once loaded, a use runs within the call itself.
  loader.cloud(() => heard.push('at once'))
  assert.deepEqual(heard, [
    'library failed',
    'offline',
    'library',
    'client',
    'a fault of the first',
    'second',
    'third',
    'at once',
  ])
})
