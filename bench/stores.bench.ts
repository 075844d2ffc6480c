/*
 * Measures reading and changing a store of 200,000 records that two windows of one simulated PC
 * share. `here` is the window under test and `there` plays the other one, whose writes reach it
 * with or without `pc.deliver()` in between. The steps build on each other: the store is filled
 * first, both windows have read it before puts are timed, and the clean-up functions gathered in
 * `ends` run last.
 */
import type { StoreRecord } from '../app/assets/cloud/live-store.rules.ts'
import { openPc } from '../app/assets/cloud/stores.fixture.ts'
import { median, print } from './measure.ts'

const STORE = 'tavrel.ph.live'
const RECORDS = 200_000

/** What a page waits for when it keeps a change, with the calls to the shell copied as between processes. */
export async function measure() {
  const ends: (() => void)[] = []
  const pc = openPc({ after: (end) => void ends.push(end as () => void) })
  const { stores: here, local } = pc.open()
  const { stores: there } = pc.open()
  const record = (number: number, round: number): StoreRecord => {
    const data = { number, round, name: 'Paracetamol 500 mg', price: 1250, note: 'x'.repeat(200) }
    return ['items', `i${number}`, JSON.stringify(data), 'owner', 'u1']
  }
  here.put(
    STORE,
    Array.from({ length: RECORDS }, (_, number) => record(number, 0)),
  )
  // The stride spreads the changes over the whole store: round 0 changes record 23757 and round 1
  // record 31676. Since 7919 shares no factor with 200,000, a key returns only after 200,000
  // rounds.
  const change = (stores: typeof here, round: number) =>
    stores.put(STORE, [record(((round + 3) * 7919) % RECORDS, round + 1)])

  // Each pass opens another window, because one that has read before would not show the cost of a
  // first read.
  print('first read of 200,000 records', await median(() => pc.open().stores.read(STORE), 3))
  here.kept(STORE)
  there.kept(STORE)
  print('put of one record among 200,000', await median((round) => change(here, round), 300))
  print('put of one record among 1,000', await measureSmall(record))

  there.kept(STORE)
  // The figure includes the other window's put and the delivery, not just the reading here.
  const heard = async (round: number) => {
    change(there, round)
    pc.deliver()
    here.kept(STORE)
  }
  print('another window writes one record, this one has heard of it', await median(heard, 300))
  const unheard = await median((round) => {
    change(there, round)
    here.kept(STORE)
  }, 3)
  print('another window writes one record, this one has not heard yet', unheard)

  // The texts are made beforehand, so that only `setItem` is timed. Changes add up: the third text
  // holds new data for records 0, 1 and 2, and each differs from the one before by one record.
  const text = JSON.parse(local.getItem(STORE) ?? '')
  const texts = Array.from({ length: 8 }, (_, round) => {
    const [coll, key, data] = record(round, 1000)
    text.c[coll][key] = data
    return JSON.stringify(text)
  })
  print(
    'one record changed in the text of 200,000',
    await median((round) => local.setItem(STORE, texts[round + 3] ?? ''), 5),
  )
  for (const end of ends) end()
}

/**
 * Opens a PC of its own, so the 200,000 records play no part in this figure.
 */
async function measureSmall(record: (number: number, round: number) => StoreRecord) {
  const ends: (() => void)[] = []
  const { stores } = openPc({ after: (end) => void ends.push(end as () => void) }).open()
  stores.put(
    STORE,
    Array.from({ length: 1000 }, (_, number) => record(number, 0)),
  )
  stores.kept(STORE)
  const time = await median((round) => stores.put(STORE, [record(round + 3, round + 1)]), 300)
  for (const end of ends) end()
  return time
}
