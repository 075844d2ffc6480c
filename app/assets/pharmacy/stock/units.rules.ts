// How the stock travels between PCs that sell from the same shelves, for a while perhaps without a connection.
import { replace } from '../../cloud/live/screen.rules.ts'
import type { CounterUnit, MapUnit } from '../../cloud/live/unit.rules.ts'
import { type BatchFix, type BatchRecords, batchKey, splitBatchKey } from './batch-records.rules.ts'
import type { Items } from './items.rules.ts'
import { expOk } from './receiving.rules.ts'
import type { Batch, BatchRecord, StockRecord } from './stock-record.rules.ts'

export interface StockUnitOptions {
  items: Pick<Items, 'P' | 'batPut'>
  batches: BatchRecords
}

/**
 * One stock record travels as four parts, so that a sale on one PC and a changed price on another
 * don't overwrite each other. Batch records have rank 1 and corrections rank 2.
 */
export const stockUnits = (options: StockUnitOptions) => ({
  item: itemRecords(options),
  bat: batchRecords(options),
  qty: quantities(options),
  bfix: corrections(options),
})

/** Without quantities. Batches are only ever added. */
function itemRecords({ items: { P }, batches }: StockUnitOptions): MapUnit<StockRecord> {
  return {
    map: () => P,
    cold: 0,
    dels: false,
    shape: {
      ...{ price: 'n+', cost: 'n+', strips: (units: unknown) => isBetween(units, 1, 1000) },
      ...{ 'min?': 'n+', 'discountFloor?': 'n+', cat: 's', 'b?': [{ no: 's', exp: 's' }] },
    },

    // The quantity is left out because it travels by itself in qty. Two entries of batch A with 5
    // and 3 units go out as one A without a number of units.
    pack(item, tools) {
      const { b = [], ...fields } = tools.plain(item) as StockRecord
      return { ...fields, b: firstOfEach(b).map(({ q: _here, ...batch }) => batch) }
    },

    stamp(item, published, _device, id) {
      // An item nobody else knows yet carries its batches along. Only for a published one does a
      // new batch need a record: with A published and A and B held, B gets one.
      if (!published) return
      const known = new Set(published.b?.map(({ no }) => no))
      for (const batch of item.b ?? []) if (!known.has(batch.no)) batches.batRec(id, batch)
    },

    // Batches are matched by number and kept apart from the other fields, so an arriving list can
    // add batches but never removes one held here.
    apply(current, { b: listed = [], ...fields }, tools, id, arrival) {
      const arriving = firstOfEach(listed)
      noteTwice(id, listed)
      const item = current ? tools.merge(current, fields, ['b']) : ({ ...tools.build(fields), b: [] } as StockRecord)
      item.b ??= []
      P[id] = item
      // Held here but not in the arriving list. They stay, and decide below whether the item must
      // be sent again.
      const missing = item.b.filter(({ no }) => !arriving.some((batch) => batch.no === no))
      for (const batch of arriving) {
        const held = item.b.find(({ no }) => no === batch.no)
        // A batch that is new here starts at 0, and its units come through qty. A known one keeps
        // its units, and its details change only while it has no batch record, which otherwise
        // decides them.
        if (!held) item.b.push({ ...tools.build(batch), q: 0 })
        else if (!batches.records[batchKey(id, batch.no)]) tools.merge(held, batch, ['q'])
      }
      const isOwn = ({ no }: Batch) => batches.isOwn(batches.records[batchKey(id, no)] ?? {})
      // The sender doesn't know a batch that this PC added, so the item goes out once more. An
      // arrival that isn't live doesn't cause this.
      if (arrival.live && missing.some(isOwn)) arrival.resend = true
      return item
    },
    after: batches.fixSync,
  }

  // Remembers numbers that are listed more than once, each with its expiry, and forgets the item
  // once none is. It needs the full list, because firstOfEach drops the very entries it looks for.
  function noteTwice(id: string, listed: readonly Batch[]) {
    const again = listed.filter((batch) => listed.some((other) => other !== batch && other.no === batch.no))
    if (again.length)
      batches.twice.set(
        id,
        again.map(({ no, exp }) => [no, exp]),
      )
    else batches.twice.delete(id)
  }
}

/** Batches added to an item that other PCs know already. */
function batchRecords({ items, batches }: StockUnitOptions): MapUnit<BatchRecord> {
  const { records, changes } = batches
  const expiriesOf = ({ exp, exs = [] }: BatchRecord) => [exp, ...exs]
  return {
    map: () => records,
    cold: 0,
    rank: 1,
    dels: false,
    ver: () => changes.count,
    shape: { id: 's', no: 's', exp: expOk, 'lot?': 's', 'cost?': 'n+' },
    // A batch can arrive before its item. It waits, since batPut would have no item to put it
    // into.
    hold: ({ id }) => !items.P[id] && 'waits for its item',
    ok: ({ id, no }, _current, key) => key === batchKey(id, no) || 'the batch is not under its own number',

    /** It sells on the earliest expiry that anybody read on it. */
    merge(current, received) {
      // Expiries are sorted as text, which is the order of time for values such as 2020-01. From
      // 2027-05 here and 2027-03 received, exs keeps both and exp becomes 2027-03.
      const exs = [...new Set([...expiriesOf(current), ...expiriesOf(received)])].sort()
      const [exp = received.exp] = exs
      return exs.length < 2 ? received : { ...received, exp, exs }
    },
    // The merged record knows an expiry that the received one lacks, so it differs from what the
    // sender has.
    own: (merged, received) => merged.exp !== received.exp || merged.exs?.length !== received.exs?.length,

    apply(current, received, _tools, key) {
      const record = current ? replace(current, received) : received
      records[key] = record
      changes.count++
      items.batPut(record)
      return record
    },
    after: batches.fixSync,
  }
}

/** Every PC publishes its own share: two sales from one batch both count. */
function quantities({ items: { P }, batches }: StockUnitOptions): CounterUnit {
  const { applied, fixes, orphans } = batches
  return {
    cold: 0,
    lim: 1_000_000,

    // Adds up the units under each batch key, so two entries with one number count together. The
    // applied correction is taken off because it travels separately: 12 held with a correction of
    // 2 gives 10.
    sum() {
      const sums: Record<string, number> = {}
      for (const [id, item] of Object.entries(P)) {
        for (const { no, q } of item?.b ?? []) {
          const key = batchKey(id, no)
          sums[key] = (sums[key] ?? 0) + q
        }
      }
      // A correction whose batch isn't held here is skipped; subtracting from a missing sum would
      // give NaN.
      for (const [key, units] of applied) if (sums[key] !== undefined) sums[key] -= units
      return sums
    },
    many: {
      each(visit, listed) {
        for (const { b } of listed<StockRecord>('item').records) if (b) for (const { q } of b) visit(q)
      },
      // Finds the keys for places in the order in which each visits the quantities. The walk goes
      // forward once, so places must ascend. After an item with two batches, place 3 is the second
      // batch of the next item.
      names(places, listed) {
        const { keys, records } = listed<StockRecord>('item')
        const wanted = places.values()
        let place = wanted.next().value
        let first = 0
        const names: string[] = []
        for (const [at, { b = [] }] of records.entries()) {
          for (; place !== undefined && place < first + b.length; place = wanted.next().value) {
            names.push(batchKey(keys[at] ?? '', b[place - first]?.no ?? ''))
          }
          if (place === undefined) break
          first += b.length
        }
        return names
      },
      // The same figure as in sum, for a single key. Undefined means that no such batch is held,
      // which is not the same as 0 units.
      one(key) {
        const [id, number] = splitBatchKey(key)
        const batches = P[id]?.b?.filter(({ no }) => no === number) ?? []
        return batches.length ? batches.reduce((sum, { q }) => sum + q, 0) - (applied.get(key) ?? 0) : undefined
      },
    },

    put(key, total, isNew) {
      const [id, number] = splitBatchKey(key)
      const [first, ...others] = P[id]?.b?.filter(({ no }) => no === number) ?? []
      if (!first) {
        // The total came before its batch. It is kept for later only if it is new and the item is
        // known here.
        if (isNew && P[id]) orphans.set(key, total)
        return false
      }
      const units = fixes[key]?.d ?? 0
      // Reverses sum. With a total of 10, a correction of 2 and 3 units in another entry of that
      // number, the first entry gets 9, so both hold 12 and sum gives 10 again.
      first.q = total + units - others.reduce((sum, { q }) => sum + q, 0)
      // A correction that has become 0 must replace the old value, or sum would go on subtracting
      // it. A batch never corrected gets no entry.
      if (units || applied.get(key)) applied.set(key, units)
      orphans.delete(key)
      return true
    },
  }
}

/** Of two managers' corrections of one batch, one wins everywhere. */
function corrections({ batches }: StockUnitOptions): MapUnit<BatchFix> {
  return {
    map: () => batches.fixes,
    cold: 0,
    mgr: true,
    rank: 2,
    dels: false,
    shape: {
      d: (units: unknown) => Number.isInteger(units) && isBetween(units, -1_000_000, 1_000_000),
      g: (generation: unknown) => Number.isInteger(generation) && isBetween(generation, 1, 9999),
      at: (time: unknown) => Number.isFinite(time) && (time as number) > 0,
      'dv?': 's',
    },
    // The key must have the divider with something before it, as an item's id stands there.
    ok: (_fix, _current, key) => key.indexOf('|') > 0 || 'not a batch',
    merge: (current, received) => (comesBefore(received, current) ? received : current),
    // True when this PC's own correction won over the received one, as its dv begins with the name
    // of the device.
    own: (merged, received, device) => merged.dv !== received.dv && !!merged.dv?.startsWith(device),
    after: batches.fixSync,
  }
}

/** The later generation, then the earlier correction. */
function comesBefore(a: BatchFix, b: BatchFix) {
  if (a.g !== b.g) return a.g > b.g
  if (a.at !== b.at) return a.at < b.at
  return (a.dv ?? '') < (b.dv ?? '')
}

/**
 * Keeps the order and, of entries with the same number, the first one.
 */
const firstOfEach = (batches: readonly Batch[]) =>
  batches.filter(({ no }, place) => batches.findIndex((batch) => batch.no === no) === place)

/**
 * Both limits are allowed. A text or NaN fails.
 */
const isBetween = (value: unknown, least: number, most: number) =>
  typeof value === 'number' && value >= least && value <= most
