import assert from 'node:assert/strict'
import { suite, test } from 'node:test'
import { type Call, type Calls, listCalls } from './call.ts'
import { contract } from './contract.ts'
import { createIpc, type Sender } from './fixtures/ipc.ts'
import { createBridge } from './shell.ts'

/**
 * An ordinary page for calls open to all pages, and the wrong page for calls bound to a single
 * one.
 */
const PAGE = 'tavrel://app/pharmacy.html'

function createShell() {
  // `pageAt` and the bridge have to share this one `ipc`, or no call would reach a service.
  // `failures` is a set, so a channel that fails twice counts once.
  const { ipc, pageAt } = createIpc()
  const failures = new Set<string>()
  const bridge = createBridge([contract], { ipc, pages: () => [], failed: (channel) => failures.add(channel) })
  return { bridge, failures, pageAt }
}

/** What a sender gets from a call, or that it raises. */
async function ask(pageAt: ReturnType<typeof createIpc>['pageAt'], sender: Sender, { channel }: Call) {
  // Drops the channel's first part and follows the rest as member names: `x:lan:unpair` leads to
  // `lan`, then `unpair`.
  const path = channel.split(':').slice(1)
  try {
    // biome-ignore lint/suspicious/noExplicitAny: any member of the bridge
    const member = path.reduce((members: any, name) => members[name], pageAt(contract as Calls, sender))
    // The members are made anew for each question, so a field, which is read at that moment, sees
    // the service set just before.
    return typeof member === 'function' ? await member() : member
  } catch {
    return 'raises'
  }
}

suite('every call of a page', () => {
  const answered = listCalls(contract).filter((call) => 'refused' in call)

  test('gets the refused answer when it comes from elsewhere', async () => {
    const { bridge, pageAt } = createShell()
    for (const call of answered) {
      // The service is in place before anyone asks, so a refusal can't be mistaken for a missing
      // service.
      bridge.answer(call, () => 'a secret')
      const foreign = ['https://example.com/', 'tavrel://other/start.html', 'file:///start.html', 'about:srcdoc']
      const senders: Sender[] = foreign.map((url) => ({ url }))
      // The right address isn't enough when it sits in a frame of another page.
      if (call.from !== 'page') senders.push({ url: `tavrel://app/${call.from}`, within: PAGE })
      // A call bound to one page is refused to other pages, and to that page when opened with
      // `?display=1`.
      if (call.from.endsWith('.html')) senders.push({ url: PAGE }, { url: `tavrel://app/${call.from}?display=1` })
      for (const sender of senders) {
        assert.deepEqual(await ask(pageAt, sender, call), call.refused, `${call.channel} asked by ${sender.url}`)
      }
      // Another query and a fragment must not cost the page its right to ask.
      const own = call.from.endsWith('.html') ? `tavrel://app/${call.from}?x=1#there` : PAGE
      assert.equal(await ask(pageAt, { url: own }, call), 'a secret', call.channel)
    }
  })

  test('gets the neutral answer while no service is behind it, and when that fails', async () => {
    const { bridge, failures, pageAt } = createShell()
    for (const call of answered) {
      const page = { url: call.from.endsWith('.html') ? `tavrel://app/${call.from}` : PAGE }
      // A call without a neutral answer, such as `info`, has to raise; `ask` turns that into the
      // word 'raises'.
      const neutral = 'neutral' in call ? call.neutral : 'raises'
      assert.deepEqual(await ask(pageAt, page, call), neutral, call.channel)
      bridge.answer(call, () => {
        throw new Error('a fault')
      })
      assert.deepEqual(await ask(pageAt, page, call), neutral, call.channel)
    }
    // Shows that each channel reported its failure, though the page itself saw only the neutral
    // answer.
    assert.equal(failures.size, answered.length)
  })
})

test('arguments reach a service cut to length, also when a page goes around its own side', async () => {
  const { bridge, pageAt } = createShell()
  const long = 'x'.repeat(5000)
  let asked: unknown[] = []
  const note = (_sender: unknown, ...given: unknown[]) => {
    asked = given
    return { ok: true }
  }
  // The page's own `pass` is replaced by one that changes nothing, so the cutting seen below can
  // only come from the shell's side.
  const unguarded = { lan: { unpair: { ...contract.lan.unpair, pass: (...given: unknown[]) => given } } }

  bridge.answer(contract.lan.unpair, note)
  await pageAt(unguarded, { url: PAGE }).lan.unpair(long, long)
  assert.deepEqual(asked, ['x'.repeat(100), 'x'.repeat(72)])

  bridge.answer(contract.clinicalLibrary.choose, note)
  const page = pageAt(contract, { url: PAGE })
  await page.clinicalLibrary.choose(Array.from({ length: 70 }, () => 5 as unknown as string))
  // Of 70 numbers the first 60 arrive, each turned into text.
  assert.deepEqual(asked, [Array.from({ length: 60 }, () => '5')])

  bridge.answer(contract.wa.ackOptouts, note as never)
  await page.wa.ackOptouts(['0770'])
  assert.deepEqual(asked, ['', ['0770']])

  bridge.answer(contract.backup.setCode, note)
  await page.backup.setCode(long, undefined, { lost: true })
  // The absent old code arrives as null, which keeps `{ lost: true }` in third place.
  assert.deepEqual(asked, ['x'.repeat(200), null, { lost: true }])
})
