/*
 * Times one-record writes and full loads of a device database holding 1,000, 100,000 or 200,000
 * records. Each run gets its own temporary folder, fills the store, times the changes and then the
 * loads, and closes the database before its folder is deleted.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { StoreRow } from '../desktop/bridge/calls/storage.ts'
import { median, openDatabase, print } from './measure.ts'

const STORE = 'tavrel.ph.live'

/** The device database: a change must cost the same in a large store as in a small one. */
export async function measure() {
  const small = await measureStore(1000)
  const large = await measureStore(200_000)
  print('one record changed, store of 1,000', small.change)
  print('one record changed, store of 200,000', large.change)
  print('one record changed, 200,000 against 1,000', large.change / small.change, 'times')
  print('100,000 records loaded', (await measureStore(100_000)).load)
}

async function measureStore(records: number) {
  const dir = mkdtempSync(join(tmpdir(), 'dorvani-bench-'))
  const database = openDatabase(dir)
  const record = (number: number, round: number): StoreRow => {
    const data = { number, round, name: 'Paracetamol 500 mg', price: 1250, note: 'x'.repeat(200) }
    return ['items', `i${number}`, JSON.stringify(data), 'owner', 'u1']
  }
  // Fills the keys i0 to i(records − 1), which the changes below reuse. The median helper starts
  // at round -3, so adding 3 keeps the index from going negative: round 0 in a store of 1,000
  // gives 3 × 7919 % 1000 = 757.
  database.apply(STORE, { put: Array.from({ length: records }, (_, number) => record(number, 0)) })
  database.sync()
  // Spread over the whole store, as a day's work is.
  const change = await median(
    (round) => database.apply(STORE, { put: [record(((round + 3) * 7919) % records, round)] }),
    500,
  )
  const load = await median(() => database.load(STORE), 5)
  database.close()
  rmSync(dir, { recursive: true })
  return { change, load }
}
