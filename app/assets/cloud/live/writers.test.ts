/*
 * Runs the live layer in simulated PCs and checks what becomes of records whose acceptance is
 * still open. Units are declared inline over plain maps, so each assertion compares the page's own
 * objects with the layer's list of refusals. One test changes a stored writer between judgements;
 * the other reopens the page on one PC, whose stored texts and outbox object outlast each run.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { OutboxEntry } from '../outbox-document.rules.ts'
import { createWorld, STORE } from './layers.fixture.ts'
import type { LiveUnit } from './unit.rules.ts'

interface Rate {
  n: number
  okd?: string
}

/**
 * Checks a definition against its record type, then widens it so that units of different records
 * fit one page.
 */
const unit = <R>(unit: LiveUnit<R>) => unit as LiveUnit

test('what nobody vouched for is judged again once its writer is known, refused or corrected', () => {
  const rates: Record<string, Rate> = {}
  const pc = createWorld().addPc('aaaaa')
  const { layer } = pc.open({
    rate: unit<Rate>({
      map: () => rates,
      fix(received, _current, _key, arrival) {
        if (arrival.wu !== '?') return
        // Without this request the later look would have no reason to restore `okd`, which is
        // deleted below from the page's copy only.
        arrival.again = true
        delete received.okd
      },
      ok: ({ n }, _current, _key, writer) => n < 10 || writer === 'boss' || 'too high',
    }),
  })
  layer.start()
  const records = [
    ['rate', 'high', '{"n":20}'],
    ['rate', 'low', '{"n":1,"okd":"x"}'],
  ] as const
  pc.store.put(records.map((record) => [...record, null, '?']))
  layer.receive(records, { src: 'lan' })
  assert.deepEqual([rates, layer.bad()], [{ low: { n: 1 } }, [['rate', 'high', 'too high']]])
  layer.rejudge()
  assert.deepEqual(rates, { low: { n: 1 } })
  // The texts stay the same and only the writer changes: 20 passes now as boss's, and `low` gets
  // its `okd` back.
  pc.store.put(records.map((record) => [...record, null, 'boss']))
  layer.rejudge()
  assert.deepEqual([rates, layer.bad()], [{ high: { n: 20 }, low: { n: 1, okd: 'x' } }, []])
  assert.equal(layer.author('rate', 'high'), 'boss')
})

test('a record that the server refuses in two runs of the page gives way to the server’s copy', () => {
  const world = createWorld()
  const pc = world.addPc('aaaaa')
  const r: Record<string, OutboxEntry> = { 'rate\u0001a': ['{"n":5}', '', 1, 1], 'other\u0001a': ['{}', '', 1, 1] }
  const kept: string[] = []
  let synced = 0
  function run(status: string) {
    const rates: Record<string, Rate> = {}
    const window = pc.open({ rate: unit<Rate>({ map: () => rates, ok: () => 'never' }) })
    Object.assign(window.boot, {
      ...{ out: { r }, status: () => status },
      keepBad: (id: string) => kept.push(id) > 0,
      cloud: (use: (client: object) => void) => use({ syncNow: () => synced++ }),
    })
    window.layer.start()
    window.layer.refused()
    window.layer.refused()
    return { rates, ...window }
  }
  // Two calls within one run count once, and a synced run doesn't count, so only the third run
  // brings the second refusal.
  run('error').kill()
  run('synced').kill()
  assert.deepEqual([Object.keys(r).length, kept], [2, []])
  const { layer, rates } = run('error')
  assert.deepEqual([Object.keys(r), kept, synced], [['other\u0001a'], ['rate\u0001a'], 1])
  assert.match(layer.check().join(), /refused this record twice/)
  assert.equal(pc.texts.get('tavrel.cloud.full'), '1')
  // The server's copy is taken although `ok` refuses everything.
  layer.receive([['rate', 'a', '{"n":4}', null, 'boss']], { src: 'cloud' })
  assert.deepEqual([rates, layer.bad()], [{ a: { n: 4 } }, []])
  pc.texts.delete('tavrel.cloud.full')
  layer.refused()
  assert.equal(pc.texts.get(STORE.replace('live', 'refused')), undefined)
})
