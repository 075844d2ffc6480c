import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createWorld } from './layers.fixture.ts'

test('a change reaches outbox, store and the other windows once, and is there at the next start', () => {
  const world = createWorld()
  const pc = world.addPc('aaaaa')
  const steps: string[] = []
  pc.step = (name: string) => steps.push(name)
  const page = () => {
    const items: { id: string; n: number }[] = []
    const cash = { till: 0 }
    return {
      items,
      cash,
      units: {
        item: { arr: () => items, key: ({ id }: { id: string }) => id, cold: 0 as const },
        cash: {
          sum: () => cash,
          put: (name: string, value: number) => Object.assign(cash, { [name]: value }),
          cold: 0 as const,
        },
      },
    }
  }
  const [one, two] = [page(), page()]
  const [here, there] = [pc.open(one.units), pc.open(two.units)]
  here.layer.start()
  there.layer.start()
  one.items.push({ id: 'a', n: 1 }, { id: 'b', n: 2 })
  one.cash.till = 500
  assert.equal(here.layer.fast(), 3)
  assert.deepEqual(steps, ['push', 'push', 'push', 'save', 'put', 'post'])
  world.settle()
  assert.deepEqual([two.items, two.cash], [one.items, one.cash])
  const after = page()
  const next = pc.open(after.units)
  next.layer.start()
  assert.deepEqual([after.items, after.cash], [one.items, one.cash])
  assert.deepEqual([steps.length, here.log, there.log, next.log], [6, [], [], []])
})
